// What people are seen in: which drawings are chosen, and how they are put together.
#include "Data/Models/game_data.h"
#include "Platform/Core/random.h"
#include "Systems/Retro/Figures/figure_composer.h"
#include "Systems/Retro/Figures/retro_appearance.h"
#include "Tests/read_json.h"

namespace {

// A wardrobe without pictures: a set whose jacket is also drawn without its armour, and one of the arena.
Value small_wardrobe() {
    Value body = read_json(R"({"texture": "", "facing": [0, 1, 1, 1, 0], "walk": []})");
    Value views = Value::list(std::vector<Value>(5, read_json("[0, 0, 20, 40, 0, 8, 20, 10, 10, 6, 14]")));
    body.set("walk", Value::list({views, views, views}));
    Value table = read_json(R"({
        "base": "body", "sources": {}, "gloves": {"mittens": [90, 60, 40]},
        "held": {"classes": {"smg": [], "axe": [], "fists": [], "carbine": []}},
        "overlays": {"head": {"items": {"cap": []}}, "vest": {"items": {"plate": [], "lens_plate": []}}},
        "items": {
            "coat": {"layer": "coat", "slot": "chest"}, "jeans": {"layer": "jeans", "slot": "legs"},
            "lens_coat": {"layer": "lens", "slot": "chest", "set_sheet": "lens"},
            "lens_plate": {"layer": "vests", "slot": "armor", "set_sheet": "lens"},
            "plate": {"layer": "vests", "slot": "armor"}, "cap": {"layer": "hats", "slot": "head"},
            "lost_cap": {"layer": "hats", "slot": "head"}, "mittens": {"layer": "gloves", "slot": "hands"},
            "pale_gloves": {"layer": "gloves", "slot": "hands"}, "pvp_1_b_chest": {"layer": "coat", "slot": "chest"}}})");
    for (const char* key : {"body", "unarmed/body", "coat", "jeans", "lens", "jacket/lens"})
        table.set({"sources", key}, body);
    return table;
}

class clothes : public testing::Test {
protected:
    ~clothes() override { game_data::restore(); }
};

}

