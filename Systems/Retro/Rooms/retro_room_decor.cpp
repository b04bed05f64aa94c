#include "Systems/Retro/Rooms/retro_room_decor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>

#include "Data/Models/game_data.h"
#include "Platform/Core/hash.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/Place/retro_yards.h"

namespace {

using Kinds = std::vector<std::string>;

const Kinds HOME_WALLS = {"carpet", "painting", "photo", "shelf", "coats", "clock", "icon", "mirror", "calendar"},
            OTHER_WALLS = {"shelf", "calendar", "poster", "clock", "painting", "shelf", "coats"},
            HOME_FLOOR = {"wardrobe", "sideboard", "bunk", "bed", "stove", "table", "crates", "gas"},
            OTHER_FLOOR = {"crates", "sideboard", "table", "gas", "wardrobe"},
            IZBA_WALLS = {"carpet",   "icon",    "rushnyk",  "photo",  "clock",
                          "painting", "rushnyk", "calendar", "mirror", "coats"},
            FLAT_WALLS = {"carpet", "painting", "photo",         "clock", "calendar",
                          "mirror", "shelf",    "wall_cupboard", "poster"};
// What such a picture would stand beside as a real piece.
const std::map<std::string_view, std::string_view> COUNTERPARTS = {{"bed", "bed"},          {"bunk", "bed"},
                                                                   {"wardrobe", "cabinet"}, {"sideboard", "cabinet"},
                                                                   {"table", "table"},      {"stove", "stove"}};
const std::map<std::string_view, double> BOTTOMS = {
    {"carpet", 0.9}, {"shelf", 1.15}, {"coats", 0.95}, {"rushnyk", 1.2}, {"wall_cupboard", 1.45}};
constexpr double BOTTOM = 1.45;
// Nothing hangs behind higher furniture.
constexpr double TALL = 1.3;

// Nothing that one would bend down for: it can't be taken.
constexpr std::string_view LITTER[] = {"empty_bottle", "wiring", "metal_plate", "cloth"};

double bottom_of(std::string_view kind) {
    const auto known = BOTTOMS.find(kind);
    return known == BOTTOMS.end() ? BOTTOM : known->second;
}

std::string picture_path(std::string_view kind) {
    return "Data/Art/Retro/decor/" + std::string(kind) + ".png";
}

}

struct RetroRoomDecor::Dressing {
    RetroMeshBatch& batch;
    const RetroFurnishing& furnishing;
    const Look& look;
    Random random;
    Kinds hung = {}, standing = {};
    std::array<std::string, 2> latest = {};
    // Other pictures keep away from these.
    std::vector<Point> kept = {};
    // Real windows are narrower than those painted on a wall.
    bool niches = false;

    bool before_window(const Wall& wall, double from, double to) const {
        constexpr double BAY = 3.4;
        const int count = wall.has_windows ? static_cast<int>(wall.length / BAY) : 0;
        const double half = niches ? 0.8 : 1.05;
        for (int i = 0; i < count; i++) {
            const double middle = (i + 0.5) * wall.length / count;
            if (std::min(to, middle + half) - std::max(from, middle - half) > 0)
                return true;
        }
        return false;
    }
    bool free(Point at, double from_doors, double from_kept) const {
        const auto near = [at](double distance) { return [=](Point other) { return other.distance(at) < distance; }; };
        return std::ranges::none_of(look.doors, near(from_doors)) && std::ranges::none_of(kept, near(from_kept));
    }
    const std::string& pick(const Kinds& kinds) {
        return kinds[static_cast<size_t>(random.whole(0, static_cast<int64_t>(kinds.size()) - 1))];
    }
    // For a wall: nobody hangs two alike side by side.
    std::string pick_another() {
        std::string kind = pick(hung);
        for (int i = 0; i < 8 && std::ranges::find(latest, kind) != latest.end(); i++)
            kind = pick(hung);
        latest = {latest[1], kind};
        return kind;
    }
};

