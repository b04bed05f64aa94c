// What there is to do in the field, as the server judges it: shards, fish, towers, coded doors, drivers, boats, lamps.
#include <gtest/gtest.h>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Tests/local_game.h"

namespace {

class activities : public testing::Test {
protected:
    activities() {
        token = game.play("Мастер");
        profile = game.ask("/v1/me", {}, token).body["profile"];
    }

    void arrange(std::initializer_list<std::pair<const char*, Value>> changes, const Value& gifts = Value::record()) {
        Value set = Value::list();
        for (const auto& [path, value] : changes) {
            Value steps = Value::list();
            for (const std::string_view step : text_parts(path))
                steps.add(step);
            set.add(Value::list({steps, value}));
        }
        const Value wishes = Value::record({{"player", "Мастер"}, {"set", set}, {"give", gifts}});
        ASSERT_FALSE(game.server->arrange(wishes).is_null());
        look();
    }
    static std::vector<std::string_view> text_parts(std::string_view path) {
        std::vector<std::string_view> parts;
        for (size_t end = 0; end != path.npos; path = end == path.npos ? path : path.substr(end + 1)) {
            end = path.find('/');
            parts.push_back(path.substr(0, end));
        }
        return parts;
    }
    // Stands at an object of a place's outdoors.
    void stand_at(const char* map, const char* object, const Value& gifts = Value::record()) {
        const Value found = rows::find(geometry::objects("yard", map), "id", object);
        ASSERT_FALSE(found.is_null()) << object;
        arrange({{"travel/map_id", map},
                 {"location", map},
                 {"travel/cordon/room", "yard"},
                 {"travel/cordon/point", found["point"]}},
                gifts);
    }
    // The profile afterwards, or the refusal.
    std::string ask(const char* stage, const char* action, const Value& payload = Value::record()) {
        const Value before = profile;
        const LocalGame::Reply reply = game.command(token, stage, action, payload);
        if (reply.status != 200)
            return reply.body["error"].text();
        profile = reply.body["profile"];
        EXPECT_EQ(player_profile::fault(profile, before), "") << action;
        return "";
    }
    std::string travel(const char* action, const Value& payload = Value::record()) {
        return ask("travel", action, payload);
    }
    void look() { profile = game.ask("/v1/me", {}, token).body["profile"]; }
    void wait(double seconds) {
        for (double left = seconds; left > 0; left -= 0.5) {
            Clock::move(std::min(left, 0.5));
            look();
        }
    }
    int64_t owned(std::string_view item) const { return rows::owned(profile["inventory"], item); }
    double now() const { return profile["travel"]["updated_at"].real(); }

    // The one that stays open longest, or the next.
    Value open_anomaly(int place = 0) const {
        Value open = anomaly_model::active(now());
        open.sort([](const Value& a, const Value& b) { return a["expires_at"].real() > b["expires_at"].real(); });
        return open[place];
    }

    void step_into(const Value& open) {
        arrange({{"travel/map_id", "world"},
                 {"location", "world"},
                 {"travel/cordon/room", open["room"]},
                 {"travel/cordon/point", Value::list({1152, 1290})},
                 {"anomaly", Value::record({{"id", open["id"]}, {"room", open["room"]}, {"inside", true}})}});
    }
    void take_detector() {
        arrange({{"level", 20}}, Value::record({{"detector_vector", 1}}));
        const Value detector = rows::find(profile["inventory"], "definition_id", "detector_vector");
        ASSERT_EQ(game.command(token, "inventory", "equip",
                               Value::record({{"instance_id", detector["instance_id"]}, {"slot_id", "device_1"}}))
                      .status,
                  200);
    }
    // Goes where the readings lead, each a little off, and stands at the shard.
    void find_shard() {
        const auto hunt = [&]() -> const Value& { return profile["anomaly"]; };
        for (int i = 0; i < 20 && !hunt().has("shard"); i++) {
            ASSERT_TRUE(hunt()["scan"].has("center")) << json::write(hunt());
            arrange({{"travel/cordon/point", hunt()["scan"]["center"]}});
            wait(2.5);
        }
        ASSERT_TRUE(hunt().has("shard")) << json::write(hunt());
        arrange({{"travel/cordon/point", hunt()["shard"]["point"]}});
    }

