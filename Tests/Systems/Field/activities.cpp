// Somebody does all that there is to do in the field, on a line that swallows an answer each time: nothing is paid,
// taken or counted twice.
#include "Data/Models/anomaly_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Systems/Field/anomaly_madness.h"
#include "Systems/Field/canvas.h"
#include "Systems/Retro/View/retro_field.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/Systems/Field/played_field.h"

namespace {

class busy_day : public PlayedField, public testing::WithParamInterface<bool> {
protected:
    busy_day() : PlayedField(GetParam()) {}

    // The next answer to that command is lost on its way; with "drop" the command itself.
    void lose(const char* action, const char* what = "lose") {
        Value rules = Value::list({Value::record({{"on", action}, {"do", what}, {"times", 1}})});
        for (const Value& rule : line.items())
            rules.add(rule);
        troubles(rules);
    }
    // What is wrong with it all the time.
    Value line = Value::list();
    int64_t owned(std::string_view item) const { return rows::owned(page->profile["inventory"], item); }
    // Put down there as developers do.
    void stand(const char* map, const Value& room, const Value& point) {
        arrange({{Value::list({"travel", "map_id"}), map},
                 {Value::list({"location"}), map},
                 {Value::list({"travel", "cordon", "room"}), room},
                 {Value::list({"travel", "cordon", "point"}), point}});
        ASSERT_TRUE(play_until([&] { return page->canvas->map_id == map && !page->loading(); }));
        play_on(0.3);
    }
    void stand_at(const char* map, const char* object) {
        stand(map, "yard", rows::find(geometry::objects("yard", map), "id", object)["point"]);
    }
    void arm() {
        // Hardy enough for any pack that comes by.
        arrange({{Value::list({"level"}), 60}, {Value::list({"base_stats", "health"}), 3000}},
                Value::record({{"assault_rifle", 1}, {"ammo_rifle", 500}}));
        wear("assault_rifle", "primary_weapon");
        tap("primary_weapon");
        play_on(2.5);
    }
    // Until nobody is left who minds him.
    void fight_off(const std::function<bool()>& done) {
        for (int tries = 0; tries < 60 && (!done() || phase() == "field"); tries++) {
            arrange({{Value::list({"health"}), page->profile["stats"]["health"]}});
            fight(4);
            // Some have run, or haven't seen him.
            for (const auto& [id, row] : page->canvas->enemy_rows)
                if (row.body["health"].whole() > 0) {
                    walk_to(row.point, 250);
                    break;
                }
        }
        ASSERT_TRUE(done());
    }
    // The marker of a bar stands in the green, as the player sees it.
    bool in_the_green(const Value& bar) const {
        const double at = page->canvas->world_time - bar["started_at"].real();
        return bar.is_record() && at > 0 &&
               std::abs(anomaly_model::marker(bar, at) - bar["center"].real()) < 0.3 * bar["width"].real();
    }
    // Presses each step in the green, by the trigger, since neither mouse nor thumb reaches the bar. The second press
    // never arrives, and of the third nobody hears what came of it. All answers are late, and yet what the player saw
    // counts.
    void play_bar(const char* section, const char* key, const char* action) {
        const auto bar = [&]() -> const Value& { return page->profile[section][key]; };
        line.add(Value::record({{"do", "delay"}, {"seconds", 0.15}}));
        troubles(line);
        in_real_time = true;
        for (int presses = 1; bar().is_record() && presses < 15; presses++) {
            ASSERT_TRUE(play_until([&] { return in_the_green(bar()) || !bar().is_record(); }));
            if (!bar().is_record())
                break;
            const Value step = bar()["step"], shots = field()["shot_id"];
            if (presses == 2 || presses == 3)
                lose(action, presses == 2 ? "drop" : "lose");
            fire(true);
            play_on(0.05);
            fire(false);
            for (double waited = 0; waited < 1 && bar()["step"] == step; waited += 0.1)
                play_on(0.1);
            EXPECT_EQ(field()["shot_id"], shots);
        }
        in_real_time = false;
        line = Value::list();
        troubles(line);
    }
};

}

TEST_P(busy_day, a_heap_is_emptied_once) {
    begin("Везучий");
    stand("razdolye", "yard", Value::list({2100, 2400}));
    use("Сухие");
    ASSERT_TRUE(play_until([&] { return page->canvas->encounter["phase"].view() == "search_loot"; }));
    const Value found = page->canvas->encounter["loot"][0];
    lose("finish");
    play_on(0.5);
    press("ЗАБРАТЬ ВСЁ");
    ASSERT_TRUE(play_until([&] { return page->canvas->encounter.empty(); }));
    EXPECT_EQ(owned(found["id"].view()), found["count"].whole()) << json::write(found);
}