TEST_F(clothes, are_chosen_by_what_is_worn_and_held) {
    game_data::replace("wear_layers.json", small_wardrobe());
    struct Case {
        const char* what;
        const char* worn;
        const char* weapon;
        const char* look;
    };
    const Case cases[] = {
        {"nothing", "{}", "", "unarmed/body|unarmed/body|unarmed/body||fists|||||||||"},
        {"a coat, jeans and a cap", R"({"chest": {"definition_id": "coat"}, "legs": "jeans", "head": "cap"})", "",
         "coat|jeans|unarmed/body||fists|||cap||||||"},
        {"what nobody drew", R"({"chest": "toga", "head": "lost_cap", "legs": 7})", "",
         "unarmed/body|unarmed/body|unarmed/body||fists|||||||||"},
        {"the arena's other side", R"({"chest": "pvp_1_g_chest"})", "",
         "coat|unarmed/body|unarmed/body||fists|||||||||"},
        {"a jacket with the armour of its set", R"({"chest": "lens_coat", "armor": "lens_plate"})", "",
         "lens|unarmed/body|unarmed/body||fists|||||||||"},
        {"the same with another", R"({"chest": "lens_coat", "armor": "plate"})", "",
         "jacket/lens|unarmed/body|unarmed/body||fists|||||plate||||"},
        {"gloves without a colour over others", R"({"hands": "mittens", "spare": "pale_gloves"})", "",
         "unarmed/body|unarmed/body|unarmed/body||fists|||||||||"},
        {"a rifle that is put away", R"({"primary_weapon": "sks"})", "unarmed",
         "unarmed/body|unarmed/body|unarmed/body||fists|||||||||"},
        {"a rifle that nobody drew", R"({"primary_weapon": "ak47_custom"})", "",
         "unarmed/body|unarmed/body|unarmed/body||carbine|||||||||"},
        {"a pistol that nobody drew", "{}", "tt", "unarmed/body|unarmed/body|unarmed/body||fists|||||||||"},
        {"an axe, by its picture", "{}", "fire_axe", "unarmed/body|unarmed/body|unarmed/body||axe|||||||||fire_axe"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(retro_appearance::key_of(read_json(c.worn), c.weapon), std::string("gear/") + c.look) << c.what;
}

TEST_F(clothes, are_ready_ones_where_the_wardrobe_is_broken) {
    Value broken = small_wardrobe();
    broken.set({"sources", "body", "walk", 1, 2, 5}, 4000);
    game_data::replace("wear_layers.json", broken);
    struct Case {
        const char* worn;
        const char* sheet;
    };
    const Case cases[] = {
        {"{}", "wear/wear_field_jacket"},
        {R"({"chest": "quilted_jacket", "feet": "dozor_feet"})", "wear/wear_quilted_jacket"},
        {R"({"chest": "quilted_jacket", "feet": "dozor_feet", "head": "dozor_head"})", "wearset/set_dozor"},
        {R"({"feet": "dozor_feet", "chest": "turbine_chest", "head": "dozor_head", "legs": "turbine_legs"})",
         "wearset/set_dozor"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(retro_appearance::key_of(read_json(c.worn)), c.sheet);
        EXPECT_FALSE(retro_appearance::look(read_json(c.worn)).walk);
        EXPECT_TRUE(RetroActor::has_sprite(c.sheet));
    }
}

// Every thing of the game on somebody: he is one piece from head to feet, and no mark of the drawings is left on him.
TEST_F(clothes, hold_together) {
    std::map<std::string, std::vector<std::string>> that_fit;
    for (const Value& item : game_data::parsed("items.json")["items"].items())
        for (const Value& slot : item["slots"].items())
            that_fit[slot.text()].push_back(item["id"].text());
    for (size_t i = 0; i < 24; i++) {
        Value worn = Value::record();
        for (const auto& [slot, all] : that_fit)
            if ((i + slot.size()) % 3 != 0)
                worn.set(slot, all[i % all.size()]);
        const wear_layers::LookParts parts = wear_layers::parts(worn);
        figure_composer composer(wear_layers::table(), parts);
        for (const figure_composer::Sheet& sheet : {composer.walk(), composer.action(false)})
            for (const Value& row : sheet.form["frames"].items())
                for (const Value& cell : row.items()) {
                    const Image seen =
                        sheet.picture.part({static_cast<int>(cell[0].whole()), static_cast<int>(cell[1].whole()),
                                            static_cast<int>(cell[2].whole()), static_cast<int>(cell[3].whole())});
                    ASSERT_GT(seen.height(), 20);
                    int gaps = 0, marks = 0;
                    const Area drawn = seen.drawn();
                    for (int y = drawn.y; y < drawn.y + drawn.height; y++) {
                        bool any = false;
                        for (int x = 0; x < seen.width(); x++) {
                            any |= seen.at(x, y).a > 0;
                            marks += seen.at(x, y).a != 0 && seen.at(x, y).a != 255;
                        }
                        gaps += !any;
                    }
                    EXPECT_EQ(gaps, 0) << wear_layers::look_key(worn);
                    EXPECT_EQ(marks, 0) << wear_layers::look_key(worn);
                }
    }
}

TEST(figure_composer, closes_narrow_gaps_above_boots_and_drops_specks) {
    constexpr Pixel CLOTH = {90, 80, 60, 255}, LEATHER = {40, 30, 20, 255};
    for (const int gap : {4, 5}) {
        Image canvas(3, 12);
        canvas.fill({0, 0, 3, 2}, CLOTH);
        figure_composer::bridge(canvas, Image(3, 4, LEATHER), 0, 2 + gap);
        EXPECT_EQ(canvas.at(1, 2), gap == 4 ? LEATHER : Pixel{}) << gap;
    }
    Image canvas(20, 12);
    canvas.fill({4, 5, 2, 2}, CLOTH);
    canvas.fill({10, 5, 5, 1}, CLOTH);
    canvas.fill({0, 8, 2, 1}, CLOTH);
    figure_composer::drop_specks(canvas, 1, canvas.area());
    EXPECT_EQ(canvas.at(4, 5), Pixel{});
    EXPECT_EQ(canvas.at(10, 5), CLOTH);
    EXPECT_EQ(canvas.at(0, 8), CLOTH);
}
