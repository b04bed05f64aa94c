// A room as a grid of squares that are free or not. Who can't walk straight follows the squares that lie nearer to his
// goal; how near each one lies is worked out once for a goal and kept for a while, for all who want to go there.
#include "Server/Field/ways.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <list>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Data/Models/game_data.h"
#include "Data/Models/points.h"

namespace {

constexpr double SQUARE = 24;
// Kept clear on each side, beyond what the walls demand.
constexpr double ELBOWS = 5;
constexpr uint16_t FAR = UINT16_MAX;
// In a crowd everybody is the goal of somebody: so many are remembered for a room, and more as long as all their
// squares are no more than that.
constexpr size_t GOALS = 64, MOST_SQUARES = 8 << 20;
// Squares that somebody looks ahead for a straight way.
constexpr int LOOKAHEAD = 16;

struct Square {
    int x = 0;
    int y = 0;
    bool operator==(const Square&) const = default;
};
constexpr std::array<Square, 8> AROUND = {{{0, 1}, {1, 0}, {0, -1}, {-1, 0}, {1, 1}, {1, -1}, {-1, -1}, {-1, 1}}};

// How many steps away from a goal squares lie, as far as anybody had to know. Squares by their place in the plan.
struct Goal {
    size_t square = 0;
    std::vector<uint16_t> away;
    std::vector<uint32_t> edge;
    size_t done = 0;
};

struct Plan {
    Rect bounds;
    int width = 0;
    int height = 0;
    std::vector<bool> free;
    // For each square one bit for each step of `AROUND` that can be taken from it.
    std::vector<uint8_t> steps;
    // How far away in these lists the square lies that each step leads to.
    std::array<size_t, AROUND.size()> beside = {};
    // The latest goals, the last used first.
    std::list<Goal> goals;
    size_t most_goals() const { return std::max(GOALS, MOST_SQUARES / free.size()); }

    bool holds(Square s) const { return s.x >= 0 && s.y >= 0 && s.x < width && s.y < height; }
    size_t place(Square s) const {
        return static_cast<size_t>(s.y) * static_cast<size_t>(width) + static_cast<size_t>(s.x);
    }
    bool is_free(Square s) const { return holds(s) && free[place(s)]; }
    Square square(Point p) const {
        return {std::clamp(static_cast<int>((p.x - bounds.x) / SQUARE), 0, width - 1),
                std::clamp(static_cast<int>((p.y - bounds.y) / SQUARE), 0, height - 1)};
    }
    Point middle(Square s) const { return {bounds.x + (s.x + 0.5) * SQUARE, bounds.y + (s.y + 0.5) * SQUARE}; }
    // Diagonals lead between corners only where both neighbours are free.
    bool leads(Square from, Square step) const {
        return is_free({from.x + step.x, from.y + step.y}) &&
               (step.x == 0 || step.y == 0 ||
                (is_free({from.x + step.x, from.y}) && is_free({from.x, from.y + step.y})));
    }
    bool leads(size_t from, size_t step) const { return steps[from] >> step & 1; }
};

using Plans = std::map<std::string, Plan, std::less<>>;

Plan drawn(std::string_view room, std::string_view map) {
    Plan plan;
    plan.bounds = to_rect(geometry::room_data(room, map)["bounds"]);
    plan.width = std::max(1, static_cast<int>(std::ceil(plan.bounds.width / SQUARE)));
    plan.height = std::max(1, static_cast<int>(std::ceil(plan.bounds.height / SQUARE)));
    const geometry::Walls& walls = geometry::walls(room, map);
    const double radius = geometry::rules()["radius"].real() + ELBOWS;
    for (int y = 0; y < plan.height; y++)
        for (int x = 0; x < plan.width; x++)
            plan.free.push_back(geometry::clear(plan.middle({x, y}), walls, geometry::Body::walker, radius));
    // Backwards it goes round the end of the numbers.
    for (size_t i = 0; i < AROUND.size(); i++)
        plan.beside[i] = static_cast<size_t>(static_cast<int64_t>(AROUND[i].y) * plan.width + AROUND[i].x);
    for (int y = 0; y < plan.height; y++)
        for (int x = 0; x < plan.width; x++) {
            int steps = 0;
            for (size_t i = 0; i < AROUND.size(); i++)
                steps |= plan.leads(Square{x, y}, AROUND[i]) << i;
            plan.steps.push_back(static_cast<uint8_t>(steps));
        }
    return plan;
}

Plan& plan_of(std::string_view room, std::string_view map) {
    static game_data::Prepared<std::shared_ptr<Plans>> prepared([] { return std::make_shared<Plans>(); });
    Plans& plans = *prepared.get();
    const std::string key = std::string(map) + "/" + std::string(room);
    const auto known = plans.find(key);
    return known != plans.end() ? known->second : plans.emplace(key, drawn(room, map)).first->second;
}

// The square nearest to one that may not fit itself.
template <class Fits>
Square nearest(const Plan& plan, Square from, Fits fits) {
    const int most = std::max(plan.width, plan.height);
    for (int ring = 0; ring < most; ring++) {
        Square best;
        int least = INT32_MAX;
        for (int y = -ring; y <= ring; y++)
            for (int x = -ring; x <= ring; x += (y == -ring || y == ring) ? 1 : std::max(1, 2 * ring)) {
                const Square s = {from.x + x, from.y + y};
                if (x * x + y * y < least && fits(s)) {
                    least = x * x + y * y;
                    best = s;
                }
            }
        if (least < INT32_MAX)
            return best;
    }
    return from;
}

Square nearest_free(const Plan& plan, Square from) {
    return nearest(plan, from, [&plan](Square s) { return plan.is_free(s); });
}

// The goal, first in the plan's list. A new one takes the place of whichever was used least.
Goal& take_goal(Plan& plan, size_t square) {
    auto found = std::ranges::find(plan.goals, square, &Goal::square);
    if (found == plan.goals.end() && plan.goals.size() < plan.most_goals())
        found = plan.goals.insert(found, {square, std::vector<uint16_t>(plan.free.size(), FAR), {}});
    else if (found == plan.goals.end())
        --found;
    plan.goals.splice(plan.goals.begin(), plan.goals, found);
    Goal& goal = plan.goals.front();
    if (goal.square == square && !goal.edge.empty())
        return goal;
    for (const size_t touched : goal.edge)
        goal.away[touched] = FAR;
    goal.square = square;
    goal.edge = {static_cast<uint32_t>(square)};
    goal.done = 0;
    goal.away[square] = 0;
    return goal;
}

const Goal& goal_at(Plan& plan, size_t square, size_t from) {
    Goal& goal = take_goal(plan, square);
    while (goal.away[from] == FAR && goal.done < goal.edge.size()) {
        const size_t here = goal.edge[goal.done++];
        const uint16_t steps = goal.away[here];
        if (steps >= FAR - 1)
            continue;
        for (unsigned left = plan.steps[here]; left != 0; left &= left - 1) {
            const size_t next = here + plan.beside[static_cast<size_t>(std::countr_zero(left))];
            if (goal.away[next] == FAR) {
                goal.away[next] = static_cast<uint16_t>(steps + 1);
                goal.edge.push_back(static_cast<uint32_t>(next));
            }
        }
    }
    return goal;
}

bool is_open(const Plan& plan, Point from, Point to) {
    const double count = std::ceil(from.distance(to) / (SQUARE / 2));
    for (double i = 1; i <= count; i++)
        if (!plan.is_free(plan.square(from + (to - from) * (i / count))))
            return false;
    return true;
}

}

