// Two players exchange things: what is refused, what ends a trade, and whether all is still there after an evening.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "Data/Models/market_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Server/Field/rivals.h"
#include "Tests/Server/online_player.h"
#include "Tests/read_json.h"

namespace {

// Drives trades between players on a local game server, with requests and looks such as a client
// makes. An invitation is accepted, offers raise the revision of the trade, both sides confirm the
// revision they have seen, and after a countdown of about five seconds the goods move. The helpers
// bring players together, write the text of an offer and add up what a group owns, so that a test
// can compare the sums before and after. Time passes when the server is told to skip seconds, and
// a later look shows what came of it.
constexpr const char* AT_THE_FIRE = R"({"set": [[["travel", "cordon", "point"], [1408, 1600]]]})";

// The server itself is moved on by so many seconds, so no test has to sit through a countdown.
void skip(LocalGame& game, double seconds) {
    game.server->arrange(Value::record({{"skip", seconds}}));
}

// The revision comes from the snapshot passed in, not from the server, so an older snapshot makes
// an outdated offer on purpose. Where only the revision matters, as in a confirmation, items and
// rubles may be null.
Value offer(const Value& trade, const Value& items, const Value& rubles) {
    return json::write(Value::record({{"revision", trade["revision"]}, {"items", items}, {"rubles", rubles}}));
}

// One entry of an offer. The instance is the id of one particular stack, not a kind such as toz.
// Neither value is checked here, which lets a test ask for half a loaf or for none.
Value stack(const Value& instance, const Value& quantity) {
    return Value::record({{"instance_id", instance}, {"quantity", quantity}});
}

// Leaves the two in an open trade at revision 0. Both are moved first, since a request from afar
// is refused, and the invitation taken is the first in the list, so the other should have no older
// one waiting. An empty answer from refused means that the action went through.
void begin(const OnlinePlayer& one, const OnlinePlayer& other) {
    one.arrange(AT_THE_FIRE);
    other.arrange(AT_THE_FIRE);
    EXPECT_EQ(one.refused("trade_request", other.id), "");
    EXPECT_EQ(other.refused("trade_accept", other.look()["trade_invites"][0]["id"]), "");
}

// All that several players own, by kind and state, and their rubles.
std::map<std::string, int64_t> belongings(const std::vector<OnlinePlayer>& players) {
    // Sums over the whole group, so goods and rubles that pass from one player to another leave
    // the map as it was, while anything lost or doubled changes it.
    std::map<std::string, int64_t> all;
    for (const OnlinePlayer& one : players) {
        // An arrangement that sets nothing still answers with the profile, which makes it a plain
        // way to read one.
        const Value profile = one.arrange("{}");
        all["rubles"] += profile["rubles"].whole();
        // Made anew for each player: an instance id may not occur twice in one inventory, but
        // nothing is said here about two different players.
        std::set<std::string> ids;
        for (const Value& item : profile["inventory"].items()) {
            EXPECT_TRUE(ids.insert(item["instance_id"].text()).second);
            // The condition is part of the key, so a worn thing can't stand in for a new one. A
            // kind without a condition gets null, as in "breadnull", and a row without a quantity
            // counts as one piece.
            all[item["definition_id"].text() + json::write(item["condition"])] += item["quantity"].whole(1);
        }
    }
    return all;
}

}

// An account that has asked to be deleted can still trade for a while. The skips add up to 3595 +
// 6 = 3601 seconds: the trade begins just before the hour is over and must be gone just after it,
// with an event to tell the one who is left.
TEST(trades, end_with_a_word_when_an_account_does) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    const Value farewell = Value::record(
        {{"action", "delete_account"}, {"password", LocalGame::PASSWORD}, {"request_id", random_hex(16)}});
    EXPECT_EQ(game.ask("/v1/account", farewell, boris.token).status, 200);
    skip(game, 3595);
    for (const OnlinePlayer* one : {&anna, &boris})
        game.ask("/v1/me", {}, one->token);
    begin(anna, boris);
    ASSERT_FALSE(anna.look()["trade"].empty());
    skip(game, 6);
    const Value after = anna.look();
    EXPECT_TRUE(after["trade"].empty());
    EXPECT_FALSE(rows::find(after["events"], "kind", "declined").is_null());
}

