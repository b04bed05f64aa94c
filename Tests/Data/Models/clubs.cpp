// The arena and the gangs: ranks, pay, and how their numbers read.
#include "Data/Models/arena_model.h"
#include "Data/Models/gang_model.h"
#include "Tests/Data/Models/definitions.h"

TEST(arena, places_a_fighter) {
    const Definitions definitions = {
        {"arena.json", R"({"rating": {"start": 1000}, "tokens": {"duel_win": 2, "ranked_win": 5,
        "first_win_bonus": 10}, "ranks": [{"from": 0}, {"from": 1100}, {"from": 1300}]})"_json}};
    struct Case {
        double rating;
        int64_t rank;
        double progress;
    };
    const Case cases[] = {{1000, 1, 0}, {1050, 1, 0.5}, {900, 1, 0}, {1250, 2, 0.75}, {1100, 3, 1}, {5000, 2, 1}};
    for (const Case& c : cases)
        EXPECT_DOUBLE_EQ(arena_model::progress(c.rating, c.rank), c.progress) << c.rating << " " << c.rank;
    EXPECT_EQ(arena_model::rank(99)["from"].whole(), 1300);
    EXPECT_EQ(arena_model::rank(-1)["from"].whole(), 0);
    EXPECT_TRUE(arena_model::next_rank(3).empty());

    // To beat the strong is worth more than to beat the weak, and what one gains the other loses.
    const int64_t strong = arena_model::rating_change(1000, 1400, 1), weak = arena_model::rating_change(1400, 1000, 1);
    EXPECT_GT(strong, 2 * weak);
    EXPECT_GT(weak, 0);
    EXPECT_EQ(arena_model::rating_change(1400, 1000, 0), -strong);

    EXPECT_EQ(arena_model::pay("ranked", true, 0).total, 15);
    EXPECT_EQ(arena_model::pay("duel", false, 3).total, 6);
    EXPECT_EQ(arena_model::mode_for(9), "");
    EXPECT_EQ(arena_model::mode_for(10), "duel");
    EXPECT_EQ(arena_model::mode_for(100), "ranked");
}

TEST(arena, knows_its_gear) {
    const Definitions definitions = {
        {"arena.json",
         R"({"gear": [{"id": "pvp_wolf_b", "accent": "ff0000", "pieces": [["pvp_wolf_b_head", 5], ["pvp_wolf_b_axe", 9]]}]})"_json},
        {"character_stats.json", R"({"stats": [], "set_bonus": {"full": 0.5, "tiers": []}})"_json},
        {"items.json", R"({"items": [
            {"id": "pvp_wolf_b_head", "equipment_set": "pvp_wolf_b", "pvp": {"resilience": 10, "power": 30}},
            {"id": "pvp_wolf_b_axe", "equipment_set": "pvp_wolf_b", "pvp": {"power": 5}}]})"_json}};
    const Value set = arena_model::gear_set("pvp_wolf_b");
    EXPECT_DOUBLE_EQ(arena_model::set_pvp(set).resilience, 15);
    EXPECT_DOUBLE_EQ(arena_model::set_pvp(set).power, 50);
    EXPECT_EQ(arena_model::accent("pvp_wolf_b_axe"), rgb(0xff0000));
    EXPECT_EQ(arena_model::accent("wolf_axe"), rgb(0xffffff));
    const Value profile = R"({"equipment": {"head": {"definition_id": "pvp_wolf_b_head"}, "melee": null},
        "inventory": [{"definition_id": "pvp_wolf_b_head"}], "bank": {"items": [{"definition_id": "pvp_wolf_b_axe"}]}})"_json;
    EXPECT_EQ(arena_model::owned_count(profile, set), 2);
}

TEST(arena, writes_numbers_as_players_read_them) {
    EXPECT_EQ(arena_model::ratio(1.5), "1,50");
    EXPECT_EQ(arena_model::percent(12.5), "+12,5%");
    EXPECT_EQ(arena_model::clock(59.2), "01:00");
    EXPECT_EQ(arena_model::clock(-3), "00:00");
    EXPECT_EQ(arena_model::clock(6000), "100:00");
}

TEST(gang, opens_rooms_and_finds_places) {
    const Definitions definitions = {{"gangs.json", R"({"colors": ["112233", "445566"], "levels": [{"n": 1}, {"n": 2}],
        "hq": {"npcs": {"medic": 3}, "lands": "wilds", "green_zones": [{"id": "camp", "point": [100, 100], "radius": 50}]},
        "capture": {"radius": 10}, "territories": [{"id": "mill", "point": [0, 0]}]})"_json}};
    EXPECT_EQ(gang_model::color(99), rgb(0x445566));
    EXPECT_EQ(gang_model::color(-1), rgb(0x112233));
    EXPECT_EQ(gang_model::level_row(0)["n"].whole(), 1);
    EXPECT_EQ(gang_model::level_row(7)["n"].whole(), 2);
    EXPECT_TRUE(gang_model::npc_open(Value(), "foma"));
    EXPECT_FALSE(gang_model::npc_open(R"({"gang": {"level": 2}})"_json, "medic"));
    EXPECT_TRUE(gang_model::npc_open(R"({"gang": {"level": 3}})"_json, "medic"));
    EXPECT_EQ(gang_model::green_at("wilds", "yard", {130, 140})["id"].text(), "camp");
    EXPECT_TRUE(gang_model::green_at("wilds", "yard", {130, 141}).empty());
    EXPECT_TRUE(gang_model::green_at("wilds", "cellar", {100, 100}).empty());
    EXPECT_EQ(gang_model::territory_at({6, 8})["id"].text(), "mill");
}

TEST(gang, writes_income_and_time) {
    const Definitions definitions = {
        {"gangs.json", R"({"resources": [{"id": "scrap", "name": "Металлолом", "unit": "кг"}]})"_json}};
    EXPECT_EQ(gang_model::income_text(R"({"income": {"money": 500, "scrap": 3, "xp": 20}})"_json),
              "500 ₽, 3 кг металлолом, 20 опыта в час");
    EXPECT_EQ(gang_model::money(0), "0 ₽");
    EXPECT_EQ(gang_model::money(1000), "1 000 ₽");
    EXPECT_EQ(gang_model::money(-1234567), "-1 234 567 ₽");
    struct Case {
        double seconds;
        const char* text;
    };
    const Case cases[] = {{172800, "2 дн."}, {172799, "47 ч 59 мин"}, {3599, "59 мин"}, {59.9, "59 с"}, {-5, "0 с"}};
    for (const Case& c : cases)
        EXPECT_EQ(gang_model::left_text(c.seconds), c.text) << c.seconds;
}
