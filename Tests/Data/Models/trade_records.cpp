// What the player owns and owes with the people of the Zone: reputation, bank, black market, battle pass, casino,
// and the crosses of players killed.
#include "Data/Models/bank_model.h"
#include "Data/Models/battle_pass_model.h"
#include "Data/Models/black_market_model.h"
#include "Data/Models/casino_model.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/reputation_model.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// Both quests belong to foma, so points expected for beken or lenka can't come from the campaign.
const Value CAMPAIGN = R"({"npcs": {"beken": {}, "lenka": {}, "foma": {}}, "quests": [
    {"id": "first", "npc": "foma", "stages": [{}]}, {"id": "second", "npc": "foma", "stages": [{}]}]})"_json;

// Knife and bread can be stored; bike, sofa and ghost each carry one different mark that keeps an
// item out of the bank.
const Value ITEMS = R"({"items": [
    {"id": "knife", "slots": ["melee"], "damage": [{"type": "physical", "value": 3}]},
    {"id": "bread", "category": "food"}, {"id": "bike", "parked_vehicle": true}, {"id": "sofa", "shelter_piece": "bed"},
    {"id": "ghost", "virtual": true}]})"_json;

}

TEST(reputation, earns_discounts_that_never_reach_zero) {
    // The definitions must stay alive for the whole test, since the model is asked again and again
    // below. Only the third level has a discount of its own for goods; at the second, goods fall
    // back to the ordinary one.
    const Definitions definitions = {{"campaign.json", CAMPAIGN},
                                     {"adventure.json", Value::record()},
                                     {"reputation.json", R"({"quest_points": 10, "levels": [
        {"points": 0, "buy_discount": 0}, {"points": 10, "buy_discount": 10},
        {"points": 30, "buy_discount": 15, "goods_discount": 50}]})"_json}};
    struct Case {
        const char* profile;
        int64_t points;
        int64_t base;
        int64_t price;
        int64_t goods;
    };
    // Only finished quests count, ten points each, and trade points are added to them: 2 × 10 + 9
    // = 29 stays one short of the third level. Prices round up, so 10% off 7 gives 6.3 and costs
    // 7, and half of 1 still costs 1. The huge trade points are cut to 30, the threshold of the
    // last level, which also keeps the sum from overflowing.
    const Case cases[] = {
        {"{}", 0, 100, 100, 100},
        {R"({"campaign": {"quests": {"first": {"done": true}, "second": {"done": false}}}})", 10, 7, 7, 7},
        {R"({"campaign": {"quests": {"first": {"done": true}, "second": {"done": true}}},
             "reputation": {"npcs": {"foma": {"trade_points": 9}}}})",
         29, 100, 90, 90},
        {R"({"reputation": {"npcs": {"foma": {"trade_points": 30}}}})", 30, 100, 85, 50},
        {R"({"reputation": {"npcs": {"foma": {"trade_points": 9000000000000000000}}}})", 30, 1, 1, 1},
    };
    for (const Case& c : cases) {
        const Value profile = json::read(c.profile).value();
        EXPECT_EQ(reputation_model::points(profile, "foma"), c.points) << c.profile;
        EXPECT_EQ(reputation_model::purchase_price(profile, "foma", c.base), c.price) << c.profile;
        // The last argument asks for the price of goods, which at 30 points is half instead of 15%
        // off.
        EXPECT_EQ(reputation_model::purchase_price(profile, "foma", c.base, true), c.goods) << c.profile;
    }
    // The errands from before the campaign count for those who gave them.
    EXPECT_EQ(reputation_model::points(R"({"adventure": {"quest_state": "claimed"}})"_json, "beken"), 10);
    // An old errand is worth as much as one campaign quest, and each of the two old records speaks
    // for one person only.
    EXPECT_EQ(reputation_model::points(R"({"doctor_quest": {"state": "claimed"}})"_json, "lenka"), 10);

    // One person is met and one is not, because the rules differ: somebody not met yet may have
    // neither trade points nor a time of meeting.
    const Value profile = R"({"reputation": {"schema": 1, "npcs": {
        "foma": {"met": true, "trade_points": 30, "met_at": 5}, "beken": {"met": false, "trade_points": 0, "met_at": 0}}}})"_json;
    // Trade points may reach the last threshold, 30, but not 31. Unknown fields, another schema
    // and people outside the campaign are refused.
    expect_validity(reputation_model::valid, profile,
                    {
                        {"reputation", "", true},
                        {"reputation", "null"},
                        {"reputation.extra", "1"},
                        {"reputation.schema", "2"},
                        {"reputation.npcs.foma.trade_points", "31"},
                        {"reputation.npcs.foma.met_at", "1e12"},
                        {"reputation.npcs.beken.met_at", "5"},
                        {"reputation.npcs.beken.trade_points", "1"},
                        {"reputation.npcs.stranger", R"({"met": true, "trade_points": 0, "met_at": 0})"},
                    });
}