Size RetroRoomDecor::size(std::string_view kind) {
    for (const auto& [group, rows] : game_data::parsed("retro_decor.json").entries())
        for (const Value& row : rows.items())
            if (row["kind"].view() == kind)
                return {row["size"][0].real(1), row["size"][1].real(1)};
    return {1, 1};
}

void RetroRoomDecor::hang(RetroMeshBatch& batch, std::string_view kind, Point at, Point along, Point n, double low,
                          double ceiling) {
    constexpr double BELOW_CEILING = 0.1, OUT = 0.035, PLANE = 0.004;
    constexpr int PLANES = 6;
    const std::string path = picture_path(kind);
    if (!Picture::exists(path))
        return;
    const Size its = size(kind);
    low = std::max(0.0, std::min(low, ceiling - BELOW_CEILING - its.y));
    // Neighbours that overlap stand in planes of their own.
    const Point on = at + n * (OUT + PLANE * (_hung++ % PLANES)), half = along * (its.x / 2);
    batch.panel(RetroAssets::cutout(path), on - half, on + half, low, low + its.y);
    if (kind == "clock")
        clocks.push_back(raised(on, low + its.y / 2));
}

void RetroRoomDecor::lay(RetroMeshBatch& batch, std::string_view kind, Point at, Size its) {
    const std::string path = picture_path(kind);
    if (!Picture::exists(path))
        return;
    const double height = kind == "runner" ? 0.016 : 0.012;
    const Rect ground(at - its / 2, its);
    const Point a = ground.place(), b{ground.right(), ground.y}, c{ground.right(), ground.bottom()},
                d{ground.x, ground.bottom()};
    batch.quad_uv(RetroAssets::cutout(path),
                  {raised(a, height), raised(b, height), raised(c, height), raised(d, height)},
                  {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}, {0, 1, 0});
}

void RetroRoomDecor::dress(RetroMeshBatch& batch, const RetroFurnishing& furnishing, const Look& look) {
    if (game_data::parsed("retro_decor.json").empty())
        return;
    Dressing dressing{batch, furnishing, look, RetroKit::draws(_place.map_id + "/" + _place.room_id + "/decor")};
    _choose(dressing);
    const Rect& shell = furnishing.room.shell;
    const double ceiling = furnishing.room.height;
    const Point nw = shell.place(), ne{shell.right(), shell.y}, se{shell.right(), shell.bottom()},
                sw{shell.x, shell.bottom()};
    const Wall walls[] = {{nw, {1, 0}, {0, 1}, shell.width, true},
                          {sw, {0, -1}, {1, 0}, shell.height, true},
                          {ne, {0, 1}, {-1, 0}, shell.height, true},
                          {se, {-1, 0}, {0, -1}, shell.width, false}};
    if (furnishing.classroom() && shell.width > 4) {
        const Point at{shell.center().x, shell.y};
        hang(batch, "blackboard", at, {1, 0}, {0, 1}, 0.9, ceiling);
        dressing.kept.push_back(at);
    }
    for (const RetroFurnishing::Keeper& keeper : furnishing.keepers)
        for (const Wall& wall : walls)
            if (wall.n.dot(keeper.facing) >= 0.7)
                _hang_behind(dressing, keeper.at, wall);
    if (look.lived_set == "residential_izba") {
        const Point at = dressing.random.chance(0.5) ? nw + Point{0.45, 0} : ne - Point{0.45, 0};
        hang(batch, "rushnyk", at, {1, 0}, {0, 1}, 1.35, ceiling);
        dressing.latest = {"", "rushnyk"};
        dressing.kept.push_back(at);
    }
    const bool front_hidden = std::ranges::any_of(_place.room["props"].items(),
                                                  [](const Value& prop) { return prop["kind"].view() == "wall"; });
    const std::string_view around = _place.room["environment"].view();
    const bool has_plaster = look.lived_set != "residential_izba" && around != "industrial" && around != "storage";
    for (const Wall& wall : walls) {
        const bool is_front = wall.n.y < -0.5;
        const bool is_back = wall.n.y > 0.5;
        if (is_front && front_hidden && furnishing.keepers.empty())
            continue;
        if (look.abandoned && has_plaster)
            _peel(dressing, wall);
        std::vector<Stand> stands;
        if (!is_back && !dressing.standing.empty())
            _stand_up(dressing, wall, stands);
        _hang_up(dressing, wall, stands);
    }
    _lay_rugs(dressing);
}

