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

std::function<void(Control&)> page(int64_t level, const char* tab) {
    return [=](Control& window) { open_with(window, fighter(level, level < 100 ? 1000 : 1724), tab); };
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

// --- What comes of a search

Value card(const char* id, const char* name, int64_t level, int64_t rating, const char* weapon) {
    return Value::record({{"id", id},
                          {"name", name},
                          {"level", level},
                          {"rank", arena_model::rank_at(rating)},
                          {"rating", rating},
                          {"gear", 148},
                          {"weapon", 71},
                          {"weapon_id", weapon},
                          {"equipment", Value::record({{"head", level > 20 ? "dozor_head" : "ushanka"},
                                                       {"chest", level > 23 ? "quilted_jacket" : "field_jacket"}})}});
}

Value match(const char* mode, const Value& cards) {
    return Value::record({{"id", "5"},
                          {"mode", mode},
                          {"self", "1"},
                          {"cards", cards},
                          {"ready", Value::list({"2"})},
                          {"fair", 94},
                          {"name", "Колос · изделие 773"},
                          {"expires", NOW + 13},
                          {"seconds", 20},
                          {"server_time", NOW}});
}

Value pair() {
    return Value::list({card("2", "Мама Дима", 24, 1842, "assault_rifle"), card("1", LONGEST_NAME, 23, 1724, "sks")});
}

void show_window(Control& window, const char* page, const Value& arena, const Value& finder = Value::record(),
                 const Value& duel = {}) {
    Value told = answer(arena, finder);
    if (!duel.is_null())
        told.set({"social", "duel"}, duel);
    gallery_device::open(window, page, gallery_device::owner(), told);
}

std::function<void(Control&)> found(const char* mode) {
    return [=](Control& window) {
        Value arena = fighter(100, 1724);
        arena.set("match", match(mode, pair()));
        show_window(window, "arena", arena);
    };
}

void open_gathering(Control& window) {
    Value cards = pair();
    for (const char* name : {"Лис", "Мама Дима", "Ширококрылая_Журавлиха2"})
        cards.add(card(name, name, 17, 1000, "toz"));
    show_window(window, "finder", fighter(23, 1000), Value::record({{"match", match("boss", cards)}}));
}

struct Outcome {
    const char* mode;
    bool won;
    bool draw;
    int64_t tokens;
    int64_t change;
    const char* reason;
};

std::function<void(Control&)> result(const Outcome& of) {
    return [of](Control& window) {
        constexpr int64_t RATING = 1710;
        Value arena = fighter(100, RATING);
        arena.set("result", Value::record({{"id", "9"},
                                           {"won", of.won},
                                           {"draw", of.draw},
                                           {"reason", of.reason},
                                           {"opponent", LONGEST_NAME},
                                           {"tokens", of.tokens},
                                           {"first_win", of.won},
                                           {"multiplier", of.won ? 2 : 1},
                                           {"counted", of.reason != std::string_view("left")},
                                           {"mode", of.mode},
                                           {"rank_before", arena_model::rank_at(RATING - of.change)},
                                           {"rank", arena_model::rank_at(RATING)},
                                           {"rating", RATING},
                                           {"change", of.change}}));
        show_window(window, "arena", arena);
    };
}

void open_intro(Control& window) {
    const auto actor = [](const char* name, const char* weapon) {
        return Value::record(
            {{"name", name}, {"field", Value::record({{"weapon", Value::record({{"item_id", weapon}})}})}});
    };
    show_window(
        window, "arena", fighter(100, 1724), Value::record(),
        Value::record(
            {{"id", "3"},
             {"phase", "intro"},
             {"players", Value::list({"1", "2"})},
             {"actors", Value::record({{"1", actor("Волк_07", "sks")}, {"2", actor(LONGEST_NAME, "pvp_25_b_gun")}})},
             {"arena", Value::record({{"mode", "ranked"}, {"cards", pair()}})}}));
}

// --- Great bosses

Value boss(const char* id, const char* name, const char* place, int64_t level, const char* status, int64_t waiting) {
    return Value::record({{"id", id},
                          {"name", name},
                          {"place", place},
                          {"min_level", level},
                          {"max_level", level + 14},
                          {"status", status},
                          {"until", NOW + 754},
                          {"waiting", waiting},
                          {"fits", level < 20},
                          {"closed", level > 30}});
}

void open_finder_with(Control& window, const Value& finder) {
    landscape_screen* screen =
        gallery_device::open(window, "finder", gallery_device::owner(), answer(fighter(23, 1000), finder));
    Value told = answer(fighter(23, 1000), finder);
    told.set(
        "finder_board",
        Value::record({{"server_time", NOW},
                       {"rows", Value::list({boss("izbushka_1376", "Избушка · изделие 1376", "Топи", 10, "respawn", 0),
                                             boss("kolos_773", "Колос · изделие 773", "Поле «Колоса»", 15, "", 2),
                                             boss("uley_hypernet", "Гиперсеть Улья", "Улей", 31, "battle", 0)})}}));
    screen->social_service->pretend(told);
}

void open_finder(Control& window) {
    open_finder_with(window, Value::record());
}

void open_seeking(Control& window) {
    open_finder_with(window, Value::record({{"queue", Value::record({{"boss", "kolos_773"},
                                                                     {"name", "Колос · изделие 773"},
                                                                     {"waiting", 3},
                                                                     {"need", 5},
                                                                     {"since", NOW - 9},
                                                                     {"server_time", NOW}})}}));
}

void open_way_back(Control& window) {
    open_finder_with(
        window,
        Value::record(
            {{"back", Value::record({{"place", "Энергоград. Гаражи"}, {"until", NOW + 590}, {"server_time", NOW}})}}));
}

}

std::vector<GalleryScreen> arena_screens() {
    return {{"arena", "Арена", page(23, FIGHT)},
            {"arena_early", "Арена: ниже 10 уровня", page(9, FIGHT)},
            {"arena_rated", "Арена: рейтинг", page(100, FIGHT)},
            {"arena_search", "Арена: поиск", open_search},
            {"arena_pause", "Арена: отказ и пауза", open_pause},
            {"arena_ranks", "Арена: звания", open_ranks},
            {"arena_nobody", "Арена: пустая лестница", page(23, RANKS)},
            {"arena_gear", "Арена: снаряжение", page(50, SHOP)},
            {"arena_supplies", "Арена: припасы", open_supplies},
            {"arena_purchase", "Арена: покупка", open_purchase},
            {"arena_found", "Арена: боец найден", found("duel")},
            {"arena_found_rated", "Арена: рейтинговый бой", found("ranked")},
            {"finder", "Поиск босса", open_finder},
            {"finder_search", "Поиск босса: идёт поиск", open_seeking},
            {"finder_back", "Поиск босса: дорога назад", open_way_back},
            {"arena_gathered", "Поиск босса: группа собрана", open_gathering},
            {"arena_intro", "Арена: заставка боя", open_intro},
            {"arena_win", "Арена: победа", result({"duel", true, false, 16, 0, "surrender"})},
            {"arena_loss", "Арена: поражение", result({"duel", false, false, 0, 0, ""})},
            {"arena_draw", "Арена: ничья", result({"duel", false, true, 0, 0, "time_limit"})},
            {"arena_risen", "Арена: новое звание", result({"ranked", true, false, 30, 31, ""})},
            {"arena_fallen", "Арена: звание потеряно", result({"ranked", false, false, 0, -28, "left"})}};
}
