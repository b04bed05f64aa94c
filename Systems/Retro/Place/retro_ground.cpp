/*
 * Lays an outdoor room's ground as one flat sheet whose shader reads the road mask, adds water and
 * whatever blocks the way, and answers questions about single points. lay() comes first: it loads
 * the mask that road_at, lay_roads and ground_at read, and makes the finish that the setters
 * change. add_water stores the polygons that in_water searches. near_solid and planned_ground sort
 * the room's rectangles into a grid on their first call and keep it, so later changes to the room
 * data don't reach them.
 */
#include "Systems/Retro/Place/retro_ground.h"

#include "Data/Models/geometry.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/meanwhile.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_object_props.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/Place/retro_settlement.h"
#include "Systems/Retro/Place/retro_trees.h"

namespace {

// What is seen beyond the room's edges, in metres.
constexpr double BEYOND = 80;
constexpr double CELL = 16;

// The first item whose `rect` is this one; null when there is none.
Value item_at(const Value& items, const Value& pixels) {
    for (const Value& item : items.items())
        if (item["rect"] == pixels)
            return item;
    return {};
}

Polygon corners(const Rect& area) {
    return {area.place(), {area.right(), area.y}, {area.right(), area.bottom()}, {area.x, area.bottom()}};
}

// Packs both square numbers into one key, x in the upper 32 bits. Floor, unlike a bare cast, keeps
// the squares on either side of zero apart: x = 20, y = -5 gives 1 and -1, so the key is 2^32 - 1.
// Keys stay distinct while the y number fits a signed 32-bit integer.
int64_t cell_of(double x, double y) {
    return (static_cast<int64_t>(std::floor(x / CELL)) << 32) + static_cast<int64_t>(std::floor(y / CELL));
}

// By name; a plain colour stands in for a missing one.
Picture ground_picture(std::string_view name, const Colour& otherwise) {
    const Picture picture = RetroAssets::texture(RetroAssets::texture_path(name));
    return picture ? picture : Picture(Image(1, 1, pixel(otherwise)));
}

Finish ground_finish(const RetroKit& kit, const Picture& mask, Size size) {
    const std::string own = "sets/ground_" + kit.biome + "_main";
    const bool has_own = Picture::exists(RetroAssets::texture_path(own));
    Finish ground({.shader = "retro_ground"});
    ground.set("mask", mask);
    ground.set("asphalt", ground_picture("asphalt", {0.3f, 0.3f, 0.3f}));
    ground.set("dirt", ground_picture(has_own ? own : "ground_dirt", {0.36f, 0.33f, 0.26f}));
    ground.set("area_size", size);
    ground.set("snow_amount", kit.place.season == "winter" ? 1 : 0);
    if (kit.burned_place)
        ground.set("ash_tint", Colour{0.52f, 0.5f, 0.48f});
    return ground;
}

}

RetroGround::Cells::Cells(const std::vector<Rect>& all, double reach) {
    for (const Rect& rect : all) {
        const Rect grown = rect.grown(reach);
        // A rectangle is entered, ungrown, under each square its grown form touches, so one lookup
        // finds what lies within reach of a point. With a reach of 2, x from 15 to 17 grows to 13
        // to 19: the walk starts at floor(13 / 16) * 16 = 0, takes 0 and 16, and stops at 32.
        for (double x = std::floor(grown.x / CELL) * CELL; x <= grown.right(); x += CELL)
            for (double y = std::floor(grown.y / CELL) * CELL; y <= grown.bottom(); y += CELL)
                _cells[cell_of(x, y)].push_back(rect);
    }
}

const std::vector<Rect>& RetroGround::Cells::near(Point at) const {
    static const std::vector<Rect> none;
    const auto found = _cells.find(cell_of(at.x, at.y));
    return found == _cells.end() ? none : found->second;
}

std::string RetroGround::mask_path() const {
    return "Data/Art/Retro/masks/" + _place.map_id + "__" + _place.room_id + ".png";
}

