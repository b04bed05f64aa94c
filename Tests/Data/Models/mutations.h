// mutations.h
// For fuzzers: records damaged at random places in ways that a server's fault or a bad patch could bring.
#pragma once
#include <limits>

#include "Platform/Core/random.h"
#include "Platform/Core/value.h"

namespace mutations {

inline Value anything(Random& random) {
    const Value choices[] = {
        {},
        true,
        0,
        -1,
        1,
        12.5,
        1e300,
        -1e-300,
        std::numeric_limits<int64_t>::max(),
        std::numeric_limits<int64_t>::min(),
        "",
        "world",
        std::string(200, 'x'),
        Value::list(),
        Value::list({0, 0}),
        Value::list({{}, "a", Value::record()}),
        Value::record(),
        Value::record({{"id", 5}, {"", 1}}),
    };
    return choices[random.whole(0, std::size(choices) - 1)];
}

// The value with one random place in it changed, taken out, doubled or exchanged for another place's value.
inline Value mutated(const Value& value, Random& random) {
    if (value.empty() || random.chance(0.08))
        return anything(random);
    const auto place = static_cast<size_t>(random.whole(0, static_cast<int64_t>(value.size()) - 1));
    Value result = value;
    if (value.is_list()) {
        if (random.chance(0.05))
            result.remove(place);
        else if (random.chance(0.05))
            result.add(value[place]);
        else
            result.set(place, mutated(value[place], random));
        return result;
    }
    const auto entries = value.entries();
    const Entry& entry = entries.begin()[place];
    const Entry& other = entries.begin()[random.whole(0, static_cast<int64_t>(value.size()) - 1)];
    if (random.chance(0.05))
        result.remove(entry.name());
    else if (random.chance(0.05))
        result.set(entry.name(), other.value);
    else if (random.chance(0.02))
        result.set("unknown", other.value);
    else
        result.set(entry.name(), mutated(entry.value, random));
    return result;
}

}
