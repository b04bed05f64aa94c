// Lockers, and what is paid for although the answer may be lost.
#include <gtest/gtest.h>

#include <map>

#include "Data/Models/reputation_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Server/Trading/casino.h"
#include "Tests/local_game.h"
#include "Tests/standing.h"

namespace {

// Tests lockers, purchases, a merchant and a slot machine for one thing: that no goods or money
// appear or vanish. A character is arranged on a local server with known belongings, commands are
// sent in its name, and the profile in each good answer is compared with what was there before.
// Commands on a locker, the black market or the casino carry a revision that must be current, and
// paid ones also a nonce by which a repeat is known. The last test asks the machine directly,
// without a server.
constexpr const char* NAME = "Вкладчик";

// One change for an arrangement: a path, written as JSON text, and the value to put there. A path
// that can't be read becomes null.
Value row(std::string_view path, const Value& value) {
    return Value::list({json::read(path).value_or(Value()), value});
}

// Starts the character anew, so nothing is left from before except what the arrangement gives. The
// name must already have played.
Value arranged(LocalGame& game, const Value& set, const Value& give) {
    const Value made =
        game.server->arrange(Value::record({{"player", NAME}, {"anew", true}, {"set", set}, {"give", give}}));
    EXPECT_TRUE(made.has("profile")) << json::write(made);
    return made["profile"];
}

// How many pieces there are of each kind with the same marks, wherever they lie.
std::map<std::string, int64_t> pieces(const Value& profile, const Value& kept) {
    std::map<std::string, int64_t> counts;
    for (const Value& items : {profile["inventory"], kept})
        for (Value item : items.items()) {
            // The item is a copy, so fields can be taken off without touching the profile. With
            // the id and the quantity gone, stacks that were split, joined or moved still give the
            // same counts, while a different condition gives another key.
            const int64_t count = item["quantity"].whole(1);
            item.remove("instance_id");
            item.remove("quantity");
            counts[json::write(item)] += count;
        }
    return counts;
}

// What differs between two kinds of locker, so that one test can serve both.
struct Store {
    const char* stage;
    const char *put, *take;
    // The part of the profile that holds the locker and its revision, and the name of the list of
    // things within it.
    const char *section, *items;
    // How the character stands there: [[path, value]...] after the place of the banker, if it has one.
    const char* npc;
    const char* set;
    // Error codes for an outdated revision, for no room left and for a thing that may not be put
    // in.
    const char *changed, *full, *unfit;
};

class lockers : public testing::TestWithParam<Store> {};

}

// Moves random amounts in and out four hundred times and counts all pieces after each success. The
// start is fuller than the locker, so that refusals for want of room come up as well.
TEST_P(lockers, lose_and_double_nothing) {
    const Store store = GetParam();
    LocalGame game;
    const std::string token = game.play(NAME);
    Value set = *store.npc ? standing_before(store.npc) : Value::list();
    const Value own = json::read(store.set).value();
    for (const Value& one : own.items())
        set.add(one);
    Value profile = arranged(game, set,
                             json::read(R"({"ammo_rifle":150,"bandage":7,"stew":3,"crowbar":1,"work_gloves":2,
        "clean_water":2,"rename_card":1,"matches":5,"bread":4,"ammo_pistol":90,"battery":3,"pm":1,"sks":1,
        "gas_mask":1,"camp_kit":1,"antirad":2,"glycine":2,"flashlight":1,"empty_bottle":2})")
                                 .value());
    // One of two equal things is marked, so that they may never be taken for each other.
    size_t place = 0;
    // Finds the first pair of gloves. The arrangement above must have given some, as the search
    // has no other end.
    while (profile["inventory"][place]["definition_id"] != "work_gloves")
        place++;
    const Value mark = Value::list({Value::list({"inventory", place, "condition"}), 41.5});
    // Without the word anew this changes the one condition and keeps the rest.
    profile = game.server->arrange(Value::record({{"player", NAME}, {"set", Value::list({mark})}}))["profile"];
    ASSERT_FALSE(profile.is_null());

    const auto before = pieces(profile, profile[store.section][store.items]);
    Random random(7);
    std::map<std::string, int> answers;
    for (int step = 0; step < 400; step++) {
        const Value state = profile[store.section];
        // More is put in than taken out, so the locker fills up in the course of the steps.
        const bool puts = random.chance(0.7);
        const Value from = puts ? profile["inventory"] : state[store.items];
        if (from.empty())
            continue;
        const Value item = from[random.whole(0, static_cast<int64_t>(from.size()) - 1)];
        // One time in ten the revision is one too low, as if another device had been faster.
        const int64_t seen = state["revision"].whole() - (random.chance(0.1) ? 1 : 0);
        // The quantity may be zero, which has to be harmless whatever the answer is.
        const Value payload = Value::record({{"instance_id", item["instance_id"]},
                                             {"quantity", random.whole(0, item["quantity"].whole(1))},
                                             {"revision", seen},
                                             {"npc_id", store.npc}});
        const LocalGame::Reply reply = game.command(token, store.stage, puts ? store.put : store.take, payload);
        answers[reply.body["error"].text("done")]++;
        // The old profile is kept after a refusal. Had the refusal moved something after all, the
        // count at the next success would show it.
        if (reply.status != 200)
            continue;
        profile = reply.body["profile"];
        ASSERT_EQ(pieces(profile, profile[store.section][store.items]), before) << json::write(payload);
        // This also catches an outdated command that got through: at revision 4 with 3 sent, the
        // locker would go to 5 and not to 4.
        ASSERT_EQ(profile[store.section]["revision"].whole(), seen + 1);
    }
    // Each kind of answer must have come up at least once, or the run has not tested what it
    // should.
    for (const char* answer : {"done", store.changed, store.full, store.unfit})
        EXPECT_GT(answers[answer], 0) << answer;
}