// Follows the revision from 0 to 3. An offer may rest on an outdated revision if only the other
// side has changed since, but a yes must name the current one, and a changed offer takes back a
// yes already given.
TEST(trades, change_hands_as_both_have_seen_them) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    anna.arrange(R"({"give": {"toz": 1}, "set": [[["rubles"], 100]]})");
    boris.arrange(R"({"give": {"bread": 30}, "set": [[["rubles"], 5000]]})");
    begin(anna, boris);
    Value trade = anna.look()["trade"];
    const Value rifle = rows::find(trade["inventory"], "definition_id", "toz");
    EXPECT_EQ(anna.refused("trade_offer", trade["id"], offer(trade, Value::list({stack(rifle["instance_id"], 1)}), 0)),
              "");
    // The exchange keeps Anna's snapshot at revision 0 under the name empty, while trade becomes
    // what Boris sees at revision 1, with his own inventory to choose from.
    const Value empty = std::exchange(trade, boris.look()["trade"]);
    EXPECT_EQ(trade["offers"][anna.id]["display_items"][0], rifle);
    const Value bread = rows::find(trade["inventory"], "definition_id", "bread");
    // He hadn't seen the rifle when he chose.
    boris.act("trade_offer", trade["id"], offer(empty, Value::list({stack(bread["instance_id"], 3)}), 900));
    // His offer has made it revision 2, so a yes to 1 would be a yes to something she hasn't seen.
    EXPECT_EQ(anna.refused("trade_confirm", trade["id"], R"({"revision": 1})"), "trade_changed");
    EXPECT_EQ(anna.refused("trade_confirm", trade["id"], R"({"revision": 2})"), "");
    EXPECT_EQ(anna.look()["trade"]["ready"][anna.id], true);
    // She agreed to three loaves.
    boris.act("trade_offer", trade["id"],
              offer(boris.look()["trade"], Value::list({stack(bread["instance_id"], 2)}), 900));
    EXPECT_EQ(anna.look()["trade"]["ready"][anna.id], false);
    // Her earlier yes was for revision 2 and no longer counts, so his alone must not start the
    // countdown.
    EXPECT_EQ(boris.refused("trade_confirm", trade["id"], R"({"revision": 3})"), "");
    EXPECT_NE(anna.look()["trade"]["phase"], "countdown");
    EXPECT_EQ(anna.refused("trade_confirm", trade["id"], R"({"revision": 3})"), "");
    trade = anna.look()["trade"];
    EXPECT_EQ(trade["phase"], "countdown");
    EXPECT_NEAR(trade["deadline"].real() - trade["server_time"].real(), 5, 0.5);
    // Nothing moves while the countdown runs: she still has her 100 rubles.
    EXPECT_EQ(anna.arrange("{}")["rubles"], 100);
    skip(game, 5);
    EXPECT_TRUE(anna.look()["trade"].empty());
    EXPECT_FALSE(rows::find(boris.look()["events"], "kind", "trade_result").is_null());
    const Value hers = anna.arrange("{}"), his = boris.arrange("{}");
    // He laid down 900 rubles: 100 + 900 = 1000 for her and 5000 - 900 = 4100 for him.
    EXPECT_EQ(hers["rubles"], 1000);
    EXPECT_EQ(his["rubles"], 4100);
    EXPECT_EQ(rows::owned(hers["inventory"], "toz"), 0);
    EXPECT_EQ(rows::owned(his["inventory"], "toz"), 1);
}

