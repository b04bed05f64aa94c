#include "Systems/Landscape/landscape_screen.h"

#include <cstdio>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/command_stages.h"
#include "Data/Models/geometry.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/server_time.h"
#include "Data/Models/talent_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/format.h"
#include "Platform/Scene/tree.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Field/anomaly_madness.h"
#include "Systems/Field/control_layout.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/count_chip.h"
#include "Systems/Landscape/device_header.h"
#include "Systems/Landscape/device_shell.h"
#include "Systems/Landscape/launcher_page.h"
#include "Systems/Landscape/openers.h"
#include "Systems/Landscape/pages.h"
#include "Systems/Landscape/rename_dialog.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/duel_view.h"
#include "Systems/Online/online_controller.h"
#include "Systems/Online/player_menu.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/cross_button.h"
#include "Systems/UI/event_toasts.h"
#include "Systems/UI/premium_info.h"
#include "Systems/UI/profile_news.h"
#include "Systems/UI/read_ahead.h"

namespace {

constexpr int VEIL = 11;
constexpr Size HEADER_BUTTON{62, 50};
constexpr double HEADER_PICTURE = 34;

void leave_npc() {
    if (game_audio* audio = game_audio::current())
        audio->leave_npc();
}

}

landscape_screen::landscape_screen() : _openers(std::make_unique<openers>(*this)) {
    set_name("CharacterScreen");
    set_updating(true);
}

landscape_screen::~landscape_screen() = default;

void landscape_screen::assemble() {
    control_layout::reserve_corner(control_layout::MENU_CORNER);
    auto* whole = add<Column>();
    whole->set_gap(7);
    whole->fill_parent();
    _preparation = whole->add<soft_button>();
    _preparation->set_name("PreparationButton");
    _preparation->set_least(0, 46);
    _preparation->set_visible(false);
    _preparation->pressed.connect(this, [this] {
        _preparing = false;
        _show_encounter();
    });

    _shell = whole->add<device_shell>();
    _shell->pressed_beside.connect(this, [this] {
        if (_tab == "device")
            _toggle_apps();
    });
    _shell->header->back_pressed.connect(this, &landscape_screen::_go_back);
    _shell->header->name_pressed.connect(this, [this] {
        if (_premium)
            _premium->free_later();
        else
            _premium = add<premium_info>(profile, _shell->header->name);
    });
    Row& slot = *_shell->header->window_slot;
    const device_buttons::Pair pair = _buttons.make(slot, HEADER_PICTURE);
    _cross = slot.add<cross_button>("WindowClose", "Закрыть окно");
    _cross->pressed.connect(this, [this] { select_tab("map"); });
    for (soft_button* button : {pair.character, pair.menu, static_cast<soft_button*>(_cross)}) {
        button->set_least(HEADER_BUTTON);
        button->set_fill(Fill::whole, Fill::center);
    }
    _buttons.chosen.connect(this, &landscape_screen::select_tab);
    _corner = add<field_corner>(_buttons, *_shell);

    auto* veil = add<Layer>(VEIL);
    veil->set_pointer(Pointer::ignores);
    auto* red = veil->add<Shade>(Colour(), false);
    red->set_material(Material("combat_damage"));
    red->fill_parent();
    _needs_veil = veil;
    notifications = add<event_toasts>();
    _madness = add<anomaly_madness>();

    _shell->header->update_profile(profile);
    _refresh_badges();
    select_tab(initial_tab);
    run(read_ahead::pages);
    if (social_service) {
        social_service->changed.connect(this, &landscape_screen::_sync);
        add<online_controller>(*this, *social_service);
    }
}

// Pages --------------------------------------------------------------------------------------------------------------

field_page* landscape_screen::live_field() const {
    return dynamic_cast<field_page*>(_page.get());
}

bool landscape_screen::field_active() const {
    return live_field() != nullptr;
}

bool landscape_screen::field_loading() const {
    const field_page* field = live_field();
    return field && field->loading();
}

bool landscape_screen::_blocked(std::string_view id) const {
    const Value& access = profile["feature_access"][id];
    return (id == "black_market" || id == "battle_pass") && access.is_boolean() && !access.boolean();
}

void landscape_screen::select_tab(std::string id) {
    if (_duels)
        return;
    if (id == "menu" && !adventure_model::locked(profile))
        return _toggle_apps();
    _open(id == "settings" ? "menu" : id == "inventory" ? "character" : id);
}

