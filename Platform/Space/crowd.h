// crowd.h
// Many copies as they are gone through in every frame, by the squares of the ground on which they stand.
#pragma once
#include <vector>

#include "Platform/Space/eye.h"

namespace space_parts {

struct Crowd {
    struct Member {
        Triple place = {};
        // How far it is enlarged.
        float scale = 0;
        // Among all copies.
        uint32_t number = 0;
    };
    struct Square {
        // Around the places alone.
        Block block = {};
        float largest = 0;
        uint32_t first = 0;
        uint32_t count = 0;
    };
    std::vector<Member> members = {};
    std::vector<Square> squares = {};
    // Around all of them.
    Square whole = {};
    // None is enlarged more along one axis than along another.
    bool even = true;

    Crowd() = default;
    explicit Crowd(const std::vector<Transform3>& places);
};

}
