// People whom the server plays, and what players ask of each other.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "Data/Models/game_data.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Files/user_files.h"
#include "Server/Social/bots.h"
#include "Server/Social/invitations.h"
#include "Server/Social/letters.h"
#include "Server/Social/market.h"
#include "Server/Social/social.h"
#include "Server/Social/trades.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/Server/online_player.h"
#include "Tests/read_json.h"

namespace {

// One without clients.
struct World {
    World() {
        user_files::make_folder(all.settings.data);
        EXPECT_TRUE(all.kept.open(all.settings.data + "/world.sqlite"));
    }
    ~World() { user_files::remove_tree(all.settings.data); }

    game all{{.data = user_files::place("world-" + random_hex(4))}};
};

void wait(LocalGame& game, const OnlinePlayer& who, int seconds) {
    for (int gone = 0; gone < seconds; gone += 10) {
        game.server->arrange(Value::record({{"skip", 10}}));
        game.ask("/v1/me", {}, who.token);
        who.look();
    }
}

// By a path and what stands there then.
void change(Value& profile, const Value& set) {
    std::vector<Step> path;
    for (const Value& step : set[0].items())
        path.emplace_back(step.view());
    profile.set(Path(path), set[1]);
}

// What one has written to the player, in order.
std::vector<std::string> written(const OnlinePlayer& who, const Value& from) {
    std::vector<std::string> all;
    const Value thread = who.act("read", from)["thread"];
    for (const Value& message : thread["messages"].items())
        if (message["sender"] == from)
            all.push_back(message["text"].text());
    return all;
}

}

TEST(people, everybody_is_a_sound_character_wherever_he_is) {
    World world;
    game& all = world.all;
    // Somebody played there before they came: on the first day nobody could live there, on the second there was nothing
    // to wear.
    all.people.make(0, "oparino", "Анна", all.now(), 0);
    Value stats = game_data::parsed("character_stats.json"), items = game_data::parsed("items.json");
    stats.set({"stats", 0, "base"}, 0);
    for (size_t i = 0; i < items["items"].size(); i++)
        items.set({"items", i, "slots"}, Value::list());
    for (const bool can_live : {false, true}) {
        const Definitions today = {can_live ? std::pair("items.json", items)
                                            : std::pair("character_stats.json", stats)};
        bots::settle(all);
        market::go_on(all);
        EXPECT_TRUE(all.kept.commit()) << "whoever hasn't come sells nothing";
        for (const std::string& id : bots::everybody("oparino"))
            EXPECT_EQ(all.people.by_id(id) != nullptr, can_live) << id;
    }
    std::map<std::string, std::set<std::string>> seen;
    for (int hour = 0; hour < 24; hour++) {
        for (const char* map :
             {"razdolye", "oparino", "burned_ozerki", "yurga", "kemerovo", "avrorsk", "energograd_garages",
              "zone_oparino__yurga", "zone_yurga__kemerovo", "zone_avrorsk__uley", "gang_hq"})
            for (character* who : bots::on(all, "oparino", map)) {
                EXPECT_EQ(player_profile::fault(who->profile), "") << who->id << " on " << map;
                EXPECT_EQ(who->profile["travel"]["map_id"].text(), map);
                seen[who->id].insert(map);
            }
        all.skip(3600);
    }
    EXPECT_EQ(seen.size(), 31u);
}

TEST(people, thanks_that_waited_for_a_post_come_with_it_once) {
    World world;
    character& who = *world.all.people.make(0, "oparino", "Анна", world.all.now(), 0);
    world.all.people.put_state(who, "letters",
                               read_json(R"([{"subject": "Совхоз «Последний» благодарит", "rubles": 1500, "at": 1}])"));
    for (int time = 0; time < 2; time++)
        letters::bring_old(world.all, who);
    const Value rows = world.all.kept.rows("SELECT body, item, sender FROM letters");
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0]["sender"].view(), letters::POST) << "not the market";
    EXPECT_FALSE(rows[0]["body"].view().empty());
    const int64_t had = who.profile["rubles"].whole();
    EXPECT_EQ(social::perform(world.all, who, "mail_delete_all", "", ""), nullptr);
    EXPECT_EQ(who.profile["rubles"].whole(), had + 1500);
    EXPECT_TRUE(who.profile["aside"].empty()) << "Money is no thing";
}

