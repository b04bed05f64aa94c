#include "Server/Field/towers.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/fog.h"
#include "Server/areas.h"

namespace {

std::string_view fuse() {
    return radio_model::data()["fuse_id"].view();
}

void set_job(Value& profile, Value job) {
    if (!profile["radio"].is_record())
        profile.set("radio", Value::record({{"repaired", Value::list()}, {"job", nullptr}, {"serial", 0}}));
    profile.set({"radio", "job"}, std::move(job));
}

// What the character sees of a tower that he has been sent to.
Value site(const field_moment& moment) {
    const field_run& run = moment.run;
    const Value node = rows::find(geometry::objects(run.room, run.map), "kind", "radio");
    if (node.is_null() || !radio_model::active(moment.profile, node["tower_id"].view()))
        return {};
    const Value& bands = geometry::room_data(run.room, run.map)["patrols"];
    const auto left = std::ranges::count_if(
        run.enemies, [&](const enemy& one) { return one.alive() && bands[one.band]["site"] == node["region"]; });
    return Value::record({{"tower_id", node["tower_id"]}, {"remaining", left}, {"cleared", left == 0}});
}

// Whoever has held on to the end needs a moment to say so, on a bad line a long one.
bool has_lapsed(const Value& job, double now) {
    constexpr double LATE = 30;
    const double until = job["hold_until"].real();
    return now > (until >= job["end"].real() ? until + LATE : until);
}

bool may_go_on(const Value& profile, std::string_view tower) {
    return radio_model::nearby(profile, tower) && radio_model::cleared(profile) && profile["health"].whole() > 0 &&
           !adventure_model::locked(profile);
}

// --- The commands

Refusal radio_start(turn& now) {
    const std::string tower = now.payload["tower_id"].text();
    if (!radio_model::active(now.profile, tower))
        return "quest_unavailable";
    if (!radio_model::nearby(now.profile, tower) || now.profile["radio"]["repaired"].contains(tower))
        return "radio_unavailable";
    if (!radio_model::cleared(now.profile))
        return "radio_danger";
    if (workshop_model::count(now.profile, fuse()) < 1)
        return "radio_fuse_missing";
    if (now.profile["workshop"]["job"]["phase"].view() == "working")
        return "craft_busy";
    if (now.profile["radio"]["job"]["tower_id"].view() == tower)
        return nullptr;
    const int64_t number = now.profile["radio"]["serial"].whole() + 1;
    set_job(now.profile, Value::record({{"id", worded("radio_%d", number)},
                                        {"tower_id", tower},
                                        {"start", now.now},
                                        {"end", now.now + radio_model::data()["repair_seconds"].real()},
                                        {"hold_until", now.now + radio_model::data()["lease_seconds"].real()}}));
    now.profile.set({"radio", "serial"}, number);
    return nullptr;
}

// A job that has lapsed is simply gone: the profile says so.
bool is_running(const turn& now) {
    const Value& job = now.profile["radio"]["job"];
    return job.is_record() && job["id"] == now.payload["job_id"];
}

Refusal radio_hold(turn& now) {
    if (is_running(now))
        now.profile.set({"radio", "job", "hold_until"}, now.now + radio_model::data()["lease_seconds"].real());
    return nullptr;
}

Refusal radio_finish(turn& now) {
    if (!is_running(now) || now.now < now.profile["radio"]["job"]["end"].real())
        return "radio_unavailable";
    const Value tower = now.profile["radio"]["job"]["tower_id"];
    if (workshop_model::count(now.profile, fuse()) < 1)
        return "radio_fuse_missing";
    backpack::pay(now.profile, fuse(), 1);
    set_job(now.profile, {});
    now.profile.add({"radio", "repaired"}, tower);
    fog::clear_area(now.profile, radio_model::tower(tower.view())["coverage"]);
    deeds::report(now.profile, {deed::Kind::repaired, tower.view()}, now.now);
    return nullptr;
}

Refusal radio_cancel(turn& now) {
    if (is_running(now))
        set_job(now.profile, {});
    return nullptr;
}

}

void towers::go_on(field_moment& moment) {
    if (const Value seen = site(moment); seen != moment.cordon()["radio"])
        seen.is_null() ? (void)moment.profile.remove({"travel", "cordon", "radio"}) : moment.set("radio", seen);
    const Value& job = moment.profile["radio"]["job"];
    if (job.is_record() && (has_lapsed(job, moment.now) || !may_go_on(moment.profile, job["tower_id"].view())))
        set_job(moment.profile, {});
}

Commands tower_commands() {
    static const Command TABLE[] = {
        {"radio_start",
         radio_start,
         {"quest_unavailable", "radio_unavailable", "radio_danger", "radio_fuse_missing", "craft_busy"}},
        {"radio_hold", radio_hold, {}},
        {"radio_finish", radio_finish, {"radio_unavailable", "radio_fuse_missing"}},
        {"radio_cancel", radio_cancel, {}},
    };
    return TABLE;
}