// Goes through a table of requests that must each fail with a certain code, and then checks that
// the trade and the belongings of all three are untouched. Vera starts far away, so that distance
// can be the reason too.
TEST(trades, refuse_what_nobody_could_mean) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав"), vera(game, "Вера");
    anna.arrange(R"({"give": {"bread": 3, "rename_card": 1, "patrol_tag": 1, "toz": 12}, "set": [[["rubles"], 500]]})");
    begin(anna, boris);
    const std::vector<OnlinePlayer> all = {anna, boris, vera};
    vera.arrange(R"({"set": [[["travel", "cordon", "point"], [2600, 1376]]]})");
    const auto before = belongings(all);
    const Value trade = anna.look()["trade"], owned = anna.arrange("{}");
    // Looks in the whole inventory rather than in the one the trade shows, because personal things
    // such as the rename card are left out there and their ids are needed for the refusals.
    const auto id_of = [&](const char* kind) {
        return rows::find(owned["inventory"], "definition_id", kind)["instance_id"];
    };
    const Value bread = id_of("bread");
    EXPECT_TRUE(rows::find(trade["inventory"], "definition_id", "rename_card").is_null());
    // Twelve rifles lie in twelve rows, one piece each, which makes an offer with too many stacks
    // though she owns them all.
    Value rifles = Value::list();
    for (const Value& item : owned["inventory"].items())
        if (item["definition_id"].view() == "toz")
            rifles.add(stack(item["instance_id"], 1));
    // The player is held by reference, so the table must not outlive the players declared above.
    struct Case {
        const char* what;
        const OnlinePlayer& who;
        const char* action;
        Value target, text;
        const char* code;
    };
    // Fills in what the offers have in common. They carry the current revision, so it is the
    // content that gets them refused and not their age.
    const auto laid = [&](const char* what, const Value& items, const Value& rubles, const char* code) {
        return Case{what, anna, "trade_offer", trade["id"], offer(trade, items, rubles), code};
    };
    const auto one = [](const Value& instance, const Value& quantity) {
        return Value::list({stack(instance, quantity)});
    };
    // The code also shows which check speaks first. A million is far more than her 500 rubles, yet
    // the answer is about the amount and not about her purse; 501 is within the bound and fails
    // for want of money. Likewise Anna hears of her open trade before she hears that Vera is too
    // far away.
    const Case cases[] = {
        laid("half a ruble", Value::list(), 0.5, "trade_amount"),
        laid("less than nothing", Value::list(), -1, "trade_amount"),
        laid("beyond the bound", Value::list(), 1000000, "trade_amount"),
        laid("rubles as a text", Value::list(), "5", "trade_amount"),
        laid("more than she has", Value::list(), 501, "not_enough_money"),
        laid("too many stacks", rifles, 0, "trade_slots"),
        laid("half a loaf", one(bread, 0.5), 0, "trade_item_unavailable"),
        laid("no loaf", one(bread, 0), 0, "trade_item_unavailable"),
        laid("more than a stack holds", one(bread, 40), 0, "trade_item_unavailable"),
        laid("the same twice", Value::list({stack(bread, 1), stack(bread, 1)}), 0, "trade_item_unavailable"),
        laid("nothing that exists", one("toz", 1), 0, "trade_item_unavailable"),
        laid("what she wears", one(owned["equipment"]["feet"]["instance_id"], 1), 0, "trade_item_unavailable"),
        laid("no list", "bread", 0, "trade_item_unavailable"),
        laid("what is hers alone", one(id_of("rename_card"), 1), 0, "personal_item"),
        laid("what a quest needs", one(id_of("patrol_tag"), 1), 0, "personal_item"),
        {"no record", anna, "trade_offer", trade["id"], "[1]", "trade_changed"},
        {"a revision to come", anna, "trade_offer", trade["id"], R"({"revision": 7, "items": [], "rubles": 0})",
         "trade_changed"},
        {"nothing for nothing", anna, "trade_confirm", trade["id"], R"({"revision": 0})", "trade_empty"},
        {"a stranger's offer", vera, "trade_offer", trade["id"], offer(trade, Value::list(), 1), "trade_missing"},
        {"a stranger's yes", vera, "trade_confirm", trade["id"], R"({"revision": 0})", "trade_missing"},
        {"a stranger's no", vera, "trade_cancel", trade["id"], "", "trade_missing"},
        {"another trade", anna, "trade_cancel", "99", "", "trade_missing"},
        {"a third", vera, "trade_request", anna.id, "", "trade_too_far"},
        {"an old invitation", vera, "trade_accept", "1", "", "invite_expired"},
        {"a second trade", anna, "trade_request", vera.id, "", "trade_active"},
    };
    // Expectations don't stop the loop, so one run reports all the cases that fail, each by its
    // name.
    for (const Case& c : cases)
        EXPECT_EQ(c.who.refused(c.action, c.target, c.text), c.code) << c.what;
    // With the distance out of the way, the same request from Vera fails because Anna is busy.
    vera.arrange(AT_THE_FIRE);
    EXPECT_EQ(vera.refused("trade_request", anna.id), "player_trading");
    EXPECT_EQ(game.command(anna.token, "travel", "cordon_interact").body["error"], "trade_active");
    // Still 0: a refused offer must not raise the revision, or it would spoil a yes from the other
    // side.
    EXPECT_EQ(anna.look()["trade"]["revision"], 0);
    EXPECT_EQ(belongings(all), before);
}