void landscape_screen::_toggle_apps() {
    if (_tab == "device")
        return _open_again(_apps_origin);
    const std::string from = _tab;
    _open("device");
    if (_tab == "device")
        _apps_origin = from;
}

// A page that was closed to the player meanwhile gives the map.
void landscape_screen::_open_again(const std::string& id) {
    _going_back = true;
    _open(_blocked(id) ? "map" : id);
    _going_back = false;
}

void landscape_screen::_go_back() {
    if (_tab == "device")
        return _toggle_apps();
    if (_history.empty())
        return _open("map");
    const std::string id = _history.back();
    _history.pop_back();
    _open_again(id);
}

void landscape_screen::_open(const std::string& id) {
    // While a place is being built, only the map can be selected.
    if (_blocked(id) || (id != "map" && field_loading()))
        return;
    const bool leaves_page = _tab != "map" && _tab != "combat" && _tab != "device" && _tab != id;
    if (id == "map")
        _history.clear();
    else if (id != "device" && leaves_page && !_going_back)
        _history.push_back(_tab);
    footer_requested.emit(nullptr);
    if (id != "quests")
        leave_npc();
    if (_page)
        _page->cancel_before_exit();

    if (adventure_model::locked(profile)) {
        _preparing = id == "character" && _alive();
        if (!_preparing)
            return _show_encounter();
    }
    if (id == "device")
        _show_apps();
    else if (id == "map")
        _show_map();
    else
        mount(pages::make(*this, id), id, id);
    world_polling_requested.emit(id == "map" || _preparing);
}

void landscape_screen::_show_map() {
    const bool in_field = geometry::active_profile(profile);
    if (field_page* field = live_field(); field && in_field) {
        field->suspend();
        field->resume(profile);
        _tab = "map";
        return _sync();
    }
    if (in_field)
        return _mount_field("map");
    // The place that was parked is left behind for good.
    _shell->take_parked();
    mount(pages::make(*this, "return"), "map", "return");
}

void landscape_screen::_mount_field(const std::string& tab) {
    Held<Node> parked = _shell->take_parked();
    const bool known = parked.get() != nullptr;
    mount(known ? std::move(parked) : Held<Node>(pages::make_field(*this)), tab, "map");
    if (known)
        live_field()->resume(profile);
}

void landscape_screen::_show_apps() {
    auto apps = make<launcher_page>();
    _shell->ticked.connect(apps.get(), &launcher_page::tick);
    apps->chosen.connect(this, [this](const std::string& app, const Picture& picture, const Rect& tile) {
        _shell->launch_from(picture, tile);
        // The map among the apps is the one on paper.
        select_tab(app == "map" ? "navigator" : app);
    });
    mount(std::move(apps), "device", "device");
}

void landscape_screen::mount(Held<Node> next, std::string tab, std::string shown) {
    if (field_page* field = live_field())
        _shell->park(*field);
    else if (_page)
        _page->free_later();
    _page = nullptr;
    _tab = std::move(tab);
    _shown = std::move(shown);
    if (auto* page = dynamic_cast<device_page*>(next.get())) {
        _page = page;
        if (page->profile.is_null()) {
            page->profile = profile;
            page->closed.connect(this, [this] { select_tab("map"); });
        }
        _shell->pages->add(std::move(next));
    }
    _sync();
}

// Device and buttons show where the player is now.
void landscape_screen::_sync() {
    const bool field = field_active(), fight = adventure_model::locked(profile);
    // Nobody holds a device while he is attacked.
    _shell->show({field || _shown == "combat", _shown, pages::app(_shown), pages::title(_shown)});
    _corner->set_visible(field && !key_bindings::enabled());
    auto* apps = dynamic_cast<launcher_page*>(_page.get());
    bool waits = false;
    for (const char* app : {"talents", "quests", "phone", "mail"}) {
        const std::string badge = _badge(app);
        waits |= !badge.empty();
        if (apps)
            apps->set_badge(app, badge);
    }
    if (apps) {
        std::set<std::string> closed;
        for (const char* app : {"black_market", "battle_pass"})
            if (_blocked(app))
                closed.insert(app);
        apps->follow(_shell->header->place(), closed);
    }
    _buttons.show({.character = !fight || _alive(), .menu = !fight, .attention = waits, .page = _tab});
}

