// A reply during field play: a patch that moves the character, on a profile of 300 KB, and what follows it.
#include <benchmark/benchmark.h>

#include "Data/Models/character_stats.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/profile_patch.h"
#include "Tests/Data/Models/whole_profile.h"

namespace {

// A floor for the length of the JSON text in bytes, not an exact size: big_profile() stops at the
// first check that reaches it.
constexpr size_t SIZE = 300'000;

// A character who has walked far and never throws anything away.
const Value& big_profile() {
    // Built once, on the first call; later calls hand out the same object, so no benchmark may
    // depend on changing it.
    static const Value made = [] {
        Value profile = whole_profile();
        Value cells = Value::list();
        for (int cell = 0; cell < 4000; cell++)
            cells.add(cell);
        profile.set({"travel", "explored"}, cells);
        // A copy of the first inventory entry serves as the pattern, so whole_profile() must have
        // at least one.
        const Value item = profile["inventory"][0];
        // Writing the whole profile just to measure it is slow, so it's done once per 50 items.
        // The ids run on from batch to batch: item_0 to item_49, then item_50 to item_99.
        for (int number = 0; json::write(profile).size() < SIZE; number += 50) {
            for (int i = 0; i < 50; i++) {
                Value another = item;
                another.set("instance_id", "item_" + std::to_string(number + i));
                profile.add("inventory", another);
            }
        }
        return profile;
    }();
    return made;
}

const Value& step() {
    // The base must match the "r1" that patched_reply passes to apply().
    static const Value patch = *json::read(R"({"base": "r1", "format": 2, "removed": [], "changed": [
        [["travel", "cordon", "point"], [401.25, 900]], [["travel", "cordon", "seq"], 1],
        [["travel", "updated_at"], 1700000000.2]]})");
    return patch;
}

void patched_reply(benchmark::State& state) {
    const Value& profile = big_profile();
    for (auto _ : state) {
        // Made anew each round, and the patch is applied to the same old profile, so rounds don't
        // build on each other.
        Value changed = Value::record();
        const Value next = profile_patch::apply(profile, "r1", step(), &changed);
        if (!player_profile::is_valid(next, profile, changed))
            state.SkipWithError("the profile is refused");
    }
}

void whole_reply(benchmark::State& state) {
    // Written before the loop, so only reading and checking are timed.
    const std::string text = json::write(big_profile());
    state.counters["bytes"] = static_cast<double>(text.size());
    for (auto _ : state) {
        const Value next = *json::read(text);
        if (!player_profile::is_valid(next))
            state.SkipWithError("the profile is refused");
    }
}

void whole_check(benchmark::State& state) {
    for (auto _ : state) {
        if (!player_profile::is_valid(big_profile()))
            state.SkipWithError("the profile is refused");
    }
}

void stats(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(character_stats::calculate(big_profile()));
}

}

BENCHMARK(patched_reply)->Unit(benchmark::kMicrosecond);
BENCHMARK(whole_reply)->Unit(benchmark::kMicrosecond);
BENCHMARK(whole_check)->Unit(benchmark::kMicrosecond);
BENCHMARK(stats)->Unit(benchmark::kMicrosecond);