void RetroGround::lay() {
    const Picture mask = RetroAssets::texture(mask_path());
    _mask = mask.image();
    const Size size = _place.m(_place.room["size"]).ground();
    RetroMeshBatch batch;
    // This replaces the whole finish, so rain, shade or a mask set before lay() don't carry over.
    _finish = ground_finish(_kit, mask, size);
    set_rain(0);
    batch.flat(_finish, Rect({}, size).grown(BEYOND), 0, 1);
    _kit.mesh(batch.commit("ground"));
}

void RetroGround::set_rain(double strength) {
    // Some wetness stays without rain: strength 0 gives 0.6, 0.5 gives 0.8 and 1 gives 1.
    _finish.set("wet_amount", _place.season == "winter" ? 0 : 0.6 + 0.4 * strength);
}

// Enlarges the mask bilinearly, measuring from pixel centres. With 100 mask pixels for 400,
// `across` is 0.25 and x = 0 falls on 0.5 * 0.25 - 0.5 = -0.375: column -1 with a share of 0.625.
// `at` clamps -1 to 0, which repeats the border pixel. The mask must have pixels, or the clamp
// bounds would cross.
void RetroGround::lay_roads(Image& onto, int row) const {
    const double across = static_cast<double>(_mask.width()) / onto.width(),
                 own_y = (row + 0.5) * _mask.height() / onto.height() - 0.5, share_y = own_y - std::floor(own_y);
    const auto at = [this](int x, int y) {
        return _mask.at(std::clamp(x, 0, _mask.width() - 1), std::clamp(y, 0, _mask.height() - 1)).r;
    };
    const int upper = static_cast<int>(std::floor(own_y));
    for (int x = 0; x < onto.width(); x++) {
        const double own_x = (x + 0.5) * across - 0.5, share_x = own_x - std::floor(own_x);
        const int column = static_cast<int>(std::floor(own_x));
        const auto between = [&](int y) { return at(column, y) + (at(column + 1, y) - at(column, y)) * share_x; };
        const double road = between(upper) + (between(upper + 1) - between(upper)) * share_y;
        // Green and blue are cleared here, so shadows and wall feet must go into the row
        // afterwards.
        onto.set(x, row, {static_cast<uint8_t>(road), 0, 0, 255});
    }
}

// Gathers points known to be wet, then keeps the blocked polygons that hold one of them or whose
// index is in `retro_water`. An empty list differs from nothing: it comes back when there is a wet
// point but no polygon holds it, and add_water then still draws the seas.
std::optional<std::vector<Polygon>> RetroGround::_shores() const {
    const Value& room = _place.room;
    const double width = room["size"][0].real(), height = room["size"][1].real();
    std::vector<Point> floats;
    const auto add = [&](double x, double y) { floats.push_back(Point{x, y} * _place.mpp); };
    for (const Value& object : room["objects"].items())
        if (object["kind"].view() == "fishing" && object["float"].size() >= 2)
            add(object["float"][0].real(), object["float"][1].real());
    const bool is_river = _place.map_id == "world" && _place.room_id == "river";
    if (is_river || room["anomaly"]["kind"].view() == "shore")
        add(width / 2, 1);
    if (is_river)
        add(width / 2, height - 1);
    const Value banks = room["blocked_polygons"], water = room["retro_water"];
    if (floats.empty() && water.empty())
        return {};

    std::vector<Polygon> shores;
    for (size_t i = 0; i < banks.size(); i++) {
        Polygon bank;
        for (const Value& point : banks[i].items())
            bank.push_back(_place.m(point).ground());
        const auto swims = [&](Point at) { return polygon::holds(bank, at); };
        if (water.contains(static_cast<int64_t>(i)) || std::ranges::any_of(floats, swims))
            shores.push_back(std::move(bank));
    }
    return shores;
}

