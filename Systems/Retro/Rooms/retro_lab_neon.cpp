// What shines in the laboratory: tubes along the walls, screens, lamps, and all that the hall of the core has of them.
#include <algorithm>
#include <cmath>

#include "Platform/Scene/work.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Rooms/retro_flicker_light.h"
#include "Systems/Retro/Rooms/retro_interior.h"
#include "Systems/Retro/Rooms/retro_lab.h"

namespace {

// Walls get no further screens once a room has so many.
constexpr int MOST_SCREENS = 70;
constexpr Point3 UP{0, 1, 0};
constexpr Colour RED{1, 0.36f, 0.3f};

bool door_within(const std::vector<Point>& doors, Point at, double reach) {
    return std::ranges::any_of(doors, [&](Point door) { return door.distance(at) < reach; });
}

uint32_t numbers(double first, double second = 0, double third = 0) {
    return packed({static_cast<float>(first), static_cast<float>(second), static_cast<float>(third)});
}

// Corners clockwise from the upper left.
void add_quad(std::vector<Vertex3>& to, const std::array<Point3, 4>& corners, const std::array<Point, 4>& spots,
              Point3 normal, uint32_t colour) {
    for (const size_t i : {0, 1, 2, 0, 2, 3}) {
        to.emplace_back(corners[i], normal, spots[i]);
        to.back().colour = colour;
    }
}

constexpr std::array<Point, 4> CORNERS = {Point{0, 0}, {1, 0}, {1, 1}, {0, 1}};

struct Shine {
    const char* part;
    const char* parameter;
    double alive, dead;
};
constexpr Shine SHINES[] = {{"LabNeon", "power", 1, 0.42}, {"LabNeon", "charge_runs", 1, 0},
                            {"LabHalo", "power", 1, 0.35}, {"LabScreens", "blackout", 0, 1},
                            {"room", "alive", 1, 0},       {"instruments", "alive", 1, 0},
                            {"hall", "alive", 1, 0}};
}

std::vector<Weak<Model>> retro_lab::powered_parts(const RetroPlace& place) {
    std::vector<Weak<Model>> parts;
    for (const char* part : {"LabNeon", "LabHalo", "LabScreens", "room", "instruments", "hall"})
        parts.emplace_back(place.child<Model>(part));
    return parts;
}

void retro_lab::set_power(const std::vector<Weak<Model>>& parts, bool alive) {
    for (const Weak<Model>& part : parts)
        for (const Shine& shine : SHINES)
            if (part && part->name() == shine.part)
                for (const Mesh::Part& one : part->mesh.parts())
                    Finish(one.finish).set(shine.parameter, alive ? shine.alive : shine.dead);
}

// What shines --------------------------------------------------------------------------------------------------------

void retro_lab::tube(Point3 a, Point3 b, Point3 normal, const Tube& look) {
    constexpr double OFF = 0.03, OUTER = 0.75, INNER = 0.35;
    const Point3 side = (b - a).direction().cross(normal), axis = normal * (look.radius + OFF);
    const Point3 round[] = {side * look.radius, normal * look.radius, -side * look.radius, -normal * look.radius};
    for (size_t i = 0; i < 4; i++) {
        const Point3 &one = round[i], &next = round[(i + 1) % 4];
        // The two faces at the outward corner are the bright ones.
        add_quad(_neon, {a + axis + one, b + axis + one, b + axis + next, a + axis + next}, CORNERS,
                 (one + next).direction(), numbers(look.seed, i < 2 ? OUTER : INNER, look.along));
    }
    if (look.spill > 0) {
        const Point3 lift = normal * OFF, wide = side * look.spill;
        add_quad(_halo, {a + lift - wide, b + lift - wide, b + lift + wide, a + lift + wide}, CORNERS, normal,
                 numbers(look.seed));
    }
    _sources.add_line(retro_lab_light::NEON, a + normal * 0.25, b + normal * 0.25, 0.032 * look.radius / 0.045);
}

