/*
 * Runs the camp fires that a player keeps in his profile, each unlit, igniting or burning.
 * Commands come in through at_the_fire, which finds the fire, checks the player and the act, works
 * on a copy and writes it back. Time comes in through camps::go_on, which makes up for what has
 * happened since, one event after the other in order of their moments. Both change the things
 * under laid and then have show derive from them what clients read. Cooking runs by one table,
 * COOKING, whose timers count only while a fire burns.
 */
#include "Server/Crafting/camps.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Data/Models/camp_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Data/Models/well_model.h"
#include "Data/Models/workshop_model.h"
#include "Server/Field/ambush.h"
#include "Server/Inventory/backpack.h"
#include "Server/Inventory/consuming.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/roadside.h"
#include "Server/areas.h"

namespace {

// So long a fire that is being lit lives on after each word from its client: heartbeats wait for answers, and a slow
// line must not put it out.
constexpr double HELD = 3;

double seconds(const char* of) {
    return workshop_model::data()["camp"][of].real();
}

// What lies on a fire is kept as the very things that were laid there (`laid`); clients see it in numbers and names.
const Value& laid(const Value& camp, const char* slot) {
    return camp["laid"][slot];
}

void lay(Value& camp, const char* slot, const Value& thing) {
    if (!camp["laid"].is_record())
        camp.set("laid", Value::record());
    Value there = laid(camp, slot).is_list() ? laid(camp, slot) : Value::list();
    there.add(thing);
    camp.set({"laid", slot}, there);
}

// The thing is copied out before its place is removed; the rest of the row moves up, so place 0 is
// again the next in turn.
Value take_away(Value& camp, const char* slot, size_t place) {
    const Value thing = laid(camp, slot)[place];
    camp.remove({"laid", slot, place});
    return thing;
}

// Derives the client's numbers and names from laid alone, so it has to run after each change
// there. For cookware and meat only the first piece is named.
void show(Value& camp) {
    const auto ids = [&](const char* slot) {
        Value all = Value::list();
        for (const Value& thing : laid(camp, slot).items())
            all.add(thing["definition_id"]);
        return all;
    };
    Value stews = Value::list();
    for (const Value& stew : laid(camp, "stews").items())
        stews.add(Value::record(
            {{"raw", stew["raw"]["definition_id"]}, {"water", stew["water"]["definition_id"]}, {"servings", 1}}));
    camp.set("fuel", laid(camp, "fuel").size());
    camp.set("cookware", laid(camp, "cookware")[0]["definition_id"].text());
    camp.set("raw", laid(camp, "raw").size());
    camp.set("raw_id", laid(camp, "raw")[0]["definition_id"].text());
    camp.set("water", ids("water"));
    camp.set("stews", stews);
}

// --- What a fire does

void hand_out(Value& profile, const char* product, double at) {
    backpack::deliver(profile, product, 1);
    profile.set({"workshop", "cooked_delivered"}, profile["workshop"]["cooked_delivered"].whole() + 1);
    deeds::report(profile, {deed::Kind::cooked}, at);
    deeds::report(profile, {deed::Kind::received, product}, at);
}

void roast(Value& profile, const Value& meat, double at) {
    hand_out(profile, meat["definition_id"].view() == "raw_game" ? "cooked_game" : "cooked_pork", at);
}

void boil(Value& profile, const Value& vessel, double) {
    Value clean = vessel;
    clean.set("definition_id", vessel["definition_id"].view() == "canteen_dirty" ? "canteen_clean" : "clean_water");
    backpack::give_back(profile, clean);
    profile.set({"workshop", "boiled_total"}, profile["workshop"]["boiled_total"].whole() + 1);
}

void ladle(Value& profile, const Value& stew, double at) {
    hand_out(profile, "camp_stew", at);
    // Only a bottle leaves an empty one behind; a sip from the canteen carries canteen_clean as
    // its definition.
    if (stew["water"]["definition_id"].view() == "clean_water")
        backpack::deliver(profile, "empty_bottle", 1);
}

// Each kind has its place at the fire and is done one piece after the other.
struct Cooking {
    const char* slot;
    // When the first of them is done, and how long each takes.
    const char* next;
    const char* takes;
    void (*serve)(Value& profile, const Value& thing, double at);
};
// Commands pick rows by number, 0 for meat, 1 for water, 2 for stews, so the order must stay. On a
// tie the earlier row is served first, as done_first asks for strictly less.
constexpr Cooking COOKING[] = {{"raw", "next_cook", "cook_seconds", roast},
                               {"water", "next_boil", "boil_seconds", boil},
                               {"stews", "next_stew", "stew_seconds", ladle}};

// What is done first on a burning fire.
const Cooking* done_first(const Value& camp) {
    // Null when nothing is cooking. Only rows with something in them count, since an empty row
    // still has a timer from ignite_finish.
    const Cooking* first = nullptr;
    for (const Cooking& kind : COOKING)
        if (!laid(camp, kind.slot).empty() && (!first || camp[kind.next].real() < camp[first->next].real()))
            first = &kind;
    return first;
}

// What lies on the fire stays there and can be lit again until the idle time is over.
void go_out(Value& camp, double at) {
    camp.set("phase", "unlit");
    camp.set("expires_at", at + seconds("idle_seconds"));
}

// A sip of water needs a vessel with room.
void pour_back(Value& profile) {
    using well_model::FULL_CANTEEN;
    const auto fill = [&profile](Value vessel, int64_t servings) {
        vessel.set("definition_id", "canteen_clean");
        vessel.set("servings", servings);
        backpack::replace(profile, vessel);
    };
    // The first vessel with room takes it: a clean canteen that isn't full, or a plain one, which
    // becomes clean with one serving. A clean canteen without a count is taken for full. With no
    // room anywhere the sip is lost. The return matters, as the inventory has just been changed.
    for (const Value& item : profile["inventory"].items()) {
        if (item["definition_id"].view() == "canteen_clean" && item["servings"].whole(FULL_CANTEEN) < FULL_CANTEEN)
            return fill(item, item["servings"].whole() + 1);
        if (item["definition_id"].view() == "canteen")
            return fill(item, 1);
    }
}

// Nobody cared for it: what lay in it is back with its owner, and he stands where he pitched it.
void vanish(Value& profile, const Value& camp, double at) {
    for (const char* slot : {"fuel", "cookware", "raw", "water"})
        for (const Value& thing : laid(camp, slot).items())
            backpack::give_back(profile, thing);
    for (const Value& stew : laid(camp, "stews").items()) {
        backpack::give_back(profile, stew["raw"]);
        // A bottle came out of the bag with its instance_id; the sip that stew makes up from a
        // canteen has none and must be poured instead.
        stew["water"].has("instance_id") ? backpack::give_back(profile, stew["water"]) : pour_back(profile);
    }
    if (geometry::camp_id(profile) == camp["id"].view())
        roadside::come_back(profile, at);
}

// --- Time

bool is_lit(const Value& camp) {
    return camp["phase"].view() == "burning";
}

// When the next thing happens at a fire.
double next_moment(const Value& profile, const Value& camp) {
    // While it is being lit only the hold counts, not ignite_end: without a finish from the client
    // the fire goes out.
    if (camp["phase"].view() == "igniting")
        return camp["hold_until"].real();
    if (is_lit(camp)) {
        const Cooking* first = done_first(camp);
        return std::min(camp["burn_end"].real(), first ? camp[first->next].real() : INFINITY);
    }
    // Nobody is carried out of a fight.
    const bool is_fought_for = adventure_model::locked(profile) && geometry::camp_id(profile) == camp["id"].view();
    return is_fought_for ? INFINITY : camp["expires_at"].real(INFINITY);
}

void come_to_pass(Value& profile, size_t place, double at) {
    Value camp = profile["workshop"]["camps"][place];
    if (is_lit(camp)) {
        const Cooking* first = done_first(camp);
        // A piece that is done just as the fire ends still counts: with both at 100 it is served,
        // the next is due later, and then the fire goes out.
        if (first && camp[first->next].real() <= camp["burn_end"].real()) {
            first->serve(profile, take_away(camp, first->slot, 0), at);
            // Counted from at, not from now: with 10 seconds a piece, three pieces begun at 0 are
            // done at 10, 20 and 30 even if nobody looks before 35.
            camp.set(first->next, at + seconds(first->takes));
            show(camp);
        } else {
            go_out(camp, at);
        }
    } else if (camp["phase"].view() == "igniting") {
        go_out(camp, at);
    } else {
        // The things go back before the camp is dropped. Its place is then gone, so nothing may be
        // written there.
        vanish(profile, camp, at);
        profile.remove({"workshop", "camps", place});
        return;
    }
    profile.set({"workshop", "camps", place}, camp);
}

// --- Commands

bool is_being_lit(const Value& camp) {
    return camp["phase"].view() == "igniting";
}

// One of a kind out of the bag.
Value piece(turn& now, std::string_view id) {
    return backpack::pay(now.profile, id, 1)[0];
}

std::string named(const turn& now) {
    return now.payload["item_id"].text();
}

// On a burning fire the first of a kind begins to cook at once.
void put_on(turn& now, Value& camp, const Cooking& kind, const Value& thing) {
    // A piece laid behind another leaves the timer alone, or each new one would set back the
    // first. On an unlit fire the time set here doesn't matter, as ignite_finish sets it anew.
    if (laid(camp, kind.slot).empty())
        camp.set(kind.next, now.now + seconds(kind.takes));
    lay(camp, kind.slot, thing);
}

// Wood on a burning fire is turned into time at once; before that it is laid down and counted when
// the fire catches.
void fuel(turn& now, Value& camp) {
    const Value wood = piece(now, "branches");
    if (is_lit(camp))
        camp.set("burn_end", camp["burn_end"].real() + seconds("fuel_seconds"));
    else
        lay(camp, "fuel", wood);
}

void pot(turn& now, Value& camp) {
    lay(camp, "cookware", piece(now, named(now)));
}
void water(turn& now, Value& camp) {
    put_on(now, camp, COOKING[1], piece(now, named(now)));
}
void food(turn& now, Value& camp) {
    put_on(now, camp, COOKING[0], piece(now, "raw_pork"));
}
void food_game(turn& now, Value& camp) {
    put_on(now, camp, COOKING[0], piece(now, "raw_game"));
}

// With a bottle of clean water, else with a sip from the canteen.
void stew(turn& now, Value& camp) {
    Value drop = Value::record({{"definition_id", "canteen_clean"}});
    if (workshop_model::count(now.profile, "clean_water") > 0)
        drop = piece(now, "clean_water");
    else
        use_up(now.profile, rows::find(now.profile["inventory"], "definition_id", "canteen_clean"));
    put_on(now, camp, COOKING[2], Value::record({{"raw", piece(now, named(now))}, {"water", drop}}));
}

// The last of a row, while it hasn't been cooked.
void take_back(turn& now, Value& camp, const char* slot) {
    // The last is taken because the first is the one being timed. From an empty row nothing comes,
    // and the command still succeeds.
    if (const size_t count = laid(camp, slot).size(); count > 0)
        backpack::give_back(now.profile, take_away(camp, slot, count - 1));
}
void pot_remove(turn& now, Value& camp) {
    take_back(now, camp, "cookware");
}
void water_remove(turn& now, Value& camp) {
    take_back(now, camp, "water");
}
void food_remove(turn& now, Value& camp) {
    take_back(now, camp, "raw");
}

// Nothing is spent yet: the match goes in ignite_finish, so a try that is broken off costs
// nothing.
void ignite(turn& now, Value& camp) {
    camp.set("phase", "igniting");
    camp.set("ignite_start", now.now);
    camp.set("ignite_end", now.now + seconds("ignite_seconds"));
    camp.set("hold_until", now.now + HELD);
}

void ignite_hold(turn& now, Value& camp) {
    if (is_being_lit(camp))
        camp.set("hold_until", now.now + HELD);
}

void ignite_finish(turn& now, Value& camp) {
    piece(now, "matches");
    camp.set("phase", "burning");
    camp.set("ignite_end", now.now);
    // Must come before the row is emptied. Three branches at 60 seconds each would burn for 180.
    camp.set("burn_end", now.now + seconds("fuel_seconds") * static_cast<double>(laid(camp, "fuel").size()));
    camp.set({"laid", "fuel"}, Value::list());
    camp.set("attack_at", ambush::moment(now.profile, camp, now.now));
    for (const Cooking& kind : COOKING)
        camp.set(kind.next, now.now + seconds(kind.takes));
}

void cancel(turn&, Value& camp) {
    if (is_being_lit(camp))
        camp.set("phase", "unlit");
}

struct Act {
    const char* action;
    void (*run)(turn& now, Value& camp);
};
constexpr Act FUEL{"fuel", fuel}, POT{"pot", pot}, POT_REMOVE{"pot_remove", pot_remove}, WATER{"water", water},
    WATER_REMOVE{"water_remove", water_remove}, FOOD{"food", food}, FOOD_GAME{"food_game", food_game},
    STEW{"stew", stew}, FOOD_REMOVE{"food_remove", food_remove}, IGNITE{"ignite", ignite},
    IGNITE_HOLD{"ignite_hold", ignite_hold},
    // It burns up what lighting needs: the same objections.
    IGNITE_FINISH{"ignite", ignite_finish}, CANCEL{"cancel", cancel};

// Runs a command on the fire that it names, for one who stands there.
template <const Act& act>
Refusal at_the_fire(turn& now) {
    const Value& all = now.profile["workshop"]["camps"];
    size_t place = 0;
    while (place < all.size() && all[place]["id"] != now.payload["camp_id"])
        place++;
    // A search that ran past the end gives a null value here, and so camp_missing. Otherwise this
    // is a copy, and a refusal further down leaves the stored fire untouched.
    Value camp = all[place];
    if (camp.is_null())
        return "camp_missing";
    if (!workshop_model::near(now.profile, camp))
        return "camp_too_far";
    // An answer was lost, or the fire went out on a bad line: what he sees now tells him.
    if ((act.run == ignite && camp["phase"].view() != "unlit") || (act.run == ignite_finish && !is_being_lit(camp)))
        return nullptr;
    if (act.run == ignite && now.payload["method"].view() != "matches")
        return "invalid_payload";
    if (act.run == ignite_finish && now.now < camp["ignite_end"].real())
        return "craft_incomplete";
    // Must come before run, since the acts take their materials without asking whether they are
    // there.
    if (const Refusal refused = camp_model::objection(now.profile, camp, act.action, named(now), now.now))
        return refused;
    act.run(now, camp);
    show(camp);
    // Any command that gets this far and leaves the fire unlit starts the idle time anew, so a
    // camp that is cared for doesn't vanish.
    if (camp["phase"].view() == "unlit")
        camp.set("expires_at", now.now + seconds("idle_seconds"));
    now.profile.set({"workshop", "camps", place}, camp);
    return nullptr;
}

}

