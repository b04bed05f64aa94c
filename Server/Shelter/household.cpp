#include "Server/Shelter/household.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/travel_model.h"
#include "Server/Field/boss_lair.h"
#include "Server/Inventory/backpack.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

// Seconds: putting a piece up, and how long anything half begun is kept for a client that has gone.
constexpr double PLACING = 2, KEPT = 60;
// A condition travels as decimal text.
constexpr double HAIR = 1e-6;

void change(turn& now, std::string_view key, Value value) {
    Value shelter = shelter_model::state(now.profile);
    shelter.set(key, std::move(value));
    now.profile.set("shelter", shelter);
}

bool has(const turn& now, std::string_view slot) {
    return shelter_model::inside(now.profile) && !shelter_model::placed(now.profile, slot).empty();
}

// --- There and back

// Places that let nobody go home: the predators' land, a boss's lair, and whatever lies beside the roads.
bool holds_on(const Value& profile) {
    const Value& travel = profile["travel"];
    const std::string map = travel["map_id"].text();
    return travel_model::map_definition(map)["gate_only"].boolean() || !geometry::active(map) ||
           anomaly_model::inside(profile) || boss_lair::may_leave(profile);
}

Refusal depart(turn& now) {
    if (!shelter_model::unlocked(now.profile))
        return "shelter_locked";
    if (shelter_model::inside(now.profile))
        return "shelter_already_here";
    if (!now.profile["adventure"]["encounter"].is_null())
        return "shelter_in_fight";
    if (pvp_model::fights(now.profile, now.now))
        return "shelter_in_pvp";
    if (now.profile["travel"]["cordon"]["riding"].boolean())
        return "shelter_riding";
    if (holds_on(now.profile))
        return "shelter_refused_here";
    change(now, "depart_at", now.now + shelter_model::rules()["countdown_seconds"].real());
    return nullptr;
}

Refusal depart_cancel(turn& now) {
    if (now.profile["shelter"].has("depart_at"))
        now.profile.remove({"shelter", "depart_at"});
    return nullptr;
}

// Nobody sells these, and without them nothing is ever built or worked at here: whoever has lost one on his way finds
// it at the door.
void bring_lost(Value& profile) {
    Value needed = Value::list({"shelter_workbench"});
    for (const Entry& profession : profile["professions"].entries())
        needed.add(shelter_model::rules()["benches"][profession.name()]["item"]);
    for (const Value& item : needed.items())
        if (shelter_model::lacks(profile, item))
            backpack::add(profile, item.view(), 1);
}

Refusal enter(turn& now) {
    const Value& rules = shelter_model::rules();
    if (shelter_model::inside(now.profile))
        return nullptr;
    // It may have begun since he set out.
    if (pvp_model::fights(now.profile, now.now))
        return "shelter_in_pvp";
    if (!now.profile["shelter"].has("depart_at"))
        return "shelter_not_here";
    // The client's own count may be a breath ahead.
    if (now.profile["shelter"]["depart_at"].real() > now.now + 0.5)
        return "shelter_countdown";
    if (holds_on(now.profile))
        return "shelter_refused_here";
    change(now, "back", whereabouts::mark(now.profile));
    now.profile.remove({"shelter", "depart_at"});
    whereabouts::put(now.profile, rules["map"].view(), rules["room"].view(), now.now);
    bring_lost(now.profile);
    return nullptr;
}

Refusal leave(turn& now) {
    if (!shelter_model::inside(now.profile))
        return "shelter_not_here";
    whereabouts::go_back(now.profile, now.profile["shelter"]["back"], now.now);
    return nullptr;
}

// --- Furniture

Refusal place(turn& now) {
    const std::string slot = now.payload["slot"].text();
    const Value item = backpack::find(now.profile, now.payload["instance_id"].view());
    const std::string id = item["definition_id"].text();
    if (!shelter_model::inside(now.profile))
        return "shelter_not_here";
    // The first request was heard, but its answer was lost.
    if (const Value job = shelter_model::state(now.profile)["job"];
        job["slot"].view() == slot && job["instance_id"] == item["instance_id"])
        return nullptr;
    if (shelter_model::slot(slot).empty() || item.is_null() || !shelter_model::fits(id, slot))
        return "shelter_wrong_place";
    if (shelter_model::tier(id) > shelter_model::level(now.profile))
        return "shelter_level_required";
    if (!shelter_model::candidates(now.profile, slot).contains(item))
        return "shelter_place_taken";
    change(now, "job",
           Value::record(
               {{"slot", slot}, {"instance_id", item["instance_id"]}, {"start", now.now}, {"end", now.now + PLACING}}));
    return nullptr;
}

