#include "Systems/Retro/Place/retro_town_marks.h"

#include <algorithm>
#include <numbers>

#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_lighting.h"

namespace {

constexpr double PI = std::numbers::pi;
// Above the board over the door, which is higher than the wall of a single floor.
constexpr double OVER_SIGN = 3.75;
constexpr double CROSS_HALF = 0.95;
// The floor of the lowest ones, and how far the next are above them.
constexpr double BALCONY = 3.8, STOREY = 3;

Finish plain(const Colour& colour) {
    return RetroAssets::surface("plaster", colour, colour);
}

RetroMeshBatch::Sides all_sides(const Finish& finish) {
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, {1.5, 1.5});
    sides.top = {finish, {1.5, 1.5}};
    return sides;
}

}

void RetroTownMarks::make_room(std::vector<WallOpening>& windows, const DoorFace& face, std::string_view look) {
    const auto above = [&face](const WallOpening& window) { return window.side == face.side && window.level >= 1; };
    if (look == "cross")
        std::erase_if(windows, [&](const WallOpening& window) {
            return above(window) &&
                   std::abs((window.c - face.c).dot(face.t)) < CROSS_HALF + (window.u1 - window.u0) / 2;
        });
    if (look == "balcony")
        for (WallOpening& window : windows)
            if (above(window) && window.column % 2 == 0)
                window.v0 = BALCONY + (window.level - 1) * STOREY;
}

void RetroTownMarks::add(RetroMeshBatch& batch, const DoorFace& face, double height, std::string_view look,
                         const std::vector<WallOpening>& windows) {
    struct Mark {
        std::string_view look;
        void (RetroTownMarks::*build)(const Wall& wall);
    };
    constexpr Mark MARKS[] = {{"columns", &RetroTownMarks::_columns}, {"clock", &RetroTownMarks::_clock},
                              {"neon", &RetroTownMarks::_neon},       {"cross", &RetroTownMarks::_cross},
                              {"balcony", &RetroTownMarks::_balcony}, {"star", &RetroTownMarks::_star},
                              {"awning", &RetroTownMarks::_awning},   {"flag", &RetroTownMarks::_flag},
                              {"aerials", &RetroTownMarks::_aerials}};
    const auto* mark = std::ranges::find(MARKS, look, &Mark::look);
    if (mark != std::end(MARKS))
        (this->*mark->build)({batch, face, height, windows});
}

// Half columns over the whole height, below a gable.
void RetroTownMarks::_columns(const Wall& wall) {
    constexpr double DEEP = 0.24, WIDE = 0.3, RISE = 1.3;
    const Finish white = _kit.facade("izba_white", "wall", plain({0.8f, 0.77f, 0.69f}));
    const double half = wall.face.span / 2 - 0.6, height = std::max(wall.height, OVER_SIGN);
    // The board over the door stays free.
    for (const double at : {-1.0, -0.66, 0.66, 1.0}) {
        wall.batch.box(wall.ground(at * half - WIDE, at * half + WIDE, 0, DEEP), 0, height, all_sides(white));
        wall.batch.box(wall.ground(at * half - WIDE * 1.4, at * half + WIDE * 1.4, 0, DEEP + 0.1), 0, 0.35,
                       all_sides(white));
    }
    wall.batch.box(wall.ground(-half - 0.5, half + 0.5, 0, DEEP + 0.15), height - 0.1, height + 0.45, all_sides(white));
    const auto corner = [&](double along, double high) { return raised(wall.at(along, DEEP + 0.1), high); };
    wall.batch.gable(white, corner(-half - 0.5, height + 0.45), corner(half + 0.5, height + 0.45),
                     corner(0, height + 0.45 + RISE), {1.5, 1.5});
}

// A turret on the roof. It stopped on the day of the disaster.
void RetroTownMarks::_clock(const Wall& wall) {
    constexpr double HALF = 1.2, HIGH = 3;
    const double low = wall.height + 0.2, middle = low + HIGH * 0.55;
    wall.batch.box(wall.ground(-HALF, HALF, -2 * HALF, -0.1), low, low + HIGH,
                   all_sides(_kit.facade("brick_village", "floor", plain({1, 1, 1}))));
    const double turn = std::atan2(wall.face.n.x, wall.face.n.y);
    const auto disc = [&](double radius, double out, const Colour& colour) {
        wall.batch.mesh(RetroAssets::color(colour),
                        shapes::cylinder({.bottom = radius, .top = radius, .height = 0.06, .sides = 16}),
                        Transform3::shift(raised(wall.at(0, out), middle)) * Transform3::turn({0, turn, 0}) *
                            Transform3::turn({PI / 2, 0, 0}));
    };
    disc(1, -0.08, {0.2f, 0.18f, 0.16f});
    disc(0.88, -0.04, {0.86f, 0.82f, 0.68f});
    const auto hand = [&](double angle, double length, double wide) {
        const Point way{std::sin(angle), std::cos(angle)}, aside{way.y, -way.x};
        const auto spot = [&](Point p) { return raised(wall.at(p.x, 0.01), middle + p.y); };
        const Point tip = way * length, edge = aside * wide;
        wall.batch.quad3(RetroAssets::color({0.1f, 0.09f, 0.08f}),
                         {spot(tip - edge), spot(tip + edge), spot(edge), spot(-edge)}, {1, 1});
    };
    hand(0.8, 0.5, 0.07);
    hand(4.4, 0.78, 0.05);
}

