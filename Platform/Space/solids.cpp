#include "Platform/Space/solids.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Platform/Core/number.h"

namespace {

uint64_t cell_key(int64_t column, int64_t row) {
    return static_cast<uint64_t>(column) << 32 | static_cast<uint32_t>(row);
}

// Where a point is in relation to a body seen from above.
struct Beside {
    // Of its outline.
    Point nearest = {};
    Point outward = {};
    // Below 0 within.
    double distance = 0;
};

Beside beside(const Solids::Body& body, Point point) {
    if (body.radius > 0) {
        const Point way = point - body.ground[0];
        const Point outward = way.square() > 0 ? way.direction() : Point{1, 0};
        return {body.ground[0] + outward * body.radius, outward, way.length() - body.radius};
    }
    Beside best;
    best.distance = std::numeric_limits<double>::infinity();
    Point edge;
    for (size_t i = 0; i < body.ground.size(); i++) {
        const Point from = body.ground[i], to = body.ground[(i + 1) % body.ground.size()];
        const Point nearest = polygon::nearest(point, from, to);
        const double distance = nearest.distance(point);
        if (distance < best.distance) {
            best = {nearest, {}, distance};
            edge = to - from;
        }
    }
    const bool within = polygon::holds(body.ground, point);
    const Point across = Point{edge.y, -edge.x}.direction();
    best.outward = best.distance > 1e-9 ? (point - best.nearest) / best.distance * (within ? -1 : 1) : across;
    best.distance *= within ? -1 : 1;
    return best;
}

bool holds(const Solids::Body& body, Point3 place) {
    if (place.y < body.from || place.y > body.to)
        return false;
    if (body.radius > 0)
        return place.ground().distance(body.ground[0]) < body.radius;
    return polygon::holds(body.ground, place.ground());
}

// A share of the way from `from` along `way` at which the ray enters, and the side that it enters through.
struct Entry {
    double share = 2;
    Point3 normal = {};

    void take(double at, Point3 out) {
        if (at >= 0 && at <= 1 && at < share)
            *this = {at, out};
    }
};

void enter_side(const Solids::Body& body, Point3 from, Point3 way, Entry& entry) {
    const auto take = [&](double share, Point outward) {
        const double height = from.y + way.y * share;
        if (height >= body.from && height <= body.to)
            entry.take(share, raised(outward));
    };
    const Point start = from.ground(), along = way.ground();
    if (body.radius > 0) {
        const Point offset = start - body.ground[0];
        const double a = along.square(), b = offset.dot(along), c = offset.square() - body.radius * body.radius;
        const double root = b * b - a * c;
        if (a > 0 && root >= 0) {
            const double share = (-b - std::sqrt(root)) / a;
            take(share, (offset + along * share) / body.radius);
        }
        return;
    }
    for (size_t i = 0; i < body.ground.size(); i++) {
        const Point corner = body.ground[i], edge = body.ground[(i + 1) % body.ground.size()] - corner;
        const Point outward = Point{edge.y, -edge.x}.direction();
        const double across = along.cross(edge);
        if (along.dot(outward) >= 0 || across == 0)
            continue;
        const double on_edge = (corner - start).cross(along) / across;
        if (on_edge >= 0 && on_edge <= 1)
            take((corner - start).cross(edge) / across, outward);
    }
}

void enter_end(const Solids::Body& body, Point3 from, Point3 way, Entry& entry) {
    if (way.y == 0)
        return;
    const double height = way.y < 0 ? body.to : body.from;
    const double share = (height - from.y) / way.y;
    if (share < 0 || share > 1)
        return;
    Point3 place = from + way * share;
    place.y = height;
    if (holds(body, place))
        entry.take(share, {0, way.y < 0 ? 1.0 : -1.0, 0});
}

Rect around(const Solids::Body& body) {
    return body.radius > 0 ? Rect{body.ground[0], {}}.grown(body.radius) : polygon::around(body.ground);
}

}

// Bodies -------------------------------------------------------------------------------------------------------------

Solids::Id Solids::add_box(const Rect& ground, double from, double to, std::string_view tag) {
    return add_prism(
        {ground.place(), {ground.right(), ground.y}, {ground.right(), ground.bottom()}, {ground.x, ground.bottom()}},
        from, to, tag);
}

