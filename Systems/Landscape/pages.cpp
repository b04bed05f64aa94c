/*
 * Builds the device's pages by id from one table and ties each page's signals to the screen that
 * hosts it. A lookup finds the row; its maker creates the page, gives it what it starts from, such
 * as a service or a chosen camp, and connects its signals. Many of these become requests through
 * the host's world_action, others just change the tab. The field is made apart from the table,
 * since some of its signals lead to the host's openers. The same rows supply the header's app and
 * title, so pages without a maker have rows too.
 */
#include "Systems/Landscape/pages.h"

#include <algorithm>

#include "Systems/Character/battle_pass_view.h"
#include "Systems/Character/landscape_achievements.h"
#include "Systems/Character/landscape_encyclopedia.h"
#include "Systems/Character/landscape_statistics.h"
#include "Systems/Character/landscape_stats.h"
#include "Systems/Character/landscape_talents.h"
#include "Systems/Character/reputation_view.h"
#include "Systems/Combat/landscape_combat.h"
#include "Systems/Crafting/landscape_camp.h"
#include "Systems/Crafting/landscape_professions.h"
#include "Systems/Crafting/landscape_well.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/landscape_overview.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Landscape/openers.h"
#include "Systems/Map/retro_navigator.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/Online/Arena/landscape_arena.h"
#include "Systems/Online/Arena/landscape_finder.h"
#include "Systems/Online/Gang/landscape_gang.h"
#include "Systems/Online/Phone/landscape_chat.h"
#include "Systems/Online/Phone/landscape_mail.h"
#include "Systems/Online/Phone/landscape_phone.h"
#include "Systems/Online/Trade/landscape_auction.h"
#include "Systems/Quests/landscape_quests.h"
#include "Systems/Retro/Windows/retro_return.h"
#include "Systems/Settings/landscape_menu.h"
#include "Systems/Shelter/landscape_shelter.h"
#include "Systems/Trading/black_market_view.h"