// Tubes along the roof and around the board; they shine in the evening.
void RetroTownMarks::_neon(const Wall& wall) {
    const double half = wall.face.span / 2 - 0.3, top = std::max(wall.height, OVER_SIGN);
    const auto neon = [this](const Colour& colour) { return _place.lighting->lit(RetroAssets::color(colour), colour); };
    const Finish red = neon({1, 0.25f, 0.35f}), blue = neon({0.3f, 0.75f, 1});
    const auto tube = [&](const Finish& finish, double from, double to, double low, double high) {
        wall.batch.box(wall.ground(from, to, 0.05, 0.16), low, high, all_sides(finish));
    };
    tube(red, -half, half, top + 0.05, top + 0.16);
    tube(blue, -half, half, top - 0.12, top - 0.01);
    for (const double side : {-1.0, 1.0}) {
        tube(red, side * half - 0.05, side * half + 0.05, 0.8, top + 0.1);
        tube(blue, side * 1.7 - 0.05, side * 1.7 + 0.05, 0.3, 2.7);
    }
}

void RetroTownMarks::_cross(const Wall& wall) {
    const double middle = OVER_SIGN + 0.2 + CROSS_HALF;
    const auto board = [&](double half_wide, double half_high, double out, const Colour& colour) {
        wall.batch.box(wall.ground(-half_wide, half_wide, 0.02, out), middle - half_high, middle + half_high,
                       all_sides(RetroAssets::color(colour)));
    };
    board(CROSS_HALF, CROSS_HALF, 0.1, {0.9f, 0.88f, 0.82f});
    board(0.72, 0.24, 0.14, {0.78f, 0.13f, 0.1f});
    board(0.24, 0.72, 0.15, {0.78f, 0.13f, 0.1f});
}

void RetroTownMarks::_balcony(const Wall& wall) {
    for (const WallOpening& window : wall.windows)
        if (window.side == wall.face.side && window.level >= 1 && window.column % 2 == 0)
            retro_facade::balcony(_kit.trims, window.c, window.along, window.n, window.v0 - 0.04, 2.4, 1,
                                  retro_facade::RAILING);
}

void RetroTownMarks::_star(const Wall& wall) {
    constexpr double HALF = 0.9;
    const double low = wall.height + 0.4;
    const Point left = wall.at(-HALF, 0.05), right = wall.at(HALF, 0.05);
    const Finish star = RetroAssets::cutout(RetroAssets::texture_path("star_red"), {0.7f, 0.12f, 0.1f});
    wall.batch.panel(star, left, right, low, low + 2 * HALF);
    wall.batch.panel(star, right - wall.face.n * 0.1, left - wall.face.n * 0.1, low, low + 2 * HALF);
}

// Striped cloth over each window of the ground floor.
void RetroTownMarks::_awning(const Wall& wall) {
    constexpr double HIGH = 0.42, LOW = 0.02, OUT = 0.85, ASIDE = 0.2;
    const Finish cloths[] = {plain({1.2f, 1.12f, 0.95f}), plain({0.85f, 0.3f, 0.22f})};
    for (const WallOpening& window : wall.windows) {
        if (window.side != wall.face.side || window.level > 0)
            continue;
        const double middle = (window.c - wall.face.c).dot(wall.face.t), half = (window.u1 - window.u0) / 2 + ASIDE,
                     high = window.v1 + HIGH, low = window.v1 + LOW;
        const int stripes = 2 * static_cast<int>(half / 0.3) + 1;
        for (int i = 0; i < stripes; i++) {
            const double from = middle - half + 2 * half * i / stripes, to = from + 2 * half / stripes;
            const Finish& cloth = cloths[i % 2];
            const Point3 a = raised(wall.at(from, 0.03), high), b = raised(wall.at(to, 0.03), high),
                         c = raised(wall.at(to, OUT), low), d = raised(wall.at(from, OUT), low);
            wall.batch.quad3(cloth, {a, b, c, d}, {1.5, 1.5});
            wall.batch.panel(cloth, wall.at(from, OUT), wall.at(to, OUT), low - 0.2, low);
        }
    }
}

void RetroTownMarks::_flag(const Wall& wall) {
    constexpr double POLE = 3.4;
    const double low = wall.height;
    wall.batch.box(wall.ground(-0.05, 0.05, -0.4, -0.3), low, low + POLE,
                   all_sides(RetroAssets::color({0.7f, 0.68f, 0.62f})));
    const Finish cloth = plain({0.8f, 0.22f, 0.18f});
    // In three folds.
    for (int fold = 0; fold < 3; fold++) {
        const double from = 0.05 + fold * 0.6, sway = fold % 2 == 0 ? 0.12 : -0.12;
        const Point a = wall.at(from, -0.35 + (fold == 0 ? 0 : -sway)), b = wall.at(from + 0.6, -0.35 + sway);
        wall.batch.panel(cloth, a, b, low + POLE - 1.2, low + POLE);
        wall.batch.panel(cloth, b, a, low + POLE - 1.2, low + POLE);
    }
}

void RetroTownMarks::_aerials(const Wall& wall) {
    const Finish iron = RetroAssets::color({0.34f, 0.35f, 0.36f});
    for (const double at : {-2.4, 0.2, 2.1}) {
        const double high = wall.height + (at > 0 && at < 1 ? 6.5 : 3.6);
        wall.batch.box(wall.ground(at - 0.05, at + 0.05, -1.3, -1.2), wall.height, high, all_sides(iron));
        for (double bar = high - 0.3, wide = 0.4; bar > high - 1.8; bar -= 0.45, wide += 0.14)
            wall.batch.box(wall.ground(at - wide, at + wide, -1.28, -1.22), bar, bar + 0.06, all_sides(iron));
    }
}