void retro_lab::_screen(Point3 middle, Point along, Size size) {
    constexpr double BORDER = 0.05;
    const double kind = _random.chance(0.66) ? 0.1 : _random.chance(0.5) ? 0.5 : 0.9;
    const Point3 right = raised(along * (size.x * (0.5 + BORDER))), up{0, size.y * (0.5 + BORDER), 0};
    const Point3 normal{-along.y, 0, along.x};
    add_quad(_screens, {middle - right + up, middle + right + up, middle + right - up, middle - right - up},
             {{{-BORDER, -BORDER}, {1 + BORDER, -BORDER}, {1 + BORDER, 1 + BORDER}, {-BORDER, 1 + BORDER}}}, normal,
             numbers(_random.real(), kind));
    _sources.all.push_back({retro_lab_light::SCREENS, middle + normal * 0.1, 0.28 * size.x * size.y, normal});
    _screen_count++;
}

void retro_lab::_bank(const Wall& wall, int columns, int rows, double low, Size size, double gap) {
    const Point along = (wall.to - wall.from).direction(), middle = (wall.from + wall.to) / 2 + wall.normal * 0.07;
    const double width = columns * size.x + (columns - 1) * gap;
    for (int column = 0; column < columns; column++)
        for (int row = 0; row < rows; row++) {
            const Point at = middle + along * ((column + 0.5) * size.x + column * gap - width / 2);
            _screen(raised(at, low + (row + 0.5) * (size.y + gap)), along, size);
        }
}

void retro_lab::_wall_lines(const Wall& wall, double ceiling, const std::vector<Point>& doors) {
    constexpr double FROM_ENDS = 0.25, TOP = 0.45, FOOT = 0.24, FREE = 1.3;
    const double length = wall.from.distance(wall.to);
    if (length < 1.2)
        return;
    const Point along = (wall.to - wall.from).direction(), from = wall.from + along * FROM_ENDS;
    const Point3 normal = raised(wall.normal);
    const double span = length - 2 * FROM_ENDS;
    tube(raised(from, ceiling - TOP), raised(from + along * span, ceiling - TOP), normal, {.seed = _random.real()});

    // Nothing lies across a threshold.
    std::vector<double> cuts;
    for (const Point door : doors)
        if (const double at = (door - from).dot(along);
            at >= -1 && at <= span + 1 && door.distance(from + along * at) < 1.2)
            cuts.push_back(at);
    std::ranges::sort(cuts);
    double start = 0;
    const auto foot = [&](double end) {
        if (end > start)
            tube(raised(from + along * start, FOOT), raised(from + along * end, FOOT), normal,
                 {.seed = _random.real(), .radius = 0.035, .spill = 0.38});
    };
    for (const double at : cuts) {
        foot(at - FREE);
        start = std::max(start, at + FREE);
    }
    foot(span);

    // Screens hang in the middle, and no tube runs across them.
    constexpr Size SCREEN{1.3, 0.85};
    const Point middle = (wall.from + wall.to) / 2;
    const bool has_bank =
        wall.screens && length >= 3.2 && _screen_count < MOST_SCREENS && !door_within(doors, middle, 0.35 * length);
    const int columns = has_bank ? std::clamp(static_cast<int>(length / 1.5), 2, 6) : 0;
    const int risers = static_cast<int>(length / 3.4);
    for (int i = 1; i <= risers; i++) {
        const Point at = wall.from + (wall.to - wall.from) * (static_cast<double>(i) / (risers + 1));
        if (!door_within(doors, at, 1.6) && at.distance(middle) > columns * (SCREEN.x + 0.14) / 2)
            tube(raised(at, FOOT), raised(at, ceiling - TOP), normal,
                 {.seed = _random.real(), .radius = 0.04, .spill = 0.45});
    }
    _panels(wall, doors);
    if (has_bank)
        _bank(wall, columns, 2, 1.2, SCREEN);
}