TEST_P(busy_day, a_driver_and_a_boatman_are_paid_once) {
    begin("Путник");
    arrange({{Value::list({"level"}), 60},
             {Value::list({"rubles"}), 1000},
             {Value::list({"campaign", "visits", "oparino"}), 1.0}});
    stand_at("razdolye", "guide");
    lose("cordon_guide");
    use("Проводник");
    picture("guide");
    press("Ехать");
    ASSERT_TRUE(play_until([&] { return page->canvas->map_id == "oparino" && !page->loading(); }));
    EXPECT_EQ(page->profile["rubles"].whole(), 920);
    stand_at("oparino", "ferry");
    lose("cordon_ferry");
    use("Лодка");
    picture("ferry");
    press("Плыть");
    ASSERT_TRUE(play_until([&] { return page->canvas->map_id == "rot_marsh" && !page->loading(); }));
    EXPECT_EQ(page->profile["rubles"].whole(), 570);
}

TEST_P(busy_day, a_fish_is_caught_once) {
    begin("Рыбак");
    arm();
    arrange({}, Value::record({{"rod_willow", 1}, {"bait_worm", 6}}));
    stand_at("oparino", "float_near");
    use("Заводь");
    arrange({{Value::list({"pvp"}), Value::record({{"combat_until", server_time(page->profile) + 5}})}});
    EXPECT_FALSE(page->needs_mouse()) << "somebody shoots at him";
    play_on(5);
    const Value bag = page->profile["inventory"];
    for (int tries = 0; tries < 5 && page->profile["fishing"]["result"]["kind"].view() != "caught"; tries++) {
        const int64_t casts = page->profile["fishing"]["seq"].whole();
        if (!page->find<Control>("FishingPanel")->visible())
            use("Заводь");
        picture("tackle");
        lose("cordon_cast");
        press("ЗАКИНУТЬ");
        ASSERT_TRUE(play_until([&] { return page->profile["fishing"]["seq"].whole() > casts; }));
        EXPECT_EQ(page->profile["fishing"]["seq"].whole(), casts + 1);
        ASSERT_TRUE(play_until([&] { return page->retro->fishing->bite; }));
        picture("bite");
        fire(true);
        fire(false);
        ASSERT_TRUE(play_until([&] { return page->profile["fishing"]["reel"].is_record(); }));
        play_on(0.3);
        picture("reel");
        play_bar("fishing", "reel", "cordon_reel");
    }
    EXPECT_EQ(page->profile["fishing"]["result"]["kind"].text(), "caught");
    const std::string fish = page->profile["fishing"]["result"]["item_id"].text();
    EXPECT_EQ(owned(fish), rows::owned(bag, fish) + 1) << fish;
}

TEST_P(busy_day, a_shard_is_captured_once) {
    begin("Ловец");
    arm();
    arrange({}, Value::record({{"detector_vector", 1}}));
    wear("detector_vector", "device_1");
    Value all = anomaly_model::active(page->canvas->world_time);
    all.sort([](const Value& a, const Value& b) { return a["expires_at"].real() > b["expires_at"].real(); });
    const Value open = all[0];
    arrange({{Value::list({"anomaly"}), Value::record({{"id", open["id"]}, {"room", open["room"]}, {"inside", true}})},
             {Value::list({"travel", "map_id"}), "world"},
             {Value::list({"location"}), "world"},
             {Value::list({"travel", "cordon", "room"}), open["room"]},
             {Value::list({"travel", "cordon", "point"}), Value::list({1152, 1290})}});
    ASSERT_TRUE(play_until([&] { return page->canvas->map_id == "world" && !page->loading(); }));
    const auto hunt = [&]() -> const Value& { return page->profile["anomaly"]; };
    for (int tries = 0; tries < 60 && !hunt().has("shard"); tries++) {
        ASSERT_TRUE(play_until([&] { return hunt()["scan"].has("center"); }));
        walk_to(to_point(hunt()["scan"]["center"]), 60);
        play_on(2);
    }
    ASSERT_TRUE(hunt().has("shard")) << json::write(hunt());
    const std::string shard = hunt()["shard"]["item_id"].text();
    walk_to(to_point(hunt()["shard"]["point"]), 50);
    look_at(to_point(hunt()["shard"]["point"]));
    lose("cordon_capture");
    picture("shard");
    use("Захватить");
    ASSERT_TRUE(play_until([&] { return hunt()["capture"].is_record(); }));
    play_on(1);
    picture("capture");
    play_bar("anomaly", "capture", "cordon_press");
    EXPECT_EQ(hunt()["result"]["kind"].text(), "captured");
    EXPECT_EQ(owned(shard), 1);
}

// Once its guards are dead.
TEST_P(busy_day, a_tower_takes_one_fuse) {
    begin("Радист");
    arm();
    arrange({{Value::list({"campaign", "quests", "radio_siberia"}),
              Value::record({{"stage", 0}, {"accepted_at", 1}, {"done", false}})}},
            Value::record({{"radio_fuse", 2}}));
    stand_at("burned_ozerki", "relay");
    fight_off([&] { return field()["radio"]["cleared"].boolean(); });
    const Point node = to_point(rows::find(geometry::objects("yard", "burned_ozerki"), "id", "relay")["point"]);
    lose("radio_finish");
    const auto is_repaired = [&] { return page->profile["radio"]["repaired"].contains("tower_ozerki"); };
    const auto* tower = page->find<Control>("RadioRepair");
    // Whole packs come by now and then.
    for (int tries = 0; tries < 20 && !is_repaired(); tries++) {
        fight_off([] { return true; });
        walk_to(node, 50);
        play_on(0.5);
        if (!tower->visible())
            continue;
        hold_on("RepairTower", "interact", true);
        // One lost word costs nothing.
        lose("radio_hold");
        for (double held = 0; held < 30 && tower->visible(); held += 0.5) {
            play_on(0.5);
            if (held == 5)
                picture("tower");
        }
        hold_on("RepairTower", "interact", false);
    }
    EXPECT_TRUE(is_repaired());
    EXPECT_EQ(owned("radio_fuse"), 1);
}