bool ways::sees(Point from, Point to, const geometry::Walls& walls) {
    const Point way = to - from;
    return geometry::ray_length(from, way.direction(), way.length(), walls) >= way.length() - 1;
}

bool ways::open(Point from, Point to, std::string_view room, std::string_view map) {
    return is_open(plan_of(room, map), from, to);
}

Point ways::next(Point from, Point to, std::string_view room, std::string_view map) {
    Plan& plan = plan_of(room, map);
    if (is_open(plan, from, to))
        return to;
    Square here = nearest_free(plan, plan.square(from));
    const Goal& goal = goal_at(plan, plan.place(nearest_free(plan, plan.square(to))), plan.place(here));
    Point next = plan.middle(here);
    for (int ahead = 0; ahead < LOOKAHEAD; ahead++) {
        const size_t place = plan.place(here);
        const uint16_t away = goal.away[place];
        if (away == FAR)
            return from;
        size_t step = 0;
        while (step < AROUND.size() && !(plan.leads(place, step) && goal.away[place + plan.beside[step]] < away))
            step++;
        if (step == AROUND.size())
            break;
        here = {here.x + AROUND[step].x, here.y + AROUND[step].y};
        if (ahead > 0 && !is_open(plan, from, plan.middle(here)))
            break;
        next = plan.middle(here);
    }
    return next;
}

std::vector<Point> ways::route(Point from, Point to, std::string_view room, std::string_view map) {
    constexpr size_t MOST_CORNERS = 40;
    std::vector<Point> corners = {from};
    while (corners.back() != to && corners.size() < MOST_CORNERS) {
        const Point corner = next(corners.back(), to, room, map);
        if (corner == corners.back())
            break;
        corners.push_back(corner);
    }
    return corners;
}

Point ways::spot(Point wanted, std::string_view room, std::string_view map) {
    const Plan& plan = plan_of(room, map);
    const Square here = plan.square(wanted);
    const auto whole = [](Point point) { return Point{std::round(point.x), std::round(point.y)}; };
    // A square is free when its middle is: a corner of it may still be too near to a wall.
    const bool fits =
        plan.bounds.holds(wanted) && plan.is_free(here) && geometry::clear(whole(wanted), geometry::walls(room, map));
    return whole(fits ? wanted : plan.middle(nearest_free(plan, here)));
}

Point ways::reached(Point wanted, Point from, std::string_view room, std::string_view map) {
    Plan& plan = plan_of(room, map);
    const size_t start = plan.place(nearest_free(plan, plan.square(from)));
    return plan.middle(nearest(plan, plan.square(wanted), [&](Square s) {
        return plan.is_free(s) && goal_at(plan, start, plan.place(s)).away[plan.place(s)] != FAR;
    }));
}