void retro_lab::_panels(const Wall& wall, const std::vector<Point>& doors) {
    constexpr Point CELLS[] = {{0, 0}, {2, 0}, {1, 1}, {0, 1}, {3, 3}, {2, 3}, {1, 0}};
    constexpr double WIDE = 1.24, RIM = 0.003;
    const double length = wall.from.distance(wall.to);
    const Point along = (wall.to - wall.from).direction();
    const int count = length < 2 ? 0 : static_cast<int>(length / 2.2);
    for (int i = 0; i < count; i++) {
        const Point at = wall.from + (wall.to - wall.from) * ((i + 0.5) / count) + wall.normal * 0.025;
        if (door_within(doors, at, 1.7) || _random.chance(0.3))
            continue;
        const Point cell = CELLS[static_cast<size_t>(_random.whole(0, std::ssize(CELLS) - 1))];
        const double high = _random.chance(0.6) ? 1.24 : 2.2;
        _instruments.panel(_kit_finish, at - along * (WIDE / 2), at + along * (WIDE / 2), 0.5, 0.5 + high,
                           {cell.x * 0.25 + RIM, cell.y * 0.25 + RIM, 0.25 - 2 * RIM, 0.25 - 2 * RIM});
    }
}

void retro_lab::_ceiling_loop(Point at, const Rect& shell, double ceiling) {
    const Size size{std::min(9.0, 0.4 * shell.width), std::min(9.0, 0.4 * shell.height)};
    const Rect loop{at - size / 2, size};
    const Point corners[] = {
        loop.place(), {loop.right(), loop.y}, {loop.right(), loop.bottom()}, {loop.x, loop.bottom()}};
    for (size_t i = 0; i < 4; i++)
        tube(raised(corners[i], ceiling - 0.04), raised(corners[(i + 1) % 4], ceiling - 0.04), -UP,
             {.seed = _random.real(), .radius = 0.05});
}

// Steady lamps are worked into the light of the room.
void retro_lab::_lamp(Point3 at, const Colour& colour, double energy, double range, bool flickers) {
    if (!flickers) {
        const bool cold = colour.b > colour.r * 0.9f;
        _sources.all.push_back({cold ? retro_lab_light::COLD : retro_lab_light::NEON, at, energy * range / 22});
        return;
    }
    auto* lamp = _place.add<RetroFlickerLight>(at);
    lamp->colour = colour;
    lamp->energy = energy;
    lamp->range = range;
}

// The whole ----------------------------------------------------------------------------------------------------------

void retro_lab::dress(const Rect& shell, double ceiling, const std::vector<Point>& doors) {
    const Point nw = shell.place(), ne{shell.right(), shell.y}, se{shell.right(), shell.bottom()},
                sw{shell.x, shell.bottom()};
    for (const Wall& wall :
         {Wall{nw, ne, {0, 1}, true}, {se, sw, {0, -1}, true}, {sw, nw, {1, 0}, true}, {ne, se, {-1, 0}, true}})
        _wall_lines(wall, ceiling, doors);
    for (const Value& solid : _place.room["solids"].items()) {
        if (std::min(solid[2].real(), solid[3].real()) > THIN)
            continue;
        const Rect ground = _place.rect(solid);
        const bool along_x = ground.width >= ground.height;
        for (const Side side : along_x ? std::array{Side::south, Side::north} : std::array{Side::east, Side::west}) {
            const WallFace face = retro_facade::face_of(ground, side);
            _wall_lines({face.left, face.right, face.out, side == Side::south || side == Side::east}, ceiling, doors);
        }
    }
    std::vector<Point> lamps;
    for (const Value& one : _place.room["modules"].items())
        lamps.push_back(_place.m(one["center"]).ground());
    if (_is_hall())
        _hall(shell, ceiling);
    else if (lamps.empty())
        lamps.push_back(shell.center());
    for (size_t i = 0; i < lamps.size(); i++) {
        _ceiling_loop(lamps[i], shell, ceiling);
        if (i % 2 == 0)
            _lamp(raised(lamps[i], ceiling - 0.9), RED, 1.8, 22, i % 4 == 2);
    }
    _place.environment = _environment();
}