TEST_P(busy_day, a_coded_door_opens_at_the_second_try) {
    begin("Взломщик");
    arm();
    stand("uley", "core_lobby", Value::list({164, 200}));
    // The guard comes while he types: then he sees the room again.
    use("Комната 94");
    ASSERT_TRUE(play_until([&] { return sees("CodeLock"); }));
    ASSERT_TRUE(play_until([&] { return phase() == "field" && !sees("CodeLock"); }));
    fight_off([&] {
        return std::ranges::none_of(page->canvas->enemy_rows,
                                    [](const auto& row) { return row.second.body["health"].whole() > 0; });
    });
    walk_to({164, 200}, 20);
    play_on(1);
    const auto type = [&](std::string_view code) {
        for (const char digit : code)
            press(std::string(1, digit).c_str());
        press("ВВОД");
    };
    use("Комната 94");
    picture("code");
    type("12345678");
    ASSERT_TRUE(play_until([&] { return page->profile["campaign"]["codes"]["room_94"]["attempts"].whole() == 1; }));
    play_on(0.5);
    picture("denied");
    lose("cordon_code");
    type("26154112");
    ASSERT_TRUE(play_until([&] { return page->profile["campaign"]["codes"]["room_94"]["opened_at"].real() > 0; }));
    EXPECT_EQ(page->profile["campaign"]["codes"]["room_94"]["attempts"].whole(), 2);
    play_on(2);
    use("Комната 94");
    ASSERT_TRUE(play_until([&] { return page->canvas->room == "room_94"; }));
}

TEST_P(busy_day, goes_back_to_the_camp_beside_the_road) {
    begin("Турист");
    arrange({}, Value::record({{"camp_kit", 1}}));
    stand("zone_razdolye__oparino", "yard", Value::list({1480, 1034}));
    const auto camps = [this] { return page->canvas->room == "camp" && !page->loading(); };
    session().inventory_action(
        "use", rows::find(page->profile["inventory"], "definition_id", "camp_kit")["instance_id"].text());
    ASSERT_TRUE(play_until(camps));
    ASSERT_TRUE(walk_to(to_point(rows::find(geometry::objects("camp", "world"), "id", "path")["point"])));
    use("Обратно на дорогу");
    ASSERT_TRUE(play_until([&] { return page->canvas->room == "yard" && !page->loading(); }));
    // A friend who stands there is spoken to first.
    game.play("Сосед");
    const Point here = page->canvas->point, there = here + Point{60, 0};
    const char* road = "zone_razdolye__oparino";
    const Value place = Value::list({Value::list({Value::list({"travel", "map_id"}), road}),
                                     Value::list({Value::list({"location"}), road}),
                                     Value::list({Value::list({"travel", "cordon", "room"}), "yard"}),
                                     Value::list({Value::list({"travel", "cordon", "point"}), to_value(there)})});
    ASSERT_FALSE(game.server->arrange(Value::record({{"player", "Сосед"}, {"set", place}})).is_null());
    watch = [&] { look_at(there); };
    EXPECT_TRUE(play_until([&] { return page->interact->text() == "Сосед"; })) << page->interact->text();
    watch = [&] { look_at(here - Point{60, 0}); };
    ASSERT_TRUE(play_until([&] { return page->interact->text() == "Ваш лагерь"; })) << page->interact->text();
    watch = [] {};
    use("Ваш лагерь");
    EXPECT_TRUE(play_until(camps));
}

INSTANTIATE_TEST_SUITE_P(with, busy_day, testing::Bool(),
                         [](const auto& form) { return form.param ? "keys" : "fingers"; });

using madness = Screened;

TEST_F(madness, plays_each_event_once_and_none_of_old) {
    const auto after = [](int64_t events) {
        return Value::record({{"anomaly", Value::record({{"event", Value::record({{"seq", events}})}})}});
    };
    auto* scene = root().add<anomaly_madness>();
    scene->observe({}, after(5));
    EXPECT_FALSE(scene->playing());
    scene->observe(after(5), after(7));
    EXPECT_TRUE(scene->playing());
    const auto go_on = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.05)
            pass(0.05);
    };
    go_on(3);
    // One that comes meanwhile is part of it.
    scene->observe(after(7), after(8));
    go_on(4.5);
    EXPECT_FALSE(scene->playing());
    EXPECT_FALSE(scene->visible());
    scene->observe(after(8), after(8));
    EXPECT_FALSE(scene->playing());
}
