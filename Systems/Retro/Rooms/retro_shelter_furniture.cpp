// What the player placed in his house, the frames of what is still empty, and what he looks at.
#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/format.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Rooms/retro_hum.h"
#include "Systems/Retro/Rooms/retro_shelter.h"

namespace {

constexpr double REACH = 3.4;
// Where the south wall stands along z. The west and north walls stand at 0.
constexpr double SOUTH_WALL = 7;
constexpr Colour GREY{0.62f, 0.62f, 0.6f}, GOLD{1, 0.8f, 0.3f};
constexpr Point3 UP{0, 1, 0};

// A stove's flame: from the middle of its place on the floor.
struct Fire {
    std::string_view stove;
    // How strongly it lights the room.
    double power;
    // Measured before the stove is turned; _light_fire() turns it along with the stove.
    Point3 flame;
    Size size;
    double pixels;
    // Whether the flame keeps turning to the eye. Otherwise it stays fixed in the stove's opening.
    bool turns;
    double level;
};
constexpr Fire FIRES[] = {
    {"shelter_stove_1", 0.14, {0, 0.37, 0}, {0.09, 0.14}, 10, true, -22},
    {"shelter_stove_2", 0.62, {0, 0.36, 0.34}, {0.34, 0.34}, 16, false, -9},
    {"shelter_stove_3", 0.85, {0, 0.44, 0.305}, {0.36, 0.38}, 16, false, -9},
};

// The yaw for a model that looks south, towards +z, when it isn't turned. Any name but the other
// three therefore gives 0.
double turn_of(std::string_view front) {
    return front == "north" ? M_PI : front == "east" ? M_PI / 2 : front == "west" ? -M_PI / 2 : 0;
}

bool is_floor(const Value& slot) {
    return slot["kind"].view() == "floor";
}

bool is_bench(std::string_view slot) {
    return std::ranges::find(shelter_model::BENCH_SLOTS, slot) != shelter_model::BENCH_SLOTS.end();
}

std::string bench_model(std::string_view piece, int64_t level) {
    return worded("shelter_bench_%s_%d", item_catalog::peek(piece)["bench_profession"].text(), level);
}

// How far along the way the box begins: 0 from within, less than that where it isn't met.
double distance_to(const Box3& box, Point3 from, Point3 way) {
    // Cuts the ray with the box's three pairs of planes and keeps the stretch that lies between
    // all of them. For a box from 2 to 3 straight ahead, first is 2 and last is 3, so the answer
    // is 2. One from -3 to -2 lies behind: last becomes -2, below first, and the answer is -1. The
    // result counts in lengths of way, so that should have length 1.
    double first = 0, last = std::numeric_limits<double>::infinity();
    for (double Point3::*axis : {&Point3::x, &Point3::y, &Point3::z}) {
        const double low = box.least.*axis - from.*axis, high = box.most.*axis - from.*axis, step = way.*axis;
        // Along this axis the ray doesn't move, and dividing by the step would be useless. It
        // either misses the box for good or the axis sets no limit.
        if (std::abs(step) < 1e-12) {
            if (low > 0 || high < 0)
                return -1;
            continue;
        }
        first = std::max(first, std::min(low / step, high / step));
        last = std::min(last, std::max(low / step, high / step));
    }
    return first <= last ? first : -1;
}

// Strokes along the edges of an area, lying in its plane.
Mesh dashes(const std::vector<Point3>& corners) {
    constexpr double DASH = 0.13, GAP = 0.09, WIDE = 0.024;
    // Needs at least three corners, the first three not in one line, all in one plane.
    const Point3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]).direction();
    Mesh::Part part;
    for (size_t i = 0; i < corners.size(); i++) {
        const Point3 from = corners[i], edge = corners[(i + 1) % corners.size()] - from;
        const Point3 way = edge.direction(), side = normal.cross(way) * (WIDE / 2);
        const double length = edge.length();
        // Strokes begin every 0.22, and the last is cut at the corner. An edge of 1 gets five, the
        // fifth from 0.88 to 1 instead of 1.01.
        for (double start = 0; start < length; start += DASH + GAP) {
            const Point3 a = from + way * start, b = from + way * std::min(start + DASH, length);
            // Two triangles make one stroke, half its width on either side of the edge.
            for (const Point3 corner : {a - side, a + side, b + side, a - side, b + side, b - side})
                part.triangles.emplace_back(corner, normal, Point{});
        }
    }
    return Mesh({std::move(part)}, "mark");
}

}