void camps::go_on(Value& profile, double now) {
    // A fire doesn't catch without him.
    for (size_t i = 0; i < profile["workshop"]["camps"].size(); i++) {
        Value camp = profile["workshop"]["camps"][i];
        if (!is_being_lit(camp) || (workshop_model::near(profile, camp) && !adventure_model::locked(profile)))
            continue;
        // Dated at the last update of his travel, not at now, so the idle time runs from then.
        go_out(camp, profile["travel"]["updated_at"].real());
        profile.set({"workshop", "camps", i}, camp);
    }
    // The earliest event of all camps happens first, and then all is read anew, since it may have
    // removed a camp or set a new moment. This ends because each event serves a piece, puts a fire
    // out or removes a camp. Without camps at stays infinite and it returns at once.
    while (true) {
        const Value all = profile["workshop"]["camps"];
        size_t first = 0;
        double at = INFINITY;
        for (size_t i = 0; i < all.size(); i++)
            if (const double its = next_moment(profile, all[i]); its < at) {
                first = i;
                at = its;
            }
        if (at > now)
            return;
        come_to_pass(profile, first, at);
    }
}

Commands camp_commands() {
    // Each row names its Act as a template argument, so the table holds plain functions although
    // they share one body.
    static const Command TABLE[] = {
        {"fuel", at_the_fire<FUEL>, {"camp_missing", "camp_too_far", "craft_busy", "slot_full", "materials_missing"}},
        {"pot", at_the_fire<POT>, {"camp_missing", "camp_too_far", "craft_busy", "slot_full", "materials_missing"}},
        {"pot_remove", at_the_fire<POT_REMOVE>, {"camp_missing", "camp_too_far", "cookware_busy"}},
        {"water",
         at_the_fire<WATER>,
         {"camp_missing", "camp_too_far", "cookware_missing", "slot_full", "materials_missing"}},
        {"water_remove", at_the_fire<WATER_REMOVE>, {"camp_missing", "camp_too_far"}},
        {"food",
         at_the_fire<FOOD>,
         {"camp_missing", "camp_too_far", "craft_busy", "food_mixed", "slot_full", "materials_missing"}},
        {"food_game",
         at_the_fire<FOOD_GAME>,
         {"camp_missing", "camp_too_far", "craft_busy", "food_mixed", "slot_full", "materials_missing"}},
        {"stew",
         at_the_fire<STEW>,
         {"camp_missing", "camp_too_far", "cookware_missing", "slot_full", "materials_missing"}},
        {"food_remove", at_the_fire<FOOD_REMOVE>, {"camp_missing", "camp_too_far"}},
        {"ignite",
         at_the_fire<IGNITE>,
         {"camp_missing", "camp_too_far", "invalid_payload", "fuel_missing", "materials_missing"}},
        {"ignite_hold", at_the_fire<IGNITE_HOLD>, {"camp_missing", "camp_too_far"}},
        {"ignite_finish",
         at_the_fire<IGNITE_FINISH>,
         {"camp_missing", "camp_too_far", "craft_incomplete", "materials_missing"}},
        {"cancel", at_the_fire<CANCEL>, {"camp_missing", "camp_too_far"}},
    };
    return TABLE;
}