Refusal place_finish(turn& now) {
    const Value job = shelter_model::state(now.profile)["job"];
    const std::string slot = now.payload["slot"].text();
    const Value item = backpack::find(now.profile, job["instance_id"].view());
    // Its answer was lost, and the client asks again.
    if (job.is_null() && !shelter_model::placed(now.profile, slot).empty())
        return nullptr;
    if (job["slot"].view() != slot || item.is_null() || !shelter_model::inside(now.profile))
        return "shelter_no_job";
    if (now.now + 0.5 < job["end"].real())
        return "shelter_place_early";
    backpack::take(now.profile, item["instance_id"].view(), 1);
    // An old bench can still serve somebody; old furniture went into the stove.
    if (const std::string before = shelter_model::placed(now.profile, slot);
        shelter_model::item_piece(before) == "bench")
        backpack::add(now.profile, before, 1);
    Value standing = shelter_model::state(now.profile)["placed"];
    standing.set(slot, item["definition_id"]);
    change(now, "placed", standing);
    change(now, "job", {});
    return nullptr;
}

Refusal place_cancel(turn& now) {
    if (now.profile["shelter"]["job"].is_record())
        change(now, "job", {});
    return nullptr;
}

// --- The workbench: all of it is paid from the bag first, then from the dresser.

void pay(turn& now, const Value& cost, int64_t rubles) {
    Value stash = shelter_model::state(now.profile)["stash"];
    bool has_opened = false;
    for (const Entry& material : cost.entries()) {
        const int64_t carried =
            std::min(material.value.whole(), rows::owned(now.profile["inventory"], material.name()));
        backpack::pay(now.profile, material.name(), carried);
        int64_t left = material.value.whole() - carried;
        for (size_t i = stash.size(); i-- > 0 && left > 0;) {
            if (stash[i]["definition_id"].view() != material.name())
                continue;
            const int64_t there = stash[i]["quantity"].whole(1), part = std::min(left, there);
            part < there ? stash.set({i, "quantity"}, there - part) : stash.remove({i});
            left -= part;
            has_opened = true;
        }
    }
    backpack::earn(now.profile, -rubles);
    if (!has_opened)
        return;
    change(now, "stash", stash);
    change(now, "revision", now.profile["shelter"]["revision"].whole() + 1);
}

Refusal objection(const turn& now, const Value& cost, int64_t rubles) {
    if (!has(now, "workbench"))
        return "shelter_workbench_required";
    if (now.profile["rubles"].whole() < rubles)
        return "not_enough_money";
    return shelter_model::can_pay(now.profile, cost, rubles) ? nullptr : "materials_missing";
}

Refusal upgrade(turn& now) {
    const Value next = shelter_model::next_level(now.profile);
    // Asked again for what he has: the answer was lost.
    if (now.payload["level"].whole() == shelter_model::level(now.profile))
        return nullptr;
    if (next.empty() || now.payload["level"] != next["level"])
        return "shelter_level_max";
    if (const Refusal refused = objection(now, next["cost"], next["rubles"].whole()))
        return refused;
    pay(now, next["cost"], next["rubles"].whole());
    change(now, "level", next["level"]);
    return nullptr;
}

Refusal craft(turn& now) {
    const std::string id = now.payload["piece"].text();
    const Value& piece = shelter_model::piece(id);
    const std::string standing = shelter_model::placed(now.profile, piece["slot"].view());
    if (piece.empty())
        return "shelter_wrong_place";
    if (!rows::find(now.profile["inventory"], "definition_id", id).is_null())
        return "shelter_piece_owned";
    if (!standing.empty() && shelter_model::tier(standing) >= shelter_model::tier(id))
        return "shelter_place_taken";
    if (shelter_model::tier(id) > shelter_model::level(now.profile))
        return "shelter_level_required";
    if (const Refusal refused = objection(now, piece["cost"], piece["rubles"].whole()))
        return refused;
    pay(now, piece["cost"], piece["rubles"].whole());
    // Heavy as it is: he only carries it across the room.
    backpack::add(now.profile, id, 1);
    return nullptr;
}

Refusal bench_upgrade(turn& now) {
    const std::string profession = now.payload["profession"].text();
    const int64_t level = shelter_model::bench_level(now.profile, profession), wanted = now.payload["level"].whole();
    const Value row = shelter_model::bench_row(wanted);
    if (level > 0 && wanted == level)
        return nullptr;
    if (level == 0)
        return "bench_required";
    if (row.empty() || wanted != level + 1)
        return "shelter_level_max";
    if (row["house"].whole() > shelter_model::level(now.profile))
        return "shelter_level_required";
    const Value cost = shelter_model::bench_cost(profession, wanted);
    if (const Refusal refused = objection(now, cost, row["rubles"].whole()))
        return refused;
    pay(now, cost, row["rubles"].whole());
    Value benches = shelter_model::state(now.profile)["benches"];
    benches.set(profession, wanted);
    change(now, "benches", benches);
    return nullptr;
}

