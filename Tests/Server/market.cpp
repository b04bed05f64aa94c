// Lots between players: nothing is lost or doubled, whatever the line and the server do, and nobody sells into the
// void.
#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/market_model.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/rows.h"
#include "Tests/Server/online_player.h"
#include "Tests/read_json.h"

namespace {

// Sends market orders from one or more players to a local game server and checks what it then
// reports of lots, letters, goods and rubles. `Trader` builds the JSON texts for offers and bids,
// and its reads ask the server anew, so a `Value` taken before an order still shows the old state.
// `arrange` hands out money and goods, plants faults and moves the clock. `refused` gives the
// error text, so comparing it with "" means that the order went through. Goods bought, withdrawn
// or left unsold come by letter and reach the bag once that is claimed.
constexpr double HOUR = 3600, DAY = 24 * HOUR;

class Trader : public OnlinePlayer {
public:
    using OnlinePlayer::OnlinePlayer;

    // The wish travels as JSON text inside the command's `text`. The answer's "market" part also
    // carries the asker's inventory and balance, which is why `stack` and `rubles` go through
    // here.
    Value market(bool mine = false, int64_t offset = 0, std::string_view category = "") const {
        const Value wish = Value::record({{"category", category}, {"mine", mine}, {"offset", offset}});
        return act("auction_list", "", json::write(wish))["market"];
    }
    // Null when he has none of that kind, as after the whole stack went into a lot.
    Value stack(std::string_view kind) const { return rows::find(market()["inventory"], "definition_id", kind); }
    // `price` is the total and `unit_price` is for one: 10 at 999 give 9990. The server refuses an
    // offer where the two disagree.
    static std::string offer(const Value& item, int64_t count, int64_t price, int64_t days = 15) {
        return json::write(Value::record({{"instance_id", item["instance_id"]},
                                          {"quantity", count},
                                          {"price", price * count},
                                          {"unit_price", price},
                                          {"days", days}}));
    }
    // The buyer says what he believes he pays: 3 at 999 give an `expected_total` of 2997. If
    // either sum differs from the lot, the server answers "auction_changed" and takes nothing.
    static std::string bid(const Value& lot, int64_t count) {
        return json::write(Value::record({{"quantity", count},
                                          {"expected_unit_price", lot["unit_price"]},
                                          {"expected_total", lot["unit_price"].whole() * count}}));
    }
    // The tests rely on the newest letter being first, and read it as `letters()[0]`.
    Value letters() const { return act("mail_list", "", R"({"offset": 0})")["mail"]["letters"]; }
    int64_t rubles() const { return market()["balance"].whole(); }
};

int64_t count_of(const Value& items, std::string_view kind) {
    return rows::owned(items, kind);
}

}

TEST(market, takes_a_lot_apart_and_brings_the_rest_back) {
    LocalGame game;
    const Trader anna(game, "Анна"), boris(game, "Борислав");
    anna.arrange(R"({"set": [[["rubles"], 1000]], "give": {"moose_antler": 10}})");
    boris.arrange(R"({"set": [[["rubles"], 5000]]})");
    EXPECT_EQ(anna.act("auction_sell", "", Trader::offer(anna.stack("moose_antler"), 10, 999))["inventory_changed"],
              true);
    // The fee is taken when the lot is put up: 999 of 9990, so 1 of the 1000 rubles is left.
    EXPECT_EQ(anna.rubles(), 1);
    EXPECT_TRUE(anna.stack("moose_antler").is_null());
    const Value lot = anna.market(true)["listings"][0];
    EXPECT_EQ(lot["price"].whole(), 9990);
    // The whole record is compared: seller and buyer must see the same lot.
    EXPECT_EQ(boris.market(false, 0, "trophies")["listings"][0], lot);

    EXPECT_EQ(boris.refused("auction_buy", lot["id"], Trader::bid(lot, 3)), "");
    EXPECT_EQ(boris.rubles(), 5000 - 3 * 999);
    // The seller gets the full 2997, for the fee was paid beforehand.
    EXPECT_EQ(anna.rubles(), 1 + 3 * 999);
    EXPECT_EQ(boris.letters()[0]["item"]["quantity"].whole(), 3);
    EXPECT_EQ(anna.letters()[0]["body"].text().find(item_catalog::peek("moose_antler")["name"].text() + " × 3 "), 0u);
    EXPECT_EQ(anna.look()["events"][0]["kind"].text(), "auction_sale");

    // What is left goes back when nobody has looked for weeks.
    game.server->arrange(Value::record({{"skip", 15 * DAY + 1}}));
    // The lot had the default 15 days and the clock is one second past them. Nobody has asked for
    // the market since, so asking for letters must be enough to find the 7 of 10 that were not
    // sold.
    const Value back = anna.letters()[0];
    EXPECT_EQ(back["subject"].text(), "Возврат с рынка");
    EXPECT_EQ(back["item"]["quantity"].whole(), 7);
    anna.act("mail_claim", back["id"]);
    EXPECT_EQ(anna.stack("moose_antler")["quantity"].whole(), 7);
    // The buyer still holds the old lot record, but its id no longer buys anything.
    EXPECT_EQ(boris.refused("auction_buy", lot["id"], Trader::bid(lot, 1)), "auction_missing");
}

