// The arena: its page, what the player meets on the way to a fight, and who goes to a great boss with him.
#include "Data/Models/arena_model.h"
#include "Data/Models/item_catalog.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/social_service.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

constexpr double NOW = 1.7e9;
constexpr const char* LONGEST_NAME = "Ширококрылый_Журавлёнок1";
constexpr const char *FIGHT = "", *RANKS = "ArenaTab_ranks", *SHOP = "ArenaTab_shop";

Value fighter(int64_t level, int64_t rating) {
    return Value::record({{"rank", arena_model::rank_at(rating)},
                          {"rating", rating},
                          {"peak", rating},
                          {"kills", 148},
                          {"deaths", 97},
                          {"kd", 1.53},
                          {"wins", 152},
                          {"losses", 101},
                          {"first_win_ready", level < 100},
                          {"multiplier", level < 100 ? 1 : 3},
                          {"level", level},
                          {"tokens", 62},
                          {"server_time", NOW}});
}

Value answer(const Value& arena, const Value& finder = Value::record()) {
    const Value self = Value::record({{"id", "1"}, {"name", "Волк_07"}, {"level", 23}, {"online", true}});
    return Value::record(
        {{"social", Value::record({{"server_time", NOW}, {"self", self}, {"arena", arena}, {"finder", finder}})},
         {"social_revision", "1"}});
}

Value ladder() {
    constexpr const char* NAMES[] = {LONGEST_NAME, "Лис", "Мама Дима", "Щ", "Волк_07"};
    Value rows = Value::list();
    for (int i = 0; i < 30; i++)
        rows.add(Value::record({{"place", i + 1},
                                {"rank", arena_model::rank_at(2010 - 32 * i)},
                                {"name", NAMES[i % 5]},
                                {"rating", 2010 - 32 * i},
                                {"me", i % 5 == 4}}));
    return rows;
}

landscape_screen* open_with(Control& window, const Value& arena, const char* tab) {
    Value owner = gallery_device::owner();
    owner.set("level", arena["level"]);
    owner.add("inventory", item_catalog::make_instance("pvp_10_b_head", "won"));
    landscape_screen* screen = gallery_device::open(window, "arena", owner, answer(arena));
    if (*tab)
        screen->page()->find<Button>(tab)->click();
    return screen;
}

template <int LEVEL, const char* const& TAB>
void open_page(Control& window) {
    open_with(window, fighter(LEVEL, LEVEL < 100 ? 1000 : 1724), TAB);
}

void open_ranks(Control& window) {
    landscape_screen* screen = open_with(window, fighter(100, 1724), RANKS);
    Value told = answer(fighter(100, 1724));
    told.set("arena_ladder", ladder());
    screen->social_service->pretend(told);
}

void open_supplies(Control& window) {
    open_with(window, fighter(10, 1000), SHOP)->page()->find<Button>("ArenaShelfSupplies")->click();
}

void open_purchase(Control& window) {
    open_with(window, fighter(10, 1000), SHOP)->page()->find<Button>("ArenaBuy_pvp_10_b_hands")->click();
}

void open_search(Control& window) {
    Value searching = fighter(23, 1000);
    searching.set("queue", Value::record({{"since", NOW - 7}, {"mode", "duel"}, {"server_time", NOW}}));
    open_with(window, searching, FIGHT);
}

void open_pause(Control& window) {
    Value paused = fighter(23, 1000);
    paused.set("paused_until", NOW + 48);
    open_with(window, paused, FIGHT)
        ->social_service->failed.emit({"Вы отказались от боя или вышли из него. Поиск откроется через минуту."});
}

}

std::vector<GalleryScreen> arena_screens() {
    return {{"arena", "Арена", open_page<23, FIGHT>},
            {"arena_early", "Арена: ниже 10 уровня", open_page<9, FIGHT>},
            {"arena_rated", "Арена: рейтинг", open_page<100, FIGHT>},
            {"arena_search", "Арена: поиск", open_search},
            {"arena_pause", "Арена: отказ и пауза", open_pause},
            {"arena_ranks", "Арена: звания", open_ranks},
            {"arena_nobody", "Арена: пустая лестница", open_page<23, RANKS>},
            {"arena_gear", "Арена: снаряжение", open_page<50, SHOP>},
            {"arena_supplies", "Арена: припасы", open_supplies},
            {"arena_purchase", "Арена: покупка", open_purchase}};
}
