// The story, played with the commands that the journal sends: whoever changes a quest learns here where it gets stuck.
#include <gtest/gtest.h>

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/whereabouts.h"
#include "Tests/Server/online_fighter.h"
#include "Tests/local_game.h"

namespace {

constexpr const char* NAME = "Ходок";

// Plays one character on a real server and keeps his profile at hand. What a player does outside
// the quests is worked out on a copy of the profile and sent by `change`; the quests' own commands
// go through `ask`. Both replace the profile with the server's answer, so the next decision rests
// on what the server holds.
class questing_player {
public:
    // The empty change is there for its answer, which fills the profile for the first time; only
    // then is there an inventory to remember.
    questing_player() : _token(_game.play(NAME)) {
        change([](Value&) {});
        _bag = profile["inventory"];
    }

    // The server's last word. A refused command leaves it as it was.
    Value profile;
    // Counts each arrival at a finished quest, so a quest with three answers that all lead to an
    // end adds at least three.
    int endings = 0;

    // What happens to the character beside the quests' commands.
    template <class Happening>
    void change(Happening happening) {
        // Worked on as a copy, because the old profile is needed to see which sections have
        // changed.
        Value changed = profile;
        happening(changed);
        Value sections = Value::list();
        // Goes through the sections of the changed copy and sends those that differ, each as a
        // whole under its own key.
        for (const Entry& section : changed.entries())
            if (!same(section.value, profile[section.name()]))
                sections.add(Value::list({Value::list({section.key}), section.value}));
        const Value arranged = _game.server->arrange(Value::record({{"player", NAME}, {"set", sections}}))["profile"];
        // Leaves only this method, and before the profile could be overwritten with something that
        // isn't one.
        ASSERT_TRUE(arranged.is_record());
        profile = arranged;
    }

    // The refusal's code; empty when it was carried out.
    std::string ask(const char* action, Value payload) {
        const LocalGame::Reply reply = _game.command(_token, "adventure", action, payload);
        if (reply.status == 200)
            profile = reply.body["profile"];
        // A refusal without a code becomes "?", so that it can't be taken for success.
        return reply.status == 200 ? "" : reply.body["error"].text("?");
    }

    // Puts him on a free point by the object that bears this npc, whichever room of the npc's map
    // it is in. The time of his travel stays as it was. If no room has such an object nothing is
    // changed, and the check at the end names the npc, unless he was near already.
    void go_to(const std::string& npc) {
        const std::string map = campaign_model::data()["npcs"][npc]["map"].text();
        for (const Entry& room : geometry::scene(map)["rooms"].entries())
            for (const Value& object : room.value["objects"].items())
                if (object["npc"].view() == npc)
                    change([&](Value& his) {
                        const std::string name = room.key.text();
                        const Point point = whereabouts::free_point(to_point(object["point"]), name, map);
                        whereabouts::put(his, map, name, point, his["travel"]["updated_at"].real());
                    });
        EXPECT_TRUE(campaign_model::near(profile, npc)) << npc;
    }

    // Along every way from where it stands, to all its ends.
    void play(const std::string& id) {
        // The traces pile up with the recursion, so a failure shows the whole way of stages and
        // answers that led to it.
        SCOPED_TRACE(id + " stage " + std::to_string(profile["campaign"]["quests"][id]["stage"].whole()));
        const Value asks = Value::record({{"quest_id", id}});
        const Value& quest = campaign_model::quest(id);
        if (campaign_model::done(profile, id)) {
            endings++;
            return;
        }
        // An open scene has to be answered before the quest can move on. Its slot is "offer" or
        // the number of a stage, and `_try_answers` takes up the play again after each answer.
        if (const std::string slot = campaign_model::open_scene(profile, id); !slot.empty())
            return _try_answers(id, slot);
        std::string refused;
        // Without a scene there is one way only: do what the stage asks and report to its npc, or,
        // if the quest isn't taken yet, accept it from the one who gives it.
        if (campaign_model::active(profile, id)) {
            _do_stage(id);
            go_to(campaign_model::current_stage(profile, id)["npc"].text());
            refused = ask("campaign_step", asks);
        } else {
            go_to(quest["npc"].text());
            refused = ask("campaign_accept", asks);
        }
        // Has to stop here: after a refusal the state is the same, and the call below would repeat
        // itself without end.
        ASSERT_EQ(refused, "");
        play(id);
    }