void retro_lab::_hall(const Rect& shell, double ceiling) {
    const Point core = CORE_POINT * _place.mpp;
    for (const Value& pedestal : _place.room["blocked_polygons"].items()) {
        Polygon shape;
        for (const Value& point : pedestal.items())
            shape.push_back(_place.m(point).ground());
        _place.solids.add_prism(shape, 0, PEDESTAL, "metal");
    }
    const double x0 = shell.x, x1 = shell.right(), z0 = shell.y, z1 = shell.bottom();
    constexpr int PARTS = 32;
    for (const double radius : {10.5, 14.0, 18.0})
        for (int i = 0; i < PARTS; i++) {
            if (i % 8 == 7)
                continue;
            const auto at = [&](int part) {
                const double angle = 2 * M_PI * part / PARTS;
                return Point3{core.x + radius * std::cos(angle), 10.9 + radius * std::sin(angle), z0};
            };
            // The floor and the ceiling cut them off.
            const Point3 from = at(i), to = at(i + 1);
            if (std::min(from.y, to.y) > 0.1 && std::max(from.y, to.y) < ceiling - 0.1)
                tube(from, to, {0, 0, 1}, {.seed = 0.3 + radius / 100, .radius = 0.09, .spill = 0.9});
        }

    const Point targets[] = {{x0 + 4, z1 - 4},     {x1 - 4, z1 - 4},     {shell.center().x, z1 - 1},
                             {x0 + 3, core.y + 4}, {x1 - 3, core.y + 4}, {core.x - 18, z1 - 1},
                             {core.x + 18, z1 - 1}};
    for (const Point target : targets) {
        const Point way = (target - core).direction(), from = core + way * 6.5;
        const int count = std::max(0, static_cast<int>(from.distance(target) / 1.6));
        for (int i = 0; i < count; i++)
            tube(raised(from + (target - from) * (static_cast<double>(i) / count)),
                 raised(from + (target - from) * (static_cast<double>(i + 1) / count)), UP,
                 {.seed = 0.5,
                  .radius = 0.05,
                  .spill = 0.42,
                  .along = std::max(0.02, 1 - static_cast<double>(i) / count)});
    }

    for (const double level : {7.0, 13.5})
        _gallery(_galleries, shell, level);

    constexpr Size LARGE{2.1, 1.3};
    const auto wall_of_screens = [&](Point from, Point to, Point normal, int columns) {
        _bank({from, to, normal}, columns, 3, 7.7, LARGE, 0.2);
    };
    wall_of_screens({x0, z1 - 8}, {x0, core.y + 6}, {1, 0}, 12);
    wall_of_screens({x1, core.y + 6}, {x1, z1 - 8}, {-1, 0}, 12);
    wall_of_screens({x0 + 3, z0}, {core.x - 18, z0}, {0, 1}, 6);
    wall_of_screens({core.x + 18, z0}, {x1 - 3, z0}, {0, 1}, 6);

    _lamp({core.x, ceiling - 3, core.y + 16}, {1, 0.4f, 0.34f}, 2.4, 60);
    _lamp({core.x - 26, 9, core.y + 16}, {1, 0.34f, 0.28f}, 2.2, 36, true);
    _lamp({core.x + 26, 9, core.y + 16}, {1, 0.34f, 0.28f}, 2.2, 36);
    _lamp({core.x, 5, core.y + 30}, {0.75f, 0.8f, 1}, 1.1, 34);
    // Cold lamps under the roof: they are what is left when the core is dead.
    for (const double x : {-30.0, -11.0, 11.0, 30.0})
        _sources.all.push_back({retro_lab_light::COLD, {core.x + x, ceiling - 9, core.y + 24}, 14});
}

void retro_lab::_gallery(RetroMeshBatch& batch, const Rect& shell, double level) {
    constexpr double DEEP = 2.6, THICK = 0.3, RAIL = 0.9, OPEN = 21;
    const double core = CORE_POINT.x * _place.mpp, x0 = shell.x, x1 = shell.right(), z0 = shell.y, z1 = shell.bottom();
    const Rect slabs[] = {{x0, z0, core - OPEN - x0, DEEP},
                          {core + OPEN, z0, x1 - core - OPEN, DEEP},
                          {x0, z1 - DEEP, shell.width, DEEP},
                          {x0, z0 + DEEP, DEEP, shell.height - 2 * DEEP},
                          {x1 - DEEP, z0 + DEEP, DEEP, shell.height - 2 * DEEP}};
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(surface("floor"), {3, 3});
    sides.top = {surface("floor"), {3, 3}};
    for (const Rect& slab : slabs) {
        batch.box(slab, level - THICK, level, sides);
        batch.flat(surface("roof"), slab, level - THICK, 3, false);
    }
    // Their edges over the hall, as seen from its middle.
    const Wall edges[] = {{{x0, z0 + DEEP}, {core - OPEN, z0 + DEEP}, {0, 1}},
                          {{core + OPEN, z0 + DEEP}, {x1, z0 + DEEP}, {0, 1}},
                          {{x1 - DEEP, z0 + DEEP}, {x1 - DEEP, z1 - DEEP}, {-1, 0}},
                          {{x1, z1 - DEEP}, {x0, z1 - DEEP}, {0, -1}},
                          {{x0 + DEEP, z1 - DEEP}, {x0 + DEEP, z0 + DEEP}, {1, 0}}};
    for (const Wall& edge : edges) {
        batch.wall(_wall("wall2"), edge.from, edge.to, level, level + RAIL, {3, RAIL});
        tube(raised(edge.from, level - 0.36), raised(edge.to, level - 0.36), raised(edge.normal),
             {.seed = _random.real(), .radius = 0.05, .spill = 0.3});
    }
}