std::vector<Polygon> RetroGround::_seas() const {
    const Value sides = _place.room["retro_ocean"];
    const Size size = _place.m(_place.room["size"]).ground();
    std::vector<Polygon> seas;
    const auto add = [&](double x, double y, double width, double height) {
        if (width > 0 && height > 0)
            seas.push_back(corners({x, y, width, height}));
    };
    // North and south strips take in the corners, while west and east span only the room's own
    // height, so adjoining strips don't overlap. A 100 by 60 m room has its northern sea from
    // (-80, -80), 260 m wide and 80 deep.
    for (const Value& side : sides.items()) {
        if (side.view() == "north")
            add(-BEYOND, -BEYOND, size.x + 2 * BEYOND, BEYOND);
        else if (side.view() == "south")
            add(-BEYOND, size.y, size.x + 2 * BEYOND, BEYOND);
        else if (side.view() == "west")
            add(-BEYOND, 0, BEYOND, size.y);
        else if (side.view() == "east")
            add(size.x, 0, BEYOND, size.y);
    }
    if (sides.size() != 1 || sides[0].view() != "north")
        return seas;
    // A northern sea goes on beside the room for as far as its water does inside.
    const auto depth_at = [&](double edge) {
        // Finds how far south a named water polygon has a corner on this edge, within a
        // centimetre. A corner 12 m down gives a strip 80 m wide and 12 deep; with none the depth
        // stays 0 and `add` drops the strip.
        double depth = 0;
        for (const Value& index : _place.room["retro_water"].items())
            for (const Value& point : _place.room["blocked_polygons"][index.whole()].items())
                if (std::abs(_place.m(point).x - edge) < 0.01)
                    depth = std::max(depth, _place.m(point).z);
        return depth;
    };
    add(-BEYOND, 0, BEYOND, depth_at(0));
    add(size.x, 0, BEYOND, depth_at(size.x));
    return seas;
}

void RetroGround::add_water() {
    // A hand's breadth above the ground, so that it doesn't flicker.
    constexpr double LEVEL = 0.04, TILE = 3.5;
    std::optional<std::vector<Polygon>> all = _shores();
    if (!all)
        return;
    std::ranges::move(_seas(), std::back_inserter(*all));
    Finish water({.shader = "retro_water"});
    water.set("water_texture", ground_picture("sets/ground_river_variant", {0.24f, 0.3f, 0.3f}));
    RetroMeshBatch batch;
    for (Polygon& shape : *all) {
        // A shape that yields no triangles is left out of both the mesh and `water_polygons`, so
        // the picture and in_water agree.
        if (polygon::triangles(shape).empty())
            continue;
        batch.polygon(water, shape, LEVEL, TILE);
        _place.water_polygons.push_back(std::move(shape));
    }
    _kit.mesh(batch.commit("FishingWater"));
}

// The first list that has the rectangle decides: camp solids get only a collision box, planned
// pieces their plan, decor a grove or rubble. For the rest a kind is looked up or guessed from the
// shape.
void RetroGround::yard_solid(RetroMeshBatch& batch, const Value& pixels) {
    const Value& room = _place.room;
    const Rect ground = _place.rect(pixels);
    if (room["camp_solids"].contains(pixels)) {
        _kit.solid(ground, 0.8, "");
        return;
    }
    if (const Value item = item_at(room["retro_build"], pixels); !item.is_null()) {
        auto legs = geometry::legs(item, room["retro_build"]);
        // Fences know how high they are.
        if (item["kind"].view() == "plot")
            legs.reset();
        {
            // Only its legs stand in the way.
            const Meanwhile seen(_kit.visual_only, _kit.visual_only || legs);
            _kit.settlement->plan(batch, ground, item);
        }
        for (const Rect& leg : legs.value_or(std::vector<Rect>()))
            _kit.solid({leg.place() * _place.mpp, leg.size() * _place.mpp}, 4, "metal");
        return;
    }
    if (const Value item = item_at(room["retro_decor"], pixels); !item.is_null()) {
        if (item["kind"].view() == "grove") {
            const RetroTrees::Grove trees = {.apple = item["apple"].boolean(), .trees = item["trees"]};
            if (item["trees"].empty())
                _kit.trees->thicket(ground, trees);
            else
                _kit.trees->grove(ground, trees);
        } else {
            _place.scatter->rubble(ground);
            _kit.solid(ground.grown(-0.3), 2.5, "");
        }
        return;
    }
    const std::string environment = room["environment"].text("village");
    const bool rural = RetroKit::rural(environment);
    // Without a known kind, anything thinner than 1 m or at least four times as long as wide is a
    // fence. So 2 by 9 m is one (9 >= 8), while 2 by 6 m becomes a woodpile or crates.
    const double shorter = std::min(ground.width, ground.height), longer = std::max(ground.width, ground.height);
    std::string kind = _kit.object_props->kind_of(pixels);
    if (kind.empty())
        kind = shorter < 1 || longer >= 4 * shorter ? "fence" : rural ? "woodpile" : "crates";
    _kit.settlement->plan(batch, ground,
                          Value::record({{"id", _place.map_id + "_" + std::to_string(text_hash(RetroKit::key(pixels)))},
                                         {"rect", pixels},
                                         {"kind", kind},
                                         {"style", rural ? "planks" : "concrete"}}));
}