// What such a room may have at all.
void RetroRoomDecor::_choose(Dressing& dressing) const {
    const RetroFurnishing& furnishing = dressing.furnishing;
    const Look& look = dressing.look;
    const bool home = furnishing.room.style == "home";
    dressing.hung = look.lived_set == "residential_izba"   ? IZBA_WALLS
                    : look.lived_set == "residential_flat" ? FLAT_WALLS
                    : home                                 ? HOME_WALLS
                                                           : OTHER_WALLS;
    // Rooms that serve for something show it on their walls.
    if (const Value& own = _place.room["hung"]; !own.empty()) {
        dressing.hung.clear();
        for (const Value& kind : own.items())
            if (kind.view() != "rug")
                dressing.hung.push_back(kind.text());
    }
    if (!look.abandoned)
        for (const std::string& kind : home ? HOME_FLOOR : OTHER_FLOOR) {
            const auto real = COUNTERPARTS.find(kind);
            const auto count =
                real == COUNTERPARTS.end() ? furnishing.kinds.end() : furnishing.kinds.find(real->second);
            if (count == furnishing.kinds.end() || count->second == 0)
                dressing.standing.push_back(kind);
        }
    dressing.niches = retro_facade::available() && !look.lived_set.empty();
}

// A keeper has shelves to both sides of him, and a sign or a clock over his head.
void RetroRoomDecor::_hang_behind(Dressing& dressing, Point keeper, const Wall& wall) {
    const double ceiling = dressing.furnishing.room.height;
    const Point at = wall.left + wall.along * (keeper - wall.left).dot(wall.along);
    for (const double side : {-1.15, 1.15})
        if (const Point beside = at + wall.along * side;
            dressing.furnishing.height_before(beside + wall.n * 0.3) < TALL)
            hang(dressing.batch, "shelf", beside, wall.along, wall.n, bottom_of("shelf"), ceiling);
    if (const std::string sign = _place.room["sign"].text(); !sign.empty())
        _kit.signs->room_sign(dressing.batch, at, wall.n, std::min(2.5, ceiling - 0.6), sign, text_hash(sign) % 2 == 0);
    else
        hang(dressing.batch, "clock", at, wall.along, wall.n, std::min(2.15, ceiling - 0.6), ceiling);
    dressing.kept.push_back(at);
}

void RetroRoomDecor::_stand_up(Dressing& dressing, const Wall& wall, std::vector<Stand>& stands) {
    constexpr size_t MOST = 3;
    constexpr double FROM_ENDS = 0.6, UNDER_WINDOW = 1.25;
    for (double at = FROM_ENDS; at < wall.length - FROM_ENDS && stands.size() < MOST;) {
        const std::string& kind = dressing.pick(dressing.standing);
        const Size its = size(kind);
        const Point middle = wall.left + wall.along * (at + its.x / 2);
        const bool clear = at + its.x < wall.length - 0.5 &&
                           (its.y <= UNDER_WINDOW || !dressing.before_window(wall, at, at + its.x)) &&
                           dressing.free(middle, 1.6 + its.x / 2, 1.8 + its.x / 2);
        if (!clear || !dressing.random.chance(0.85)) {
            at += 0.7;
            continue;
        }
        hang(dressing.batch, kind, middle, wall.along, wall.n, 0, dressing.furnishing.room.height);
        stands.push_back({at, at + its.x, its.y});
        at += its.x + dressing.random.real(0.8, 2);
    }
}

