// revisions.h
// The last few states of a record that a client polls: profile or social snapshot. Who holds one of them is sent only
// what has changed since.
#pragma once
#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

// The record on its way to a client.
struct shown_record {
    std::string name;
    std::string revision;
    Value record;
    // What the client holds: nothing when it gets the whole record.
    std::string held_revision;
    Value held;

    // Under the name the whole record or, under the name with "_patch", what to change; and the new revision. Takes its
    // time, and any thread may do it.
    void lay_into(Value& body) const;
};

class revisions {
public:
    void give(Value record);
    // Null before the first.
    Value last() const { return _given.empty() ? Value() : _given.back().record; }

    // For a client that holds this revision.
    shown_record shown(std::string name, std::string_view held) const;

private:
    struct Given {
        std::string revision;
        Value record;
    };
    std::deque<Given> _given;
};