// Not even an empty bag holds a stove. Whoever empties his letter-box has it, and all that lies beside it.
TEST(market, brings_home_what_is_too_heavy) {
    LocalGame game;
    const Trader anna(game, "Анна");
    // Empty wishes change nothing and only give the profile. A new character may already own
    // bread, so the end is measured against this count.
    const int64_t had = count_of(anna.arrange("{}")["inventory"], "bread");
    anna.arrange(R"({"set": [[["rubles"], 1000]], "give": {"shelter_stove_3": 1, "bread": 5}})");
    // Each lot is withdrawn before the next is put up, so `listings[0]` is the right one. Both
    // things then wait in letters, and emptying the box has to claim two attachments.
    for (const char* thing : {"shelter_stove_3", "bread"}) {
        EXPECT_EQ(anna.refused("auction_sell", "", Trader::offer(anna.stack(thing), 1, 10)), "");
        anna.act("auction_cancel", anna.market(true)["listings"][0]["id"]);
    }
    EXPECT_EQ(anna.act("mail_delete_all")["attachments_claimed"].whole(), 2);
    const Value bag = anna.arrange("{}")["inventory"];
    EXPECT_EQ(count_of(bag, "shelter_stove_3"), 1);
    // One of the five loaves went out and came back, the other four never left the bag.
    EXPECT_EQ(count_of(bag, "bread"), had + 5);
}