// The partner here is a bot that accepts, offers and confirms by itself, so the test waits for its
// moves. It must not sell below its price, nor pay more than it gives for such a thing.
TEST(trades, somebody_at_the_fire_gives_as_much_as_he_gets) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна");
    const std::string lyova = "bot_oparino_dyadya_lyova";
    anna.arrange(R"({"anew": true, "give": {"toz": 1}, "set": [[["rubles"], 90000],
        [["travel", "cordon", "point"], [1408, 1600]]]})");
    // Looks up to thirty times with a second skipped between, and returns the first trade that
    // fits. If none does, the result is a null value and the expectations after it fail.
    const auto until = [&](auto holds) {
        for (int i = 0; i < 30; i++) {
            const Value trade = anna.look()["trade"];
            if (holds(trade))
                return trade;
            skip(game, 1);
        }
        return Value();
    };
    // Waits until the bot is ready, confirms the very revision seen at that moment, and then waits
    // for the trade to be gone, so that the profile read next shows the outcome.
    const auto deal = [&](const auto& his_answer) {
        const Value trade = until([&](const Value& now) { return now["ready"][lyova].boolean() && his_answer(now); });
        EXPECT_EQ(anna.refused("trade_confirm", trade["id"], offer(trade, {}, {})), "");
        until([](const Value& now) { return now.empty(); });
    };
    EXPECT_EQ(anna.refused("trade_request", lyova), "");
    Value trade = until([&](const Value& now) { return !now["offers"][lyova]["items"].empty(); });
    const Value his = trade["offers"][lyova]["display_items"][0];
    // The price is for the whole stack: three pieces asked at 40 would make 120. One ruble less
    // must leave the bot unready, and the exact sum must satisfy it.
    const int64_t price = market_model::asked(his["definition_id"].view()) * his["quantity"].whole(1);
    ASSERT_GT(price, 0);
    anna.act("trade_offer", trade["id"], offer(trade, Value::list(), price - 1));
    skip(game, 5);
    anna.look();
    EXPECT_FALSE(anna.look()["trade"]["ready"][lyova].boolean());
    anna.act("trade_offer", trade["id"], offer(anna.look()["trade"], Value::list(), price));
    deal([](const Value&) { return true; });
    Value after = anna.arrange("{}");
    EXPECT_EQ(after["rubles"].whole(), 90000 - price);
    // At least as many, since she may have owned some of the kind before.
    EXPECT_GE(rows::owned(after["inventory"], his["definition_id"].view()), his["quantity"].whole(1));

    // She has something that he wants, and nothing of his does she want.
    const Value rifle = rows::find(after["inventory"], "definition_id", "toz");
    EXPECT_EQ(anna.refused("trade_request", lyova), "");
    trade = until([](const Value& now) { return !now.empty(); });
    anna.act("trade_offer", trade["id"], offer(trade, Value::list({stack(rifle["instance_id"], 1)}), 0));
    // Being ready isn't enough here: the bot must also have put rubles down, or she would give the
    // rifle away for nothing.
    deal([&](const Value& now) { return now["offers"][lyova]["rubles"].whole() > 0; });
    after = anna.arrange("{}");
    EXPECT_EQ(rows::owned(after["inventory"], "toz"), 0);
    EXPECT_GT(after["rubles"].whole(), 90000 - price);
    EXPECT_LE(after["rubles"].whole(), 90000 - price + market_model::given(rifle));
}

