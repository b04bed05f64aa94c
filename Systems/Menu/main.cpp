#include "Systems/Menu/main.h"

#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/text.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/timer.h"
#include "Platform/Scene/tree.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/client_update.h"
#include "Systems/Menu/content_notice.h"
#include "Systems/Menu/landscape_login.h"
#include "Systems/Menu/native_update.h"
#include "Systems/Menu/server_browser.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/connection_settings.h"
#include "Systems/Networking/npc_introductions.h"
#include "Systems/Online/Arena/duel_view.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/UI/field_backdrop.h"
#include "Systems/UI/read_ahead.h"
#include "Systems/UI/ui_theme.h"
#include "Systems/Updates/client_patches.h"
#include "Systems/Updates/content_update.h"
#include "Systems/Updates/start_again.h"

namespace {

constexpr Colour WARNING = rgb(0xedab83);
constexpr double WATCH_EVERY = 2;
// Seconds.
constexpr double TIME_TO_READ = 12;
// In decibels.
constexpr double USED_ITEM = -10;

// Of a game that runs with its own server: it mails nothing, and prints its letters where it was started.
constexpr const char* LOCAL_MAIL = "local-mail";
constexpr const char* LETTERS = "Письма приходят в терминал, из которого игра запущена первой (Alt+Tab).";
constexpr const char* DELETED =
    "Аккаунт удалён. Данные стёрты с сервера; из резервных копий они исчезнут в течение 30 дней.";

}

main::main() {
    set_name("Main");
    fill_parent();
}

void main::assemble() {
    runtime_settings::bind_landscape();
    add<field_backdrop>()->fill_parent();
    auth = add<auth_service>();
    auth->set_name("AuthService");
    _page_area = add<safe_area>();
    if (native_update::required()) {
        screen = add<native_update>();
        client_patches::confirm();
        return;
    }
    _connect_session();
    _show_login();
    game_data::doubt(false);
    client_patches::doubt(false);
    _notice = add<content_notice>();
    every(WATCH_EVERY, [this] { _watch_content(); });
    run(&main::_begin, this);
}

void main::_connect_session() {
    auth->login_succeeded.connect(this, &main::_show_servers);
    auth->server_entered.connect(this, &main::_show_character);
    auth->session_ended.connect(this, &main::_show_login);
    auth->login_failed.connect(this, [this](const request_failure& failure) {
        _show_error(failure.message);
        if (auto* login = dynamic_cast<landscape_login*>(screen))
            login->allow_restore(!auth->saved_session_token().empty());
    });
    auth->persistence_failed.connect(this, [this](const std::string& message) {
        _warning = message;
        _warned_at = Clock::now();
        _show_warning();
    });
    auth->client_outdated.connect(this, &main::_show_client_update);
    auth->content_update_required.connect(this, [this] { run(&main::_check_content, this, true); });

    auth->profile_updated.connect(this, &main::_profile_updated);
    const auto pass_on = [this](Signal<request_failure>& failed, Refusal show) {
        failed.connect(this, [this, show](const request_failure& failure) {
            if (auto* character = dynamic_cast<landscape_screen*>(screen))
                (character->*show)(failure);
            else
                // The session itself may have ended with the request.
                _show_error(failure.message);
        });
    };
    pass_on(auth->world_action_failed, &landscape_screen::show_world_error);
    pass_on(auth->inventory_action_failed, &landscape_screen::show_inventory_error);
    pass_on(auth->rename_failed, &landscape_screen::show_rename_error);
    auth->item_used.connect(this, [](const std::string& sound) {
        if (game_audio* audio = game_audio::current())
            audio->play(sound, USED_ITEM);
    });

    tree().noticed.connect(this, [this](Notice notice) {
        if (notice == Notice::resumed)
            runtime_settings::enforce_landscape(WindowSurface::current()->window());
        if (notice == Notice::paused)
            auth->suspend_offline();
        if (notice == Notice::resumed || notice == Notice::focus_gained)
            auth->resume_offline();
        if (notice == Notice::back && !system_services::is_phone()) {
            if (auto* character = dynamic_cast<landscape_screen*>(screen))
                character->handle_back();
            else
                system_services::quit();
        }
    });
}

Task<> main::_begin() {
    co_await _check_content(false);
    _restore_login();
}

// The player may have logged in by hand meanwhile: then the session refuses.
void main::_restore_login() {
    if (auth->restore_session() && auth->busy())
        if (auto* login = dynamic_cast<landscape_login*>(screen))
            login->restoring();
}