Solids::Id Solids::add_prism(const Polygon& ground, double from, double to, std::string_view tag) {
    Body body{ground, 0, from, to, std::string(tag), WORLD};
    // Outlines run one way round, so that every edge knows its outer side.
    if (polygon::area(body.ground) < 0)
        std::reverse(body.ground.begin(), body.ground.end());
    return ground.size() < 3 ? NONE : _add(std::move(body));
}

Solids::Id Solids::add_cylinder(Point center, double radius, double from, double to, std::string_view tag,
                                Layer layer) {
    return radius > 0 ? _add({{center}, radius, from, to, std::string(tag), layer}) : NONE;
}

Solids::Id Solids::_add(Body body) {
    const Id id = static_cast<Id>(_bodies.size());
    if (body.layer == FIGURES)
        _figures.push_back(id);
    else
        _for_cells(around(body), [&](uint64_t key) { _cells[key].push_back(id); });
    _bodies.emplace_back(std::move(body));
    return id;
}

template <class Function>
void Solids::_for_cells(const Rect& area, Function function) {
    const auto cell = [](double place) { return static_cast<int64_t>(std::floor(place / CELL)); };
    for (int64_t row = cell(area.y); row <= cell(area.bottom()); row++)
        for (int64_t column = cell(area.x); column <= cell(area.right()); column++)
            function(cell_key(column, row));
}

void Solids::move(Id figure, Point center) {
    if (figure > FLOOR && _bodies[static_cast<size_t>(figure)] && body(figure).layer == FIGURES)
        _bodies[static_cast<size_t>(figure)]->ground[0] = center;
}

void Solids::remove(Id id) {
    if (id <= FLOOR || !_bodies[static_cast<size_t>(id)])
        return;
    std::erase(_figures, id);
    if (body(id).layer == WORLD)
        _for_cells(around(body(id)), [&](uint64_t key) { std::erase(_cells[key], id); });
    _bodies[static_cast<size_t>(id)].reset();
}

void Solids::clear() {
    _bodies.resize(1);
    _cells.clear();
    _figures.clear();
}

const Solids::Body& Solids::body(Id id) const {
    static const Body none;
    const bool stands = id >= 0 && id < std::ssize(_bodies) && _bodies[static_cast<size_t>(id)];
    return stands ? *_bodies[static_cast<size_t>(id)] : none;
}

std::vector<Solids::Id> Solids::all() const {
    std::vector<Id> ids;
    for (Id id = 1; id < std::ssize(_bodies); id++)
        if (_bodies[static_cast<size_t>(id)])
            ids.push_back(id);
    return ids;
}

// Those that stand in cells which an area touches, each once.
std::vector<Solids::Id> Solids::_near(const Rect& area, unsigned layers, Id except) const {
    std::vector<Id> found;
    if (layers & WORLD)
        _for_cells(area, [&](uint64_t key) {
            if (const auto cell = _cells.find(key); cell != _cells.end())
                found.insert(found.end(), cell->second.begin(), cell->second.end());
        });
    std::sort(found.begin(), found.end());
    found.erase(std::unique(found.begin(), found.end()), found.end());
    if (layers & FIGURES)
        found.insert(found.end(), _figures.begin(), _figures.end());
    std::erase(found, except);
    return found;
}

// Rays ---------------------------------------------------------------------------------------------------------------

std::optional<Solids::Hit> Solids::ray(Point3 from, Point3 to, unsigned layers, Id except) const {
    const Point3 way = to - from;
    if (!way.finite() || !from.finite())
        return {};
    Entry nearest;
    Id met = NONE;
    if ((layers & WORLD) && except != FLOOR && from.y > 0 && way.y < 0) {
        nearest.take(from.y / -way.y, {0, 1, 0});
        met = nearest.share <= 1 ? FLOOR : NONE;
    }
    // Piece by piece, so that a long ray asks only the cells along it, and ends with the first that it meets.
    const double length = way.ground().length();
    const int pieces = std::max(1, static_cast<int>(std::ceil(length / CELL)));
    for (int piece = 0; piece < pieces; piece++) {
        const double start = static_cast<double>(piece) / pieces, end = static_cast<double>(piece + 1) / pieces;
        if (nearest.share < start)
            break;
        const Rect area = Rect{(from + way * start).ground(), {}}.with({(from + way * end).ground(), {}});
        for (const Id id : _near(area, piece == 0 ? layers : layers & WORLD, except)) {
            const Body& body = *_bodies[static_cast<size_t>(id)];
            if (holds(body, from))
                continue;
            const double before = nearest.share;
            enter_side(body, from, way, nearest);
            enter_end(body, from, way, nearest);
            if (nearest.share < before)
                met = id;
        }
    }
    if (met == NONE)
        return {};
    const Point3 place = from + way * nearest.share;
    return Hit{met, place, nearest.normal, place.distance(from), body(met).tag, body(met).to};
}

