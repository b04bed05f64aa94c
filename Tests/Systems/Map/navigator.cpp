// The navigator against the server: what the page offers is what the server allows.
#include "Data/Models/anomaly_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Systems/Map/navigator_canvas.h"
#include "Systems/Map/retro_navigator.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/local_game.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

constexpr const char* NAME = "Картограф";

class navigator : public Screened {
protected:
    navigator() { root().set_theme(FieldTheme::create()); }

    retro_navigator* open(const Value& profile) {
        root().clear();
        auto made = make<retro_navigator>();
        made->profile = profile;
        retro_navigator* page = root().add(std::move(made));
        page->fill_parent();
        pass();
        return page;
    }
    Value stand(LocalGame& game, const char* set) {
        return game.server->arrange(Value::record({{"player", NAME}, {"set", read_json(set)}}))["profile"];
    }
    static bool offers_entry(const retro_navigator& page) { return page.find<Button>("EnterAnomaly") != nullptr; }

    UserFolder folder;
};

// An anomaly that the server lets this character into; null without one.
Value entered(LocalGame& game, const std::string& token, const Value& profile) {
    for (const Value& anomaly : anomaly_model::active(profile["travel"]["updated_at"].real()).items()) {
        const auto reply =
            game.command(token, "travel", "cordon_anomaly", Value::record({{"anomaly_id", anomaly["id"]}}));
        if (reply.body.has("profile"))
            return reply.body["profile"];
    }
    return {};
}

}

TEST_F(navigator, offers_the_anomalies_that_the_server_opens) {
    LocalGame game;
    const std::string token = game.play(NAME);
    // Until one is open near the village, and for a while.
    const auto is_near = [](const Value& profile) {
        const double now = profile["travel"]["updated_at"].real();
        for (const Value& anomaly : anomaly_model::active(now).items())
            if (world_roads::profile_point(profile).distance(to_point(anomaly["position"])) < 0.15 &&
                anomaly["expires_at"].real() > now + 300)
                return true;
        return false;
    };
    Value profile = stand(game, R"([[["level"],5]])");
    EXPECT_TRUE(entered(game, token, profile).is_null());
    const Value gift = Value::record({{"detector_signal", 1}});
    profile = game.server->arrange(Value::record({{"player", NAME}, {"give", gift}}))["profile"];
    const Value detector = rows::find(profile["inventory"], "definition_id", "detector_signal");
    game.command(token, "inventory", "equip",
                 Value::record({{"instance_id", detector["instance_id"]}, {"slot_id", "device_1"}}));
    for (int i = 0; i < 40 && !is_near(profile); i++) {
        game.server->arrange(Value::record({{"skip", 300}}));
        profile = game.ask("/v1/me", {}, token).body["profile"];
    }
    struct Case {
        const char* set;
        bool enters;
    };
    const Case cases[] = {
        {R"([[["travel","map_id"],"razdolye"],[["travel","cordon"],{"room":"yard","point":[1700,1500],"seq":0}]])",
         true},
        {R"([[["travel","map_id"],"razdolye"],[["travel","cordon"],{"room":"shop","point":[340,239],"seq":0}]])",
         false},
        {R"([[["travel","map_id"],"zone_razdolye__oparino"],
             [["travel","cordon"],{"room":"yard","point":[400,1100],"seq":0}]])",
         true},
        {R"([[["travel","map_id"],"predator_lands"],
             [["travel","cordon"],{"room":"yard","point":[16000,12000],"seq":0}]])",
         false},
        {R"([[["travel","map_id"],"world"],[["travel","position"],[0.33,0.5]],[["travel","cordon"],null]])", false},
    };
    for (const Case& at : cases) {
        profile = stand(game, at.set);
        const Point before = world_roads::profile_point(profile);
        EXPECT_EQ(offers_entry(*open(profile)), at.enters) << at.set;
        Value inside = entered(game, token, profile);
        ASSERT_EQ(!inside.is_null(), at.enters) << at.set;
        if (!at.enters)
            continue;
        EXPECT_TRUE(anomaly_model::inside(inside));
        EXPECT_EQ(world_roads::profile_point(inside), to_point(inside["travel"]["world_position"]));
        // Killed and started again, the server still knows the way back.
        game.start_again();
        stand(game, R"([[["travel","cordon","point"],[1152,1370]]])");
        const Value out =
            game.command(token, "travel", "cordon_interact", Value::record({{"object", "gate"}})).body["profile"];
        EXPECT_FALSE(anomaly_model::inside(out));
        EXPECT_EQ(out["travel"]["map_id"], profile["travel"]["map_id"]);
        EXPECT_LT(world_roads::profile_point(out).distance(before), 0.001);
        EXPECT_EQ(to_point(out["travel"]["world_position"]), world_roads::profile_point(out));
    }
}

