// read_json.h
// For tests: a value written down as JSON. A slip of the pen fails the test.
#pragma once
#include <gtest/gtest.h>

#include <string_view>

#include "Platform/Core/json.h"

inline Value read_json(std::string_view text) {
    const auto value = json::read(text);
    EXPECT_TRUE(value) << text;
    return value.value_or(Value());
}