    // Seconds after its start at which the marker stands in the middle of the green.
    static double right_moment(const Value& bar) {
        for (double at = 0; at < 10; at += 0.01)
            if (std::abs(anomaly_model::marker(bar, at) - bar["center"].real()) < 0.02)
                return at;
        return 0;
    }
    // Presses every step of a bar, the answers of the others coming late by so much.
    void press_all(const char* section, const char* bar, const char* action, double delay) {
        for (int i = 0; i < 9 && profile[section][bar].is_record(); i++) {
            const Value step = profile[section][bar];
            const double at = right_moment(step);
            Clock::move(step["started_at"].real() + at + delay - now());
            ASSERT_EQ(travel(action, Value::record({{"step", step["step"]}, {"at", at}})), "");
        }
    }

    LocalGame game;
    std::string token;
    Value profile;
};

}

TEST_F(activities, a_shard_is_found_by_the_detector_and_caught_where_the_player_saw_the_marker) {
    take_detector();
    step_into(open_anomaly());
    const auto hunt = [&]() -> const Value& { return profile["anomaly"]; };
    EXPECT_EQ(travel("cordon_capture"), "shard_hidden");
    find_shard();
    EXPECT_GT(profile["needs"]["psyche"].real(), 0);

    // A press beside the green lets it go, and it lies elsewhere.
    ASSERT_EQ(travel("cordon_capture"), "");
    const Value lost = hunt()["shard"]["point"];
    Clock::move(hunt()["capture"]["started_at"].real() + 0.2 - now());
    ASSERT_EQ(travel("cordon_press", Value::record({{"step", 1}, {"at", 0.01}})), "");
    EXPECT_EQ(hunt()["result"]["kind"].text(), "escaped");
    EXPECT_FALSE(hunt().has("capture"));
    EXPECT_EQ(travel("cordon_press", Value::record({{"step", 1}, {"at", 0.01}})), "capture_inactive");
    wait(2.5);
    find_shard();
    ASSERT_NE(hunt()["shard"]["point"], lost);

    // On a slow line, and with one press sent twice.
    const std::string item = hunt()["shard"]["item_id"].text();
    ASSERT_EQ(travel("cordon_capture"), "");
    EXPECT_EQ(travel("cordon_capture"), "");
    const int64_t had = profile["xp"].whole() + 1000000 * profile["level"].whole();
    press_all("anomaly", "capture", "cordon_press", 0.3);
    EXPECT_EQ(hunt()["result"]["kind"].text(), "captured");
    EXPECT_EQ(owned(item), 1);
    EXPECT_GT(profile["xp"].whole() + 1000000 * profile["level"].whole(), had);
}

TEST_F(activities, an_emptied_anomaly_stays_so_for_whoever_visits_another) {
    take_detector();
    const Value first = open_anomaly(), other = open_anomaly(1);
    step_into(first);
    for (int64_t i = anomaly_model::rules()["hunt"]["shards"].whole(); i > 0; i--) {
        wait(2.5);
        find_shard();
        ASSERT_EQ(travel("cordon_capture"), "");
        press_all("anomaly", "capture", "cordon_press", 0);
    }
    step_into(other);
    wait(2.5);
    EXPECT_FALSE(profile["anomaly"]["scan"].has("empty"));
    step_into(first);
    wait(2.5);
    EXPECT_TRUE(profile["anomaly"]["scan"]["empty"].boolean());
}

TEST_F(activities, whoever_stays_too_long_in_an_anomaly_wakes_up_elsewhere) {
    arrange({{"level", 20}, {"needs/psyche", 99.8}});
    step_into(open_anomaly());
    wait(2);
    EXPECT_EQ(profile["anomaly"]["event"]["seq"].whole(), 1);
    EXPECT_FALSE(anomaly_model::inside(profile));
    EXPECT_TRUE(geometry::active(profile["travel"]["map_id"].view()));
    EXPECT_LT(profile["needs"]["psyche"].real(), 60);
}