// Where nobody mends, plaster and paper come off.
void RetroRoomDecor::_peel(Dressing& dressing, const Wall& wall) {
    constexpr double HALF = 0.75;
    for (double u = dressing.random.real(0.9, 2); u < wall.length - 0.8; u += dressing.random.real(1.6, 3.6)) {
        const Point at = wall.left + wall.along * u;
        const bool high = dressing.random.chance(0.5);
        if (!dressing.before_window(wall, u - HALF, u + HALF) && dressing.free(at, 1.4, 1.9))
            hang(dressing.batch, high ? "peeled_a" : "peeled_b", at, wall.along, wall.n,
                 high ? dressing.random.real(1.2, 1.7) : dressing.random.real(0.1, 0.5),
                 dressing.furnishing.room.height);
    }
}

void RetroRoomDecor::_hang_up(Dressing& dressing, const Wall& wall, const std::vector<Stand>& stands) {
    constexpr double FIRST = 0.9, HALF = 0.3, APART = 0.06;
    // How high the furniture before that place is; nothing where nothing may hang.
    const auto below = [&](double u) -> std::optional<double> {
        const Point at = wall.left + wall.along * u;
        if (dressing.before_window(wall, u - HALF, u + HALF) || !dressing.free(at, 1.6, 1.8))
            return {};
        double highest = dressing.furnishing.height_before(at + wall.n * 0.3);
        for (const Stand& stand : stands)
            if (u > stand.from - 0.4 && u < stand.to + 0.4)
                highest = std::max(highest, stand.height);
        return highest > TALL ? std::nullopt : std::optional(highest);
    };
    const double step = dressing.niches ? 1.15 : 1.6;
    double taken = 0;
    for (double u = FIRST; u < wall.length - 0.6; u += step) {
        if (!below(u))
            continue;
        const std::string kind = dressing.pick_another();
        if (dressing.look.abandoned && dressing.random.chance(0.25))
            continue;
        // Wide things move their neighbours aside.
        const double half = size(kind).x / 2, middle = std::max(u, taken + APART + half);
        const std::optional<double> high = below(middle);
        if (!high || middle > u + step / 2 || middle + half > wall.length)
            continue;
        hang(dressing.batch, kind, wall.left + wall.along * middle, wall.along, wall.n,
             std::max(bottom_of(kind), *high + 0.3), dressing.furnishing.room.height);
        taken = middle + half;
    }
}

void RetroRoomDecor::_lay_rugs(Dressing& dressing) {
    constexpr double ROOMY = 10;
    const Rect& bounds = dressing.furnishing.room.bounds;
    const Rect& hatch = _kit.yards->hatch;
    Random& random = dressing.random;
    // Where one works there are none.
    if (std::ranges::find(dressing.hung, "carpet") == dressing.hung.end() && !_place.room["hung"].contains("rug"))
        return;
    if (bounds.width * bounds.height > ROOMY && (!dressing.look.abandoned || random.chance(0.4))) {
        const std::string_view kind = random.chance(0.55) ? "rug" : "rug_oval";
        const Size its = size(kind) * std::clamp(std::min(bounds.width, bounds.height) / 4, 0.8, 1.4);
        const double x = random.real(-0.6, 0.6), y = random.real(-0.4, 0.4);
        const Point at = bounds.center() + Point{x, y};
        if (!hatch.overlaps({at - its / 2, its}))
            lay(dressing.batch, kind, at, its);
    }
    for (const Point door : dressing.look.doors) {
        if (!bounds.grown(0.6).holds(door) || !random.chance(0.6))
            continue;
        const Point way = (bounds.center() - door).direction(), at = door + way * 1.6;
        const Size its = std::abs(way.y) > std::abs(way.x) ? size("runner") : Size{2.2, 0.8};
        if (!hatch.overlaps({at - its / 2, its}))
            lay(dressing.batch, "runner", at, its);
        break;
    }
}

// Litter -------------------------------------------------------------------------------------------------------------

