// changed.h
// For tests of validators: a sound record, and tables of single changes that must or must not break it.
#pragma once
#include <gtest/gtest.h>

#include <charconv>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Core/value.h"

struct Change {
    // "adventure.encounter.loot.0.count"; a number counts items of a list.
    std::string_view path;
    // JSON; nothing removes what stands there.
    std::string_view json;
    bool valid = false;
};

inline Value changed(Value record, const Change& change) {
    std::vector<Step> steps;
    for (const std::string_view step : text::split(change.path, ".")) {
        int64_t index = 0;
        if (std::from_chars(step.data(), step.data() + step.size(), index).ptr == step.data() + step.size())
            steps.push_back(index);
        else
            steps.push_back(step);
    }
    const bool done = change.json.empty() ? record.remove(Path(steps))
                                          : record.set(Path(steps), json::read(change.json).value_or(Value()));
    EXPECT_TRUE(done) << "no such place: " << change.path;
    return record;
}

// The record itself must be valid, and after each change what the change says.
template <class Valid, size_t Size>
void expect_validity(Valid valid, const Value& record, const Change (&changes)[Size]) {
    EXPECT_TRUE(valid(record));
    for (const Change& change : changes)
        EXPECT_EQ(valid(changed(record, change)), change.valid) << change.path << " = " << change.json;
}
