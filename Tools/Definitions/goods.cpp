/*
 * Cross-checks game data where a rule spans several rows or several files, which the shape of one
 * file can't express. Each check reads parsed JSON or the item catalogue and appends a fault with
 * a file, a place in it and a message; it doesn't stop at the first, so one run reports as much as
 * it can. special_rules::goods runs them all on one shared fault list. The arena check also weighs
 * each set of gear against ordinary items, using the two worth functions for guns and armour.
 */
#include <algorithm>
#include <set>

#include "Data/Models/field_loadout.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Definitions/known_ids.h"
#include "Tools/Definitions/special_rules.h"

namespace {

// Finds repeats by putting keys into sets, where equal ones collapse, and then looking at the
// set's size.
void check_season(Faults& faults) {
    const Value& season = game_data::parsed("battle_pass.json");
    std::set<std::string> rewards, metrics;
    for (const Value& reward : season["rewards"].items())
        rewards.insert(reward["track"].text() + "/" + std::to_string(reward["level"].whole()));
    // Track and level together form the key. With 60 rewards, two of them for the same track at
    // level 3, the set holds 59 and the sizes differ.
    if (rewards.size() != season["rewards"].size())
        faults.push_back({"battle_pass.json", "rewards", "each track needs one reward a level"});
    // Four tasks a day, each of another kind.
    for (const Value& task : season["tasks"].items())
        metrics.insert(task["metric"].text());
    // Counts different metrics, not tasks: ten tasks that share three metrics still fail.
    if (metrics.size() < 4)
        faults.push_back({"battle_pass.json", "tasks", "a day needs four different metrics"});
}

// Damage a second, reloading included.
double strength_of_gun(const Value& item) {
    // Capacity, interval and reload come from the weapon definition looked up by id, while the
    // damage comes from the item itself.
    const Value rule = field_loadout::weapon_definition(item["id"].view());
    double damage = 0;
    // Each part of the damage counts with the middle of its range: parts of 10 to 20 and 4 to 6
    // make 15 + 5 = 20 a shot.
    for (const Value& part : item["damage"].items())
        damage += (part["min"].real() + part["max"].real()) / 2;
    const double shots = rule["capacity"].real(1);
    // One full magazine's damage over the time to empty and reload it. With 30 shots of 20, an
    // interval of 0.1 and a reload of 3, that is 600 / (3 + 3) = 100 a second, where the firing
    // alone would give 200.
    return shots * damage / (shots * rule["interval"].real(1) + rule["reload"].real());
}

// Must keep the same signature as strength_of_gun, as check_balance takes either through one
// function pointer.
double armour_of(const Value& item) {
    double armour = 0;
    for (const Value& bonus : item["stats"].items())
        armour += bonus["stat"].view() == "armor" ? bonus["value"].real() : 0;
    return armour;
}

// Against monsters a set is a little below the best that one can wear at its level.
void check_balance(const Value& set, Faults& faults) {
    // Older things were made for somebody else.
    constexpr int64_t ERA = 25;
    // Both limits are shares of the best rival total. If that is 200, the set passes from 170 up
    // to 196.
    constexpr double LEAST = 0.85, MOST = 0.98;
    // Adds up the set's own worth and that of its best rivals over the given slots, then compares
    // the two totals once. A weak piece can thus be made up for by a strong one in another slot.
    const auto compare = [&](const char* what, double (*worth)(const Value&), const std::set<std::string>& slots) {
        double own = 0, best = 0;
        for (const std::string& slot : slots) {
            // Starts again for each slot, since the rival outfit takes its best item slot by slot.
            double best_there = 0;
            for (const Value& item : item_catalog::all_items().items()) {
                // How many levels the item lies below the set. For a set of level 50, rivals of
                // levels 26 to 50 count; 25 is already too old, and 51 gives -1 and can't be worn
                // yet.
                const int64_t behind = set["level"].whole() - item["required_level"].whole(1);
                // Only the first slot decides where an item counts, so one that fits several slots
                // isn't added more than once.
                if (item["slots"][0].view() != slot || item["development_only"].boolean())
                    continue;
                // The set's own pieces have to be caught before the pvp test, because check_arena
                // demands a pvp record on them and they would otherwise drop out. They are summed,
                // whereas rivals compete for the maximum.
                if (item["equipment_set"] == set["id"])
                    own += worth(item);
                else if (!item.has("pvp") && behind >= 0 && behind < ERA)
                    best_there = std::max(best_there, worth(item));
            }
            best += best_there;
        }
        // Without any rival of worth there is nothing to measure against, so the set passes.
        // Comparing with products instead of a quotient also avoids dividing by zero.
        if (best > 0 && (own < LEAST * best || own > MOST * best))
            faults.push_back({"arena.json", "gear/" + set["id"].text(),
                              worded("its %s is worth %.0f, and the best other of its level %.0f", what, own, best)});
    };
    compare("gun", strength_of_gun, {"primary_weapon"});
    compare("armour", armour_of, {"head", "chest", "armor", "hands", "legs", "feet"});
}

// Checks that ranks strictly rise, then each set's balance and the identity of its pieces. Rank
// numbers in the messages count from one, so index 1 is reported as ranks/2.
void check_arena(Faults& faults) {
    const Value& arena = game_data::parsed("arena.json");
    for (size_t i = 1; i < arena["ranks"].size(); i++)
        if (arena["ranks"][i]["from"].whole() <= arena["ranks"][i - 1]["from"].whole())
            faults.push_back({"arena.json", "ranks/" + std::to_string(i + 1), "must begin above the rank before"});
    for (const Value& set : arena["gear"].items()) {
        check_balance(set, faults);
        for (const Value& piece : set["pieces"].items()) {
            // The first element of a piece is its item id. For pvp_scout_head, cutting at the last
            // underscore leaves pvp_scout, which must equal both the set's id and the item's
            // equipment_set. The pvp_ test comes first, so an underscore is sure to be found by
            // the time the id is cut.
            const std::string id = piece[0].text();
            const Value& item = item_catalog::peek(id);
            // A piece's set is what stands before the last underscore of its id.
            if (!id.starts_with("pvp_") || id.substr(0, id.rfind('_')) != set["id"].view() ||
                item["equipment_set"] != set["id"] || !item["pvp"].is_record() || item["slots"].empty())
                faults.push_back({"arena.json", "gear/" + set["id"].text(), id + " is no piece of this set"});
        }
    }
}

// Ties the gang data to the black market, to a fixed list of permissions and to the known
// resources.
void check_gangs(Faults& faults) {
    const Value& gangs = game_data::parsed("gangs.json");
    if (gangs["hall_looks"][0]["id"] != Value(""))
        faults.push_back({"gangs.json", "hall_looks", "the first look is the cellar, without an id"});
    for (const Value& look : gangs["hall_looks"].items()) {
        const std::string id = look["id"].text();
        // A look without an id counts as sold from the start and needs no offer. Any other needs a
        // single offer that meets all three conditions: the id look_ plus its own, the gang shelf
        // and a matching gang_look.
        bool sold = id.empty();
        for (const Value& offer : game_data::parsed("black_market.json")["offers"].items())
            sold |= offer["id"] == Value("look_" + id) && offer["shelf"] == Value("gang") &&
                    offer["gang_look"] == look["id"];
        if (!sold)
            faults.push_back({"black_market.json", "offers/look_" + id, "is missing: nobody can buy this hall"});
    }
    // These names must each have a row in gangs.json. Further rows there pass unnoticed, so a
    // permission added to the game has to be added here to be checked.
    for (const char* permission :
         {"motd", "invite", "promote", "kick", "rights", "tax", "fortify", "stock", "upgrade", "cells"}) {
        bool known = false;
        for (const Value& row : gangs["permissions"].items())
            known |= row["id"] == Value(permission);
        if (!known)
            faults.push_back({"gangs.json", "permissions", std::string("lacks ") + permission});
    }
    // Money and xp are allowed by name, as they aren't looked up among the gang resources; any
    // other income must be one of those.
    for (const Value& territory : gangs["territories"].items())
        for (const Entry& income : territory["income"].entries())
            if (income.name() != "money" && income.name() != "xp" && !known_ids::holds("gang_resource", income.name()))
                faults.push_back({"gangs.json", "territories/" + territory["id"].text(), "brings an unknown resource"});
}

void check_services(Faults& faults) {
    // Demands that a column strictly rises from row to row. Points of 0, 100, 100 give a fault at
    // index 2, counted from zero. Lists of one row or none pass, as the loop starts with the
    // second.
    const auto rising = [&](const char* file, const char* rows, const char* key) {
        const Value& list = game_data::parsed(file)[rows];
        for (size_t i = 1; i < list.size(); i++)
            if (list[i][key].whole() <= list[i - 1][key].whole())
                faults.push_back({file, std::string(rows) + "/" + std::to_string(i), std::string(key) + " must rise"});
    };
    rising("reputation.json", "levels", "points");
    rising("bank.json", "tiers", "slots");
    rising("achievements.json", "cards", "art_cell");
    if (!game_data::parsed("casino.json")["bets"].contains(10))
        faults.push_back({"casino.json", "bets", "must hold 10, which is chosen first"});

    // A service button does nothing for one whom its rules don't know.
    struct Service {
        // The flag is a key of the resident in world.json; file and rows say where that resident's
        // npc_id must then be listed.
        const char* flag;
        const char* file;
        const char* rows;
    };
    constexpr Service SERVICES[] = {{"bank", "bank.json", "providers"}, {"repair", "repair.json", "providers"}};
    for (const Entry& map : game_data::parsed("world.json")["maps"].entries())
        for (const Value& region : map.value["regions"].items())
            for (const Service& service : SERVICES) {
                // The id is looked for both as an element and as a key, so providers may be a
                // plain list of ids or a record keyed by them.
                const Value& rows = game_data::parsed(service.file)[service.rows];
                const Value npc = region["resident"]["npc_id"];
                if (region["resident"][service.flag].boolean() && !rows.contains(npc) && !rows.has(npc.view()))
                    faults.push_back({service.file, npc.text(), "offers this service in world.json, but isn't listed"});
            }
}

// An article's key is a kind, a colon and an id, and the kind decides which of the checks apply.
void check_articles(Faults& faults) {
    for (const Entry& article : game_data::parsed("encyclopedia.json")["entries"].entries()) {
        const std::string_view key = article.name();
        // Without a colon, find gives npos, and adding one wraps round to 0, so the whole key is
        // taken as the id.
        const std::string_view id = key.substr(key.find(':') + 1);
        // Keys of other kinds, history: among them, get a null kind and skip the search for an
        // existing id.
        const char* kind = key.starts_with("item:")    ? "item"
                           : key.starts_with("enemy:") ? "enemy"
                           : key.starts_with("npc:")   ? "npc"
                                                       : nullptr;
        if (kind && !known_ids::holds(kind, id))
            faults.push_back({"encyclopedia.json", std::string(key), "is about nothing that exists"});
        // The rest is known from the first talk, kill or find on.
        if (key.starts_with("history:") && article.value["opens"].empty())
            faults.push_back({"encyclopedia.json", std::string(key), "nothing says when it becomes known"});
        // The article repeats the item's name, so renaming an item means changing both files.
        if (key.starts_with("item:") && item_catalog::peek(id)["name"] != article.value["name"])
            faults.push_back({"encyclopedia.json", std::string(key), "the item has another name"});
    }
}

// Whatever is worn is seen on others, and whatever is held is of some kind.
void check_looks(Faults& faults) {
    // One matching slot is enough to make an item subject to the check, wherever it stands in the
    // item's list of slots.
    constexpr std::string_view SEEN[] = {"head", "face",  "chest",    "armor",    "legs",
                                         "feet", "hands", "backpack", "device_1", "night_vision"};
    constexpr std::string_view HELD[] = {"primary_weapon", "secondary_weapon", "melee", "grenade"};
    const Value& drawn = game_data::parsed("wear_layers.json")["items"];
    const Value& kinds = game_data::parsed("fp_weapons.json")["item_class"];
    for (const Value& item : item_catalog::all_items().items()) {
        const auto fits = [&item](std::string_view slot) { return item["slots"].contains(slot); };
        const std::string id = item["id"].text();
        // With no drawn items at all, this check is skipped as a whole instead of reporting every
        // wearable item. The check on held items below has no such exception.
        if (!drawn.empty() && std::ranges::any_of(SEEN, fits) && !drawn.has(id))
            faults.push_back(
                {"items.json", "items/" + id, "is worn, but nobody sees it: Tools/Art/Recipes/wardrobe.json"});
        if (std::ranges::any_of(HELD, fits) && !kinds.has(id))
            faults.push_back({"fp_weapons.json", "item_class", "lacks the kind of " + id});
    }
}

}

// The checks only append and none reads what another has found, so their order decides nothing but
// the order of the reports.
void special_rules::goods(Faults& faults) {
    check_looks(faults);
    check_season(faults);
    check_arena(faults);
    check_gangs(faults);
    check_services(faults);
    check_articles(faults);
}