TEST(market, refuses_what_it_cant_make_good) {
    LocalGame game;
    const Trader anna(game, "Анна"), boris(game, "Борислав");
    // 2147483000 is only 647 below the largest signed 32-bit number. Selling two antlers at 700
    // would add 1400, which the "auction_balance" case below needs.
    anna.arrange(R"({"set": [[["rubles"], 2147483000]], "give": {"moose_antler": 10, "sks": 2, "radio_fuse": 1}})");
    boris.arrange(R"({"set": [[["rubles"], 5000]]})");
    // Taken before the sale, so this copy still says 10 while 5 are left in the bag. That is why
    // an offer of 6 must fail below.
    const Value antlers = anna.stack("moose_antler");
    ASSERT_EQ(anna.refused("auction_sell", "", Trader::offer(antlers, 5, 700)), "");
    const Value lot = anna.market(true)["listings"][0];
    // A worn-out rifle, one on his back, and what belongs to a quest.
    Value profile = anna.arrange("{}");
    // The gifts lie at the end of the inventory in the order given: antlers, two rifles in a row
    // each, the fuse. So `size() - 2` is the second rifle and `place - 1` the first.
    const size_t place = profile["inventory"].size() - 2;
    ASSERT_EQ(profile["inventory"][place]["definition_id"].text(), "sks");
    // `worn` is the rifle he wears, and goes to his back unchanged. The one at `place` is the one
    // that gets the bad condition.
    Value changes = read_json(R"({"set": []})"), worn = profile["inventory"][place - 1];
    profile.set({"inventory", place, "condition"}, 24.9);
    changes.add(Path{"set"}, Value::list({Value::list({"inventory", place, "condition"}), 24.9}));
    changes.add(Path{"set"}, Value::list({Value::list({"equipment", "primary_weapon"}), worn}));
    // Without these changes the rifle cases would fail for no reason of the market's, so the test
    // stops here.
    ASSERT_FALSE(anna.arrange(json::write(changes)).is_null());
    const auto named = [&](std::string_view kind) { return rows::find(profile["inventory"], "definition_id", kind); };

    struct Case {
        const Trader& who;
        const char* action;
        Value target;
        std::string text;
        const char* code;
    };
    // Changes one field of a good text, so that a case is wrong in that one thing and its code
    // can't come from another.
    const auto with = [](std::string text, const char* key, const Value& value) {
        Value changed = read_json(text);
        changed.set(key, value);
        return json::write(changed);
    };
    // The good texts: 2 at 100 make 200, so a price of 199 is one ruble off. 2 at 700 make 1400,
    // so an expected total of 700 is the price of one.
    const std::string offer = Trader::offer(antlers, 2, 100), bid = Trader::bid(lot, 2);
    // Refusals change nothing, so the cases don't depend on each other. Numbers must be whole and
    // real numbers: 1.5 and the text "2" are both refused. A bid for 6 asks for one more than the
    // lot of 5 holds.
    const Case cases[] = {
        {anna, "auction_sell", "", "", "auction_amount"},
        {anna, "auction_sell", "", with(offer, "quantity", 0), "auction_amount"},
        {anna, "auction_sell", "", with(offer, "quantity", 1.5), "auction_amount"},
        {anna, "auction_sell", "", with(offer, "quantity", "2"), "auction_amount"},
        {anna, "auction_sell", "", with(offer, "price", 199), "auction_amount"},
        {anna, "auction_sell", "", with(offer, "unit_price", -100), "auction_amount"},
        {anna, "auction_sell", "", with(offer, "days", 16), "auction_amount"},
        {anna, "auction_sell", "", Trader::offer(antlers, 2, 500000000), "auction_amount"},
        {anna, "auction_sell", "", Trader::offer(antlers, 6, 100), "trade_item_unavailable"},
        {anna, "auction_sell", "", with(offer, "instance_id", "nobody's"), "trade_item_unavailable"},
        {anna, "auction_sell", "", Trader::offer(worn, 1, 100), "trade_item_unavailable"},
        {anna, "auction_sell", "", Trader::offer(profile["inventory"][place], 1, 100), "auction_condition"},
        {anna, "auction_sell", "", Trader::offer(named("radio_fuse"), 1, 100), "personal_item"},
        {boris, "auction_sell", "", offer, "trade_item_unavailable"},
        {anna, "auction_buy", lot["id"], bid, "auction_self"},
        {boris, "auction_buy", "0", bid, "auction_missing"},
        {boris, "auction_buy", "", bid, "auction_missing"},
        {boris, "auction_buy", lot["id"], "[]", "auction_quantity"},
        {boris, "auction_buy", lot["id"], with(bid, "quantity", 6), "auction_quantity"},
        {boris, "auction_buy", lot["id"], with(bid, "quantity", -2), "auction_quantity"},
        {boris, "auction_buy", lot["id"], with(bid, "quantity", 1.5), "auction_quantity"},
        {boris, "auction_buy", lot["id"], with(bid, "expected_unit_price", 1), "auction_changed"},
        {boris, "auction_buy", lot["id"], with(bid, "expected_total", 700), "auction_changed"},
        // His account is nearly full.
        {boris, "auction_buy", lot["id"], bid, "auction_balance"},
        {boris, "auction_cancel", lot["id"], "", "auction_owner"},
        {boris, "auction_cancel", "x", "", "auction_missing"},
        {boris, "auction_list", "", R"({"category": "", "mine": false, "offset": -1})", "invalid_payload"},
    };
    // Goods, purses, Anna's lots and Boris's letters: whatever a half-done order could have
    // touched.
    const auto everything = [&] {
        return Value::list({anna.arrange("{}")["inventory"], anna.rubles(), anna.market(true)["listings"],
                            boris.arrange("{}")["inventory"], boris.rubles(), boris.letters()});
    };
    const Value before = everything();
    for (const Case& c : cases)
        EXPECT_EQ(c.who.refused(c.action, c.target, c.text), c.code) << c.action << " " << c.text;
    EXPECT_EQ(everything(), before);

    // 699 is one ruble short of one antler at 700. It is also one short of the fee for a lot of
    // 7000, if a tenth is taken as in the first test.
    boris.arrange(R"({"set": [[["rubles"], 699]], "give": {"moose_antler": 11}})");
    EXPECT_EQ(boris.refused("auction_buy", lot["id"], Trader::bid(lot, 1)), "not_enough_money");
    EXPECT_EQ(boris.refused("auction_sell", "", Trader::offer(boris.stack("moose_antler"), 1, 7000)), "auction_fee");
    // Ten lots at 500 cost 50 each and leave 199 rubles and one antler. The eleventh could be paid
    // for, so only the number of lots can be what stops it.
    for (int i = 0; i < 10; i++)
        EXPECT_EQ(boris.refused("auction_sell", "", Trader::offer(boris.stack("moose_antler"), 1, 500)), "");
    EXPECT_EQ(boris.refused("auction_sell", "", Trader::offer(boris.stack("moose_antler"), 1, 500)), "auction_full");
    // What he carries while robbers shoot at him he may lose.
    boris.arrange(R"({"set": [[["pvp"], {"enabled": true, "combat_until": 9e9}]]})");
    // His ten lots are still open, so the fight has to be looked at before the number of lots.
    EXPECT_EQ(boris.refused("auction_sell", "", Trader::offer(boris.stack("moose_antler"), 1, 500)),
              "finder_fight_first");
}