// --- What makes it a home

Refusal painting(turn& now) {
    const std::string id = now.payload["instance_id"].text();
    const Value hung = shelter_model::state(now.profile)["painting"], item = backpack::find(now.profile, id);
    if (!shelter_model::inside(now.profile))
        return "shelter_not_here";
    if (!id.empty() && hung["instance_id"].view() == id)
        return nullptr;
    if (!id.empty() && !item_catalog::definition_of(item).has("painting"))
        return "shelter_not_painting";
    if (!id.empty())
        backpack::take(now.profile, id, 1);
    if (hung.is_record())
        backpack::put(now.profile, hung);
    change(now, "painting", id.empty() ? Value() : item);
    return nullptr;
}

Refusal pet(turn& now) {
    const Value& wanted = now.payload["pet"];
    if (!has(now, "pet_bed"))
        return "shelter_pet_bed_required";
    if (!wanted.view().empty() && !now.profile["pets"]["owned"].contains(wanted))
        return "pet_not_owned";
    change(now, "pet", wanted.text());
    return nullptr;
}

Refusal repair(turn& now) {
    Value item = backpack::find(now.profile, now.payload["instance_id"].view());
    if (!has(now, "repair"))
        return "shelter_repair_required";
    if (item.is_null())
        return "item_not_owned";
    if (!item_catalog::durable(item["definition_id"].view()))
        return "not_repairable";
    if (item["condition"].real(100) >= 100 ||
        std::abs(item["condition"].real(100) - now.payload["condition"].real(-1)) > HAIR)
        return "already_repaired";
    if (shelter_model::repairs(now.profile, now.now)["left"].whole() <= 0)
        return "shelter_repair_limit";
    item.set("condition", 100.0);
    backpack::replace(now.profile, item);
    Value recent = Value::list();
    for (const Value& at : shelter_model::state(now.profile)["repairs"].items())
        if (at.real() > now.now - shelter_model::rules()["repair"]["window_seconds"].real())
            recent.add(at);
    recent.add(now.now);
    change(now, "repairs", recent);
    return nullptr;
}

}

void household::go_on(Value& profile, double now) {
    const Value& shelter = profile["shelter"];
    // An attack calls it off: the client would count anew, and be refused, as long as that fight lasts.
    if (shelter.has("depart_at") && (shelter["depart_at"].real() + KEPT < now || pvp_model::fights(profile, now)))
        profile.remove({"shelter", "depart_at"});
    if (shelter["job"].is_record() && shelter["job"]["end"].real() + KEPT < now)
        profile.set({"shelter", "job"}, {});
}

Commands way_home_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {.action = "shelter_depart",
         .run = depart,
         .refusals = {"shelter_locked", "shelter_already_here", "shelter_in_fight", "shelter_in_pvp", "shelter_riding",
                      "shelter_refused_here"},
         .during = anything,
         .leads_away = true},
        {"shelter_depart_cancel", depart_cancel, {}, anything},
        {"shelter_enter", enter, {"shelter_not_here", "shelter_countdown", "shelter_in_pvp", "shelter_refused_here"}},
        {"shelter_leave", leave, {"shelter_not_here"}},
    };
    return TABLE;
}

Commands household_commands() {
    static const Command TABLE[] = {
        {"shelter_place",
         place,
         {"shelter_not_here", "shelter_wrong_place", "shelter_level_required", "shelter_place_taken"}},
        {"shelter_place_finish", place_finish, {"shelter_no_job", "shelter_place_early"}},
        {"shelter_place_cancel", place_cancel, {}},
        {"shelter_upgrade",
         upgrade,
         {"shelter_level_max", "shelter_workbench_required", "not_enough_money", "materials_missing"}},
        {"shelter_craft",
         craft,
         {"shelter_wrong_place", "shelter_piece_owned", "shelter_place_taken", "shelter_level_required",
          "shelter_workbench_required", "not_enough_money", "materials_missing"}},
        {"shelter_bench_upgrade",
         bench_upgrade,
         {"bench_required", "shelter_level_max", "shelter_level_required", "shelter_workbench_required",
          "not_enough_money", "materials_missing"}},
        {"shelter_painting", painting, {"shelter_not_here", "shelter_not_painting"}},
        {"shelter_pet", pet, {"shelter_pet_bed_required", "pet_not_owned"}},
        {"shelter_repair",
         repair,
         {"shelter_repair_required", "item_not_owned", "not_repairable", "already_repaired", "shelter_repair_limit"}},
    };
    return TABLE;
}