TEST(people, who_has_grown_up_to_a_quest_far_away_is_called_there_once) {
    World world;
    character& who = *world.all.people.make(0, "oparino", "Анна", world.all.now(), 0);
    const auto called = [&] {
        letters::call(world.all, who);
        return world.all.kept.rows("SELECT subject FROM letters").size();
    };
    Value grown = who.profile;
    grown.set({"campaign", "quests", "winter_near"}, read_json(R"({"stage": 0, "done": true})"));
    world.all.people.put(who, grown);
    EXPECT_EQ(called(), 0u);
    grown.set("level", 3);
    world.all.people.put(who, grown);
    EXPECT_EQ(called(), 1u);
    EXPECT_EQ(called(), 1u);
}

TEST(people, whoever_is_looked_at_from_near_by_stops_to_listen) {
    World world;
    game& all = world.all;
    bots::settle(all, "oparino");
    character& anna = *all.people.make(0, "oparino", "Анна", all.now(), 0);
    const auto point = [](const character& who) { return to_point(who.profile["travel"]["cordon"]["point"]); };
    // Whether somebody on his way has gone on after two seconds.
    const auto goes_on = [&](character& who, double aim, double away = 100) {
        const Point before = point(who);
        anna.profile.set({"travel", "cordon"}, who.profile["travel"]["cordon"]);
        anna.profile.set({"travel", "cordon", "point"}, to_value(before + Point{away, 0}));
        anna.profile.set({"travel", "cordon", "aim"}, aim);
        bots::heed(all, anna);
        all.skip(2);
        bots::on(all, "oparino", "razdolye");
        return point(who) != before;
    };
    character* walker = nullptr;
    for (int i = 0; i < 500 && !walker; i++) {
        all.skip(2);
        for (character* who : bots::on(all, "oparino", "razdolye"))
            if (!who->profile["travel"]["cordon"]["riding"].boolean() && goes_on(*who, 0) && goes_on(*who, 0))
                walker = who;
    }
    ASSERT_TRUE(walker);
    EXPECT_FALSE(goes_on(*walker, 3.14));
    EXPECT_NEAR(std::cos(walker->profile["travel"]["cordon"]["aim"].real()), 1, 0.01) << "He turns to her";
    bots::light(walker->profile, true, all.now());
    bots::heed(all, anna);
    EXPECT_EQ(walker->profile["vision"]["flashlight"].text(), "") << "He blinds her";
    all.skip(5);
    // He may just have come to where he wanted to go, and stay there for a while.
    bool has_gone_on = false;
    for (int i = 0; i < 200 && !has_gone_on; i++) {
        all.skip(60);
        has_gone_on = goes_on(*walker, 0);
    }
    EXPECT_TRUE(has_gone_on) << "He can't wait for ever";
    has_gone_on = false;
    for (int i = 0; i < 200 && !has_gone_on; i++)
        for (character* who : bots::on(all, "oparino", "razdolye"))
            has_gone_on |= !who->profile["travel"]["cordon"]["riding"].boolean() && goes_on(*who, 3.14, 40);
    EXPECT_TRUE(has_gone_on) << "Everybody stands in her face";
}

TEST(people, one_is_told_why_somebody_cant_be_asked) {
    World world;
    game& all = world.all;
    const auto make = [&](const char* name) -> character& {
        return *all.people.make(0, "oparino", name, all.now(), 0, std::string("bot_oparino_") + name);
    };
    const character& who = make("asking");
    character& other = make("asked");
    const Value idle = other.profile;
    struct Case {
        const char* is_at;
        const char* told;
    };
    const Case cases[] = {
        {R"([["rubles"], 5])", ""},
        {R"([["health"], 0])", "player_dead"},
        {R"([["travel", "journey"], {"mode": "walk", "target": [0.5, 0.5]}])", "player_travelling"},
        {R"([["adventure", "encounter"], {"phase": "search"}])", "player_searching"},
        {R"([["adventure", "encounter"], {"phase": "enemy"}])", "player_in_fight"},
        {R"([["workshop", "well_job"], {"id": "well_1", "end": 9e9}])", "player_at_well"},
        {R"([["workshop", "job"], {"recipe": "bandage", "phase": "working", "end": 9e9}])", "player_crafting"},
        // What is done waits to be taken, and its maker for nothing.
        {R"([["workshop", "job"], {"phase": "ready", "end": 0}])", ""},
    };
    for (const Case& c : cases) {
        other.profile = idle;
        change(other.profile, read_json(c.is_at));
        const char* told = invitations::hindrance(all, who, other.id);
        EXPECT_STREQ(told ? told : "", c.told) << c.is_at;
    }
}