// Five players on bad lines, some of whom think better of it, eat what they have offered, or run; with a server that is
// killed now and then.
TEST(trades, lose_and_double_nothing_in_an_evening) {
    LocalGame game;
    // A fixed seed, so the same choices are drawn on each run.
    Random chance(34);
    std::vector<OnlinePlayer> players;
    for (const char* name : {"Анна", "Борислав", "Вера", "Григорий", "Дина"})
        players.emplace_back(game, name)
            .arrange(
                R"({"give": {"bread": 40, "toz": 2, "ammo_shell": 60, "bandage": 9}, "set": [[["rubles"], 9000]]})");
    const auto before = belongings(players);
    // An index from 0 to count - 1, both included; count must be at least one.
    const auto any = [&](size_t count) {
        return static_cast<size_t>(chance.whole(0, static_cast<int64_t>(count) - 1));
    };
    // As the client does: the same request until something is answered.
    const auto insist = [&](const OnlinePlayer& who, std::string_view action, const Value& target, const Value& text) {
        constexpr const char* TROUBLES[] = {"lose", "repeat", "drop", "delay", "hide"};
        // One fault, drawn from five and used up after one time, waits for the next social action.
        const Value rule =
            Value::record({{"on", "/v1/social/action"}, {"do", TROUBLES[any(5)]}, {"seconds", 0.01}, {"times", 1}});
        game.server->arrange(Value::record({{"faults", Value::list({rule})}}));
        // One id for all three sendings. They are sent whatever comes back, so the server also
        // gets repeats of what it has already done and must not do it twice.
        const std::string request = random_hex(16);
        for (int i = 0; i < 3; i++)
            who.act(action, target, text, request);
    };
    // Draws from the rows the trade itself shows, at most ten of them and never more than a row
    // holds.
    const auto lay_down = [&](const OnlinePlayer& who, const Value& trade) {
        Value items = Value::list();
        for (const Value& item : trade["inventory"].items())
            if (items.size() < 10 && chance.chance(0.3))
                items.add(stack(item["instance_id"], chance.whole(1, item["quantity"].whole(1))));
        insist(who, "trade_offer", trade["id"], offer(trade, items, chance.whole(0, 300)));
    };
    int64_t eaten = 0;
    // Takes one loaf from the first stack that has two or more, so no stack drops to zero. Each
    // loaf is counted, to be added back in the final sum.
    const auto eat = [&](const OnlinePlayer& who) {
        const Value inventory = who.arrange("{}")["inventory"];
        for (size_t i = 0; i < inventory.size(); i++) {
            if (inventory[i]["definition_id"].view() != "bread" || inventory[i]["quantity"].whole() < 2)
                continue;
            const Value left = inventory[i]["quantity"].whole() - 1;
            const Value change = Value::list({Value::list({"inventory", i, "quantity"}), left});
            who.arrange(json::write(Value::record({{"set", Value::list({change})}})));
            eaten++;
            return;
        }
    };
    // Event ids by the words before the colon. A set, because the same event may turn up in
    // several looks and should count once.
    std::map<std::string, std::set<int64_t>> ends;
    const auto look = [&](const OnlinePlayer& who) {
        const Value seen = who.look();
        for (const Value& event : seen["events"].items())
            if (event["kind"].view() == "trade_result" || event["kind"].view() == "declined")
                ends[event["text"].text().substr(0, event["text"].text().find(':'))].insert(event["id"].whole());
        return seen;
    };
    for (int turn = 0; turn < 500; turn++) {
        const OnlinePlayer& who = players[any(players.size())];
        if (chance.chance(0.2)) {
            skip(game, chance.real(0.5, 6));
            std::ranges::for_each(players, look);
        }
        const Value seen = look(who), trade = seen["trade"];
        // A restart is far likelier during the countdown, when a yes from both sides is waiting to
        // be carried out and most could go wrong.
        if (chance.chance(trade["phase"].view() == "countdown" ? 0.4 : 0.01))
            game.start_again();
        // The chances are drawn in turn, each only if those before it failed. Below revision 2 a
        // player who gets that far lays down a new offer; at 2 he still does so in two cases of
        // three, at 3 in one of three, and from 4 on he confirms. So offers settle and trades come
        // to an end.
        if (chance.chance(0.03))
            who.arrange(R"({"set": [[["travel", "cordon", "point"], [2600, 1376]]]})");
        else if (chance.chance(0.02))
            who.arrange(worded(R"({"set": [[["pvp"], {"enabled": true, "combat_until": %f}]]})",
                               seen["server_time"].real() + rivals::FIGHTS));
        else if (trade.empty() && !seen["trade_invites"].empty())
            insist(who, "trade_accept", seen["trade_invites"][0]["id"], "");
        else if (trade.empty())
            who.arrange(AT_THE_FIRE), insist(who, "trade_request", players[any(players.size())].id, "");
        else if (chance.chance(0.05))
            insist(who, "trade_cancel", trade["id"], "");
        else if (chance.chance(0.1))
            eat(who);
        else if (trade["revision"].whole() < 2 + chance.whole(0, 2))
            lay_down(who, trade);
        else
            insist(who, "trade_confirm", trade["id"], json::write(Value::record({{"revision", trade["revision"]}})));
    }
    // Long enough for a countdown still running to finish before the sums are taken.
    skip(game, 60);
    auto after = belongings(players);
    after["breadnull"] += eaten;
    EXPECT_EQ(after, before);
    // Without some completed trades the equal sums above would prove little.
    EXPECT_GE(ends["Обмен состоялся"].size(), 4u);
}