// Both lockers begin empty at revision 4, so the number sent in an outdated command is still a
// possible one.
INSTANTIATE_TEST_SUITE_P(, lockers,
                         testing::Values(Store{"adventure", "bank_deposit", "bank_withdraw", "bank", "items",
                                               "serega_shmilts", R"([[["bank"],{"level":1,"revision":4,"items":[]}]])",
                                               "bank_changed", "bank_full", "bank_equipped"},
                                         Store{"workshop", "shelter_stash_put", "shelter_stash_take", "shelter",
                                               "stash", "",
                                               R"([[["travel","map_id"],"shelter"],
                [["travel","cordon"],{"room":"house","point":[331,392],"seq":0}],
                [["shelter"],{"level":1,"placed":{"dresser":"shelter_dresser_1"},"benches":{},"painting":null,"pet":"",
                    "stash":[],"revision":4,"repairs":[],"job":null}]])",
                                               "shelter_changed", "shelter_stash_full", "shelter_not_storable"}));

// A buyer who never got the answer sends the same wish again. He must be told of success and not
// be charged a second time.
TEST(receipts, charge_once_however_often_one_asks) {
    LocalGame game;
    const std::string token = game.play(NAME);
    Value set = standing_before("matvey_brandy");
    for (const Value& one : {row(R"(["zps"])", 500), row(R"(["dust"])", 100), row(R"(["level"])", 30)})
        set.add(one);
    const Value profile = arranged(game, set, Value::record());
    struct Case {
        const char* action;
        const char* fields;
        const char* section;
        const char* currency;
        const char* outdated;
    };
    // The two cases spend different currencies, so each can be compared with the profile from
    // before the loop.
    for (const Case& c :
         {Case{"black_market_buy", R"({"offer":"paint_can"})", "black_market", "zps", "market_changed"},
          {"casino_spin", R"({"npc_id":"matvey_brandy","bet":10})", "casino", "dust", "casino_changed"}}) {
        Value wish = json::read(c.fields).value();
        wish.set("revision", 0);
        wish.set("nonce", random_hex(16));
        const LocalGame::Reply first = game.command(token, "adventure", c.action, wish);
        ASSERT_EQ(first.status, 200) << json::write(first.body);
        const Value& last = first.body["profile"][c.section]["last"];
        const int64_t left = first.body["profile"][c.currency].whole();
        // A field that the receipt lacks counts as zero. A purchase takes its price off 500; a
        // spin leaves 100 - 10 and whatever was won.
        EXPECT_EQ(left,
                  profile[c.currency].whole() - last["price"].whole() - last["bet"].whole() + last["win"].whole());
        // The wish still says revision 0 though the section is now at 1. It succeeds because the
        // nonce is known, and the revision stays at 1.
        const LocalGame::Reply again = game.command(token, "adventure", c.action, wish);
        EXPECT_EQ(again.status, 200);
        EXPECT_EQ(again.body["profile"][c.currency].whole(), left);
        EXPECT_EQ(again.body["profile"][c.section]["revision"].whole(), 1);
        // With a new nonce it is a new wish, and now its old revision is what gets it refused.
        wish.set("nonce", random_hex(16));
        EXPECT_EQ(game.command(token, "adventure", c.action, wish).body["error"].text(), c.outdated);
    }
}