TEST(people, who_change_together_all_change_or_nobody) {
    World world;
    game& all = world.all;
    character &anna = *all.people.make(0, "oparino", "Анна", all.now(), 0),
              &boris = *all.people.make(0, "oparino", "Борислав", all.now(), 0);
    const auto pay = [&](int64_t rubles) {
        Value hers = anna.profile, his = boris.profile;
        hers.set("rubles", hers["rubles"].whole() - rubles);
        his.set("rubles", his["rubles"].whole() + rubles);
        return all.people.put_all({{boris, his}, {anna, hers}});
    };
    const int64_t purse = anna.profile["rubles"].whole(), both = purse + boris.profile["rubles"].whole();
    EXPECT_FALSE(pay(purse + 1));
    EXPECT_TRUE(pay(purse));
    const std::string hers = anna.id, his = boris.id;
    all.people.forget();
    EXPECT_EQ(all.people.section(hers, "rubles").whole(), 0);
    EXPECT_EQ(all.people.section(his, "rubles").whole(), both);
}

TEST(people, a_trade_ends_with_whatever_parts_the_two) {
    World world;
    game& all = world.all;
    const auto make = [&](const char* name) -> character& {
        return *all.people.make(0, "oparino", name, all.now(), 0, std::string("bot_oparino_") + name);
    };
    character &one = make("one"), &other = make("other");
    const Value idle = other.profile;
    struct Case {
        const char* change;
        bool goes_on;
    };
    const Case cases[] = {
        {R"([["rubles"], 5])", true},
        {R"([["adventure", "encounter"], {"phase": "field", "enemies": [{}]}])", false},
        {R"([["pvp"], {"enabled": true, "combat_until": 9e9}])", false},
        {R"([["health"], 0])", false},
        {R"([["travel", "journey"], {"mode": "walk", "target": [0.5, 0.5]}])", false},
        {R"([["travel", "cordon", "room"], "shop"])", false},
        {R"([["travel", "cordon", "point"], [3000, 1000]])", false},
    };
    for (const Case& c : cases) {
        other.profile = idle;
        EXPECT_EQ(social::perform(all, one, "trade_request", other.id, ""), nullptr);
        const Value asked = all.kept.row("SELECT id FROM invitations");
        EXPECT_EQ(social::perform(all, other, "trade_accept", std::to_string(asked["id"].whole()), ""), nullptr);
        change(other.profile, read_json(c.change));
        trades::go_on(all);
        EXPECT_EQ(trades::active(all, one.id), c.goes_on) << c.change;
        trades::part(all, one.id);
    }
}

// From the first meeting to a group, with a server that is killed while they make up their minds.
TEST(people, somebody_befriends_a_newcomer_and_stays_in_touch) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна");
    // At the fire, where somebody always sits.
    anna.arrange(R"({"set": [[["travel", "cordon", "point"], [1408, 1600]]]})");
    wait(game, anna, 90);
    const Value asking = anna.look()["requests"];
    ASSERT_EQ(asking.size(), 1u);
    const Value friendly = asking[0]["id"];
    EXPECT_TRUE(bots::is_one(friendly.view()));
    anna.act("accept_friend", friendly);
    game.start_again();
    wait(game, anna, 40);
    EXPECT_EQ(written(anna, friendly).size(), 1u);

    const Value person = bots::person(friendly.view());
    anna.act("send", friendly, "Ты бот?");
    EXPECT_EQ(written(anna, friendly).size(), 1u) << "Nobody answers at once.";
    game.start_again();
    wait(game, anna, 20);
    EXPECT_EQ(written(anna, friendly).back(), person["says"]["human"][0].text());

    anna.act("invite_group", friendly);
    wait(game, anna, 20);
    EXPECT_EQ(anna.look()["group"]["members"].size(), 2u);
    // He runs after her, past fences and houses.
    anna.arrange(R"({"set": [[["travel", "cordon", "point"], [2600, 1376]]]})");
    const auto away = [&] {
        const Value members = anna.look()["group"]["members"];
        return to_point(members[0]["field"]["point"]).distance(to_point(members[1]["field"]["point"]));
    };
    double last = away();
    EXPECT_GT(last, 500);
    for (int step = 0; step < 20; step++) {
        game.server->arrange(Value::record({{"skip", 0.5}}));
        const double next = away();
        EXPECT_GT(next, last - 300) << "Nobody is that fast.";
        last = next;
    }
    EXPECT_LT(last, 170);

    // Later he writes by himself, one part of his story after the other, until he sees that nobody answers.
    wait(game, anna, 3600);
    const Value story = person["says"]["tells"];
    std::vector<std::string> all = written(anna, friendly);
    ASSERT_EQ(all.size(), 4u);
    EXPECT_EQ(all[2], story[0].text());
    EXPECT_EQ(all[3], story[1].text());
    anna.act("send", friendly, "Ну и дела");
    wait(game, anna, 800);
    all = written(anna, friendly);
    EXPECT_EQ(std::ranges::count(all, story[2].text()), 1);
    // "Дальше" asks for more of his story, but not with "куда".
    anna.act("send", friendly, "Куда дальше?");
    wait(game, anna, 20);
    EXPECT_FALSE(story.contains(written(anna, friendly).back()));
}

