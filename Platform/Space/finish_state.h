// finish_state.h
// What stands behind a `Finish`, with what the present frame found out about it.
#pragma once
#include <set>

#include "Platform/Space/finish.h"
#include "Platform/Space/kind.h"

struct Finish::State {
    FinishLook look;
    ShaderValues values;
    Value marks;

    // Of which frame, and there: how it is drawn, and its row in the table.
    uint64_t frame = 0;
    space_parts::Kind kind = {};
    int row = 0;
    // With a shader of its own: how it was drawn while loading, and before that on another thread. Drivers make such a
    // shader ready anew for every form of picture that it reads.
    std::set<space_parts::Shading> sampled = {}, rehearsed = {};

    explicit State(FinishLook its_look) : look(std::move(its_look)) {}
    State(const State& other) : look(other.look), values(other.values), marks(other.marks) {}
};
