/*
 * Draws triangles into a coarse grid of 1 / depth, then tells whether a block lies behind them. A
 * frame goes from begin through add to finish: add cuts each triangle off near the camera, _seen
 * turns its corners into cells and _fill writes them. finish copies the walls, one cell narrower,
 * into _sure, which look and hides read, so questions have to wait for it. The Eye is kept as a
 * pointer and must stay in place and unchanged until the last question.
 */
#include "Platform/Space/screen.h"

#include <algorithm>
#include <cmath>
#include <tuple>

using namespace space_parts;

void Screen::begin(const Eye& eye) {
    // The old walls stay in the cells: _empty lets the first add clear them and keeps the
    // questions from reading them before that.
    _eye = &eye;
    _empty = true;
}

Screen::Seen Screen::_seen(Triple place) const {
    const Triple way = place - _eye->place;
    // Depth must be above 0, which the cut in add provides. A point to the right by across times
    // its depth lands at x = 120, one straight ahead at 60.
    const float near = 1 / way.dot(_eye->forward);
    return {(way.dot(_eye->right) * near / _eye->across + 1) * (WIDTH / 2.0f),
            (1 - way.dot(_eye->up) * near / _eye->down) * (HEIGHT / 2.0f), near};
}

void Screen::add(const std::array<Triple, 3>& corners) {
    if (_empty)
        _cells.fill(0);
    _empty = false;
    // What lies behind the camera is cut off.
    constexpr float NEAREST = 0.2f;
    // One cut leaves a triangle with at most four corners.
    std::array<Triple, 4> rest;
    size_t count = 0;
    for (size_t i = 0; i < 3; i++) {
        const Triple a = corners[i], b = corners[(i + 1) % 3];
        const float before = _eye->depth(a) - NEAREST, after = _eye->depth(b) - NEAREST;
        if (before > 0)
            rest[count++] = a;
        // The ends lie on different sides, so the divisor is never 0. With 0.3 before and -0.1
        // after, the new corner lies 0.75 of the way along.
        if ((before > 0) != (after > 0))
            rest[count++] = a + (b - a) * (before / (before - after));
    }
    for (size_t i = 2; i < count; i++)
        _fill(_seen(rest[0]), _seen(rest[i - 1]), _seen(rest[i]));
}

// Every cell whose middle lies in it: neighbouring triangles leave no gap.
void Screen::_fill(const Seen& a, const Seen& b, const Seen& c) {
    // Its sign depends on the winding, but the slopes divide by it, so both windings work.
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (std::abs(area) < 1e-3f)
        return;
    // 1 / depth, unlike depth, changes evenly across the picture, so two slopes hold for the whole
    // triangle.
    const float across = ((b.near - a.near) * (c.y - a.y) - (c.near - a.near) * (b.y - a.y)) / area;
    const float down = ((c.near - a.near) * (b.x - a.x) - (b.near - a.near) * (c.x - a.x)) / area;
    // Half a cell's change both ways: taken off the middle's value, it gives the farthest point
    // within the cell.
    const float slack = (std::abs(across) + std::abs(down)) / 2;
    const auto [high, low] = std::minmax({a.y, b.y, c.y});
    // From y = 2.3 to 5.5 this takes rows 2 to 4; the middle at exactly 5.5 is left to the
    // triangle below.
    const int first = std::max(0, static_cast<int>(std::ceil(high - 0.5f)));
    const int last = std::min(HEIGHT - 1, static_cast<int>(std::ceil(low - 0.5f)) - 1);
    for (int row = first; row <= last; row++) {
        const float y = static_cast<float>(row) + 0.5f;
        float left = 1e9f, right = -1e9f;
        const auto cross = [&](const Seen& from, const Seen& to) {
            // Level edges end here too, so the division below never meets 0.
            if ((from.y <= y) == (to.y <= y))
                return;
            const float x = from.x + (to.x - from.x) * (y - from.y) / (to.y - from.y);
            left = std::min(left, x);
            right = std::max(right, x);
        };
        cross(a, b);
        cross(b, c);
        cross(c, a);
        const int start = std::max(0, static_cast<int>(std::ceil(left - 0.5f)));
        const int end = std::min(WIDTH - 1, static_cast<int>(std::ceil(right - 0.5f)) - 1);
        float near = a.near + (static_cast<float>(start) + 0.5f - a.x) * across + (y - a.y) * down - slack;
        float* cell = &_cells[static_cast<size_t>(row * WIDTH)];
        for (int column = start; column <= end; column++, near += across)
            cell[column] = std::max(cell[column], near);
    }
}