TEST_F(navigator, an_anomaly_that_closes_leads_out) {
    LocalGame game;
    const std::string token = game.play(NAME);
    const Value anomaly = anomaly_model::active(stand(game, "[]")["travel"]["updated_at"].real())[0];
    const Value inside = Value::record({{"id", anomaly["id"]}, {"room", anomaly["room"]}, {"inside", true}});
    const Value field = Value::record({{"room", anomaly["room"]}, {"point", Value::list({1152, 1290})}, {"seq", 0}});
    const auto at = [](std::initializer_list<Value> path, const Value& value) {
        return Value::list({Value::list(path), value});
    };
    game.server->arrange(Value::record(
        {{"player", NAME},
         {"set",
          Value::list({at({"anomaly"}, inside), at({"travel", "map_id"}, "world"), at({"travel", "cordon"}, field),
                       at({"travel", "way_back"}, read_json(R"({"map_id": "oparino", "point": [1800, 1500]})"))})}}));
    game.server->arrange(Value::record({{"skip", anomaly_model::rules()["active_seconds"]}}));
    const Value out = game.ask("/v1/me", {}, token).body["profile"];
    EXPECT_EQ(out["travel"]["map_id"].text(), "oparino");
    EXPECT_FALSE(anomaly_model::inside(out));
}

TEST_F(navigator, leads_to_the_followed_quest) {
    LocalGame game;
    game.play(NAME);
    const auto goal = [&](const char* quests, const char* followed) {
        Value profile = stand(game, "[]");
        profile.set({"campaign", "quests"}, read_json(quests));
        profile.set({"campaign", "tracked"}, read_json(followed));
        return world_roads::next_goal(profile).place;
    };
    constexpr const char* BOTH = R"({"winter_near":{"stage":0,"accepted_at":1},"owls":{"stage":1,"accepted_at":1}})";
    EXPECT_EQ(goal("{}", "[]"), "");
    const auto* why = open(stand(game, "[]"))->find<Label>("NavigatorGoalWhy");
    EXPECT_TRUE(text::holds(why->text(), "Бекен (Раздолье)")) << why->text();
    // Whoever has done all there is learns what comes next.
    const auto after_all = [&](int64_t level) {
        Value profile = stand(game, "[]");
        profile.set("level", level);
        for (const Value& quest : campaign_model::data()["quests"].items())
            if (quest["level"].whole() <= level)
                profile.set({"campaign", "quests", quest["id"].view()}, Value::record({{"done", true}}));
        return open(profile)->find<Label>("NavigatorGoalWhy")->text();
    };
    EXPECT_TRUE(text::holds(after_all(30), "с 31 уровня: Генерал Фугас (Кемерово)")) << after_all(30);
    EXPECT_TRUE(text::holds(after_all(35), "арена")) << after_all(35);
    // Three roads lead out of Опарино, and a boat.
    Value at_the_pier = stand(game, "[]");
    at_the_pier.set({"travel", "map_id"}, "oparino");
    EXPECT_EQ(open(at_the_pier)->find<Control>("NavigatorRoads")->children().size(), 4u);
    // The nearest, unless he follows another.
    EXPECT_EQ(goal(BOTH, "[]"), "razdolye");
    EXPECT_EQ(goal(BOTH, R"(["owls"])"), "topi");
    // Of two places the one that he hasn't searched yet.
    Value searcher = stand(game, "[]");
    searcher.set({"campaign", "quests"},
                 read_json(R"({"owls":{"stage":1,"accepted_at":1,"stock_issued":["1|topi/hermit"]}})"));
    EXPECT_EQ(world_roads::next_goal(searcher).region, "hermit");
    searcher.set({"adventure", "areas", "topi/hermit"},
                 read_json(R"({"searched": true, "loot": [], "next_search_at": 1e12})"));
    EXPECT_EQ(world_roads::next_goal(searcher).region, "sawmill");
    // A tower, a boss, and things that lie in no place of their own: for these the page has a word.
    Value repairer = stand(game, "[]");
    repairer.set({"campaign", "quests"}, read_json(R"({"radio_siberia":{"stage":0,"accepted_at":1}})"));
    EXPECT_EQ(world_roads::next_goal(repairer).place, "burned_ozerki");
    EXPECT_EQ(world_roads::next_goal(repairer).region, "relay");
    EXPECT_EQ(goal(R"({"lights_out":{"stage":0,"accepted_at":1}})", "[]"), "uley");
    EXPECT_EQ(goal(R"({"sleeper":{"stage":0,"accepted_at":1}})", "[]"), "");
    Value asleep = stand(game, "[]");
    asleep.set({"campaign", "quests"}, read_json(R"({"sleeper":{"stage":0,"accepted_at":1}})"));
    EXPECT_EQ(world_roads::next_goal(asleep).somewhere, "в аномалиях");
    // Merchants sell it, too, but he was given its drawing.
    asleep.set({"campaign", "quests"}, read_json(R"({"paragraph_one":{"stage":0,"accepted_at":1}})"));
    EXPECT_EQ(world_roads::next_goal(asleep).somewhere, "в приложении «Ремесло»");
    EXPECT_EQ(world_roads::road_route("razdolye", "kemerovo"),
              (std::vector<std::string>{"razdolye", "oparino", "yurga", "kemerovo"}));
    EXPECT_EQ(world_roads::road_route("razdolye", "rot_marsh"),
              (std::vector<std::string>{"razdolye", "oparino", "rot_marsh"}));
}

