/*
 * Lays out the account page for a phone or a wide screen and carries one account command at a time
 * between the plates and the session. A plate calls send, which keeps the command in _sent and
 * marks the page busy; the service answers through show_account or _fail, which take _sent back,
 * free the page and as a rule tell the plates through done or refused. Meanwhile one timer asks
 * for the account again and another emits refreshed, so that countdowns move. Assembly has a fixed
 * order: tabs before the areas they switch, and _listen last, since it may show an account at
 * once.
 */
#include "Systems/Menu/profile_view.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/game_data.h"
#include "Data/Models/premium_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/Account/community_links.h"
#include "Systems/Menu/Account/credentials.h"
#include "Systems/Menu/Account/farewells.h"
#include "Systems/Menu/Account/promo_section.h"
#include "Systems/Menu/Account/pvp_switch.h"
#include "Systems/Menu/Account/support_view.h"
#include "Systems/Menu/boot.h"
#include "Systems/Menu/main.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Settings/desktop_window.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/folding_row.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double READ_EVERY = 3;
constexpr double TICK = 0.25;
constexpr double SIDE = 380;
constexpr double FORMS_SIDE_BY_SIDE = 760;
constexpr int REQUEST_BYTES = 16;

struct Tab {
    const char* id;
    const char* caption;
    const char* icon;
};
constexpr Tab TABS[] = {
    {"account", "Аккаунт", "Data/Art/UI/Admission/character.png"},
    {"support", "Поддержка", "Data/Art/UI/Admission/language.png"},
    {"promo", "Промокод", "Data/Art/UI/Profile/promo_ticket122.png"},
};

}

// The page -----------------------------------------------------------------------------------------------------------

void profile_view::assemble() {
    const bool phone = safe_layout::phone();
    auto* page = add<Column>();
    page->set_gap(8);
    // On a phone there is no room for two things that scroll, one inside the other.
    Control* whole = phone ? static_cast<Control*>(concept_layout::scroll(*page)->add<Column>()) : page->add<Row>();
    // Row and Column are both handled as Series here, so one cast serves either layout.
    static_cast<Series*>(whole)->set_gap(8);
    whole->set_stretch(1, 1);

    Control* side = whole;
    if (!phone) {
        Scroll* scroll = whole->add<Scroll>();
        scroll->set_least(SIDE, 0);
        side = scroll->add<Column>();
    }
    static_cast<Series*>(side)->set_gap(8);
    Control* head = phone ? side->add<Row>() : side;
    _add_identity(*head);
    _add_tabs(*head);
    _beside_account.push_back(side->add<pvp_switch>(*this));

    Control* content = phone ? whole : whole->add<Column>();
    content->set_stretch(1, 1);
    _add_sections(*content);
    auto* links = side->add<community_links>(*this, game_data::parsed("social_links.json")["links"]);
    // Links that hid themselves must stay out of the list: on a phone show_section would make them
    // visible again with the account section.
    if (links->visible())
        _beside_account.push_back(links);

    // say and show_section use _line unchecked, so it has to exist before the first call of
    // either. It belongs to the page, not to the scrolled part, and so stays in view on a phone.
    _line = concept_layout::text(*page, "", 20, FieldTheme::GOLD);
    _line->set_name("ProfileStatus");
    status = _line;
    say("Загрузка аккаунта…");
    if (profile.empty() && service)
        profile = service->profile();
    _show_player();
    show_section(_shown);
    refreshed.emit();
    _listen();
}

void profile_view::_add_identity(Control& parent) {
    const bool phone = safe_layout::phone();
    auto* identity = parent.add<Row>();
    _face = identity->add<community_portrait>();
    _face->set_least(phone ? Size{72, 66} : Size{130, 130});
    art_frame::attach(*_face);
    auto* texts = identity->add<Column>();
    texts->set_gap(0);
    texts->set_align(Fill::center);
    texts->set_stretch(1);
    texts->set_least(phone ? 250 : 0, 0);
    _name = texts->add(FieldTheme::label("", 28));
    _name->set_most_lines(1);
    auto* row = texts->add<Row>();
    _level = row->add(FieldTheme::label("", 20, FieldTheme::MUTED));
    _premium = row->add(FieldTheme::label("PREMIUM", 20, FieldTheme::GOLD));
    _beside_account.push_back(identity);
}