double RetroGround::road_at(Point at) const {
    if (_mask.empty())
        return 0;
    const Size size = _place.m(_place.room["size"]).ground();
    const auto pixel = [](double share, int count) {
        return static_cast<int>(std::clamp(std::trunc(share * count), 0.0, count - 1.0));
    };
    // Reads the one pixel under the point, without blending. In a room 100 m wide with a 200-pixel
    // mask, x = 25.3 reads column 50, and x = 100 gives 200, clamped to 199. Points outside the
    // room read the border.
    return _mask.at(pixel(at.x / size.x, _mask.width()), pixel(at.y / size.y, _mask.height())).r / 255.0;
}

bool RetroGround::in_water(Point at) const {
    return std::ranges::any_of(_place.water_polygons, [at](const Polygon& shape) { return polygon::holds(shape, at); });
}

bool RetroGround::near_solid(Point at, double margin) const {
    if (!_solids) {
        std::vector<Rect> all;
        for (const Value& solid : _place.room["solids"].items()) {
            // Between the trees of a wood there is room.
            const Value trees = item_at(_place.room["retro_build"], solid)["trees"];
            // Trees are listed as x, y, x, y in scene pixels. Each becomes a square of 0.5 m, and
            // the wood's own rectangle is left out.
            for (size_t i = 1; i < trees.size(); i += 2)
                all.push_back(Rect{Point{trees[i - 1].real(), trees[i].real()} * _place.mpp, {}}.grown(0.25));
            if (trees.empty())
                all.push_back(_place.rect(solid));
        }
        // The reach must cover the largest margin asked for, because near() looks into a single
        // square.
        _solids.emplace(all, SOLID_REACH);
    }
    return std::ranges::any_of(_solids->near(at), [&](const Rect& rect) { return rect.grown(margin).holds(at); });
}

bool RetroGround::planned_ground(Point at) const {
    if (!_planned) {
        std::vector<Rect> all;
        // An item that doesn't say counts as solid and is skipped. The half metre is already in
        // the stored rectangles, so the grid needs no reach.
        for (const Value& item : _place.room["retro_build"].items())
            if (!item["solid"].boolean(true))
                all.push_back(_place.rect(item["rect"]).grown(0.5));
        _planned.emplace(all, 0);
    }
    return std::ranges::any_of(_planned->near(at), [at](const Rect& rect) { return rect.holds(at); });
}

std::string RetroGround::ground_at(Point at) const {
    if (!_place.outdoor)
        return _place.floor_surface;
    // Roads win over snow. Red 128 is 0.502 and counts as concrete; 114 is 0.447 and doesn't.
    // Winter without a mask gives dirt.
    if (road_at(at) > 0.45)
        return "concrete";
    return has_mask() && _place.season == "winter" ? "snow" : "dirt";
}