// Furniture ----------------------------------------------------------------------------------------------------------

void retro_shelter::_build_pieces() {
    // Entries whose slot the model doesn't know are passed over. The painting is kept apart from
    // "placed" and so is hung on its own.
    for (const auto& [slot, piece] : shelter_model::state(_profile)["placed"].entries())
        if (const Value& row = shelter_model::slot(slot.view()); !row.empty())
            _place_piece(row, piece.text());
    _hang_painting();
}

void retro_shelter::_place_piece(const Value& slot, const std::string& piece) {
    const std::string_view id = slot["id"].view();
    if (id == "carpet")
        return _hang_carpet(slot, piece);
    if (id == "door") {
        // The door has a fixed place, just behind the face of the south wall at 7, and is turned
        // to look into the room.
        Model* door = _pieces->add<Model>(RetroAssets::model(piece), at({4.1, 0, 7.02}));
        door->finish = _kit;
        door->turn.y = M_PI;
        return;
    }
    // Only these few have a place on a wall.
    if (!is_floor(slot))
        return;
    _add_shadow(slot);
    std::string model = piece;
    // A bench's model depends on its profession and level, not on the piece's name alone.
    if (is_bench(id)) {
        const std::string profession = item_catalog::peek(piece)["bench_profession"].text();
        model = bench_model(piece, shelter_model::state(_profile)["benches"][profession].whole(1));
    }
    _add_model(model, slot);
    if (id == "stove")
        _light_fire(slot, piece);
    if (id == "pet_bed")
        _lay_pet(slot);
}

// Gives null when there is no such model, which set_aim() checks before it changes the ghost. The
// model belongs to _pieces.
Model* retro_shelter::_add_model(const std::string& name, const Value& slot) {
    const Mesh mesh = RetroAssets::model(name);
    if (mesh.empty())
        return nullptr;
    Model* model = _pieces->add<Model>(mesh, raised(_place.rect(slot["rect"]).center()));
    model->set_name(name);
    model->finish = _kit;
    model->turn.y = turn_of(slot["front"].view());
    return model;
}

void retro_shelter::_add_shadow(const Value& slot) {
    constexpr double BEYOND = 0.35;
    const Rect ground = _place.rect(slot["rect"]);
    // The shadow reaches 0.175 beyond the piece on every side. For ground of 2 by 1 it is 2.35 by
    // 1.35, and the ratio below becomes 1.175 by 0.675.
    const Size size{ground.width + BEYOND, ground.height + BEYOND};
    Finish shadow({.cover = Cover::blended, .lit = false, .fogged = false, .shader = "retro_shelter_shadow"});
    shadow.set("strength", 0.6);
    shadow.set("ratio", size / std::max(ground.width, ground.height));
    // Just above the floor, so that the two don't fight for the same depth, and below the marks,
    // which lie at 0.014.
    _flat(_pieces, size, {raised(ground.center(), 0.01), 0, -M_PI / 2}, shadow);
}

// Turns a slot's span and heights into the middle, size and direction of an area on its wall; push
// moves it from the wall into the room. A span from 1 to 3 between heights 0.5 and 1.5 is 2 by 1,
// with its middle at 2 along the wall and 1 up. On the south wall a push of 0.02 puts it at z
// 6.98. Any wall but west and south counts as north.
retro_shelter::WallSpot retro_shelter::_wall_spot(const Value& slot, double push) const {
    const double from = slot["span"][0].real(), to = slot["span"][1].real();
    const double low = slot["low"].real(), high = slot["high"].real();
    const double along = (from + to) / 2, middle = (low + high) / 2;
    const Size size{to - from, high - low};
    if (slot["wall"].view() == "west")
        return {at({push, middle, along}), size, {1, 0, 0}};
    if (slot["wall"].view() == "south")
        return {at({along, middle, SOUTH_WALL - push}), size, {0, 0, -1}};
    return {at({along, middle, push}), size, {0, 0, 1}};
}

void retro_shelter::_hang_carpet(const Value& slot, std::string_view piece) {
    const WallSpot spot = _wall_spot(slot, 0.018);
    const std::string path = worded("Data/Art/Shelter/carpet_%d.png", shelter_model::tier(piece));
    _flat(_pieces, spot.size, _facing(spot.middle, spot.normal),
          _in_light(RetroAssets::cutout(path, {0.3f, 0.2f, 0.15f})));
}