// Players buy, withdraw and let lots run out over lines that lose and repeat answers, while the server is killed.
TEST(market, keeps_every_thing_and_ruble_through_a_bad_evening) {
    constexpr const char* GOODS = "moose_antler";
    LocalGame game;
    const Trader players[] = {{game, "Анна"}, {game, "Борислав"}, {game, "Веста"}};
    for (const Trader& who : players)
        who.arrange(R"({"set": [[["rubles"], 50000]], "give": {"moose_antler": 20}})");
    // A fixed seed, so the players draw from the same row of numbers in each run.
    Random chance(7);
    int64_t fees = 0;
    // Repeats one order until an answer comes, at most 20 times. The request id stays the same, so
    // that the server can tell a repeated order from a new one: with a new id, a purchase whose
    // answer was lost would be made twice. A refusal is an answer too, ends the loop and gives
    // false.
    const auto insist = [&](const Trader& who, const char* action, const Value& target, const std::string& text) {
        const std::string request = random_hex(16);
        Value answer;
        for (int time = 0; time < 20 && answer.is_null(); time++)
            answer = who.act(action, target, text, request);
        return answer.has("social");
    };
    std::map<std::string, int> done;
    for (int turn = 0; turn < 150; turn++) {
        // The lists below are read through the same address as orders, so a fault left over would
        // spoil them.
        game.server->arrange(read_json(R"({"faults": []})"));
        const Trader& who = players[turn % 3];
        const Value own = who.market(true)["listings"], stack = who.stack(GOODS);
        Value others = Value::list();
        // Only antlers of the other two players, known by a price above 400. Buying from the
        // server's own people would bring in goods from outside and the sum at the end would not
        // close.
        for (const Value& lot : who.market()["listings"].items())
            if (lot["unit_price"].whole() > 400 && lot["seller"] != Value(who.id) &&
                lot["item"]["definition_id"].view() == GOODS)
                others.add(lot);
        // Planted after the lists are read, as they would use it up. It strikes once, so a later
        // try can get through.
        const char* faults[] = {"lose", "repeat", "drop"};
        game.server->arrange(Value::record(
            {{"faults",
              Value::list({Value::record({{"on", "/v1/social/action"}, {"do", faults[turn % 3]}, {"times", 1}})})}}));
        // 0 to 3 sells, 4 to 7 buys, 8 withdraws, 9 empties the letter-box. Who has nothing to
        // sell buys instead if he can, and whoever can do nothing else goes to his letters, which
        // brings goods back into the bag.
        const int64_t what = chance.whole(0, 9);
        if (what < 4 && !stack.is_null()) {
            // Dearer than any of the server's people would pay or ask.
            const int64_t count = chance.whole(1, std::min<int64_t>(4, stack["quantity"].whole(1))),
                          price = chance.whole(500, 600);
            if (insist(who, "auction_sell", "", Trader::offer(stack, count, price))) {
                // Fees are the only rubles that leave the three purses, so they are counted only
                // for offers that went through.
                fees += market_model::fee(count * price);
                done["sold"]++;
            }
        } else if (what < 8 && !others.empty()) {
            const Value lot = others[chance.whole(0, std::ssize(others) - 1)];
            done["bought"] += insist(who, "auction_buy", lot["id"],
                                     Trader::bid(lot, chance.whole(1, lot["item"]["quantity"].whole(1))));
        } else if (what == 8 && !own.empty()) {
            done["withdrawn"] += insist(who, "auction_cancel", own[0]["id"], "");
        } else {
            insist(who, "mail_delete_all", "", "");
        }
        // Restarts after turns 9, 19 and so on, in the midst of open lots and unread letters.
        if (turn % 10 == 9)
            game.start_again();
        // 16 days outlast the 15 of an offer, so the lots still open run out, the last time just
        // before the count.
        if (turn % 50 == 49)
            game.server->arrange(Value::record({{"skip", 16 * DAY}}));
    }
    game.server->arrange(read_json(R"({"faults": []})"));
    // If hardly anything had been traded, the sums below would agree without proving anything.
    for (const char* action : {"sold", "bought", "withdrawn"})
        EXPECT_GT(done[action], 4) << action;
    // An antler can be in an open lot, a letter or a bag. Claiming the letters moves theirs into
    // the bag, so lots and bags together must give 60.
    int64_t things = 0, rubles = 0;
    for (const Trader& who : players) {
        for (const Value& lot : who.market(true)["listings"].items())
            things += lot["item"]["quantity"].whole(1);
        who.act("mail_delete_all");
        EXPECT_EQ(who.letters().size(), 0u);
        things += count_of(who.arrange("{}")["inventory"], GOODS);
        rubles += who.rubles();
    }
    EXPECT_EQ(things, 3 * 20);
    EXPECT_EQ(rubles, 3 * 50000 - fees);
}