template <class Screen>
Screen* main::_replace_screen(Held<Screen> next) {
    if (_page)
        _page->free_later();
    _page = _page_area->add<Column>();
    _page->set_gap(safe_area::RIM);
    _save_warning = _page->add(FieldTheme::label("", 12, WARNING));
    _save_warning->set_wrapped(true);
    _show_warning();
    // It may want its footer as soon as it stands.
    _footer = _page->add<Column>();
    _footer->set_name("PinnedMerchantBar");
    _footer->set_visible(false);
    Screen* shown = next.get();
    screen = shown;
    screen->set_stretch(1, 1);
    _page->insert(_footer->index(), std::move(next));
    return shown;
}

// A warning stays long enough to be read, whatever screen comes next.
void main::_show_warning() {
    _save_warning->set_text(_warning);
    _save_warning->set_visible(!_warning.empty() && Clock::now() < _warned_at + TIME_TO_READ);
}

// A page's bar stands below the play screen.
void main::_pin_footer(Control* footer) {
    _footer->clear();
    _footer->set_visible(footer != nullptr);
    if (footer)
        _footer->add(footer->remove());
}

// The screens --------------------------------------------------------------------------------------------------------

void main::_show_login() {
    if (game_audio* audio = game_audio::current())
        audio->reset();
    auto made = make<landscape_login>();
    made->server_address = auth->base_url();
    made->server_locked = auth->is_server_locked();
    made->letter_box = letter_box();
    _connect_login(*made);
    landscape_login* login = _replace_screen(std::move(made));
    login->mount_background(*this);
    login->remember->set_on(!auth->saved_session_token().empty());
    if (auth->account_deleted()) {
        auth->deletion_due = -1;
        login->notice(DELETED);
    }
}

void main::_connect_login(landscape_login& login) {
    landscape_login* form = &login;
    form->login_requested.connect(auth, [this, form](const std::string& name, const std::string& password) {
        auth->remember_login = form->remember->on();
        auth->login(name, password);
    });
    form->registration_requested.connect(auth, &auth_service::register_account);
    form->code_submitted.connect(auth, &auth_service::confirm_registration);
    form->code_resend_requested.connect(auth, &auth_service::resend_code);
    form->reset_requested.connect(auth, &auth_service::reset_password);
    form->reset_confirm_requested.connect(auth, &auth_service::confirm_reset);
    form->restore_requested.connect(this, &main::_restore_login);
    form->server_changed.connect(this, [this](const std::string& address) {
        const std::string before = content_origin();
        if (!auth->configure_server(address))
            return;
        game_data::set_origin(content_origin());
        // Definitions of another server stay in use until the game starts anew.
        if (content_origin() != before && game_data::version() != game_data::bundled()["version"].whole())
            start_again();
        else
            _show_login();
    });

    const auto show_error = [form](const request_failure& failure) { form->show_error(failure.message); };
    auth->registration_failed.connect(form, show_error);
    auth->reset_failed.connect(form, show_error);
    auth->registration_succeeded.connect(form, &landscape_login::registered);
    auth->reset_succeeded.connect(form, &landscape_login::reset_done);
    const auto show_code = [form](bool reset) {
        return [form, reset](const Value& info) { form->show_code(info, reset); };
    };
    auth->registration_code_required.connect(form, show_code(false));
    auth->reset_code_sent.connect(form, show_code(true));
}

void main::_show_servers() {
    auth->set_world_polling(false);
    run(read_ahead::device);
    auto browser = make<server_browser>();
    browser->service = auth;
    browser->logout_requested.connect(auth, &auth_service::logout);
    _replace_screen(std::move(browser));
}

void main::_show_character(const Value& profile) {
    // These definitions let him into the world, and so did this patch level.
    game_data::confirm();
    client_patches::confirm();
    if (game_audio* audio = game_audio::current())
        audio->reset(profile);
    auto character = make<landscape_screen>();
    character->initial_tab = "map";
    character->profile = profile;
    character->social_service = auth->social;
    character->account_service = auth;
    _connect_character(*character);
    _replace_screen(std::move(character));
    auth->set_world_polling(true);
}

// From the play screen to the session, and back ----------------------------------------------------------------------