TEST_F(navigator, shows_the_others_of_a_group) {
    LocalGame game;
    game.play(NAME);
    auto& map = *open(stand(game, "[]"))->find<NavigatorCanvas>("MapCanvas");
    map.set_zoom(map.minimum_zoom());
    root().add<social_service>()->pretend(read_json(R"({"social_revision": "1", "social": {"self": {"id": "1"},
        "group": {"members": [{"id": "1", "map_id": "world", "world_position": [0.7, 0.9]},
                              {"id": "2", "map_id": "world", "world_position": [1.2, 0.9]}]}}})"));
    pass();
    pass();
    const Point there = map.window_area().place() + map.map_to_screen({1.2, 0.9});
    // No ground is so bright.
    EXPECT_GT(root().image().at(static_cast<int>(there.x), static_cast<int>(there.y)).g, 180);
}

TEST_F(navigator, follows_the_hand) {
    LocalGame game;
    game.play(NAME);
    const Value profile = stand(game, "[]");
    const auto map = [&]() -> NavigatorCanvas& { return *open(profile)->find<NavigatorCanvas>("MapCanvas"); };
    for (const double stored : {0.0, -3.0, 99.0}) {
        runtime_settings::change_setting("world", stored, "map_zoom");
        const double zoom = map().view().zoom;
        EXPECT_GE(zoom, map().minimum_zoom()) << stored;
        EXPECT_LE(zoom, map_canvas::MAXIMUM_ZOOM) << stored;
    }
    NavigatorCanvas& shown = map();
    // The middle of the slider is the middle between the widest and the closest view.
    click(shown.find<Control>("MapZoom")->window_area().center());
    EXPECT_NEAR(shown.view().zoom, (shown.minimum_zoom() + map_canvas::MAXIMUM_ZOOM) / 2, 0.05);
    shown.set_zoom(3);
    const Point middle = shown.window_area().center();
    // A finger that trembles moves nothing, and what it trembled isn't made up for.
    const auto pan_after = [&](std::initializer_list<double> places) {
        const Point before = shown.view().pan;
        event(Event::Kind::press, middle, 1);
        for (const double place : places)
            event(Event::Kind::move, middle - Point{place, 0}, 1);
        event(Event::Kind::release, middle, 1);
        pass();
        return before.x - shown.view().pan.x;
    };
    EXPECT_EQ(pan_after({5, 7}), 0);
    EXPECT_NEAR(pan_after({5, 12}), 7, 0.01);
    // Two fingers zoom about the place between them.
    const Point held = shown.view().to_map(shown.size() / 2);
    event(Event::Kind::press, middle - Point{50, 0}, 1);
    event(Event::Kind::press, middle + Point{50, 0}, 2);
    event(Event::Kind::move, middle - Point{75, 0}, 1);
    event(Event::Kind::move, middle + Point{75, 0}, 2);
    event(Event::Kind::release, middle - Point{75, 0}, 1);
    event(Event::Kind::move, middle + Point{300, 0}, 2);
    event(Event::Kind::release, middle + Point{300, 0}, 2);
    pass();
    EXPECT_NEAR(shown.view().zoom, 4.5, 0.01);
    EXPECT_LT(shown.view().to_map(shown.size() / 2).distance(held), 0.001);
}