void RetroRoomDecor::litter(RetroMeshBatch& batch, const Rect& bounds) {
    constexpr int LAYERS = 8;
    constexpr double FROM_WALLS = 0.4, REACH = 0.71;
    struct Piece {
        Point at;
        double reach;
        int layer;
    };
    std::vector<Piece> lying;
    Random random = RetroKit::draws(_place.map_id + "/" + _place.room_id + "/junk");
    const Finish wood = RetroAssets::surface("sets/izba_log_floor", {0.62f, 0.58f, 0.54f});
    const int slots = std::clamp(static_cast<int>(bounds.width * bounds.height / 3), 10, 40);
    for (int i = 0; i < slots; i++) {
        const double x = random.real(bounds.x + FROM_WALLS, bounds.right() - FROM_WALLS),
                     y = random.real(bounds.y + FROM_WALLS, bounds.bottom() - FROM_WALLS);
        const Point at{x, y};
        if (_place.ground->near_solid(at, 0.2) ||
            std::ranges::any_of(_place.room["objects"].items(), [&](const Value& object) {
                return object["point"].size() >= 2 && _place.m(object["point"]).ground().distance(at) < 1.2;
            }))
            continue;
        if (i % 7 == 3) {
            const double length = random.real(0.9, 1.6), turn = random.real(0, 2 * M_PI),
                         tilt = random.real(0.05, 0.14);
            batch.mesh(wood, shapes::box({0.14, 0.03, length}),
                       Transform3::shift(raised(at, 0.08)) * Transform3::turn({tilt, turn, 0}));
            continue;
        }
        const std::string_view id = LITTER[random.whole(0, std::ssize(LITTER) - 1)];
        const std::string path = "Data/Art/Retro/icons/" + std::string(id) + ".png";
        if (!Picture::exists(path))
            continue;
        const double side = random.real(0.22, 0.38), turn = random.real(0, 2 * M_PI);
        const double reach = side * REACH;
        int layer = i % LAYERS;
        for (int k = 0; k < LAYERS; k++) {
            const int tried = (i + k) % LAYERS;
            if (std::ranges::none_of(lying, [&](const Piece& other) {
                    return other.layer == tried && other.at.distance(at) < reach + other.reach;
                })) {
                layer = tried;
                break;
            }
        }
        lying.push_back({at, reach, layer});
        const double height = 0.006 + 0.002 * layer, half = side / 2;
        const auto corner = [&](double u, double v) {
            return raised(at + Point{u * half, v * half}.turned(turn), height);
        };
        batch.quad_uv(RetroAssets::cutout(path, {0.5f, 0.45f, 0.4f}, {0.8f, 0.78f, 0.74f}),
                      {corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)}, {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}},
                      {0, 1, 0});
    }
    _fallen_plaster(batch, bounds, random);
}

// It came down along the walls, and lies where one may step over it.
void RetroRoomDecor::_fallen_plaster(RetroMeshBatch& batch, const Rect& bounds, Random& random) {
    constexpr int HEAPS = 5, PIECES = 9;
    const Finish plaster =
        retro_furniture::fabric("paint", RetroAssets::color({0.7f, 0.7f, 0.66f}), {0.78f, 0.76f, 0.7f});
    for (int heap = 0; heap < HEAPS; heap++) {
        const double along = random.real(0.15, 0.85);
        const Point at =
            heap % 2 == 0 ? Point{bounds.x + along * bounds.width, bounds.y + 0.25}
                          : Point{heap == 1 ? bounds.x + 0.2 : bounds.right() - 0.2, bounds.y + along * bounds.height};
        if (_place.ground->near_solid(at, 0.1))
            continue;
        for (int i = 0; i < PIECES; i++) {
            const double wide = random.real(0.08, 0.3), deep = random.real(0.08, 0.22), turn = random.real(0, 2 * M_PI),
                         tilt = random.real(-0.5, 0.5), x = random.real(-0.45, 0.45), y = random.real(-0.3, 0.3);
            batch.mesh(plaster, shapes::box({wide, 0.05, deep}),
                       Transform3::shift(raised(at + Point{x, y}, 0.04)) * Transform3::turn({tilt, turn, 0}));
        }
    }
}