    // Gives back the inventory of the beginning. `_find` looks only for what is missing, so
    // leftovers of one quest would hide that the next one lays too little.
    void empty_bag() {
        change([this](Value& his) {
            his.set("inventory", _bag);
            his.remove("workshop");
        });
    }

private:
    // Must stand before the token: members are initialised in this order, and the token comes from
    // playing on this game.
    LocalGame _game;
    std::string _token;
    Value _bag;

    // Plays the quest to its end once for every answer, each time from the state before the scene.
    // What the last answer led to remains.
    void _try_answers(const std::string& id, const std::string& slot) {
        const Value& quest = campaign_model::quest(id);
        const bool offered = slot == "offer";
        const Value npc = offered ? quest["npc"] : campaign_model::current_stage(profile, id)["npc"];
        // A copy, since the profile goes on changing while the ways are played.
        const Value before = profile;
        for (const Value& option : campaign_model::scene(quest, slot)["options"].items()) {
            // Such an option isn't sent as an answer, so it gets no way of its own.
            if (option.has("node"))
                continue;
            SCOPED_TRACE(option["id"].text());
            // Takes back what the way before did to the quests, his things and his money, then
            // grants what this option requires and what its check asks for. Other sections, such
            // as the reputation, keep what earlier ways left in them.
            change([&](Value& his) {
                for (const char* section : {"campaign", "inventory", "equipment", "rubles"})
                    his.set(section, before[section]);
                _earn(his, option["requires"]);
                _earn(his, option["check"]["if"]);
            });
            // Needed for each option, because the way before may have ended with another npc.
            go_to(npc.text());
            // The offer counts as stage -1; otherwise the slot is the number itself, so "2"
            // becomes 2.
            const Value answer =
                Value::record({{"quest_id", id}, {"option", option["id"]}, {"stage", offered ? -1 : std::stoi(slot)}});
            ASSERT_EQ(ask("campaign_choose", answer), "");
            // The same answer again must be refused. The profile isn't touched by that, so the
            // play goes on from the first one.
            EXPECT_EQ(ask("campaign_choose", answer), "quest_choice_made");
            play(id);
        }
    }

    // Grants exactly what the condition names: the money is set to the sum, not added to it, and
    // the standing with the npc gets the points listed for the wanted level, so level 2 takes
    // those of entry 2 of the rules.
    static void _earn(Value& his, const Value& condition) {
        if (condition.has("rubles"))
            his.set("rubles", condition["rubles"]);
        const Value& wanted = condition["reputation"];
        if (wanted.is_record() && !his.has("reputation"))
            his.set("reputation", Value::record({{"schema", 1}}));
        if (wanted.is_record())
            his.set(
                {"reputation", "npcs", wanted["npc"].view()},
                Value::record({{"met", true},
                               {"trade_points", reputation_model::rules()["levels"][wanted["level"].whole()]["points"]},
                               {"met_at", 1}}));
    }

    // Does everything a stage asks for besides the talk, in one change, so that the server gets it
    // all at once. Deeds are reported at the time of his own travel.
    void _do_stage(const std::string& id) {
        const Value stage = campaign_model::current_stage(profile, id);
        change([&](Value& his) {
            const double now = his["travel"]["updated_at"].real();
            // Only the difference is looked for: of five wanted with two in the bag, three. This
            // comes before the towers, since a fuse may be among the things found.
            for (const Entry& item : stage["items"].entries())
                _find(his, stage, item.name(), item.value.whole() - workshop_model::count(his, item.name()));
            // Reported one at a time, each with its enemy and its site, as single kills.
            for (const Value& target : stage["kills"].items())
                for (int64_t i = 0; i < target["count"].whole(); i++)
                    deeds::report(his, {deed::Kind::killed, target["enemy"].view(), 1, target["site"].view()}, now);
            for (const Value& place : stage["visits"].items())
                deeds::report(his, {deed::Kind::arrived, place.view()}, now);
            if (!stage["boss"].view().empty())
                deeds::report(his, {deed::Kind::beat_boss, stage["boss"].view()}, now);
            for (const Value& tower : stage["radio_towers"].items())
                _repair(his, tower, now);
        });
    }