namespace {

using Host = landscape_screen;

// The page's signal becomes a request.
void hand_on(Host& host, device_page& page, Signal<std::string, Value>& signal) {
    // The lambda keeps the page by reference. In each call here the signal is a member of that
    // same page, so it doesn't fire once the page is gone.
    signal.connect(&host, [&host, &page](const std::string& action, const Value& payload) {
        host.world_action(page, action, payload);
    });
}

// Pages that ask for nothing, or only by `action_requested`.
template <class Page>
Held<device_page> plain(Host& host) {
    auto page = make<Page>();
    // Both tests are made at compile time, so a Page without `service` or `action_requested` just
    // skips that step. A signal under another name compiles as well but stays unconnected: such a
    // page needs a maker of its own.
    if constexpr (requires { page->service = host.social_service; })
        page->service = host.social_service;
    if constexpr (requires { page->action_requested; })
        hand_on(host, *page, page->action_requested);
    return page;
}

// After such a travel command the player is on his way.
template <class Page>
void travel_and_see(Host& host, Page& page) {
    // The request goes first, since it names this page and the change of tab may replace it. The
    // tab changes whatever becomes of the request; nothing here waits for an answer.
    page.travel_requested.connect(&host, [&host, &page](const std::string& action, const Value& payload) {
        host.world_action(page, action, payload);
        host.select_tab("map");
    });
}

Held<device_page> character(Host& host) {
    auto page = make<landscape_overview>();
    page->service = host.social_service;
    // This signal brings three strings instead of an action and a payload, so hand_on doesn't fit
    // and inventory_action takes them. A plain pointer is captured because `page` is a local that
    // is given away on return.
    page->action_requested.connect(
        &host,
        [&host, it = page.get()](const std::string& action, const std::string& instance, const std::string& slot) {
            host.inventory_action(*it, action, instance, slot);
        });
    hand_on(host, *page, page->pet_action_requested);
    hand_on(host, *page, page->workshop_action_requested);
    return page;
}

Held<device_page> combat(Host& host) {
    auto page = make<landscape_combat>();
    hand_on(host, *page, page->action_requested);
    // Asks nothing of the world and so makes no request; it only changes the tab.
    page->equipment_requested.connect(&host, [&host] { host.select_tab("character"); });
    return page;
}

Held<device_page> quests(Host& host) {
    auto page = make<landscape_quests>();
    hand_on(host, *page, page->action_requested);
    // Back means the map, whichever page was open before.
    page->back_requested.connect(&host, [&host] { host.select_tab("map"); });
    return page;
}

Held<device_page> gang(Host& host) {
    auto page = make<landscape_gang>();
    page->market_requested.connect(&host, [&host] {
        // The shelf belongs to the class and not to one page, so it can be set while no black
        // market exists. It has to come before select_tab, or a page made by that change would
        // miss it.
        black_market_view::first_shelf = "gang";
        host.select_tab("black_market");
    });
    travel_and_see(host, *page);
    return page;
}

Held<device_page> shelter(Host& host) {
    auto page = make<landscape_shelter>();
    // Takes the wanted panel and puts "home" back, so a wish counts for one page only; the next
    // one made without a new wish opens at "home". The wish must therefore be stored before the
    // tab is selected.
    page->panel = std::exchange(host.shelter_panel, "home");
    hand_on(host, *page, page->action_requested);
    // The signal carries no payload, so travel_and_see doesn't fit; a record made here takes that
    // place in the request.
    page->travel_requested.connect(&host, [&host, it = page.get()](const std::string& action) {
        host.world_action(*it, action, Value::record());
        host.select_tab("map");
    });
    return page;
}

Held<device_page> craft(Host& host) {
    auto page = make<landscape_professions>();
    // Taken once, as with the shelter's panel, so that a tab asked for earlier doesn't come back
    // on a later visit.
    page->tab = std::exchange(host.craft_tab, "");
    hand_on(host, *page, page->action_requested);
    return page;
}

Held<device_page> camp(Host& host) {
    auto page = make<landscape_camp>();
    // Only read, not taken: the page shows the same camp again when it is made anew. It must be
    // set before this page is made.
    page->camp_id = host.selected_camp;
    hand_on(host, *page, page->action_requested);
    return page;
}

Held<device_page> well(Host& host) {
    auto page = make<landscape_well>();
    // The field's well_requested stores the region just before it selects this tab.
    page->region_id = host.selected_well;
    hand_on(host, *page, page->action_requested);
    return page;
}

Held<device_page> navigator(Host& host) {
    auto page = make<retro_navigator>();
    travel_and_see(host, *page);
    return page;
}

// Unlike the navigator, this page's travel request leaves the tab as it is.
Held<device_page> way_back(Host& host) {
    auto page = make<retro_return>();
    hand_on(host, *page, page->travel_requested);
    return page;
}

Held<device_page> account(Host& host) {
    auto page = make<profile_view>();
    // It needs the account service, where `plain` would give the social one.
    page->service = host.account_service;
    return page;
}

Held<device_page> settings(Host& host) {
    auto page = make<landscape_menu>();
    // Passed on as the host's own signal; no request is made for it.
    page->logout_requested.connect(&host, [&host] { host.logout_requested.emit(); });
    return page;
}

// What is fixed about one page. It holds only views, literals and a function pointer, so the whole
// table can be constexpr.
struct PageRow {
    // Must be unique: the search stops at the first match, and a second row with the same id would
    // never be found.
    std::string_view id;
    // Nothing for what others make.
    Held<device_page> (*make)(Host&);
    // Several pages may share an app, as camp, well and navigator share "map", so an app doesn't
    // lead back to one page.
    const char* app;
    const char* title;
};
// A new page needs a row here, with `plain` as its maker if a service and `action_requested` are
// all it has to connect. The four rows with a null maker still answer for app and title.
constexpr PageRow ROWS[] = {
    {"device", nullptr, "", "ПРИЛОЖЕНИЯ"},
    {"map", nullptr, "map", "НАВИГАТОР"},
    {"merchant", nullptr, "auction", "ТОРГОВЛЯ"},
    {"resident", nullptr, "phone", "РАЗГОВОР"},
    {"character", character, "character", "ПЕРСОНАЖ"},
    {"combat", combat, "arena", "НАПАДЕНИЕ"},
    {"return", way_back, "map", "НАВИГАТОР"},
    {"navigator", navigator, "map", "НАВИГАТОР"},
    {"quests", quests, "quests", "ЗАДАНИЯ"},
    {"talents", plain<landscape_talents>, "talents", "ТАЛАНТЫ"},
    {"stats", plain<landscape_stats>, "stats", "ПАРАМЕТРЫ"},
    {"reputation", plain<reputation_view>, "reputation", "РЕПУТАЦИЯ"},
    {"battle_pass", plain<battle_pass_view>, "battle_pass", "БОЕВОЙ ПРОПУСК"},
    {"black_market", plain<black_market_view>, "black_market", "ЧЁРНЫЙ РЫНОК"},
    {"statistics", plain<landscape_statistics>, "statistics", "СТАТИСТИКА"},
    {"encyclopedia", plain<landscape_encyclopedia>, "encyclopedia", "ЭНЦИКЛОПЕДИЯ"},
    {"achievements", plain<landscape_achievements>, "achievements", "ДОСТИЖЕНИЯ"},
    {"craft", craft, "craft", "ПРОФЕССИИ"},
    {"camp", camp, "map", "ЛАГЕРЬ"},
    {"well", well, "map", "ИСТОЧНИК ВОДЫ"},
    {"shelter", shelter, "shelter", "УБЕЖИЩЕ"},
    {"gang", gang, "gang", "БАНДА"},
    {"arena", plain<landscape_arena>, "arena", "АРЕНА"},
    {"finder", plain<landscape_finder>, "finder", "ПОИСК БОССА"},
    {"mail", plain<landscape_mail>, "mail", "ПОЧТА"},
    {"auction", plain<landscape_auction>, "auction", "РЫНОК"},
    {"chat", plain<landscape_chat>, "chat", "ОБЩИЙ ЧАТ"},
    {"phone", plain<landscape_phone>, "phone", "СВЯЗЬ"},
    {"profile", account, "profile", "ПРОФИЛЬ"},
    {"menu", settings, "settings", "НАСТРОЙКИ"},
};

// Null for an unknown id, so callers test it before they read the row. The end of the array, which
// the search gives when nothing matches, must not be read.
const PageRow* row_of(std::string_view id) {
    const auto* found = std::ranges::find(ROWS, id, &PageRow::id);
    return found == std::end(ROWS) ? nullptr : found;
}

}