TEST_F(activities, a_fish_bites_is_hooked_and_landed) {
    stand_at("oparino", "float_near", Value::record({{"rod_willow", 1}, {"bait_worm", 6}, {"groundbait", 2}}));
    const auto line = [&]() -> const Value& { return profile["fishing"]; };
    const auto of = [&](const char* kind) {
        return rows::find(profile["inventory"], "definition_id", kind)["instance_id"];
    };
    const auto cast = [&] {
        return travel("cordon_cast",
                      Value::record({{"object", "float_near"}, {"rod", of("rod_willow")}, {"bait", of("bait_worm")}}));
    };
    EXPECT_EQ(travel("cordon_hook"), "fishing_inactive");
    ASSERT_EQ(cast(), "");
    // Too early.
    ASSERT_EQ(travel("cordon_hook"), "");
    EXPECT_EQ(line()["result"]["kind"].text(), "early");
    EXPECT_EQ(owned("bait_worm"), 6);

    // A bite that nobody sees costs the bait.
    ASSERT_EQ(cast(), "");
    for (int i = 0; i < 80 && !line().has("bite_at"); i++)
        wait(0.5);
    ASSERT_TRUE(line().has("bite_at"));
    wait(line()["bite_until"].real() - now() + 2);
    EXPECT_EQ(line()["result"]["kind"].text(), "late");
    EXPECT_EQ(owned("bait_worm"), 5);

    // A fisher feeds them first; thrown twice, it is one.
    const auto feed = [&] {
        return travel("cordon_groundbait", Value::record({{"object", "float_near"}, {"item", of("groundbait")}}));
    };
    EXPECT_EQ(feed(), "profession_required");
    arrange({{"professions", json::read(R"({"fisher": {"level": 1, "xp": 0, "rank": 0, "talents": {}}})").value()}});
    EXPECT_EQ(feed() + feed(), "");
    EXPECT_EQ(owned("groundbait"), 1);

    ASSERT_EQ(cast(), "");
    const Value first = line();
    EXPECT_EQ(cast(), "");
    EXPECT_EQ(line(), first);
    for (int i = 0; i < 80 && !line().has("bite_at"); i++)
        wait(0.5);
    Clock::move(line()["bite_at"].real() + 1 - now());
    ASSERT_EQ(travel("cordon_hook"), "");
    ASSERT_TRUE(line()["reel"].is_record());
    // He may fish up what he has already.
    const Value bag = profile["inventory"];
    press_all("fishing", "reel", "cordon_reel", 0.2);
    ASSERT_EQ(line()["result"]["kind"].text(), "caught") << json::write(line());
    const std::string caught = line()["result"]["item_id"].text();
    EXPECT_EQ(owned(caught), rows::owned(bag, caught) + 1);
    EXPECT_EQ(owned("bait_worm"), 4);
    const bool is_fish = line()["result"]["item_id"].view().starts_with("fish_");
    EXPECT_EQ(profile["professions"]["fisher"]["xp"].whole() > 0, is_fish);

    // Nobody takes the river along.
    ASSERT_EQ(cast(), "");
    arrange({{"travel/cordon/point", geometry::room_data("yard", "oparino")["spawn"]}});
    EXPECT_EQ(line()["result"]["kind"].text(), "left");
}

TEST_F(activities, nobody_repairs_a_tower_under_the_eyes_of_its_guards) {
    stand_at("burned_ozerki", "relay", Value::record({{"radio_fuse", 1}}));
    const Value tower = Value::record({{"tower_id", "tower_ozerki"}});
    EXPECT_TRUE(profile["travel"]["cordon"]["radio"].is_null());
    EXPECT_EQ(ask("adventure", "radio_start", tower), "quest_unavailable");
    arrange({{"campaign/quests/radio_siberia", Value::record({{"stage", 0}, {"accepted_at", 1}, {"done", false}})}});
    EXPECT_GT(profile["travel"]["cordon"]["radio"]["remaining"].whole(), 0);
    EXPECT_NE(ask("adventure", "radio_start", tower), "");
    EXPECT_TRUE(profile["radio"]["job"].is_null());
}

