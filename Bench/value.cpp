// Values against an ordinary JSON library, on a profile of some 300 KB.
#include "Platform/Core/value.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <nlohmann/json.hpp>

#include "Platform/Core/json.h"
#include "Platform/Core/random.h"

namespace {

using Other = nlohmann::ordered_json;

// twenty_numbers reads many of these sections back by name. A name that it reads has to stay here:
// on a const tree the other library demands that the key exists.
constexpr const char* SECTIONS[] = {"travel",         "needs",           "workshop",     "campaign", "bank",
                                    "casino",         "vision",          "talents",      "radio",    "pvp",
                                    "reputation",     "battle_pass",     "professions",  "shelter",  "equipment",
                                    "feature_access", "medicine_slot",   "black_market", "pets",     "achievements",
                                    "remote_repair",  "trade_cooldowns", "field_record", "stats",    "base_stats",
                                    "combat_sync",    "anomaly",         "fishing",      "gang",     "doctor_quest",
                                    "item_events",    "server_notice",   "premium",      "tokens",   "dust",
                                    "guides"};

// A profile as the server sends it: many small records in a bag, a travel record, needs, receipts.
std::string profile_text() {
    // A constant seed keeps the text the same from run to run, so that timings can be compared.
    Random random(1);
    Value profile = Value::record({{"id", "0123456789abcdef"}, {"display_name", "Волк_07"}, {"level", 12}});
    for (const char* key : SECTIONS)
        profile.set(key,
                    Value::record({{"updated_at", 1767139200.25}, {"room", "yard"}, {"at", Value::list({1.5, 2.5})}}));
    // Four bags of 300 records make 1200 in all. Indexes run from 0 to 299, so the record 170 that
    // the copy benchmarks change is there.
    for (const char* place : {"inventory", "stash", "shelter_stash", "mail"})
        for (int i = 0; i < 300; i++)
            profile.add(place,
                        Value::record({{"instance_id", "item_" + std::to_string(random.next())},
                                       {"definition_id", i % 3 ? "ammo_rifle" : "canteen_clean_old"},
                                       {"quantity", random.whole(1, 20)},
                                       {"condition", random.whole(0, 1000) / 10.0},
                                       {"binding", Value::record({{"owner", "0123456789abcdef"}, {"bound", true}})}}));
    // The slash is part of the key, since the path comes in separate steps: each row sits directly
    // in `areas`. twenty_places asks for rows up to 855, so the count can't fall below 856.
    for (int i = 0; i < 900; i++)
        profile.set({"adventure", "areas", "razdolye/region_" + std::to_string(i)},
                    Value::record({{"searched", i}, {"until", 1.7e9 + i}, {"left", Value::list({i, i + 1})}}));
    return json::write(profile);
}

// These three are built in the order they stand in, and both trees are read from TEXT; placed
// above it, they would parse a string that isn't built yet. Building them here also keeps that
// work out of the timings.
const std::string TEXT = profile_text();
const Value OURS = json::read(TEXT).value();
const Other THEIRS = Other::parse(TEXT);

void reading_ours(benchmark::State& state) {
    // The result is a temporary, so its destruction is timed along with the parsing. DoNotOptimize
    // keeps the compiler from dropping work whose result nobody uses.
    for (auto _ : state)
        benchmark::DoNotOptimize(json::read(TEXT));
    state.counters["KB"] = static_cast<double>(TEXT.size()) / 1024;
}

void reading_theirs(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(Other::parse(TEXT));
}

void writing_ours(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(json::write(OURS));
}

void writing_theirs(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(THEIRS.dump());
}

// The templates below take either tree and leave the last step, from node to double, to this pair.
// Both overloads have to stand above them, or the calls there wouldn't find them.
double number(const Value& value) {
    return value.real();
}
double number(const Other& value) {
    return value.get<double>();
}

// What a frame of the play screen might ask for.
template <class Tree>
double twenty_numbers(const Tree& t) {
    // Thirteen of the reads go three steps deep and seven go two, 53 steps in all. The sum makes
    // the result depend on every look-up, so none can be left out.
    return number(t["travel"]["at"][1]) + number(t["equipment"]["at"][0]) + number(t["campaign"]["updated_at"]) +
           number(t["field_record"]["at"][1]) + number(t["needs"]["at"][1]) + number(t["medicine_slot"]["updated_at"]) +
           number(t["radio"]["at"][0]) + number(t["guides"]["at"][1]) + number(t["battle_pass"]["updated_at"]) +
           number(t["casino"]["at"][1]) + number(t["travel"]["updated_at"]) + number(t["pets"]["at"][0]) +
           number(t["fishing"]["at"][1]) + number(t["workshop"]["updated_at"]) + number(t["pvp"]["at"][1]) +
           number(t["tokens"]["at"][0]) + number(t["remote_repair"]["updated_at"]) + number(t["stats"]["at"][1]) +
           number(t["equipment"]["at"][1]) + number(t["vision"]["updated_at"]);
}

void twenty_look_ups_ours(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(twenty_numbers(OURS));
}

void twenty_look_ups_theirs(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(twenty_numbers(THEIRS));
}

// The same in a record with a row for each searched place of the world.
template <class Tree>
double twenty_places(const Tree& t) {
    // Built once for each kind of tree, at the first call, so that later passes don't pay for
    // making strings. Steps of 45 spread the keys from region_0 to region_855 over the 900 rows,
    // which matters for ordered_json: it searches a record from the front.
    static const std::vector<std::string> PLACES = [] {
        std::vector<std::string> places;
        for (int i = 0; i < 20; i++)
            places.push_back("razdolye/region_" + std::to_string(i * 45));
        return places;
    }();
    // Each place starts again at the root. With `until` at 1.7e9 + i the sum is 34,000,008,550 for
    // either tree.
    double sum = 0;
    for (const std::string& place : PLACES)
        sum += number(t["adventure"]["areas"][place]["until"]);
    return sum;
}

void twenty_places_ours(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(twenty_places(OURS));
}

void twenty_places_theirs(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(twenty_places(THEIRS));
}

void copy_and_change_ours(benchmark::State& state) {
    for (auto _ : state) {
        // Copied anew in each pass, so OURS stays as it was and `bound` really turns from true to
        // false every time.
        Value copy = OURS;
        copy.set({"inventory", 170, "binding", "bound"}, false);
        benchmark::DoNotOptimize(copy);
    }
}

void copy_and_change_theirs(benchmark::State& state) {
    for (auto _ : state) {
        Other copy = THEIRS;
        copy["inventory"][170]["binding"]["bound"] = false;
        benchmark::DoNotOptimize(copy);
    }
}

template <class Make>
double kilobytes_of(Make make) {
    // `made` lives until after the second reading, so the difference is what the finished tree
    // holds; what was freed on the way there doesn't count.
    const size_t before = mallinfo2().uordblks;
    const auto made = make();
    return static_cast<double>(mallinfo2().uordblks - before) / 1024;
}

void memory(benchmark::State& state) {
    for (auto _ : state) {
    }
    state.counters["ours_KB"] = kilobytes_of([] { return json::read(TEXT).value(); });
    state.counters["theirs_KB"] = kilobytes_of([] { return Other::parse(TEXT); });
}

BENCHMARK(reading_ours);
BENCHMARK(reading_theirs);
BENCHMARK(writing_ours);
BENCHMARK(writing_theirs);
BENCHMARK(twenty_look_ups_ours);
BENCHMARK(twenty_look_ups_theirs);
BENCHMARK(twenty_places_ours);
BENCHMARK(twenty_places_theirs);
BENCHMARK(copy_and_change_ours);
BENCHMARK(copy_and_change_theirs);
// One pass is enough, since the result is in the counters and not in the time.
BENCHMARK(memory)->Iterations(1);

}