bool Solids::sees(Point3 from, Point3 to, unsigned layers, Id except) const {
    return !ray(from, to, layers, except);
}

// Figures ------------------------------------------------------------------------------------------------------------

Point Solids::slide(Point from, Point way, const Walker& walker) const {
    if (!way.finite() || !from.finite())
        return from;
    const Rect area = Rect{from, {}}.with({from + way, {}}).grown(2 * walker.radius);
    std::vector<const Body*> near;
    for (const Id id : _near(area, walker.layers, walker.except))
        if (const Body& body = *_bodies[static_cast<size_t>(id)]; body.from < walker.to && body.to > walker.from)
            near.push_back(&body);
    // How deep it stands in something.
    const auto depth = [&](Point place) {
        double deepest = 0;
        for (const Body* body : near)
            deepest = std::max(deepest, walker.radius - beside(*body, place).distance);
        return deepest;
    };
    const auto freed = [&](Point place) {
        for (int round = 0; round < 4; round++)
            for (const Body* body : near)
                if (const Beside side = beside(*body, place); side.distance < walker.radius)
                    place += side.outward * (walker.radius - side.distance);
        return place;
    };
    // Steps so short that it can't jump through a wall.
    const int steps = std::max(1, static_cast<int>(std::ceil(way.length() / (walker.radius / 2))));
    Point place = from;
    for (int step = 0; step < steps; step++) {
        const Point next = freed(place + way / steps);
        // In a corner too narrow for it there is no way on.
        if (depth(next) > std::max(1e-4, depth(place)))
            break;
        place = next;
    }
    return place;
}

// Balls --------------------------------------------------------------------------------------------------------------

bool Solids::roll(Ball& ball, double seconds, unsigned layers) const {
    constexpr double GRAVITY = 9.8;
    const double way = ball.speed.length() * seconds + GRAVITY * seconds * seconds;
    const int steps = std::clamp(static_cast<int>(std::ceil(way / (ball.radius / 2))), 1, 1000);
    bool met = false;
    const auto push = [&](Point3 normal, double depth) {
        ball.place += normal * depth;
        const double into = -ball.speed.dot(normal);
        if (into <= 0)
            return;
        const Point3 along = ball.speed + normal * into;
        // One that only lies there rolls on, slower and slower.
        const bool bounces = into > 0.5;
        ball.speed = along * (bounces ? ball.grip : std::max(0.0, 1 - 2 * seconds / steps)) +
                     normal * (bounces ? into * ball.bounce : 0);
        met |= bounces;
    };
    const std::vector<Id> near = _near(Rect{ball.place.ground(), {}}.grown(way + ball.radius), layers, NONE);
    for (int step = 0; step < steps; step++) {
        ball.speed.y -= GRAVITY * seconds / steps;
        ball.place += ball.speed * (seconds / steps);
        for (const Id id : near) {
            const Body& body = *_bodies[static_cast<size_t>(id)];
            const Beside side = beside(body, ball.place.ground());
            const double above = std::max(ball.place.y - body.to, body.from - ball.place.y);
            const Point3 up{0, ball.place.y > (body.from + body.to) / 2 ? 1.0 : -1.0, 0};
            if (side.distance >= ball.radius || above >= ball.radius)
                continue;
            if (side.distance > 0 && above > 0) {
                // Over an edge.
                const Point3 out = raised(side.outward * side.distance) + up * above;
                if (const double distance = out.length(); distance < ball.radius)
                    push(out / distance, ball.radius - distance);
            } else if (above > side.distance) {
                push(up, ball.radius - above);
            } else {
                push(raised(side.outward), ball.radius - side.distance);
            }
        }
        if ((layers & WORLD) && ball.place.y < ball.radius)
            push({0, 1, 0}, ball.radius - ball.place.y);
    }
    return met;
}