TEST(people, the_chat_is_never_empty) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна");
    const auto chat = [&] { return anna.look("&chat=1")["chat"]; };
    chat();
    for (int i = 0; i < 5; i++) {
        game.server->arrange(Value::record({{"skip", 4}}));
        chat();
    }
    EXPECT_GT(chat().size(), 0u);
    // Whoever is called by his name answers.
    anna.act("chat_send", "", "Лёва, бот ли ты?");
    for (int i = 0; i < 3; i++)
        game.server->arrange(Value::record({{"skip", 10}}));
    const Value lines = chat();
    const auto lyova = rows::find(lines, "text", bots::person("bot_oparino_dyadya_lyova")["says"]["human"][0]);
    EXPECT_EQ(lyova["name"].text(), "Дядя Лёва");
}

// Somebody who asks and takes it back, hundreds of times, isn't in anybody's way.
TEST(people, nobody_keeps_others_from_being_answered) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    const std::string lyova = "bot_oparino_dyadya_lyova";
    for (int i = 0; i < 200; i++) {
        anna.act("friend_request", lyova);
        anna.act("remove_friend", lyova);
    }
    boris.act("friend_request", lyova);
    game.server->arrange(Value::record({{"skip", 21}}));
    EXPECT_EQ(boris.look()["friends"].size(), 1u);
}

// An evening of two players on a line that loses, repeats and refuses, with a server that is killed twice.
TEST(people, nothing_is_said_or_given_twice_on_a_bad_line) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    const auto spoil = [&] {
        game.server->arrange(read_json(R"({"faults": [
            {"on": "/v1/social/action", "do": "lose", "times": 1}, {"on": "/v1/social/action", "do": "repeat", "times": 1},
            {"on": "/v1/social/action", "do": "refuse", "status": 503, "error": "maintenance", "times": 1},
            {"on": "/v1/social/action", "do": "drop", "times": 1}]})"));
    };
    // As the client does: the same request until something is answered.
    const auto insist = [&](const OnlinePlayer& who, std::string_view action, const Value& target = "",
                            const Value& text = "") {
        spoil();
        const std::string request = random_hex(16);
        Value answer;
        for (int i = 0; i < 6; i++)
            answer = who.act(action, target, text, request);
        EXPECT_EQ(answer["error"].text(), "") << action;
        return answer;
    };
    const std::string lyova = "bot_oparino_dyadya_lyova";
    insist(anna, "friend_request", boris.id);
    insist(boris, "accept_friend", anna.id);
    insist(anna, "send", boris.id, "Пойдём за грибами?");
    insist(boris, "send", anna.id, "Ленка не велит.");
    game.start_again();
    insist(anna, "invite_group", boris.id);
    insist(boris, "accept_invite", boris.look()["invites"][0]["id"]);
    insist(anna, "invite_group", lyova);
    game.ask("/v1/me", {}, boris.token);
    wait(game, anna, 20);
    EXPECT_EQ(boris.look()["group"]["members"].size(), 3u);

    const auto stew = [&] { return rows::owned(anna.arrange("{}")["inventory"], "stew"); };
    anna.arrange(R"({"give": {"bread": 200}})");
    game.command(anna.token, "adventure", "black_market_buy",
                 Value::record({{"offer", "kit_road"}, {"revision", 0}, {"nonce", random_hex(16)}}));
    anna.arrange(R"({"anew": true})");
    const int64_t before = stew();
    const Value parcel = insist(anna, "mail_list", "", R"({"offset": 0})")["mail"]["letters"][0]["id"];
    game.start_again();
    insist(anna, "mail_claim", parcel);
    EXPECT_EQ(stew(), before + 6);

    EXPECT_EQ(boris.act("inspect", lyova)["inspected"]["equipment"]["feet"]["definition_id"].text(), "felt_boots");
    boris.arrange(R"({"set": [[["travel", "map_id"], "oparino"]]})");
    EXPECT_EQ(boris.refused("inspect", "bot_oparino_tyotya_valya"), "player_not_visible");
    insist(boris, "leave_group");
    EXPECT_EQ(anna.look()["group"]["members"].size(), 2u);
    const Value thread = insist(anna, "read", boris.id)["thread"]["messages"];
    EXPECT_EQ(thread.size(), 2u);
    std::set<std::string> told;
    for (const Value& event : boris.look()["events"].items())
        EXPECT_TRUE(told.insert(event["text"].text()).second) << event["text"].text();
    EXPECT_GE(told.size(), 2u);
}