TEST_F(activities, a_lock_rests_after_three_wrong_codes) {
    arrange({{"travel/map_id", "uley"},
             {"location", "uley"},
             {"travel/cordon/room", "core_lobby"},
             {"travel/cordon/point", Value::list({164, 200})}});
    const auto type = [&](const char* code) {
        return travel("cordon_code", Value::record({{"object", "door_room_94"}, {"code", code}}));
    };
    const auto lock = [&]() -> const Value& { return profile["campaign"]["codes"]["room_94"]; };
    for (const char* code : {"00000000", "26", ""})
        EXPECT_EQ(type(code), "");
    EXPECT_EQ(lock()["attempts"].whole(), 3);
    EXPECT_EQ(type("26154112"), "code_cooldown");
    Clock::move(31);
    EXPECT_EQ(type("26154112"), "");
    EXPECT_GT(lock()["opened_at"].real(), 0);
    EXPECT_EQ(travel("cordon_interact", Value::record({{"object", "door_room_94"}})), "");
    EXPECT_EQ(profile["travel"]["cordon"]["room"].text(), "room_94");
}

TEST_F(activities, drivers_and_boats_take_whoever_can_pay) {
    arrange({{"rubles", 500}, {"level", 24}});
    stand_at("razdolye", "guide");
    const auto ride = [&](const char* to) {
        return travel("cordon_guide", Value::record({{"object", "guide"}, {"to", to}}));
    };
    EXPECT_EQ(ride("oparino"), "guide_not_visited");
    arrange({{"campaign/visits/oparino", 1.0}, {"campaign/visits/kemerovo", 1.0}, {"campaign/visits/avrorsk", 1.0}});
    EXPECT_EQ(ride("avrorsk"), "guide_unknown");
    EXPECT_EQ(ride("oparino"), "");
    EXPECT_EQ(profile["rubles"].whole(), 420);
    EXPECT_EQ(ride("oparino"), "cordon_too_far");
    stand_at("oparino", "ferry");
    const Value boat = Value::record({{"object", "ferry"}});
    arrange({{"level", 22}});
    EXPECT_EQ(travel("cordon_ferry", boat), "location_level_required");
    arrange({{"level", 23}});
    EXPECT_EQ(travel("cordon_ferry", boat), "");
    EXPECT_EQ(profile["travel"]["map_id"].text(), "rot_marsh");
    EXPECT_EQ(profile["rubles"].whole(), 70);
    // Back is free, and he has landed at the boat.
    EXPECT_EQ(travel("cordon_ferry", boat), "");
    EXPECT_EQ(travel("cordon_ferry", boat), "not_enough_money");
}

TEST_F(activities, a_lamp_burns_down_and_takes_one_battery) {
    arrange({{"level", 3}}, Value::record({{"flashlight", 1}, {"battery", 2}}));
    const Value lamp = rows::find(profile["inventory"], "definition_id", "flashlight");
    const Value wear = Value::record({{"instance_id", lamp["instance_id"]}, {"slot_id", "device_1"}});
    ASSERT_EQ(game.command(token, "inventory", "equip", wear).status, 200);
    const auto switch_on = [&] {
        return travel("cordon_device", Value::record({{"kind", "flashlight"}, {"enabled", true}}));
    };
    const auto charge = [&] {
        return rows::find(profile["inventory"], "definition_id", "flashlight")["charge_seconds"].real();
    };
    EXPECT_EQ(travel("cordon_device", Value::record({{"kind", "nvg"}, {"enabled", true}})), "device_not_equipped");
    ASSERT_EQ(switch_on(), "");
    const double full = charge();
    wait(9);
    EXPECT_EQ(charge(), full);
    wait(2);
    EXPECT_LT(charge(), full - 9);
    // In a pocket it doesn't burn on.
    Clock::move(500);
    look();
    EXPECT_GT(charge(), full - 60);
    const Value swap = Value::record({{"kind", "flashlight"}, {"revision", profile["vision"]["revision"]}});
    EXPECT_EQ(travel("cordon_battery", swap), "");
    EXPECT_EQ(travel("cordon_battery", swap), "device_changed");
    EXPECT_EQ(owned("battery"), 1);
    EXPECT_EQ(charge(), full);
}
