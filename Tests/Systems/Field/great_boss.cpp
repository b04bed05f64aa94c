// A group goes to a great boss: one plays the whole game over a bad line, one only sends commands, and one is played by
// the server, which is killed twice.
#include "Data/Models/adventure_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Systems/Field/canvas.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/event_toasts.h"
#include "Tests/Server/online_fighter.h"
#include "Tests/Systems/Field/played_field.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/patience.h"
#include "Tests/read_json.h"

namespace {

constexpr const char* ROAD = "zone_yurga__kemerovo";
constexpr Point BESIDE_THE_WAY = {3260, 1950};

class great_boss : public PlayedField {
protected:
    Value change(std::string_view name, Value set) {
        return game.server->arrange(Value::record({{"player", name}, {"set", std::move(set)}}))["profile"];
    }
    static Value beside_the_way(int x) {
        return read_json(worded(R"([[["location"], "%s"], [["travel", "map_id"], "%s"],
            [["travel", "cordon"], {"room": "yard", "point": [%d, 1950], "seq": 0, "direction": 0,
                                    "weapon_slot": "primary_weapon"}]])",
                                std::string(ROAD), std::string(ROAD), x));
    }
    // Strong enough for a boss that the place makes for somebody of level 18, and on the way to it.
    Value prepare(std::string_view name, int x) {
        const Value gun =
            Value::record({{"instance_id", "best"}, {"definition_id", "pvp_legend_b_gun"}, {"condition", 100.0}});
        Value wishes = read_json(R"({"give": {"ammo_rifle": 900}})");
        wishes.set("player", name);
        Value carried = game.server->arrange(wishes)["profile"]["inventory"];
        carried.add(gun);
        Value set = beside_the_way(x);
        for (const Value& one :
             read_json(R"([[["level"], 23], [["base_stats", "health"], 900], [["health"], 900]])").items())
            set.add(one);
        set.add(Value::list({Value::list({"inventory"}), carried}));
        set.add(Value::list({Value::list({"equipment", "primary_weapon"}), gun}));
        return change(name, set);
    }
    std::string told() { return read_texts(*device().notifications); }
};

}

TEST_F(great_boss, falls_to_a_group_over_a_bad_line) {
    begin("Анна");
    Fighter boris(game, "Борислав", {2350, 1250});
    ASSERT_FALSE(prepare("Анна", 3260).is_null());
    boris.profile = prepare("Борислав", 3300);
    ASSERT_FALSE(boris.profile.is_null());
    const std::string misha = boris.act("search", "", "Миша")["results"][0]["id"].text();
    session().social->act("invite_group", boris.id);
    ASSERT_TRUE(until([&] { return !boris.look()["invites"].empty(); }));
    boris.act("accept_invite", boris.look()["invites"][0]["id"]);
    session().social->act("invite_group", misha);
    const auto group = [&] { return session().social->snapshot()["group"]["members"]; };
    ASSERT_TRUE(until([&] { return group().size() == 3; }));
    ASSERT_TRUE(until([&] { return page->canvas->map_id == ROAD && !device().field_loading(); }));
    ASSERT_TRUE(until([&] { return rows::find(group(), "id", misha)["map_id"] == ROAD; }));

    troubles(read_json(R"([{"on": "cordon_zone", "do": "delay", "seconds": 1, "times": 1},
        {"on": "boss_ready_enter", "do": "lose", "times": 1}, {"on": "boss_ready_enter", "do": "repeat", "times": 1},
        {"on": "cordon_move", "do": "lose", "after": 40, "times": 2},
        {"on": "cordon_move", "do": "repeat", "after": 60, "times": 2},
        {"on": "/v1/me", "do": "delay", "seconds": 1, "times": 3}])"));
    const auto is_ready = [&] {
        const Control* enter = see("ВОЙТИ");
        return enter && enter->enabled();
    };
    // He stays in the world, however long she needs.
    int frames = 0;
    watch = [&] {
        if (++frames % 300 == 0)
            boris.look();
    };
    bool has_asked = false;
    for (const Patience patience(60); !is_ready();) {
        ASSERT_FALSE(patience.over());
        ASSERT_TRUE(fight());
        // A drone may have drawn her away, and another one comes by.
        if (!walk_to(BESIDE_THE_WAY, 12))
            continue;
        use("Поле «Колоса»");
        for (const Patience answer(3); !sees("BossReady") && phase().empty() && !answer.over();)
            wait(0.1);
        if (!sees("BossReady"))
            continue;
        if (!std::exchange(has_asked, true)) {
            picture("asked");
            game.start_again();
        }
        boris.act("boss_ready_accept", boris.look()["boss_ready"]["id"]);
        // A drone that comes by ends the question: then they ask again.
        ASSERT_TRUE(until([&] { return is_ready() || !sees("BossReady"); }));
    }
    press("ВОЙТИ");
    ASSERT_TRUE(until([&] { return page->canvas->map_id == "kolos" && !device().field_loading(); }));
    EXPECT_FALSE(sees("BossReady"));

    watch = [&] {
        if (++frames % 4 > 0)
            return;
        const Value body = boris.encounter()["field"]["bodies"][boris.prey()];
        if (boris.profile["travel"]["cordon"]["weapon"]["rounds"].whole() == 0)
            boris.ask("cordon_reload");
        boris.move(frames / 60 % 2 ? 2 : 6, !body.is_null(),
                   body.is_null() ? 0 : (to_point(body["point"]) - boris.point()).angle());
    };
    ASSERT_TRUE(walk_to({1280, 1000}) || phase() == "field");
    fight(6);
    game.start_again();
    // One of them is lost.
    change("Миша Второй", read_json(R"([[["health"], 0]])"));
    picture("fight");
    const auto has_fallen = [&] { return !page->profile["world_events"].empty(); };
    for (int i = 0; i < 10 && !has_fallen(); i++) {
        if (const EnemyRow* boss = nearest_enemy())
            walk_to(boss->point, 300);
        ASSERT_TRUE(fight(60));
    }
    ASSERT_TRUE(until([&] { return told().find("Мировой босс повержен") != std::string::npos; }));
    ASSERT_TRUE(until([&] { return boris.encounter().is_null(); }));
    watch = [] {};
    picture("won");

    // It was one fight, and each got all of it once.
    const int64_t earned = ecology_model::kill_xp(23, adventure_model::rules()["enemies"]["kolos_773"]);
    ASSERT_TRUE(until([&] { return phase().empty(); }));
    for (const Value& profile : {page->profile, boris.profile}) {
        EXPECT_EQ(profile["xp"].whole(), earned) << profile["display_name"].text();
        EXPECT_TRUE(profile["campaign"]["bosses"]["kolos_773"].boolean());
        EXPECT_TRUE(profile["travel"]["cordon"]["population"][0]["corpse_id"].is_text());
        EXPECT_EQ(profile["world_events"].size(), 1u);
    }
    EXPECT_NE(rows::find(group(), "id", misha)["map_id"].text(), "kolos");
    // Nobody needs to be asked about an empty field.
    for (const auto& [name, x] : {std::pair("Анна", 3260), std::pair("Борислав", 3300)})
        change(name, beside_the_way(x));
    boris.ask("cordon_sync", Value::record({{"running", false}}));
    EXPECT_EQ(boris.ask("cordon_zone", Value::record({{"object", "to_kolos"}})), "");
    EXPECT_EQ(boris.profile["travel"]["map_id"].text(), "kolos");
}