// Empty in two cases: the id has no row, or its row has no maker. "map" is found but gives an
// empty page, while "camp" runs its maker.
Held<device_page> pages::make(landscape_screen& host, std::string_view id) {
    const PageRow* row = row_of(id);
    return row && row->make ? row->make(host) : Held<device_page>();
}

Held<view> pages::make_field(landscape_screen& host) {
    // The colons are needed: inside this namespace, pages::make hides the global template.
    auto field = ::make<view>();
    hand_on(host, *field, field->travel_requested);
    hand_on(host, *field, field->radio_action_requested);
    hand_on(host, *field, field->action_requested);
    hand_on(host, *field, field->shelter_work_requested);
    // Kept by reference in the lambdas below, so the openers must live as long as these
    // connections.
    openers& doors = host.doors();
    view* it = field.get();
    field->camp_requested.connect(&host, [&doors, it](const std::string& id) { doors.open_camp(*it, id); });
    field->shelter_requested.connect(&host,
                                     [&doors, it](const std::string& slot) { doors.open_shelter_place(*it, slot); });
    field->merchant_requested.connect(&host, [&doors](const std::string& npc) { doors.open_npc(npc); });
    field->parley_requested.connect(&host, [&doors](const std::string& npc) { doors.open_parley(npc); });
    // The region is stored before the tab changes, because the well page's maker reads it from the
    // host.
    field->well_requested.connect(&host, [&host](const std::string& region) {
        host.selected_well = region;
        host.select_tab("well");
    });
    return field;
}

// An unknown id counts as its own app and comes back unchanged, while "camp" gives "map".
std::string pages::app(std::string_view shown) {
    const PageRow* row = row_of(shown);
    return row ? row->app : std::string(shown);
}

// The page's id decides the separator, not its title: "navigator" and "map" have the same title,
// but only the first gets the dot. An unknown id leaves just the prefix.
std::string pages::title(std::string_view shown) {
    const PageRow* row = row_of(shown);
    return std::string(shown == "navigator" ? "DUVIVUV · " : "DUVIVUV / ") + (row ? row->title : "");
}
