#include "Server/Crafting/crafts.h"

#include <algorithm>
#include <string>

#include "Data/Models/profession_model.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/number.h"
#include "Server/Crafting/mastery.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

// How long a finished work is shown, from the first answer on that tells of it.
constexpr double SHOWN = 3;

// What a recipe comes to, whether everybody may know it or only a profession.
struct Work {
    std::string product;
    int64_t count = 1;
    Value materials;
    double seconds = 0;
    std::string profession = {};
    int64_t level = 1;
    int64_t first_xp = 0;
};

Work work_of(const Value& profile, std::string_view id) {
    if (const Value& recipe = workshop_model::recipe(id); !recipe.empty())
        return {.product = recipe["item_id"].text(),
                .materials = recipe["ingredients"],
                .seconds = recipe["seconds"].real(),
                .level = recipe["required_level"].whole(1),
                .first_xp = recipe["first_craft_xp"].whole()};
    const Value pair = profession_model::recipe_of(id);
    return {.product = pair[1]["product"].text(),
            .count = pair[0]["count"].whole(1),
            .materials = pair[1]["ingredients"],
            .seconds = pair[0].empty() ? 0 : profession_model::craft_seconds(profile, pair[0]),
            .profession = pair[0]["profession"].text(),
            .level = pair[0]["level"].whole(1)};
}

void hand_over(Value& profile, const std::string& recipe, double now) {
    const Work work = work_of(profile, recipe);
    backpack::deliver_made(profile, work.product, work.count);
    deeds::report(profile, {deed::Kind::crafted, work.product, static_cast<double>(work.count)}, now);
    deeds::report(profile, {deed::Kind::received, work.product, static_cast<double>(work.count)}, now);
    mastery::practise(profile, work.profession, work.level);
    if (work.first_xp == 0 || profile["workshop"]["made"].contains(recipe))
        return;
    profile.add({"workshop", "made"}, recipe);
    deeds::earn_experience(profile, work.first_xp);
}

bool is_running(const Value& job) {
    return job["phase"].view() == "working";
}

Refusal objection(const Value& profile, std::string_view recipe, const Work& work) {
    const bool by_hand = work.profession.empty();
    if (work.product.empty())
        return "recipe_unknown";
    if (by_hand && !workshop_model::known(profile, recipe))
        return "recipe_unknown";
    if (by_hand && profile["level"].whole(1) < work.level)
        return "level_required";
    if (!by_hand) {
        const Value row = profession_model::active(profile, work.profession),
                    parent = profession_model::recipe_of(recipe)[0];
        if (row.empty())
            return "profession_required";
        if (!row["recipes"].contains(parent["id"]) && !parent["default"].boolean())
            return "recipe_unknown";
        if (row["level"].whole(1) < work.level)
            return "profession_level_required";
        // What is made at the bench has its own command, tools and risk.
        if (parent.has("bench") || shelter_model::bench_here(profile, work.profession) == 0)
            return "bench_required";
    }
    const auto is_short = [&](const Entry& need) {
        return workshop_model::count(profile, need.name()) < need.value.whole();
    };
    return std::ranges::any_of(work.materials.entries(), is_short) ? "materials_missing" : nullptr;
}

Refusal start(turn& now) {
    const std::string recipe = now.payload["recipe"].text();
    const Work work = work_of(now.profile, recipe);
    if (is_running(now.profile["workshop"]["job"]))
        return "craft_busy";
    if (const Refusal refused = objection(now.profile, recipe, work))
        return refused;
    Value taken = Value::list();
    for (const Entry& material : work.materials.entries())
        for (const Value& piece : backpack::pay(now.profile, material.name(), material.value.whole()).items())
            taken.add(piece);
    const int64_t number = now.profile["workshop"]["jobs"].whole() + 1;
    now.profile.set({"workshop", "jobs"}, number);
    now.profile.set({"workshop", "job"}, Value::record({{"id", "craft_" + std::to_string(number)},
                                                        {"recipe", recipe},
                                                        {"start", now.now},
                                                        {"end", now.now + work.seconds},
                                                        {"hold_until", now.now + work.seconds},
                                                        {"phase", "working"},
                                                        {"auto", true},
                                                        {"ready_until", 0.0},
                                                        {"taken", taken}}));
    return nullptr;
}

Refusal cancel(turn& now) {
    const Value job = now.profile["workshop"]["job"];
    if (!is_running(job) || job["id"] != now.payload["job_id"])
        return "craft_cancelled";
    now.profile.set({"workshop", "job"}, {});
    for (const Value& piece : job["taken"].items())
        backpack::put(now.profile, piece);
    return nullptr;
}

// Time has already passed: whatever is due is done, and the client only wants to see it.
Refusal finish(turn& now) {
    const Value& job = now.profile["workshop"]["job"];
    return is_running(job) && job["id"] == now.payload["job_id"] ? "craft_incomplete" : nullptr;
}

}

void crafts::go_on(Value& profile, double now) {
    const Value job = profile["workshop"]["job"];
    // The recipe has left the game meanwhile: he has his materials back.
    if (is_running(job) && work_of(profile, job["recipe"].view()).product.empty()) {
        profile.set({"workshop", "job"}, {});
        for (const Value& piece : job["taken"].items())
            backpack::give_back(profile, piece);
    } else if (is_running(job) && now >= job["end"].real()) {
        profile.set({"workshop", "job", "phase"}, "ready");
        profile.set({"workshop", "job", "ready_until"}, now + SHOWN);
        profile.remove({"workshop", "job", "taken"});
        hand_over(profile, job["recipe"].text(), job["end"].real());
    } else if (job["phase"].view() == "ready" && now > job["ready_until"].real()) {
        profile.set({"workshop", "job"}, {});
    }
}

Commands craft_commands() {
    using During = Command::During;
    static const Command TABLE[] = {
        {"craft_start",
         start,
         {"craft_busy", "recipe_unknown", "level_required", "profession_required", "profession_level_required",
          "bench_required", "materials_missing"}},
        {"craft_cancel", cancel, {"craft_cancelled"}, During::anything},
        {"craft_finish", finish, {"craft_incomplete"}, During::anything},
    };
    return TABLE;
}