void profile_view::_add_tabs(Control& parent) {
    const bool phone = safe_layout::phone();
    auto* tabs = parent.add<Series>(!phone);
    tabs->set_gap(8);
    tabs->set_stretch(1);
    for (const Tab& tab : TABS) {
        auto* button = tabs->add<soft_button>(tab.caption);
        button->set_name(std::string("Section_") + tab.id);
        button->override("most_width", 0.0);
        button->set_least(0, phone ? 58 : 54);
        button->set_stretch(1);
        button->set_icon(Picture::load(tab.icon), 38);
        if (!phone) {
            button->set_align(Align::left);
            auto* arrow = button->add(FieldTheme::label("›", 30, FieldTheme::MUTED));
            arrow->anchor({{1, 0, 1, 1}, {-40, 0, -14, 0}});
            arrow->set_align(Align::right);
        }
        button->pressed.connect(this, [this, id = tab.id] { show_section(id); });
        // The area stays null until _add_sections fills it in. The tabs must therefore be added
        // first, and each of them needs an area before show_section runs.
        _sections.push_back({tab.id, button, nullptr});
    }
}

// Returns the column to fill, but records what show_section hides. On a wide screen that is the
// parent of the scroll, so the whole wrapper goes and not just its content. The id must be one of
// TABS, because the result of the search is used directly.
Column* profile_view::_add_area(Control& parent, std::string_view id) {
    Control* area = nullptr;
    Column* column = nullptr;
    if (safe_layout::phone()) {
        area = column = parent.add<Column>();
    } else {
        Scroll* scroll = concept_layout::hinted_scroll(parent, scroll_hint::WALLPAPER);
        area = static_cast<Control*>(scroll->parent());
        column = scroll->add<Column>();
    }
    column->set_gap(8);
    std::ranges::find(_sections, id, &Section::id)->area = area;
    return column;
}

void profile_view::_add_sections(Control& parent) {
    Column* account = _add_area(parent, "account");
    account->add<account_data>(*this);
    auto* forms = account->add<folding_row>(FORMS_SIDE_BY_SIDE);
    forms->set_name("CredentialForms");
    forms->set_gap(8);
    forms->add<email_form>(*this)->set_stretch(1);
    forms->add<password_form>(*this)->set_stretch(1);
    auto* note = account->add<Row>();
    note->add(FieldTheme::texture("lock", {32, 32}));
    concept_layout::text(*note, "После изменения почты или пароля потребуется повторный вход на других устройствах.",
                         18, FieldTheme::MUTED);
    account->add<second_character>(*this);
    account->add<reset_panel>(*this);
    account->add<deletion_panel>(*this);

    auto made = make<support_view>();
    // Set before the view joins the tree, so that it has its service whenever it is assembled.
    made->service = service;
    _support = parent.add(std::move(made));
    _support->set_stretch(1, 1);
    std::ranges::find(_sections, "support", &Section::id)->area = _support;

    Column* promo = _add_area(parent, "promo");
    promo->add<promo_form>(*this);
    promo->add<promo_history>(*this);
}

// A tap on a tab does nothing while a command or the support view is busy. Support opens by
// itself; the other sections ask for the account at once instead of waiting up to three seconds
// for the timer.
void profile_view::show_section(std::string_view id) {
    if (busy() || _support->busy())
        return;
    // assemble passes _shown itself. Assigning a string a view of its whole self leaves the text
    // as it was, so id stays valid below.
    _shown = id;
    for (const Section& section : _sections) {
        section.area->set_visible(section.id == id);
        FieldTheme::selection(*section.tab, section.id == id);
    }
    if (safe_layout::phone())
        for (Control* part : _beside_account)
            part->set_visible(id == "account");
    _line->set_visible(id != "support" && !_line->text().empty());
    if (id == "support")
        _support->open();
    else
        _read();
    if (id == "promo")
        desktop_window::begin_typing(*find<TextField>("PromoCode"));
}

// In the support section the text is kept but hidden, and show_section brings it back on return.
// The emptiness is checked before the text is moved away.
void profile_view::say(std::string text) {
    _line->set_visible(_shown != "support" && !text.empty());
    _line->set_text(std::move(text));
}

// The account --------------------------------------------------------------------------------------------------------