void landscape_screen::handle_back() {
    if (_duels)
        return;
    if (adventure_model::locked(profile)) {
        // What is open in the bag closes first.
        if (_preparing && _page && _page->handle_back())
            return;
        if (std::exchange(_preparing, false))
            _show_encounter();
        return;
    }
    if (_page && _page->handle_back())
        return;
    if (_tab == "device")
        _toggle_apps();
    else if (field_active())
        select_tab("menu");
    else
        select_tab("map");
}

// Fights -------------------------------------------------------------------------------------------------------------

bool landscape_screen::_field_encounter() const {
    return geometry::spatial_encounter(profile["adventure"]["encounter"]) || geometry::retro_loot(profile);
}

bool landscape_screen::_shows_encounter() const {
    return _tab == "combat" && _page && field_active() == _field_encounter();
}

void landscape_screen::_show_encounter() {
    footer_requested.emit(nullptr);
    leave_npc();
    const bool in_field = _field_encounter();
    if (_shows_encounter())
        return;
    _clear_sight();
    if (in_field && field_active()) {
        _tab = "combat";
        _sync();
    } else if (in_field) {
        _mount_field("combat");
    } else {
        mount(pages::make(*this, "combat"), "combat", "combat");
    }
    world_polling_requested.emit(true);
}

void landscape_screen::_clear_sight() {
    if (_rename)
        _rename->free_later();
    if (_premium)
        _premium->free_later();
    for (Node* window : tree().group(player_menu::WINDOWS))
        window->free_later();
    if (field_page* field = live_field())
        field->close_windows();
}

// After each profile: a fight may have begun, moved or ended.
void landscape_screen::_follow_encounter() {
    if (adventure_model::locked(profile)) {
        if (_preparing && _alive() && _tab == "character")
            return;
        _preparing = false;
        if (!_shows_encounter())
            _show_encounter();
    } else if (_tab == "combat") {
        if (field_active() && geometry::active_profile(profile)) {
            _tab = "map";
            _sync();
        } else {
            _open("map");
        }
    }
}

void landscape_screen::_tell_time_left() {
    const bool shown = _preparing && adventure_model::locked(profile);
    _preparation->set_visible(shown);
    if (!shown)
        return;
    const Value& encounter = profile["adventure"]["encounter"];
    if (encounter["phase"] == "warning") {
        const std::string left = countdown_clock(encounter["deadline"].real() - server_time(profile));
        _preparation->set_text(worded("Подготовка · %s · Вернуться к нападению", left));
    } else {
        _preparation->set_text(adventure_model::equipment_locked(profile) ? "Идёт бой · Вернуться в локацию"
                                                                          : "Вернуться в локацию");
    }
}

void landscape_screen::_rest_beneath_duel() {
    const bool duels = !tree().group(duel_view::GROUP).empty();
    if (duels == std::exchange(_duels, duels))
        return;
    if (duels)
        _clear_sight();
    if (field_page* field = live_field())
        duels ? field->suspend() : field->resume(profile);
    _shell->set_switched_off(duels);
}

// Requests -----------------------------------------------------------------------------------------------------------

template <class Send>
void landscape_screen::_ask(device_page& page, const std::string& action, page_requests::Kind kind, Send send) {
    const bool waits = kind == page_requests::Kind::adventure || kind == page_requests::Kind::workshop;
    const bool busy = waits && _requests.world_busy();
    const int number = _requests.begin(&page, action, kind);
    if (busy)
        _refuse({"Дождитесь завершения текущего действия.", request_failure::Kind::not_sent, number});
    else
        send(number);
}

void landscape_screen::world_action(device_page& page, const std::string& action, const Value& payload) {
    const std::string_view stage = command_stages::of(action);
    if (stage == "travel")
        travel_action(page, action, payload);
    else if (stage == "workshop")
        workshop_action(page, action, payload);
    else
        adventure_action(page, action, payload);
}

void landscape_screen::travel_action(device_page& page, const std::string& action, const Value& payload) {
    _ask(page, action, page_requests::Kind::travel,
         [&](int number) { travel_requested.emit(action, payload, number); });
}

void landscape_screen::adventure_action(device_page& page, const std::string& action, const Value& payload) {
    _ask(page, action, page_requests::Kind::adventure,
         [&](int number) { adventure_requested.emit(action, payload, number); });
}