    // What belongs to the story lies only where its plan lays it, and behind a coded door only for who knows the code.
    static void _find(Value& his, const Value& stage, std::string_view item, int64_t missing) {
        // He may have enough or more than enough already; then neither the plan nor the codes are
        // looked at.
        if (missing <= 0)
            return;
        int64_t laid = 0;
        for (const Entry& site : stage["search_plan"].entries()) {
            laid += site.value[item].whole();
            // Keeps what follows the first slash, so "a/b" gives "b". Without a slash, npos plus
            // one wraps to 0 and the whole name stays.
            const std::string room(site.name().substr(site.name().find('/') + 1));
            // An empty fragment is a part of the code that he hasn't learnt. Every site of the
            // plan is checked, whether it holds this item or not.
            EXPECT_FALSE(campaign_model::code_fragments(his, room).contains("")) << "The code of " << room;
        }
        // Only things of the story must be laid by the plan: with three missing and two laid, a
        // quest item fails, while a common one may come from elsewhere.
        EXPECT_TRUE(laid >= missing || !item_catalog::peek(item)["quest_item"].boolean()) << item << " lies nowhere";
        backpack::add(his, item, missing);
    }

    static void _repair(Value& his, const Value& tower, double now) {
        const std::string_view fuse = radio_model::data()["fuse_id"].view();
        // The radio isn't among the sections that `_try_answers` puts back, so a second way may
        // find the tower repaired; it then costs no fuse and is not reported again.
        if (his["radio"]["repaired"].contains(tower))
            return;
        // Leaves before anything is paid or marked, so a stage that provides no fuse shows up here
        // by the name of its tower.
        ASSERT_GT(workshop_model::count(his, fuse), 0) << "No fuse for " << tower.view();
        backpack::pay(his, fuse, 1);
        if (!his.has("radio"))
            his.set("radio", Value::record({{"serial", 0}, {"repaired", Value::list()}, {"job", nullptr}}));
        his.add({"radio", "repaired"}, tower);
        deeds::report(his, {deed::Kind::repaired, tower.view()}, now);
    }
};

}

TEST(quests, can_all_be_finished_in_every_way) {
    questing_player player;
    player.change([](Value& his) { his.set("level", 35); });
    const Value& all = campaign_model::data()["quests"];
    bool goes_on = true;
    // Finished quests can open others, even ones earlier in the list, so it goes round until a
    // whole pass finds nothing available. A failure must end it too: a quest that is stuck stays
    // available and would be tried for ever.
    while (goes_on && !testing::Test::HasFailure()) {
        goes_on = false;
        for (const Value& quest : all.items()) {
            if (campaign_model::state(player.profile, quest["id"].view()) != "available")
                continue;
            player.empty_bag();
            player.play(quest["id"].text());
            goes_on = true;
        }
    }
    // Names the quests that never became available, which the loop passes over in silence.
    for (const Value& quest : all.items())
        EXPECT_TRUE(campaign_model::done(player.profile, quest["id"].view())) << quest["id"].view();
    // More endings than quests, so at least one quest was brought to its end in more than one way.
    EXPECT_GT(player.endings, static_cast<int>(all.size()));
}

TEST(quests, hand_things_over_once_and_wait_for_who_was_refused) {
    questing_player player;
    const Value supper = Value::record({{"quest_id", "hot_supper"}});
    EXPECT_EQ(player.ask("campaign_accept", supper), "quest_unavailable");
    // Level and an earlier quest, without which the first request was refused. The next refusal
    // has the same code, but now only the distance is left as its reason.
    player.change([](Value& his) {
        his.set("level", 3);
        his.set({"campaign", "quests", "winter_near"},
                Value::record({{"stage", 0}, {"accepted_at", 1}, {"done", true}}));
    });
    EXPECT_EQ(player.ask("campaign_accept", supper), "quest_unavailable") << "from afar";
    player.go_to("mityay");
    // Accepted, refused for lack of materials and abandoned, twice over. Being refused or having
    // given up must not bar him from asking again.
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(player.ask("campaign_accept", supper), "");
        EXPECT_TRUE(player.profile["campaign"]["tracked"].contains("hot_supper"));
        EXPECT_EQ(player.ask("campaign_step", supper), "quest_materials");
        EXPECT_EQ(player.ask("campaign_abandon", supper), "");
        EXPECT_TRUE(player.profile["campaign"]["tracked"].empty());
    }
    // Accepted twice, and yet there is one kit: giving up and coming back brings no second one.
    EXPECT_EQ(workshop_model::count(player.profile, "camp_kit"), 1);
}