std::shared_ptr<Environment> retro_lab::_environment() const {
    auto made = RetroInterior::environment(true);
    made->ambient = {0.56f, 0.5f, 0.52f};
    // The rooms have their own light; this is for whoever walks in them.
    made->ambient_energy = (_is_hall() ? 0.95 : 0.8) * 0.2;
    made->fog = {0.16f, 0.04f, 0.04f};
    made->fog_density = _is_hall() ? 0.004 : 0.012;
    return made;
}

Task<> retro_lab::_commit(RetroMeshBatch& room) {
    const auto shining = [](const char* shader, Cover cover) {
        return Finish({.cover = cover, .lit = false, .shader = shader});
    };
    const auto show = [this](const char* name, Triangles& triangles, const Finish& finish) {
        if (!triangles.empty())
            _kit.mesh(Mesh({{finish, triangles}}, name));
    };
    const Finish neon = shining("retro_neon", Cover::whole);
    show("LabNeon", _neon, neon);
    // The floor lets a little of it through: so it mirrors them.
    Triangles below;
    for (size_t i = 0; i < _neon.size(); i += 6)
        // Two of a tube's four sides are enough, and none of what lies on the floor.
        if (i / 6 % 4 < 2 && _neon[i].y > 0.2f)
            below.insert(below.end(), _neon.begin() + static_cast<std::ptrdiff_t>(i),
                         _neon.begin() + static_cast<std::ptrdiff_t>(i) + 6);
    for (Vertex3& corner : below)
        corner.y = -corner.y;
    show("Mirror", below, neon);
    show("LabHalo", _halo, shining("retro_neon_halo", Cover::added));
    Finish code = shining("retro_code_screen", Cover::whole);
    if (const Picture picture = RetroAssets::texture(RetroAssets::texture_path("lab_code")))
        code.set("code", picture);
    show("LabScreens", _screens, code);

    // Everything else takes their light, once and for all.
    const Rect& shell = _place.inner_shell;
    _sources.room.take_in(raised(shell.place()));
    _sources.room.take_in(raised({shell.right(), shell.bottom()}, _place.inner_height));
    const std::vector<Mesh> all = {room.commit("room"), _instruments.commit("instruments"), _galleries.commit("hall")};
    for (const Mesh& bare : all) {
        std::vector<Triangles> plain;
        for (const Mesh::Part& part : bare.parts())
            plain.push_back(part.triangles);
        // In the hall all is far away, most of all its galleries.
        const double longest = bare.name() == "hall" ? 9.6 : _is_hall() ? 4.8 : 1.1;
        std::vector<Triangles> lit = co_await work(retro_lab_light::light, std::move(plain), _sources, longest);
        std::vector<Mesh::Part> parts;
        for (size_t i = 0; i < lit.size(); i++) {
            FinishLook look = bare.parts()[i].finish.look();
            if (!look.lit) {
                parts.push_back(bare.parts()[i]);
                continue;
            }
            look.shader = "retro_lab";
            Finish finish = bare.parts()[i].finish.copy();
            finish.set_look(std::move(look));
            parts.push_back({finish, std::move(lit[i])});
        }
        _kit.mesh(Mesh(std::move(parts), bare.name()));
    }
}