TEST(bank, keeps_each_item_once_and_within_its_cells) {
    const Definitions definitions = {{"items.json", ITEMS},
                                     {"bank.json", R"({"providers": ["foma"], "tiers": [{"slots": 2}]})"_json}};
    // The ids a, w and b lie in the inventory, the equipment and the bank. An instance may be in
    // one of these places only, so the cases below reuse them to make duplicates.
    const Value profile = R"({"id": "me", "inventory": [{"instance_id": "a", "definition_id": "bread"}],
        "equipment": {"melee": {"instance_id": "w", "definition_id": "knife"}, "head": null},
        "bank": {"level": 1, "revision": 3, "items": [{"instance_id": "b", "definition_id": "bread"}]}})"_json;
    // The quotes belong to the value, since the table takes JSON text.
    const std::string long_id = "\"" + std::string(129, 'x') + "\"";
    // The single tier has two cells, so a second item fits and a third does not. The largest
    // possible number of extra cells is accepted, so adding the tier's two to it must not
    // overflow. An item bound to an owner has to be bound to the id of this very profile.
    expect_validity(
        bank_model::valid, profile,
        {
            {"bank", "", true},
            {"bank", "[]"},
            {"bank.level", "0"},
            {"bank.level", "5"},
            // A tier that this client doesn't know yet has no cells of its own.
            {"bank.level", "4"},
            {"bank.revision", "1.5"},
            {"bank.extra_slots", "1", true},
            {"bank.extra_slots", "-1"},
            {"bank.extra_slots", "9223372036854775807", true},
            {"bank.items.0.instance_id", "\"a\""},
            {"bank.items.0.instance_id", long_id},
            {"bank.items.0.definition_id", "\"nothing\""},
            {"bank.items.0.bound_owner", "\"me\"", true},
            {"bank.items.0.bound_owner", "\"you\""},
            {"bank.items.0.quantity", "0"},
            {"bank.items.1", R"({"instance_id": "b", "definition_id": "knife"})"},
            {"bank.items.1", R"({"instance_id": "c", "definition_id": "knife"})", true},
            {"bank.items",
             R"([{"instance_id": "b", "definition_id": "knife"}, {"instance_id": "c", "definition_id": "knife"},
                           {"instance_id": "d", "definition_id": "knife"}])"},
        });

    struct Case {
        const char* instance;
        const char* definition;
        bool storable;
    };
    // The knife is refused under the id w because that instance is in the player's hands, while a
    // new instance of the same knife is fine. The last three fail by their definitions, whatever
    // their id.
    const Case cases[] = {
        {"x", "knife", true}, {"w", "knife", false}, {"x", "bike", false}, {"x", "sofa", false}, {"x", "ghost", false}};
    for (const Case& c : cases) {
        const Value item = Value::record({{"instance_id", c.instance}, {"definition_id", c.definition}});
        EXPECT_EQ(bank_model::storable(profile, item), c.storable) << c.instance << " " << c.definition;
    }
}