// Buying parts, making a knife and selling it back to the same merchant must lose money, and trust
// must grow with the rubles moved, however small the deals.
TEST(merchants, make_nobody_rich_or_dear_for_pressing_a_button) {
    LocalGame game;
    const std::string token = game.play(NAME);
    Value set = standing_before("zoya");
    const Value reputation =
        json::read(R"({"schema":1,"npcs":{"zoya":{"met":true,"trade_points":6000,"met_at":1}}})").value();
    for (const Value& one : {row(R"(["rubles"])", 1000), row(R"(["level"])", 10), row(R"(["reputation"])", reputation),
                             row(R"(["workshop","learned"])", Value::list({"hunting_knife"}))})
        set.add(one);
    Value profile = arranged(game, set, Value::record());
    // A purchase names the kind of thing, a sale the instance in the inventory. The profile is
    // replaced after each deal, so later steps see the current rubles.
    const auto trade = [&](const char* action, const Value& item, int64_t count) {
        const LocalGame::Reply reply = game.command(
            token, "trade", action, Value::record({{"merchant_id", "zoya"}, {"item_id", item}, {"quantity", count}}));
        ASSERT_EQ(reply.status, 200) << action << json::write(item) << json::write(reply.body);
        profile = reply.body["profile"];
    };
    const int64_t trust = profile["reputation"]["npcs"]["zoya"]["trade_points"].whole();
    // A knife out of her own goods.
    for (const char* part : {"metal_plate", "metal_plate", "leather", "nails"})
        trade("buy", part, 1);
    const LocalGame::Reply making =
        game.command(token, "workshop", "craft_start", Value::record({{"recipe", "hunting_knife"}}));
    ASSERT_EQ(making.status, 200) << json::write(making.body);
    // The clock is held and moved a minute on, so the work is done at once, and let go again
    // before the trading continues.
    Clock::hold();
    Clock::move(60);
    const Value job = making.body["profile"]["workshop"]["job"]["id"];
    profile = game.command(token, "workshop", "craft_finish", Value::record({{"job_id", job}})).body["profile"];
    Clock::let_go();
    const int64_t paid = 1000 - profile["rubles"].whole();
    trade("sell", rows::find(profile["inventory"], "definition_id", "hunting_knife")["instance_id"], 1);
    EXPECT_LT(profile["rubles"].whole(), 1000);
    // Small deals add up to what a large one would have brought.
    int64_t moved = paid + profile["rubles"].whole() - (1000 - paid);
    for (int i = 0; i < 30; i++) {
        const int64_t before = profile["rubles"].whole();
        trade("buy", "nails", 1);
        moved += before - profile["rubles"].whole();
    }
    // Divided once, over the total. If each deal were rounded down by itself, thirty purchases of
    // a few rubles could bring no points at all.
    EXPECT_EQ(profile["reputation"]["npcs"]["zoya"]["trade_points"].whole() - trust,
              moved / reputation_model::rules()["rubles_per_trade_point"].whole());
}

// The rules tell the player what the machine gives back.
TEST(casino, gives_back_what_its_rules_say) {
    Random luck(11);
    constexpr int SPINS = 60000;
    double units = 0;
    for (int spin = 0; spin < SPINS; spin++) {
        const Value round = casino::spin(luck);
        units += round["normal_units"].real();
    }
    // With 100 units to a stake, the mean has to lie between 81 and 91 units a spin.
    EXPECT_NEAR(units / SPINS / 100, 0.86, 0.05);
}