// Men who bar a road wait for the talk, and let him pass whose answer they like, until he shoots at them.
TEST(quests, at_a_lair_are_settled_by_words_money_or_bullets) {
    // What he answers, whether he shoots before that, whether they fight him afterwards, and the
    // word that the story keeps of it. "fight" and "talk" after shooting both end in "angry", but
    // without a hunt, since none of the men is left.
    struct Case {
        const char* name;
        const char* answer;
        bool shoots_first;
        bool is_hunted;
        const char* told;
    };
    LocalGame game;
    for (const Case& c : {Case{"Купец", "pay", false, false, "paid"}, Case{"Гость", "talk", false, false, "talked"},
                          Case{"Смелый", "fight", false, true, "angry"}, Case{"Стрелок", "fight", true, false, "angry"},
                          // Nobody is talked round over his dead.
                          Case{"Хитрец", "talk", true, false, "angry"}}) {
        SCOPED_TRACE(c.name);
        // Every case has a character of his own, so that what one did at the barrier doesn't count
        // for the next. Money and reputation are given to all, so no answer fails for want of
        // them.
        Fighter one(game, c.name, {3684, 690}, "zone_oparino__yurga");
        one.arrange(R"({"set": [[["rubles"], 1000], [["campaign", "quests", "barrier"], {"stage": 0, "accepted_at": 1}],
            [["reputation"], {"schema": 1, "npcs": {"baba_nyura": {"met": true, "trade_points": 5000, "met_at": 1}}}]]})");
        // Lets the time pass in half seconds, so 20 means 40 steps with a sync after each. It
        // tells whether there is a fight at the end, not whether there was one on the way.
        const auto is_hunted = [&](int seconds) {
            for (int i = 0; i < 2 * seconds; i++) {
                Clock::move(0.5);
                one.sync();
            }
            return !one.encounter().is_null();
        };
        // At whoever of them still stands.
        const auto shoots = [&] {
            // Once a fight is on, its bodies are listed in the encounter, so both lists are
            // searched.
            Value all = one.profile["travel"]["cordon"]["population"];
            for (const Entry& body : one.encounter()["field"]["bodies"].entries())
                all.add(body.value);
            for (const Value& body : all.items())
                if (body["site"].view() == "zone_oparino__yurga/barrier" && body["health"].whole() > 0) {
                    // Moves on by one beat, reloads and then fires once, turned from his own point
                    // towards the body. One call is one shot at most; false means that nobody of
                    // this site is left standing.
                    Clock::move(Fighter::BEAT);
                    one.ask("cordon_reload");
                    one.move(0, true, (to_point(body["point"]) - one.point()).angle(), 0);
                    return true;
                }
            return false;
        };
        EXPECT_FALSE(is_hunted(20));
        // The order in the condition matters: who doesn't shoot first never gets as far as
        // `shoots`. His health is filled up after every shot so that he lives through it, and 900
        // beats bound the loop.
        for (int beat = 0; c.shoots_first && beat < 900 && shoots(); beat++)
            one.arrange(R"({"set": [[["health"], 900]]})");
        // For the peaceful this is still the quiet before the talk; for those who shot, the fight
        // must be over, or the talk couldn't follow.
        EXPECT_FALSE(is_hunted(2));
        const LocalGame::Reply reply =
            game.command(one.token, "adventure", "campaign_choose",
                         Value::record({{"quest_id", "barrier"}, {"option", c.answer}, {"stage", 0}}));
        ASSERT_EQ(reply.status, 200) << json::write(reply.body);
        // The answer was sent past the Fighter, so his profile is old until he syncs.
        one.sync();
        EXPECT_EQ(one.profile["campaign"]["story"]["barrier"].text(), c.told);
        // Nobody shoots at him before he has got up from the talk.
        const int64_t health = one.profile["health"].whole();
        // The result doesn't matter here; the call only lets five seconds go by, in which he may
        // lose no health.
        is_hunted(5);
        EXPECT_GE(one.profile["health"].whole(), health);
        EXPECT_EQ(is_hunted(20), c.is_hunted);
        // Angry men who still live stand between him and the end of the stage; paid, talked round
        // or dead, they don't.
        EXPECT_EQ(campaign_model::requirements_met(one.profile, "barrier"), !c.is_hunted);
        // Those with whom he has no quarrel leave the road, but not for a friend who has yet to talk with them.
        const auto are_there = [](const Fighter& who) {
            return std::ranges::any_of(who.profile["travel"]["cordon"]["population"].items(), [](const Value& body) {
                return body["site"].view() == "zone_oparino__yurga/barrier" && body["health"].whole() > 0;
            });
        };
        EXPECT_FALSE(are_there(one));
        // Compared as text; two plain pointers would be compared by address.
        if (c.told != std::string_view("paid"))
            continue;
        // Comes to the same point without having talked. Led by one who has paid, he must still
        // find the men there.
        Fighter other(game, "Попутчик", {3684, 690}, "zone_oparino__yurga");
        one.lead(other);
        other.sync();
        EXPECT_TRUE(are_there(other));
    }
}