TEST(black_market, believes_only_a_complete_receipt) {
    const Definitions definitions = {{"black_market.json", R"({"offers": [{"id": "tent"}]})"_json}};
    // A good record to start from: 12.0 counts as a whole number, and the end of premium lies just
    // below the limit of 1e12.
    const Value profile = R"({"zps": 12.0, "premium_until": 999999999999.9, "black_market": {"revision": 3, "last": {
        "revision": 3, "nonce": "0123456789abcdef0123456789ABCDEF", "offer": "tent", "price": 5, "purchased_at": 10,
        "delivery": "mail"}}})"_json;
    // The record and its receipt must carry the same revision, and a missing receipt goes only
    // with revision 0. The sum of money ends at 2147483647. A nonce has 32 characters, so 31 are
    // refused, and so is a letter past f.
    expect_validity(black_market_model::valid, profile,
                    {
                        {"zps", "", true},
                        {"zps", "12.5"},
                        {"zps", "-1"},
                        {"zps", "2147483648"},
                        {"premium_until", "1e12"},
                        {"black_market", "", true},
                        {"black_market", R"({"revision": 0, "last": null})", true},
                        {"black_market", R"({"revision": 0})"},
                        {"black_market.last", "null"},
                        {"black_market.more", "1"},
                        {"black_market.revision", "4"},
                        {"black_market.last.delivery", "", true},
                        {"black_market.last.delivery", "\"post\""},
                        {"black_market.last.nonce", "\"+123456789abcdef0123456789ABCDEF\"", true},
                        {"black_market.last.nonce", "\"0123456789abcdef0123456789ABCDE\""},
                        {"black_market.last.nonce", "\"0123456789abcdef0123456789ABCDEg\""},
                        {"black_market.last.offer", "\"tank\""},
                        {"black_market.last.price", "0"},
                    });
    // Revision 0 means that nothing has been bought, so a receipt is refused there even though its
    // own revision agrees.
    EXPECT_FALSE(black_market_model::valid(changed(profile, {"black_market", R"({"revision": 0, "last": {"revision": 0,
        "nonce": "0123456789abcdef0123456789abcdef", "offer": "tent", "price": 5, "purchased_at": 10}})"})));
}

TEST(battle_pass, gives_what_was_bought_and_reached) {
    // The season runs from 1000 for two days and its experience ends at 5 × 100. Tasks a and e
    // share a metric, which lets a case below pick two tasks of one kind.
    const Definitions definitions = {{"battle_pass.json", R"({"id": "ice", "levels": 5, "xp_per_level": 100,
        "starts_at": 1000, "duration_days": 2, "tasks": [
            {"id": "a", "metric": "kills", "target": 10}, {"id": "b", "metric": "fish", "target": 1},
            {"id": "c", "metric": "walk", "target": 5}, {"id": "d", "metric": "loot", "target": 5},
            {"id": "e", "metric": "kills", "target": 20}]})"_json}};
    // 250 points of experience reach level 2. The claimed premium levels stand out of order and
    // one progress is a fraction; both are allowed.
    const Value profile =
        R"({"premium_until": 0, "travel": {"updated_at": 2000}, "battle_pass": {"schema": 1, "season": "ice",
        "purchased_at": 1500, "xp": 250, "day": 0, "claimed_main": [1], "claimed_premium": [2, 1], "tasks": [
            {"id": "a", "progress": 10}, {"id": "b", "progress": 0}, {"id": "c", "progress": 2.5},
            {"id": "d", "progress": 0}]}})"_json;
    // 501 is one point past the last level, and day 2 is past a season whose days are 0 and 1.
    // Replacing task d with e is refused although e exists, as kills would then be counted twice.
    // Progress may not pass its target, and claims may not repeat or go beyond level 2, the
    // highest reached. The pass can't have been bought before the season began.
    expect_validity(battle_pass_model::valid, profile,
                    {
                        {"battle_pass", "", true},
                        {"battle_pass.season", "\"fire\""},
                        {"battle_pass.ninth", "1"},
                        {"battle_pass.xp", "501"},
                        {"battle_pass.day", "-1"},
                        {"battle_pass.day", "2"},
                        {"battle_pass.tasks.3", ""},
                        {"battle_pass.tasks.3.id", "\"e\""},
                        {"battle_pass.tasks.3.id", "\"z\""},
                        {"battle_pass.tasks.0.progress", "10.5"},
                        {"battle_pass.claimed_main", "[1, 2.0]", true},
                        {"battle_pass.claimed_main", "[3]"},
                        {"battle_pass.claimed_main", "[1, 1]"},
                        {"battle_pass.purchased_at", "0"},
                    });

    struct Case {
        const char* track;
        int64_t level;
        double premium_until;
        bool available;
    };
    // Level 1 of the main track is already claimed and level 3 needs 300 points where there are
    // 250. Level 2 of the premium track stays closed even with premium running, because it has
    // been claimed too.
    const Case cases[] = {{"main", 1, 0, false},
                          {"main", 2, 0, true},
                          {"main", 3, 0, false},
                          {"premium", 2, 0, false},
                          {"premium", 2, 5000, false}};
    for (const Case& c : cases) {
        Value player = profile;
        player.set("premium_until", c.premium_until);
        EXPECT_EQ(battle_pass_model::available(player, c.track, c.level, 2000), c.available) << c.track << c.level;
    }
    // With the claims emptied, only the premium time decides: an end at 0 lies before the moment
    // 2000, an end at 5000 after it.
    Value player = profile;
    player.set({"battle_pass", "claimed_premium"}, Value::list());
    EXPECT_FALSE(battle_pass_model::available(player, "premium", 2, 2000));
    player.set("premium_until", 5000);
    EXPECT_TRUE(battle_pass_model::available(player, "premium", 2, 2000));

    // The first second of the season belongs to it and the last bound, 1000 + 172800, does not.
    EXPECT_FALSE(battle_pass_model::active(999));
    EXPECT_TRUE(battle_pass_model::active(1000));
    EXPECT_FALSE(battle_pass_model::active(1000 + 2 * 86400));
}