// Whether the session takes an action of the player now. If not, the page hears of it at once.
bool main::_may_act(Refusal refuse, int request, const char* message) {
    if (auth->prepare_user_action(refuse == &landscape_screen::show_world_error))
        return true;
    if (auto* character = dynamic_cast<landscape_screen*>(screen))
        (character->*refuse)({message, request_failure::Kind::not_sent, request});
    return false;
}

void main::_connect_character(landscape_screen& character) {
    constexpr Refusal WORLD = &landscape_screen::show_world_error;
    character.travel_requested.connect(this, [this](const std::string& action, const Value& payload, int request) {
        if (_may_act(WORLD, request))
            auth->travel_action(action, payload, request);
        else if (action.starts_with("cordon_"))
            auth_service::mark_unsent();
    });
    character.trade_requested.connect(this, [this](const std::string& action, const std::string& merchant,
                                                   const std::string& item, int64_t quantity, int request) {
        if (_may_act(WORLD, request))
            auth->trade_action(action, merchant, item, quantity, request);
    });
    character.adventure_requested.connect(this, [this](const std::string& action, const Value& payload, int request) {
        if (_may_act(WORLD, request))
            auth->adventure_action(action, payload, request);
    });
    character.workshop_requested.connect(this, [this](const std::string& action, const Value& payload, int request) {
        if (_may_act(WORLD, request))
            auth->workshop_action(action, payload, request);
    });
    character.inventory_action_requested.connect(
        this, [this](const std::string& action, const std::string& item, const std::string& slot, int request) {
            if (_may_act(&landscape_screen::show_inventory_error, request))
                auth->inventory_action(action, item, slot, request);
        });
    character.rename_requested.connect(this, [this](const std::string& name, int request) {
        if (_may_act(&landscape_screen::show_rename_error, request,
                     "Дождитесь завершения текущего действия и попробуйте снова."))
            auth->rename_character(name, request);
    });
    character.npc_met_requested.connect(auth->introductions, &npc_introductions::meet);
    character.world_polling_requested.connect(auth, [this] { auth->set_world_polling(true); });
    character.logout_requested.connect(auth, &auth_service::logout);
    character.footer_requested.connect(this, &main::_pin_footer);
}

void main::_profile_updated(const Value& profile, int request) {
    if (game_audio* audio = game_audio::current())
        audio->observe(profile);
    auto* character = dynamic_cast<landscape_screen*>(screen);
    if (!character)
        return;
    // The account now plays its other character, or this one from the beginning.
    constexpr std::string_view GENERATION = "character_generation";
    if (character->profile[GENERATION].whole() != profile[GENERATION].whole())
        return _show_character(profile);
    character->update_profile(profile, request);
}

void main::_show_error(const std::string& message) {
    if (auto* login = dynamic_cast<landscape_login*>(screen))
        login->show_error(message);
    else if (auto* browser = dynamic_cast<server_browser*>(screen))
        browser->show_error(message);
}

void main::_show_client_update(const std::string& message) {
    if (!child("ClientUpdate"))
        add<client_update>(message)->set_name("ClientUpdate");
}

// News from the server -----------------------------------------------------------------------------------------------

std::string main::content_origin() {
    const std::string given = system_services::environment("TVERDYN_CONTENT_ORIGIN");
    return given.empty() ? connection_settings::load().base_url : given;
}

std::string main::letter_box() {
    const bool is_here = text::holds(connection_settings::load().base_url, "://127.");
    return is_here && system_services::has_argument(LOCAL_MAIL) ? LETTERS : "";
}

bool main::needs_content(const Value& announced) {
    const Value &version = announced["content_version"], &client = announced["content_client"];
    return version.is_number() && client.is_number() &&
           version.whole() > std::max(game_data::version(), game_data::refused()) &&
           client.whole() <= game_data::client();
}

void main::_watch_content() {
    const Value profile = auth->profile();
    _notice->show_notice(profile["server_notice"]);
    // Nobody is torn out of a fight that he still sees, be it with players or in the pit.
    const bool fights = adventure_model::locked(profile) || pvp_model::fights(profile, server_time(profile)) ||
                        !tree().group(duel_view::GROUP).empty();
    if (needs_content(auth->announced_content()) && (auth->profile_was_refused() || !fights))
        run(&main::_check_content, this, true);
}

Task<> main::_check_content(bool required) {
    if (_update)
        co_return;
    _update = add<content_update>(content_origin(), required);
    co_await _update->run();
    _update->free_later();
}
