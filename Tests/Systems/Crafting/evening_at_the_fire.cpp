// An evening at the fire, from the first branch to the hide of what came out of the dark, on a line that is slow and
// loses answers; and the server is killed while the pot boils.
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/json.h"
#include "Platform/Device/keys.h"
#include "Platform/Interface/surface.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"

namespace {

constexpr const char* NAME = "Костровой";
// Real seconds: longer than the pause between two words of somebody who lights a fire.
constexpr double SLOW = 0.7;

class evening_at_the_fire : public testing::TestWithParam<Gamer::Form> {
protected:
    evening_at_the_fire() : player(GetParam(), Gamer::open_world()) { player.enter_world(NAME); }

    Value profile() { return player.session().profile(); }
    Value camp() { return profile()["workshop"]["camps"][0]; }
    int64_t carried(const char* kind) { return workshop_model::count(profile(), kind); }
    void arrange(const char* wishes) {
        Value all = *json::read(wishes);
        all.set("player", NAME);
        ASSERT_FALSE(player.game.server->arrange(all).has("error"));
    }
    // Every answer of the workshop comes late; those of these actions never, once.
    void spoil_line(std::initializer_list<const char*> lost) {
        Value rules = Value::list();
        for (const char* action : lost)
            rules.add(Value::record({{"on", action}, {"do", "lose"}, {"times", 1}}));
        rules.add(Value::record({{"on", "/v1/workshop"}, {"do", "delay"}, {"seconds", SLOW}}));
        player.game.server->arrange(Value::record({{"faults", rules}}));
    }
    // As long as it must be, with a finger or with the space bar.
    void hold(const char* button, const std::function<bool()>& until) {
        Control* control = player.see(button);
        ASSERT_TRUE(control);
        const bool by_finger = GetParam().name == Gamer::PHONE.name;
        const Point place = control->window_area().center();
        if (!by_finger)
            control->take_focus();
        const auto post = [&](Event::Kind finger, Event::Kind key) {
            player.root().window().post(by_finger ? Event{.kind = finger, .finger = 0, .place = place}
                                                  : Event{.kind = key, .key = keys::SPACE, .symbol = keys::SPACE});
        };
        post(Event::Kind::press, Event::Kind::key_down);
        EXPECT_TRUE(player.until(until));
        post(Event::Kind::release, Event::Kind::key_up);
        player.wait(0.1);
    }

    Gamer player;
};

}

TEST_P(evening_at_the_fire, loses_nothing_and_pays_nothing_twice) {
    // Marsh water first: a bottle takes eight seconds, and whoever leaves the well early has an empty one.
    arrange(R"({"set":[[["travel","map_id"],"topi"],[["travel","cordon"],{"room":"yard","point":[1130,1580],"seq":0}]],
        "give":{"empty_bottle":2}})");
    ASSERT_TRUE(player.until([&] {
        return carried("empty_bottle") == 2 && player.device().field_active() && !player.device().field_loading();
    }));
    const auto fill = [&] {
        // Nobody there notices whoever was away for a moment.
        arrange(R"({"skip":4})");
        player.device().selected_well = "bog_well";
        player.device().select_tab("well");
        player.press("Vessel_empty_bottle");
        player.press("WellFill");
        ASSERT_TRUE(player.until(
            [&] { return profile()["workshop"]["well_job"].is_record() && !player.device().world_busy(); }));
    };
    spoil_line({"well_finish"});
    fill();
    player.look_everywhere("well");
    ASSERT_TRUE(player.until([&] { return carried("dirty_water") == 1; }));
    fill();
    player.device().select_tab("map");
    ASSERT_TRUE(player.until([&] { return profile()["workshop"]["well_job"].is_null(); }));
    EXPECT_EQ(carried("empty_bottle"), 1);

    // The camp is pitched beside a road, and he steps up to its fire. Nobody there is a match for him.
    arrange(
        R"({"set":[[["travel","map_id"],"zone_oparino__yurga"],[["travel","cordon"],{"room":"yard","point":[2400,640],"seq":0}],[["level"],40]],
        "give":{"camp_kit":1,"branches":6,"mess_tin":1,"raw_pork":2}})");
    const int64_t matches = carried("matches");
    ASSERT_TRUE(player.until([&] {
        return carried("camp_kit") == 1 && player.device().field_active() && !player.device().field_loading() &&
               !player.device().world_busy();
    }));
    const Value kit = rows::find(profile()["inventory"], "definition_id", "camp_kit");
    player.device().inventory_action(*player.device().page(), "use", kit["instance_id"].text(), "");
    ASSERT_TRUE(player.until([&] { return !camp().is_null() && !player.device().field_loading(); }));
    arrange(R"({"set":[[["travel","cordon","point"],[1152,745]]]})");
    player.wait(1);
    player.look("camp");
    player.tap("interact");
    ASSERT_TRUE(player.until([&] { return player.sees("HoldIgnite"); }));
    player.look_everywhere("unlit");

    const auto put = [&](const char* slot, const char* choice, const std::function<bool()>& done) {
        if (!player.sees(choice))
            player.press(std::string("CampSlot_") + slot);
        player.press(choice);
        EXPECT_TRUE(player.until(done)) << choice;
        player.until([&] { return !player.device().world_busy(); });
    };
    spoil_line({"pot", "ignite", "ignite_finish"});
    for (int i = 1; i <= 4; i++)
        put("fuel", "CampChoice_fuel", [&] { return camp()["fuel"] == i; });
    // The answer is lost, yet the pot hangs there, once.
    put("pot", "CampChoice_potmess_tin", [&] { return camp()["cookware"] == "mess_tin"; });
    EXPECT_EQ(carried("mess_tin"), 0);
    hold("HoldIgnite", [&] { return camp()["phase"] == "burning"; });
    EXPECT_EQ(carried("matches"), matches - 1);

    put("water", "CampChoice_waterdirty_water", [&] { return camp()["water"].size() == 1; });
    player.look_everywhere("burning");
    // Nobody is there for a while, and nobody remembers anything but what was written down.
    player.game.start_again();
    ASSERT_TRUE(player.until([&] { return carried("clean_water") == 1; }));
    EXPECT_EQ(carried("dirty_water"), 0);
    spoil_line({"stew"});
    put("food", "CampChoice_stewraw_pork", [&] { return carried("raw_pork") == 1; });
    EXPECT_EQ(carried("clean_water"), 0);
    ASSERT_TRUE(player.until([&] { return carried("camp_stew") == 1; }));
    EXPECT_EQ(carried("empty_bottle"), 2);
    EXPECT_EQ(profile()["workshop"]["cooked_delivered"], 1);

    // Then somebody comes.
    arrange(R"({"set":[[["workshop","camps",0,"attack_at"],1]]})");
    ASSERT_TRUE(player.until([&] { return player.sees("BeginCombat"); }));
    player.look_everywhere("warning");
    player.press("BeginCombat");
    ASSERT_TRUE(player.until([&] { return profile()["adventure"]["encounter"]["phase"] == "field"; }));
    ASSERT_TRUE(player.until([&] { return player.device().field_active() && !player.device().field_loading(); }));
    player.wait(1);
    player.look("fight");
    EXPECT_EQ(profile()["travel"]["cordon"]["room"], "camp");
}

INSTANTIATE_TEST_SUITE_P(, evening_at_the_fire, testing::Values(Gamer::DESKTOP, Gamer::PHONE),
                         [](const auto& form) { return std::string(form.param.name); });