TEST(casino, recounts_every_spin) {
    // Both kinds of bet are accepted in a record; the bet of 5 is tried at the end of this test.
    const Definitions definitions = {{"casino.json", R"({"bets": [100], "legacy_bets": [5], "cooldown": 3})"_json}};
    // The first row wins with five zeros, then the board settles.
    const Value profile = R"({"casino": {"revision": 2, "next_spin_at": 13.5, "last": {
        "nonce": "0123456789abcdef0123456789abcdef", "revision": 2, "bet": 100, "normal_units": 250, "bonus": 10,
        "win": 1250, "created_at": 10.5, "frames": [
            {"grid": [0,0,0,0,0, 1,2,3,4,5, 1,2,3,4,5, 1,2,3,4,5, 1,2,3,4,5], "factor": 1, "units": 250,
             "wins": [{"symbol": 0, "cells": [0, 1, 2, 3, 4]}]},
            {"grid": [1,2,3,4,5, 1,2,3,4,5, 1,2,3,4,5, 1,2,3,4,5, 1,2,3,4,5], "factor": 2, "units": 0, "wins": []}]}}})"_json;
    // The same five cells are listed twice, the second time backwards, so that a changed order
    // can't pass one row off as two wins.
    const std::string both_wins = R"([{"symbol": 0, "cells": [0,1,2,3,4]}, {"symbol": 0, "cells": [4,3,2,1,0]}])";
    // The win is recounted from the bet: 100 × 10 for the bonus and 100 × 250 / 100 for the units
    // make 1250, so changing one of these numbers alone breaks the record. The next spin is
    // allowed at 10.5 + 3. Boards must follow from each other: once the zeros of the first row are
    // gone, cells 5 to 24 stay as they were, so a different cell 24 is refused. Cells are numbered
    // 0 to 24. Unlike on the black market, the nonce must be in lower case.
    expect_validity(casino_model::valid, profile,
                    {
                        {"casino", "", true},
                        {"casino", R"({"revision": 0, "next_spin_at": 0, "last": null})", true},
                        {"casino", R"({"revision": 1, "next_spin_at": 0, "last": null})"},
                        {"casino.revision", "3"},
                        {"casino.next_spin_at", "14.5"},
                        {"casino.last.nonce", "\"0123456789abcdef0123456789abcdeF\""},
                        {"casino.last.bet", "99"},
                        {"casino.last.bonus", "11"},
                        {"casino.last.win", "1249"},
                        {"casino.last.normal_units", "251"},
                        {"casino.last.frames", "[]"},
                        {"casino.last.frames.1", ""},
                        {"casino.last.frames.1.factor", "1"},
                        {"casino.last.frames.0.grid.24", "6"},
                        {"casino.last.frames.0.wins.0.symbol", "1"},
                        {"casino.last.frames.0.wins.0.cells", "[0, 1, 2, 3]"},
                        {"casino.last.frames.0.wins.0.cells.4", "25"},
                        {"casino.last.frames.0.wins", both_wins},
                    });

    // The factor grows to five and stays there; a twelfth board is one too many.
    const auto spin_of = [&](int frames) {
        // Without units only the bonus is left to pay, 100 × 10, which is why the win below
        // becomes 1000.
        Value spin = changed(profile, {"casino.last.normal_units", "0"});
        spin.set({"casino", "last", "win"}, 1000);
        spin.set({"casino", "last", "frames"}, Value::list());
        // The settled board has no wins, so nothing falls and it may follow itself unchanged, any
        // length of spin being made of copies.
        Value frame = profile["casino"]["last"]["frames"][1];
        for (int i = 0; i < frames; i++) {
            // Factors run 1, 2, 3, 4, 5, 5 and so on, as the model expects of boards in a row.
            frame.set("factor", i < 5 ? i + 1 : 5);
            spin.add({"casino", "last", "frames"}, frame);
        }
        return spin;
    };
    EXPECT_TRUE(casino_model::valid(spin_of(11)));
    EXPECT_FALSE(casino_model::valid(spin_of(12)));
    // An old bet of 5 pays its bonus by the same rule, 5 × 10 = 50. The win must change together
    // with the bet, or the recount would fail.
    Value cheap = spin_of(1);
    cheap.set({"casino", "last", "bet"}, 5);
    cheap.set({"casino", "last", "win"}, 50);
    EXPECT_TRUE(casino_model::valid(cheap));
}