// Whoever runs the server may have published merchants that make no sense: then nobody knows what things are worth.
TEST(market, is_empty_where_nothing_has_a_price) {
    // Replaced before the game starts, so that the server comes up with it.
    game_data::replace("merchants.json", Value::record({{"schema_version", 0}}));
    LocalGame game;
    EXPECT_TRUE(Trader(game, "Анна").market()["listings"].empty());
    // The data is shared with the tests that follow. A failed EXPECT doesn't leave the test, so
    // this line is still reached.
    game_data::restore();
}

TEST(market, is_open_for_whoever_plays_alone) {
    LocalGame game;
    const Trader anna(game, "Анна");
    // Joins two pages, the second from lot 30 on. A market of more than two pages would be cut
    // short here.
    const auto lots = [&] {
        Value all = anna.market()["listings"];
        for (const Value& lot : anna.market(false, 30)["listings"].items())
            all.add(lot);
        return all;
    };
    const Value first = lots();
    EXPECT_EQ(first.size(), 40u);
    size_t rare = 0;
    for (const Value& lot : first.items()) {
        const std::string id = lot["item"]["definition_id"].text();
        // An infinite price means that no merchant sells the thing.
        rare += std::isinf(merchant_model::cheapest_purchase(id));
        // Otherwise one could buy here, sell to a merchant and earn rubles without end.
        EXPECT_GT(lot["unit_price"].whole(), merchant_model::highest_sale(lot["item"])) << id;
        EXPECT_EQ(lot["price"].whole(), lot["unit_price"].whole() * lot["item"]["quantity"].whole(1));
    }
    EXPECT_GT(rare, 25u);

    anna.arrange(R"({"set": [[["rubles"], 100000]], "give": {"fish_pike": 20}})");
    const Value lot = first[0];
    EXPECT_EQ(anna.refused("auction_buy", lot["id"], Trader::bid(lot, 1)), "");
    EXPECT_EQ(anna.letters()[0]["item"]["definition_id"], lot["item"]["definition_id"]);

    // One fair lot, and one that is too dear for anybody.
    const int64_t fair = market_model::given(anna.stack("fish_pike"));
    // The stack is looked up anew for each offer, since the first takes 10 of the 20 pikes.
    anna.act("auction_sell", "", Trader::offer(anna.stack("fish_pike"), 10, fair));
    anna.act("auction_sell", "", Trader::offer(anna.stack("fish_pike"), 10, fair + 1));
    // Read after both fees are paid, so the sale alone makes the difference.
    const int64_t before = anna.rubles();
    game.server->arrange(Value::record({{"skip", 60}}));
    EXPECT_EQ(anna.market(true)["listings"].size(), 2u) << "nobody is that quick";
    game.start_again();
    game.server->arrange(Value::record({{"skip", 4 * HOUR}}));
    // The lot at `fair` is sold across a restart, the one a single ruble dearer stays.
    EXPECT_EQ(anna.market(true)["listings"].size(), 1u);
    EXPECT_EQ(anna.rubles(), before + 10 * fair);
    EXPECT_EQ(anna.letters()[0]["subject"].text(), "Продажа на рынке");

    const Value later = lots();
    // 40 from the server's people and Anna's dear one.
    EXPECT_EQ(later.size(), 41u);
    size_t stayed = 0;
    // Some lots must have gone and been replaced, but not all of them: of the first 40, from 11 to
    // 38 are still there.
    for (const Value& one : first.items())
        stayed += !rows::find(later, "id", one["id"]).is_null();
    EXPECT_GT(stayed, 10u);
    EXPECT_LT(stayed, 39u);
}