void profile_view::_listen() {
    // Runs even without a service, so refreshed is emitted four times a second in either case.
    every(TICK, [this] { refreshed.emit(); });
    if (!service)
        return show_error("Для работы с профилем нужно подключение к серверу.");
    // Both signals are connected before anything is asked, so no answer is missed. An account that
    // the service already holds is shown first, and the page needn't wait for the network.
    service->account_updated.connect(this, &profile_view::show_account);
    service->account_failed.connect(this, &profile_view::_fail);
    if (!service->account_data().empty())
        show_account(service->account_data());
    if (!service->request_account())
        say("Ожидаем завершения текущего действия…");
    every(READ_EVERY, [this] {
        if (_shown != "support" && !busy() && !service->busy())
            _read();
    });
}

void profile_view::_read() {
    if (service)
        service->request_account();
}

void profile_view::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    _show_player();
}

// Works before the first answer too: without a nickname in the account, the name comes from the
// profile.
void profile_view::_show_player() {
    const std::string name = _account["nickname"].text(profile["display_name"].text());
    _name->set_text(name);
    _name->set_tooltip(name);
    _face->show(profile["equipment"], name);
    _level->set_text(profile.empty() ? "УРОВЕНЬ —" : worded("УРОВЕНЬ %d", profile["level"].whole(1)));
    _premium->set_visible(!profile.empty() && premium_model::active(profile));
}

// The server's present time is its last stated time plus what has passed here since. With
// server_time 1000 received at 50 and a clock of 53.2, now is 1003.2; a moment of 1010 is 6.8 away
// and gives 7. The upper bound keeps the number within an int.
int profile_view::seconds_until(const Value& moment) const {
    const double now = _account["server_time"].real() + Clock::now() - _received;
    return static_cast<int>(std::clamp(std::ceil(moment.real() - now), 0.0, 1e6));
}

void profile_view::send(std::string_view action, const Value& fields) {
    if (busy() || !service)
        return;
    Value command = Value::record({{"action", action}});
    // The last lost command is taken out and compared without its number. The same action with the
    // same fields gets the old number again; anything else gets a new one, and the lost command is
    // forgotten. So A lost and then A repeats the number, while A lost, then B, then A doesn't.
    command.merge(fields);
    // The server knows a repeated command by its number.
    Value unanswered = std::exchange(_unanswered, {});
    const Value number = unanswered["request_id"];
    unanswered.remove("request_id");
    command.set("request_id", unanswered == command ? number : random_hex(REQUEST_BYTES));
    _sent = command;
    safe_layout::end_typing();
    set_busy(true);
    say("Сохраняем…");
    // If the failure was already reported during the call, _fail has cleared busy, and the second
    // check keeps it from being reported twice.
    if (!service->request_account(command) && busy())
        _fail({"Дождитесь завершения текущего действия и повторите запрос.", request_failure::Kind::not_sent});
}

// An answer that comes while _sent is held counts as the answer to that command, which is why
// neither the timer nor show_section reads while busy. For a plain read the action is empty.
void profile_view::show_account(const Value& account) {
    const bool first = _account.empty();
    const std::string action = std::exchange(_sent, {})["action"].text();
    _account = account;
    _received = Clock::now();
    set_busy(false);
    _show_player();
    // The session is handed over before the program starts again. The plates hear neither done nor
    // refreshed.
    if (action == "swap_character") {
        say("Меняем персонажа…");
        service->hand_over();
        return boot::start_over();
    }
    // The regular reads leave the line alone and emit no done. The first account does both, with
    // an empty action. The line is set before done, so a plate that answers with its own text
    // isn't wiped out.
    if (first || !action.empty()) {
        say(action == "request_code" ? "Код уже отправлен. Проверьте почту. " + main::letter_box() : "");
        done.emit(action);
    }
    refreshed.emit();
}

void profile_view::_fail(const request_failure& failure) {
    const Value command = std::exchange(_sent, {});
    set_busy(false);
    if (command.empty()) {
        // What is read again in a moment fails silently.
        if (!failure.passing())
            say(failure.message);
        return;
    }
    // Kept together with its request_id, which send needs to recognise the repetition.
    if (failure.retryable())
        _unanswered = command;
    say("");
    refused.emit(command["action"].text(), failure.code);
    refreshed.emit();
    show_error(failure.message);
}