void retro_shelter::_hang_painting() {
    const Value painting = shelter_model::state(_profile)["painting"];
    const std::string path = item_catalog::definition_of(painting)["painting"].text();
    const Value& slot = shelter_model::slot("painting");
    // Without a painting, a slot or its picture nothing is hung, not even the frame.
    if (!painting.is_record() || slot.empty() || !Picture::exists(path))
        return;
    const auto [middle, size, normal] = _wall_spot(slot, 0.02);
    // The frame is one metre wide and 0.8 m high.
    Model* frame =
        _pieces->add<Model>(RetroAssets::model("shelter_frame"), middle - UP * (size.y / 2) + normal * 0.012);
    frame->finish = _kit;
    frame->turn.y = turn_to_face(normal.ground());
    // Stretches the frame to the slot: for one 1.2 high the second factor is 1.5.
    frame->scale = {size.x, size.y / 0.8, 1};
    _flat(_pieces, {0.885 * size.x, 0.85 * size.y}, _facing(middle + normal * 0.018, normal),
          _in_light(Finish({.picture = Picture::load(path)})));
}

void retro_shelter::_lay_pet(const Value& slot) {
    constexpr double WIDE = 1.2, LIFT = 0.06;
    const std::string pet = shelter_model::state(_profile)["pet"].text();
    const std::string path = worded("Data/Art/Shelter/Pets/%s.png", pet);
    if (pet.empty() || !Picture::exists(path))
        return;
    const Finish lying = _in_light(RetroAssets::cutout(path), true);
    const Size picture = lying.look().picture.size();
    // The width is fixed and the height follows the picture. One of 200 by 100 pixels becomes 1.2
    // by 0.6, with its middle at 0.36, so that its lower edge stays 0.06 above the floor. The 1.0
    // guards against a picture without width.
    const double high = WIDE * picture.y / std::max(picture.x, 1.0);
    _flat(_pieces, {WIDE, high}, {raised(_place.rect(slot["rect"]).center(), LIFT + high / 2)}, lying);
}

// Fire ---------------------------------------------------------------------------------------------------------------

void retro_shelter::_light_fire(const Value& slot, std::string_view stove) {
    // A stove that isn't in the table gets no flame, glow or hum.
    const auto known = std::ranges::find(FIRES, stove, &Fire::stove);
    if (known == std::end(FIRES))
        return;
    const Fire& fire = *known;
    // Kept for _flicker(), which scales the fire's light on the room by it.
    _fire_power = fire.power;
    const Point3 floor = raised(_place.rect(slot["rect"]).center());
    // The hole looks where the stove does.
    const double yaw = turn_of(slot["front"].view());
    const Transform3 turned = Transform3::turn(yaw);
    // The offset turns with the stove: for the third one, looking east, {0, 0.44, 0.305} becomes
    // {0.305, 0.44, 0}.
    const Point3 flame = floor + turned(fire.flame);
    Finish burning({.cover = Cover::added,
                    .facing = fire.turns ? Facing::upright : Facing::fixed,
                    .lit = false,
                    .fogged = false,
                    .shader = "retro_shelter_fire"});
    burning.set("power", 1.25);
    burning.set("pixels", fire.pixels);
    burning.set("facing_eye", fire.turns ? 1 : 0);
    _flat(_pieces, fire.size, {flame, yaw}, burning);
    _add_glow(_pieces, flame + turned({0, 0.02, 0.02}), 4 * fire.size.x, {1, 0.55f, 0.2f}, 0.28);
    add_hum(*_pieces, "camp_fire.ogg", flame, fire.level, 12);
}

void retro_shelter::_flicker(double seconds) {
    _fire_clock += seconds;
    const double t = _fire_clock;
    // Three sines of different speed make the fire uneven. Their sum stays within 0.69 and 1.03,
    // so a power of 0.62 moves between about 0.43 and 0.64.
    const double wave = 0.86 + 0.09 * std::sin(9.3 * t) + 0.05 * std::sin(23 * t) + 0.03 * std::sin(3.1 * t);
    const auto power = static_cast<float>(_fire_power * wave);
    for (Finish& finish : _lit)
        finish.set("fire_colour", Colour{power, 0.54f * power, 0.22f * power});
}

// Looking at it ------------------------------------------------------------------------------------------------------

