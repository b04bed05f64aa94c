// bench_model.h
// Work at the bench of a profession: what a job takes, how likely it succeeds, and why it can't begin. The server works
// by it, and the bench's page shows by it what the server will do.
//
//     const Value plan = bench_model::plan(profile, "weaponsmith", "upgrade", rifle);
//     const Value tools = bench_model::tools(profile, "weaponsmith", plan);
//     const double chance = bench_model::chance(profile, "weaponsmith", plan, tools);
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

namespace bench_model {

// What stands in the definitions for the bench; empty for a profession without one.
const Value& rules(std::string_view profession);

// A job is of one of these modes. `chosen` is a recipe or variant for "make", else a thing in the bag.
// Its plan has `mode`, `level` (of the profession), `tools` (least tier by kind), `base` (the chance before all
// bonuses), `talents` that add to it, `materials`, `product`, and why it can't be done at all: `error`, and the
// server's `refusal`. Further `count` ("make"), `dust` [least, most] and `shard` ("cut"), `cost` in dust and `facets`
// ("facet"), `step` ("upgrade"). Empty for what doesn't belong on the bench in that mode.
Value plan(const Value& profile, std::string_view profession, std::string_view mode, std::string_view chosen);

// The tools that a recipe of that level takes, as a plan has them.
Value work_need(std::string_view profession, int64_t level);
// The highest level of the bench that any of its works asks for.
int64_t most_needed(std::string_view profession);
// Whether the bench improves things of this kind.
bool upgradable(std::string_view profession, const Value& definition);
// How often it has improved a thing.
int64_t steps_done(std::string_view profession, const Value& item);

// Whether a thing is such a tool, good enough and whole.
bool fits(const Value& item, std::string_view profession, std::string_view kind, int64_t tier);
// The things that a plan would be done with, by kind: the `picked` ones (instance by kind) while they fit, else the
// best in the bag. A kind that is missing has none.
Value tools(const Value& profile, std::string_view profession, const Value& plan, const Value& picked = {});

// From 0 to 1, with these tools; 0 where it can't be told or tried.
double chance(const Value& profile, std::string_view profession, const Value& plan, const Value& tools);

// Why the player can't do it now.
struct Objection {
    // The server's code.
    const char* refusal;
    std::string text;
};
std::vector<Objection> objections(const Value& profile, std::string_view profession, const Value& plan,
                                  const Value& tools);

}