void landscape_screen::workshop_action(device_page& page, const std::string& action, const Value& payload) {
    _ask(page, action, page_requests::Kind::workshop,
         [&](int number) { workshop_requested.emit(action, payload, number); });
}

void landscape_screen::trade_action(device_page& page, const std::string& action, const std::string& merchant,
                                    const std::string& item, int64_t quantity) {
    _ask(page, action, page_requests::Kind::trade,
         [&](int number) { trade_requested.emit(action, merchant, item, quantity, number); });
}

void landscape_screen::inventory_action(device_page& page, const std::string& action, const std::string& instance,
                                        const std::string& slot) {
    if (action == "rename")
        return _open_rename_dialog();
    _ask(page, action, page_requests::Kind::inventory,
         [&](int number) { inventory_action_requested.emit(action, instance, slot, number); });
}

void landscape_screen::update_profile(const Value& newer, int request) {
    notifications->observe(profile, newer);
    _madness->observe(profile, newer);
    const Value before = std::exchange(profile, newer);
    // Behind a page the field doesn't do it, and the device's own clock stands still while it sleeps.
    world_clock::observe(profile);
    const page_requests::Request over = _requests.end(request);
    _shell->header->update_profile(profile);
    if (!profile_news::only_moved(before, profile)) {
        _refresh_badges();
        _sync();
    }

    const Weak<device_page> seen = _page;
    // Whoever pitches a camp out of his bag wants to see it.
    const bool has_settled =
        over.action == "use" && before["travel"]["cordon"]["room"] != profile["travel"]["cordon"]["room"];
    if (has_settled || _blocked(_tab))
        _open("map");
    _follow_encounter();
    // A player who attacks him is hidden as little as a beast.
    const double now = server_time(profile);
    if (field_active() && pvp_model::fights(profile, now) && !pvp_model::fights(before, now))
        _clear_sight();
    if (_tab == "map" && (_shown == "map" || _shown == "return") && field_active() != geometry::active_profile(profile))
        _open("map");
    // A page that has just been made knows it already.
    if (_page && _page.get() == seen.get())
        _page->update_profile(profile);
    _end(over, nullptr);
}

void landscape_screen::_refuse(const request_failure& failure) {
    const page_requests::Request over = _requests.end(failure.request);
    if (over.number != 0)
        _end(over, &failure);
    // While the connection is lost, every look at the world fails.
    else if (_page && !(social_service && social_service->lost()))
        _page->show_error(failure.message);
}

void landscape_screen::_end(const page_requests::Request& request, const request_failure* refusal) {
    if (request.number == 0)
        return;
    if (request.page)
        return request.page->request_ended(request.action, request.number, refusal);
    if (request.of_host && _rename)
        return refusal ? _rename->show_error(refusal->message) : _rename->free_later();
    if (refusal)
        notifications->push("Не удалось", refusal->message, "!");
}

void landscape_screen::update(double) {
    for (const int number : _requests.lost(!account_service || !account_service->busy())) {
        std::puts(worded("Durazud182: request %d waited for long with nothing in flight; freed", number).c_str());
        _refuse({"Сервер не ответил. Попробуйте ещё раз.", request_failure::Kind::lost, number});
    }
    _tell_time_left();
    _rest_beneath_duel();
}

void landscape_screen::_open_rename_dialog() {
    if (_rename || _requests.world_busy() || _requests.inventory_busy())
        return;
    auto* dialog = add<rename_dialog>(profile["display_name"].text("Выживший"));
    _rename = dialog;
    dialog->submitted.connect(this, [this](const std::string& name) {
        const int number = _requests.begin(nullptr, "rename", page_requests::Kind::rename);
        rename_requested.emit(name, number);
    });
}

// What waits for the player ------------------------------------------------------------------------------------------

void landscape_screen::_refresh_badges() {
    _talents = talent_model::available(profile);
    _quests = campaign_model::ready_count(profile);
    const Value& needs = profile["needs"];
    _needs_veil->set_visible(needs["hunger"].real(100) <= 0 || needs["thirst"].real(100) <= 0);
}

std::string landscape_screen::_badge(std::string_view app) const {
    if (app == "talents" || app == "quests") {
        const int64_t count = app == "talents" ? _talents : _quests;
        return count > 0 ? std::to_string(count) : "";
    }
    const Value snapshot = social_service ? social_service->snapshot() : Value();
    return count_chip::short_count(snapshot[app == "mail" ? "mail_unread" : "badge_count"].whole());
}
