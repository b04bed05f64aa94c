#include "Data/Models/garden_model.h"

#include "Data/Models/points.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/polygon.h"
#include "Platform/Core/random.h"

namespace {

using garden_model::THICK;
// How far from a fence's line a gate still belongs to it.
constexpr double AT_GATE = 8;

// The stretches of a line that no gate opens.
void add_closed(std::vector<Rect>& fence, Rect side, const std::vector<Rect>& gates) {
    const bool along_x = side.width > side.height;
    // Gates are sorted along the line.
    for (const Rect& gate : gates) {
        if (!side.grown(AT_GATE).holds(gate.center()))
            continue;
        Rect closed = side;
        if (along_x) {
            closed.width = gate.x - side.x;
            side = {gate.right(), side.y, side.right() - gate.right(), side.height};
        } else {
            closed.height = gate.y - side.y;
            side = {side.x, gate.bottom(), side.width, side.bottom() - gate.bottom()};
        }
        if (!closed.empty())
            fence.push_back(closed);
    }
    if (!side.empty())
        fence.push_back(side);
}

}

std::vector<Rect> garden_model::gates(const Value& garden, const Value& rows) {
    const Rect ground = to_rect(garden["rect"]);
    std::vector<Rect> found;
    for (const Value& row : rows.items()) {
        const Rect gate = to_rect(row["rect"]);
        if (row["kind"].view() == "wicket" && ground.grown(AT_GATE).holds(gate.center()) &&
            !ground.grown(-AT_GATE).holds(gate.center()))
            found.push_back(gate);
    }
    std::ranges::sort(found, {}, [](const Rect& gate) { return gate.x + gate.y; });
    return found;
}

bool garden_model::faces_street(const Value& garden, const Value& rows, bool along_x, double line) {
    return std::ranges::any_of(gates(garden, rows), [&](const Rect& gate) {
        return (gate.width > gate.height) == along_x &&
               std::abs((along_x ? gate.center().y : gate.center().x) - line) <= AT_GATE;
    });
}

std::vector<Rect> garden_model::fence(const Value& garden, const Value& rows) {
    const Rect ground = to_rect(garden["rect"]);
    const std::vector<Rect> open = gates(garden, rows);
    std::vector<Rect> closed;
    for (const double y : {ground.y, ground.bottom() - THICK})
        add_closed(closed, {ground.x, y, ground.width, THICK}, open);
    for (const double x : {ground.x, ground.right() - THICK})
        add_closed(closed, {x, ground.y, THICK, ground.height}, open);
    return closed;
}

std::vector<Point> garden_model::trees(const Value& garden, const Value& rows) {
    constexpr int TREES = 3, TRIES = 12;
    constexpr double FROM_FENCE = 48, FROM_THINGS = 40, FROM_PATH = 64, APART = 100;
    const Rect ground = to_rect(garden["rect"]), inner = ground.grown(-FROM_FENCE);
    if (inner.empty())
        return {};
    std::vector<Rect> taken;
    std::vector<Point> doors, found;
    for (const Value& row : rows.items()) {
        const Rect own = to_rect(row["rect"]);
        if (row["id"] == garden["id"] || !own.overlaps(ground))
            continue;
        taken.push_back(own.grown(FROM_THINGS));
        if (row["door"].size() >= 2)
            doors.push_back(to_point(row["door"]));
    }
    const std::vector<Rect> open = gates(garden, rows);
    const auto is_free = [&](Point at) {
        for (const Rect& gate : open)
            for (const Point door : doors)
                if (polygon::distance(at, gate.center(), door) < FROM_PATH)
                    return false;
        return std::ranges::none_of(taken, [at](const Rect& own) { return own.holds(at); }) &&
               std::ranges::none_of(found, [at](Point other) { return other.distance(at) < APART; });
    };
    Random random(text_hash(garden["id"].text()) + static_cast<uint32_t>(garden["rect"][0].whole()));
    for (int i = 0; i < TRIES && found.size() < TREES; i++) {
        const double x = std::floor(random.real(inner.x, inner.right()));
        if (const Point at{x, std::floor(random.real(inner.y, inner.bottom()))}; is_free(at))
            found.push_back(at);
    }
    return found;
}