TEST(casino, says_why_it_is_closed) {
    const Definitions definitions = {{"casino.json", R"({"level": 25, "provider": "matvey"})"_json}};
    struct Case {
        const char* profile;
        const char* reason;
    };
    // Reasons are tried in a fixed order and the first that applies is told: level, then a meeting
    // or lost health, then a journey, then the place. The first row has no health either, yet
    // hears about its level. The last row has nothing else against it and is told whom to go to.
    const Case cases[] = {
        {R"({"level": 24, "health": 0})", "Игра в «Фортовом» доступна с 25 уровня.\nВаш уровень: 24."},
        {R"({"level": 25, "health": 0})", "Сначала завершите встречу и вернитесь в казино."},
        {R"({"level": 25, "health": 1, "adventure": {"encounter": {}}})",
         "Сначала завершите встречу и вернитесь в казино."},
        {R"({"level": 25, "health": 1, "travel": {"journey": {}}})", "Сначала завершите перемещение к казино."},
        {R"({"level": 25, "health": 1})", "Подойдите к Матвею Возазо в казино «Фортовый» в Аврорске."},
    };
    for (const Case& c : cases)
        EXPECT_EQ(casino_model::unavailable_reason(json::read(c.profile).value(), "foma"), c.reason) << c.profile;
}

TEST(loot_crosses, stand_until_their_time) {
    // The record of the player's own death lies in the same yard and ends at the same time as the
    // first cross, so the counts below show that it isn't taken for a cross.
    const Value profile = R"({"pvp": {"enabled": true, "seq": 3, "hit": {}, "loot": [
        {"id": "1", "victim": "a", "map_id": "yurga", "room": "yard", "until": 10, "point": [1, 2],
         "items": [{"instance_id": "i", "definition_id": "knife"}]},
        {"id": "2", "victim": "b", "map_id": "yurga", "room": "cellar", "until": 11, "point": [1, 2], "items": []}],
        "death": {"id": "3", "killer": "c", "map_id": "yurga", "room": "yard", "until": 10, "point": [1, 2], "items": []}}})"_json;
    // A cross is gone at the very moment of its until: at 9.5 both stand, at 10 only the one that
    // lasts to 11.
    EXPECT_EQ(pvp_model::crosses(profile, 9.5).size(), 2u);
    EXPECT_EQ(pvp_model::crosses(profile, 10).size(), 1u);
    // Given a map and a room, only the crosses there are returned; the other one is in the cellar.
    EXPECT_EQ(pvp_model::crosses(profile, 0, "yurga", "yard")[0]["id"].text(), "1");

    // Made as JSON text because the table of cases takes its values that way.
    const std::string nine = [&] {
        Value loot = Value::list();
        for (int i = 0; i < 9; i++)
            loot.add(profile["pvp"]["loot"][0]);
        return json::write(loot);
    }();
    // The flag must be a real boolean and not 1. A point has exactly two coordinates, neither of
    // them below zero.
    expect_validity(pvp_model::valid, profile,
                    {
                        {"pvp", "", true},
                        {"pvp", "1"},
                        {"pvp.enabled", "1"},
                        {"pvp.since", "-1"},
                        {"pvp.hurt", "[]"},
                        {"pvp.death.killer", ""},
                        {"pvp.loot", nine},
                        {"pvp.loot.0.victim", ""},
                        {"pvp.loot.0.point", "[1, -2]"},
                        {"pvp.loot.0.point", "[1, 2, 3]"},
                        {"pvp.loot.0.items.0.definition_id", ""},
                    });
}