std::vector<Point3> retro_shelter::_outline(const Value& slot) const {
    // The corners go round the area in order, as dashes() joins each to the next and the last to
    // the first.
    if (is_floor(slot)) {
        constexpr double LIFT = 0.014;
        const Rect ground = _place.rect(slot["rect"]);
        return {raised(ground.place(), LIFT), raised({ground.right(), ground.y}, LIFT),
                raised({ground.right(), ground.bottom()}, LIFT), raised({ground.x, ground.bottom()}, LIFT)};
    }
    const auto [middle, size, normal] = _wall_spot(slot, 0.02);
    const Point3 across = (normal.x != 0 ? Point3{0, 0, 1} : Point3{1, 0, 0}) * (size.x / 2), up = UP * (size.y / 2);
    return {middle - across - up, middle + across - up, middle + across + up, middle - across + up};
}

void retro_shelter::_build_marks() {
    const Value state = shelter_model::state(_profile);
    for (const Value& slot : shelter_model::slots().items()) {
        const std::string id = slot["id"].text();
        // Only empty slots get a frame, and the door never does. The painting is looked up apart,
        // since it isn't in "placed".
        if (id == "door" || state["placed"].has(id) || (id == "painting" && state["painting"].is_record()))
            continue;
        // The finish is kept beside its slot's id so that set_aim() can find it and recolour the
        // strokes.
        _marks.push_back({id, Finish({.tint = GREY, .lit = false})});
        _pieces->add<Model>(dashes(_outline(slot)).with(_marks.back().finish));
    }
}

Box3 retro_shelter::_volume(const Value& slot) const {
    Box3 box;
    if (is_floor(slot)) {
        const Rect ground = _place.rect(slot["rect"]);
        box.take_in(raised(ground.place()));
        // At least 0.5 high, so that a low piece can still be looked at.
        box.take_in(raised({ground.right(), ground.bottom()}, std::max(slot["height"].real(1), 0.5)));
        return box;
    }
    // An area on a wall has no thickness. Its box reaches this far into the room, so it can also
    // be met at a slant.
    constexpr double DEEP = 0.14;
    const auto [middle, size, normal] = _wall_spot(slot, 0);
    const Point3 half = Point3{normal.z != 0 ? size.x : 0, size.y, normal.x != 0 ? size.x : 0} / 2;
    for (const Point3 corner :
         {middle - half, middle + half, middle - half + normal * DEEP, middle + half + normal * DEEP})
        box.take_in(corner);
    return box;
}

// Picks the nearest slot that the look meets closer than REACH, filled or empty, or nothing. Of
// two equally near the first in the list stays. Inside a box the distance is 0.
std::string retro_shelter::target(Point3 eye, Point3 look) const {
    std::string best;
    double nearest = REACH;
    for (const Value& slot : shelter_model::slots().items())
        if (const double away = distance_to(_volume(slot), eye, look); away >= 0 && away < nearest) {
            best = slot["id"].text();
            nearest = away;
        }
    return best;
}

void retro_shelter::set_aim(std::string_view slot, std::string_view piece) {
    if (slot == _aim && (!_ghost || piece == _ghost_piece))
        return;
    const auto paint = [this](std::string_view id, const Colour& colour) {
        for (Mark& mark : _marks)
            if (mark.slot == id)
                mark.finish.set_tint(colour);
    };
    // The old mark turns grey before _aim changes. If the slot is the same and only the piece
    // differs, the mark ends up gold again.
    paint(_aim, GREY);
    _aim = slot;
    paint(_aim, GOLD);
    if (_ghost)
        std::exchange(_ghost, nullptr)->free_later();
    const Value& row = shelter_model::slot(slot);
    // Only floor slots show the piece in advance; on a wall the golden mark has to do.
    if (piece.empty() || row.empty() || !is_floor(row))
        return;
    // A bench not yet placed is shown at level 1.
    _ghost = _add_model(is_bench(slot) ? bench_model(piece, 1) : std::string(piece), row);
    if (!_ghost)
        return;
    _ghost_piece = piece;
    // Replaces the finish that _add_model() gave it. The kit's picture stays, so the model's
    // texture coordinates still fit.
    _ghost->finish = Finish({.picture = _kit.look().picture,
                             .cover = Cover::added,
                             .lit = false,
                             .fogged = false,
                             .shader = "retro_shelter_gold"});
    _ghost->finish.set("power", 0.2);
}