// A cell whose middle is covered may be open at its edge, unless its neighbours are covered too.
void Screen::finish() {
    if (_empty)
        return;
    // The least of three by three cells, found along rows and then columns. One open neighbour,
    // being 0, opens the cell.
    std::array<float, WIDTH * HEIGHT> level;
    for (int row = 0; row < HEIGHT; row++) {
        const float* from = &_cells[static_cast<size_t>(row * WIDTH)];
        float* to = &level[static_cast<size_t>(row * WIDTH)];
        to[0] = std::min(from[0], from[1]);
        to[WIDTH - 1] = std::min(from[WIDTH - 1], from[WIDTH - 2]);
        for (int column = 1; column < WIDTH - 1; column++)
            to[column] = std::min({from[column - 1], from[column], from[column + 1]});
    }
    for (int row = 0; row < HEIGHT; row++) {
        const float* above = &level[static_cast<size_t>(std::max(row - 1, 0) * WIDTH)];
        const float* here = &level[static_cast<size_t>(row * WIDTH)];
        const float* below = &level[static_cast<size_t>(std::min(row + 1, HEIGHT - 1) * WIDTH)];
        float* to = &_sure[static_cast<size_t>(row * WIDTH)];
        for (int column = 0; column < WIDTH; column++)
            to[column] = std::min({above[column], here[column], below[column]});
    }
}

std::optional<Screen::Part> Screen::_covered(const Block& block) const {
    const Triple way = block.middle - _eye->place;
    const auto reach = [&block](Triple axis) {
        return std::abs(axis.x) * block.half.x + std::abs(axis.y) * block.half.y + std::abs(axis.z) * block.half.z;
    };
    const float middle = way.dot(_eye->forward), thick = reach(_eye->forward);
    if (middle - thick < 1)
        return {};
    // Seen from its near side it is at its largest; beside the middle of the picture, its far side may reach further
    // in.
    Part part{.near = 1 / (middle - thick), .far = 1 / (middle + thick)};
    const auto range = [&](Triple axis, float half, int cells) {
        // For depths 8 to 12, at 4, size 1, half 1 and 120 cells: 3 / 12 gives cell 75, 5 / 8
        // gives 97.
        const float at = way.dot(axis), size = reach(axis);
        const float low = at - size, high = at + size, scale = 0.5f * static_cast<float>(cells) / half;
        const float start = low * (low < 0 ? part.near : part.far), end = high * (high > 0 ? part.near : part.far);
        const float center = 0.5f * static_cast<float>(cells);
        return std::pair(std::max(0, static_cast<int>(start * scale + center)),
                         std::min(cells - 1, static_cast<int>(end * scale + center)));
    };
    std::tie(part.left, part.right) = range(_eye->right, _eye->across, WIDTH);
    std::tie(part.top, part.bottom) = range(_eye->up * -1, _eye->down, HEIGHT);
    return part;
}

Sight Screen::look(const Block& block) const {
    if (_empty)
        return Sight::open;
    const std::optional<Part> part = _covered(block);
    if (!part)
        return Sight::partly;
    bool open = true, hidden = true;
    // A block beside the picture has no cells: look answers open, hides true.
    for (int row = part->top; row <= part->bottom; row++)
        for (int column = part->left; column <= part->right; column++) {
            const float wall = _sure[static_cast<size_t>(row * WIDTH + column)];
            open &= wall <= part->far;
            hidden &= wall > part->near;
            if (!open && !hidden)
                return Sight::partly;
        }
    return open ? Sight::open : Sight::hidden;
}

// Thousands ask this in each frame, and most of those that are seen are so in their first cell.
bool Screen::hides(const Block& block) const {
    // A block that comes too near counts as seen, so that it is still drawn.
    const std::optional<Part> part = _empty ? std::nullopt : _covered(block);
    if (!part)
        return false;
    for (int row = part->top; row <= part->bottom; row++)
        for (int column = part->left; column <= part->right; column++)
            if (_sure[static_cast<size_t>(row * WIDTH + column)] <= part->near)
                return false;
    return true;
}
