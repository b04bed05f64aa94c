// screen.h
// What stands behind houses: the walls near the camera, drawn coarsely by the processor, so that whatever they hide
// never reaches the graphics card.
#pragma once
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "Platform/Space/eye.h"

namespace space_parts {

enum class Sight { open, partly, hidden };

class Screen {
public:
    void begin(const Eye& eye);
    // A triangle through which nothing is seen.
    void add(const std::array<Triple, 3>& corners);
    // All are in.
    void finish();

    // Whether nothing stands before it, or nothing of it can be seen.
    Sight look(const Block& block) const;
    bool hides(const Block& block) const;

private:
    // Of the picture; a cell is about four pixels wide.
    static constexpr int WIDTH = 120;
    static constexpr int HEIGHT = 68;

    // Places in cells, and 1 / depth.
    struct Seen {
        float x, y, near;
    };
    // The cells that a block may cover, and 1 / depth of its sides.
    struct Part {
        int left = 0, right = 0, top = 0, bottom = 0;
        float near = 0, far = 0;
    };
    Seen _seen(Triple place) const;
    // None of what comes too near.
    std::optional<Part> _covered(const Block& block) const;
    void _fill(const Seen& a, const Seen& b, const Seen& c);

    const Eye* _eye = nullptr;
    bool _empty = true;
    // 1 / depth of the nearest wall that fills the cell; 0 where there is none.
    std::array<float, WIDTH* HEIGHT> _cells = {};
    std::array<float, WIDTH* HEIGHT> _sure = {};
};

}
