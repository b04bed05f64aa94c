/*
 * Opponents and a ladder are made from a list of people in the packaged arena data, and no
 * standings are kept between calls. Each generator is seeded by a name, a second or a week, so the
 * same seed repeats the same choices. Making an opponent builds a starter profile, sets its level,
 * dresses it from the catalog and only then refreshes its stats. The ladder is played anew from
 * the start of the week at each call.
 */
#include "Server/Arena/strangers.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "Data/Models/character_stats.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/json.h"
#include "Platform/Core/number.h"
#include "Platform/Files/packaged.h"

namespace {

const Value& people() {
    static const Value all = json::read(packaged::text("Data/Server/arena.json")).value_or(Value())["strangers"];
    return all;
}

// One of the best few that one can wear there by that level; empty for none.
std::string_view outfit(std::string_view slot, int64_t level, Random& chance) {
    constexpr size_t FEW = 3;
    std::vector<const Value*> found;
    for (const Value& item : item_catalog::all_items().items())
        if (item_catalog::fits(item["id"].view(), slot) && item["required_level"].whole() <= level &&
            !item["bound"].boolean() && !item["development_only"].boolean() && !item["quest_item"].boolean())
            found.push_back(&item);
    if (found.empty())
        return {};
    // Only the top of the order is sorted, highest required level first, and the draw is among
    // those. With two fits best is 2 and the draw is 0 or 1; with forty it is 0 to 2.
    const size_t best = std::min(FEW, found.size());
    std::ranges::partial_sort(found, found.begin() + static_cast<std::ptrdiff_t>(best), std::greater(),
                              [](const Value* item) { return (*item)["required_level"].whole(); });
    return (*found[static_cast<size_t>(chance.whole(0, static_cast<int64_t>(best) - 1))])["id"].view();
}

// Empties the starter's slots, then puts each new thing both in its slot and in the bag, which
// replaces the old inventory whole.
void dress(Value& profile, int64_t level, sparring::Way way, Random& chance) {
    static constexpr std::string_view SLOTS[] = {"head", "chest", "hands", "legs", "feet", "armor", "melee"};
    Value carried = Value::list();
    for (const Entry& slot : profile["equipment"].entries())
        profile.set({"equipment", slot.name()}, {});
    const auto wear = [&](std::string_view slot) {
        const std::string_view kind = outfit(slot, level, chance);
        if (kind.empty())
            return;
        Value item = item_catalog::make_instance(kind, "own_" + std::string(kind));
        if (slot == "grenade")
            item.set("quantity", 2);
        carried.add(item);
        profile.set({"equipment", slot}, item);
    };
    // Each slot that has a choice takes one draw, so the order of slots decides what a seed gives.
    // The grenade comes last and leaves the other draws alone.
    for (const std::string_view slot : SLOTS)
        wear(slot);
    wear("primary_weapon");
    if (way == sparring::Way::throws)
        wear("grenade");
    profile.set("inventory", carried);
}

}

std::string_view strangers::lent(std::string_view who, std::string_view slot, int64_t level) {
    Random chance(text_hash(who));
    return outfit(slot, level, chance);
}

size_t strangers::count() {
    return people().size();
}

duels::Fighter strangers::make(size_t place, int64_t level, double skill, std::string_view way, double now) {
    const Value& person = people()[place % count()];
    // The second is part of the seed: the same person may come in other clothes next time.
    Random chance(text_hash(person["name"].view(), static_cast<uint32_t>(now)));
    sparring mind;
    mind.way = sparring::way_of(way.empty() ? person["way"].view() : way);
    mind.skill = skill;
    character who;
    who.id = "stranger_" + std::to_string(place % count());
    who.profile = starter_profile::make(who.id, person["name"].view(), now);
    who.profile.set("level", level);
    dress(who.profile, level, mind.way, chance);
    character_stats::refresh(who.profile);
    duels::Fighter fighter = duels::guest(who, now);
    fighter.mind = mind;
    return fighter;
}

std::vector<strangers::Standing> strangers::ladder(double now) {
    // A round every quarter of an hour, from the beginning of the week on. Each has his strength, and his luck.
    constexpr double ROUND = 900, WEEK = 7 * 24 * 3600;
    constexpr double SPREAD = 1100, LEAST = 1000, K = 24;
    const double week = std::floor(now / WEEK), rounds = std::floor((now - week * WEEK) / ROUND);
    std::vector<double> strength, rating;
    for (const Value& person : people().items()) {
        strength.push_back(LEAST + SPREAD * Random(text_hash(person["name"].view())).real());
        rating.push_back(strength.back());
    }
    Random chance(static_cast<uint64_t>(week));
    const auto last = std::ssize(rating) - 1;
    for (double round = 0; round < rounds && last > 0; round++) {
        const auto one = static_cast<size_t>(chance.whole(0, last));
        // The step of 1 to last never leads back to the same person: of five, 4 plus 1 to 4 gives
        // 0 to 3.
        const size_t other = (one + static_cast<size_t>(chance.whole(1, last))) % rating.size();
        const auto expected = [](double his, double others) { return 1 / (1 + std::pow(10, (others - his) / 400)); };
        const double won = chance.chance(expected(strength[one], strength[other])) ? 1 : 0;
        // The winner is drawn by strength but paid by rating, which pulls a rating back to its
        // strength. Between equals a win brings 24 * (1 - 0.5) = 12, and the loser gives up the
        // same.
        const double change = K * (won - expected(rating[one], rating[other]));
        rating[one] += change;
        rating[other] -= change;
    }
    std::vector<Standing> all;
    for (size_t i = 0; i < rating.size(); i++)
        all.push_back({people()[i]["name"].text(), std::max<int64_t>(0, rounded(rating[i]))});
    std::ranges::sort(all, std::greater(), &Standing::rating);
    return all;
}
