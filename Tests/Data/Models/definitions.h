// definitions.h
// For tests: records as JSON, and small definitions in place of the game's, gone with the test.
#pragma once
#include <gtest/gtest.h>

#include <initializer_list>
#include <ostream>
#include <string_view>
#include <utility>

#include "Data/Models/game_data.h"
#include "Platform/Core/json.h"

// R"({"level": 3})"_json
inline Value operator""_json(const char* text, size_t size) {
    const std::optional<Value> read = json::read({text, size});
    EXPECT_TRUE(read) << "no JSON: " << text;
    return read.value_or(Value());
}

// How a failed expectation shows a value.
inline void PrintTo(const Value& value, std::ostream* out) {
    *out << json::write(value);
}

class Definitions {
public:
    Definitions(std::initializer_list<std::pair<std::string_view, Value>> files) {
        for (const auto& [name, content] : files)
            game_data::replace(name, content);
    }
    ~Definitions() { game_data::restore(); }
    Definitions(const Definitions&) = delete;
    Definitions& operator=(const Definitions&) = delete;
};
