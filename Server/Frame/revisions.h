// revisions.h
// The last few states of a record that a client polls: profile or social snapshot. Who holds one of them is sent only
// what has changed since.
#pragma once
#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

class revisions {
public:
    void give(Value record);
    // Null before the first.
    Value last() const { return _given.empty() ? Value() : _given.back().record; }

    // Under the name the whole record or, under the name with "_patch", what to change; and the new revision.
    Value shown(const std::string& name, std::string_view held) const;

private:
    struct Given {
        std::string revision;
        Value record;
    };
    std::deque<Given> _given;
};
