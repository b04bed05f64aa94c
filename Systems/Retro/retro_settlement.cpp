// retro_settlement.cpp
#include "Systems/Retro/retro_settlement.h"

#include <algorithm>

#include "Systems/Retro/retro_assets.h"
#include "Systems/Retro/retro_lighting.h"
#include "Systems/Retro/retro_trees.h"

namespace {

// Until each kind has a builder of its own: a plain body of about its size.
struct Form {
    std::string_view kind;
    // Metres up to the eaves; a saddle roof comes on top of this.
    double height;
    // Sets of pictures, of which each piece has one; windows come with some.
    std::vector<std::string_view> sets;
    std::string_view surface;
    // A saddle roof, by its steepness.
    double roof = 0;
};
// A set named twice is drawn twice as often: half of all houses get izba_log. Rows without a last
// number have a flat top. The last row must stay last, since `form_of` falls back on it.
const Form FORMS[] = {
    {"house", 2.8, {"izba_log", "izba_painted", "izba_log", "brick_village"}, "wood", 0.6},
    {"building", 3.4, {"brick_village", "urban_concrete"}, "brick", 0.4},
    {"guard_post", 3.2, {"urban_concrete"}, "concrete", 0.3},
    {"burned_house", 2.2, {"izba_log"}, "wood"},
    {"shed", 2.2, {"village"}, "wood", 0.4},
    {"warehouse", 4.5, {"kiosk_garage"}, "metal", 0.35},
    {"kiosk", 2.8, {"kiosk_garage"}, "metal"},
    {"garage", 2.8, {"brick_village"}, "brick"},
    {"block", 15, {"panel_white", "urban_concrete"}, "concrete"},
    {"water_tower", 12, {"brick_village"}, "brick"},
    {"chimney", 24, {"brick_village"}, "brick"},
    {"fence", 1.5, {"village"}, "wood"},
    {"woodpile", 1.1, {"izba_log"}, "wood"},
    {"crates", 1.3, {"village"}, "wood"},
    {"fbs", 1.2, {"urban_concrete"}, "concrete"},
    {"other", 1.4, {"urban_concrete"}, "concrete"},
};

// A kind without a row gets the last one, "other", so callers need no check for a missing form.
const Form& form_of(std::string_view kind) {
    const auto* found = std::ranges::find(FORMS, kind, &Form::kind);
    return found == std::end(FORMS) ? FORMS[std::size(FORMS) - 1] : *found;
}

// The ridge runs along the longer side.
void add_roof(RetroMeshBatch& batch, const Rect& ground, double eave, double steepness, const Finish& wall) {
    const Finish slate = RetroAssets::surface("roof");
    const bool along_x = ground.width >= ground.height;
    // A house of 10 by 6 m with eaves at 2.8 and steepness 0.6 has half = 3 and its ridge at 2.8 +
    // 3 * 0.6 = 4.6 m.
    const double half = std::min(ground.width, ground.height) / 2, ridge = eave + half * steepness;
    const Point middle = ground.center(), way = along_x ? Point{1, 0} : Point{0, 1}, out{-way.y, way.x};
    const double length = std::max(ground.width, ground.height) / 2;
    constexpr double OVER = 0.35;
    // Each pass makes one slope and one gable. The sign flips both `way` and `out`, which is half
    // a turn about the middle, so the corners keep their winding and both slopes face outward.
    for (const double side : {1.0, -1.0}) {
        const Point left = middle - way * (side * (length + OVER)), right = middle + way * (side * (length + OVER));
        const Point low = out * (side * (half + OVER));
        // The slope runs on straight past the wall: 0.35 m further out at steepness 0.6 is 0.21 m
        // lower, so eaves at 2.8 drip at 2.59.
        const double drip = eave - OVER * steepness;
        batch.quad3(slate,
                    {raised(left, ridge), raised(right, ridge), raised(right + low, drip), raised(left + low, drip)},
                    {2, 2});
        // The gable stands in line with the end wall, without the overhang, and closes the
        // triangle between the eaves and the ridge.
        const Point end = middle + way * (side * length), edge = out * half;
        batch.gable(wall, raised(end + edge * side, eave), raised(end - edge * side, eave), raised(end, ridge), {2, 2});
    }
}

// The walls of a house, each from its left to its right end for whoever stands before it.
std::array<std::pair<Point, Point>, 4> walls(const Rect& ground) {
    const Point a = ground.place(), b{ground.right(), ground.y}, c{ground.right(), ground.bottom()},
                d{ground.x, ground.bottom()};
    // With this order of ends, {-way.y, way.x} points away from the house on all four walls: from
    // d to c the way is (1, 0) and outward is (0, 1), toward larger y. `_add_openings` relies on
    // that.
    return {{{d, c}, {b, a}, {a, d}, {c, b}}};
}

}

void RetroSettlement::_add_post(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    const Point at = ground.center();
    const bool has_next = item["next"].size() >= 2, is_lamp = item["kind"].view() == "lamp";
    // Without a next post the pole looks along x, which gives a turn of zero.
    const Point next = has_next ? _place.m(item["next"]).ground() : at + Point{1, 0};
    if (is_lamp) {
        _place.lighting->add_lamp(at, batch);
    } else {
        const Point way = (next - at).direction();
        batch.mesh(RetroAssets::surface("izba_log_floor"), RetroAssets::model("power_pole"),
                   Transform3::shift(raised(at)) * Transform3::turn(std::atan2(-way.y, way.x)));
    }
    if (has_next)
        _place.lighting->add_wire(at, next);
    // The surface is shared state that stays set after this call, so it has to be chosen before
    // each `solid`.
    _kit.surface = is_lamp ? "metal" : "wood";
    _kit.solid(ground, is_lamp ? 6 : 7);
}

void RetroSettlement::_add_openings(RetroMeshBatch& batch, const Rect& ground, const Value& item,
                                    const std::string& set) {
    constexpr double STOREY = 2.9, SILL = 0.9, HIGH = 1.4, WIDE = 1.4, APART = 2.7, OUT = 0.03;
    const bool is_block = item["kind"].view() == "block";
    // The two izba sets have windows of their own; blocks share one kind, and for the rest the
    // item's name decides.
    const std::string kind = set == "izba_log" || set == "izba_painted" ? set
                             : is_block                                 ? "town_block"
                                        : _place.lighting->town_window(item["name"].text(), 1);
    RetroLighting::WindowLook look = _place.lighting->window_look(item);
    look.abandoned |= item["kind"].view() == "burned_house";
    const Finish leaf = RetroAssets::surface("sets/" + set + "_door");
    const Point door = _place.m(item["door"]).ground();
    // A sequence apart from the one `plan` draws the set from, so panes and walls can change
    // without disturbing each other.
    Random random = RetroKit::draws(_place.map_id + "/" + item["id"].text() + "/panes");
    for (const auto& [left, right] : walls(ground)) {
        // `out` is just 3 cm long: it lifts doors and windows off the wall so that they don't
        // flicker in its plane, and its sign tells on which side the door lies.
        const Point way = (right - left).direction(), out = Point{-way.y, way.x} * OUT;
        // `entrance` is how far along the wall, from its left end, the door lies. On a wall of 6 m
        // it must fall between 0.6 and 5.4, or this wall gets no door.
        const double length = left.distance(right), entrance = (door - left).dot(way);
        // The door stands before one of the walls.
        const bool has_door =
            item.has("door") && (door - left).dot(out) > 0 && entrance > 0.6 && entrance < length - 0.6;
        const auto panel = [&](const Finish& finish, double middle, double width, double low, double high) {
            const Point at = left + way * middle + out;
            batch.panel(finish, at - way * (width / 2), at + way * (width / 2), low, high);
        };
        if (has_door)
            panel(leaf, entrance, 1.05, 0, 2.1);
        // A wall of 10 m gets (10 - 0.8) / 2.7, cut to 3 windows, with middles at 1.67, 5 and 8.33
        // m. Below 3.5 m there are none.
        const int count = static_cast<int>((length - 0.8) / APART);
        // The fifth storey of a block has its windows from 12.5 to 13.9 m, under the top at 15.
        for (int storey = 0; storey < (is_block ? 5 : 1); storey++)
            for (int i = 0; i < count; i++) {
                const double middle = length * (i + 0.5) / count, low = storey * STOREY + SILL;
                // Drawn even where the door then takes the window's place, so that moving a door
                // leaves the other panes as they are.
                const Finish glass = _place.lighting->window_glass(kind, random.next() >> 8, look);
                // Half a window and half a door take 0.7 + 0.525 m, so 1.3 m between their middles
                // leaves a narrow strip of wall. Upper storeys have no door to avoid.
                if (!has_door || storey > 0 || std::abs(middle - entrance) > 1.3)
                    panel(glass, middle, WIDE, low, low + HIGH);
            }
    }
}

void RetroSettlement::plan(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    const std::string kind = item["kind"].text();
    if (kind == "lamp" || kind == "pole")
        return _add_post(batch, ground, item);
    if (kind == "grove") {
        // Missing numbers become -1, which leaves count and height to RetroTrees.
        _kit.trees->grove(ground, {.count = static_cast<int>(item["tree_count"].whole(-1)),
                                     .height = item["tree_height"].real(-1),
                                     .apple = item["apple"].boolean(),
                                     .trees = item["trees"]});
        // Listed trees have got a solid trunk each, so one can walk between them. A grove without
        // a list goes on, and its whole ground becomes solid.
        if (!item["trees"].empty())
            return;
    }
    const Form& form = form_of(kind);
    _kit.surface = kind == "grove" ? "" : form.surface;
    _kit.solid(ground, kind == "grove" ? 3 : form.height);
    if (kind == "grove" || !item["solid"].boolean(true))
        return;
    // Seeded by map and item, so a piece keeps its set of pictures however many others are planned
    // before it.
    Random random = RetroKit::draws(_place.map_id + "/" + item["id"].text());
    const std::string set(form.sets[random.next() % form.sets.size()]);
    const Finish wall = RetroAssets::surface("sets/" + set + "_wall");
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(wall, {2, 2});
    // Under a saddle roof the box stays open at the top; a flat one is closed with the wall's own
    // finish.
    if (form.roof == 0)
        sides.top = {wall, {2, 2}};
    batch.box(ground, 0, form.height, sides);
    if (form.roof > 0)
        add_roof(batch, ground, form.height, form.roof, wall);
    // Kinds missing here, such as sheds and fences, keep blank walls.
    constexpr std::string_view LIVED_IN[] = {"house", "building", "burned_house", "guard_post", "block", "kiosk"};
    if (std::ranges::find(LIVED_IN, kind) != std::end(LIVED_IN))
        _add_openings(batch, ground, item, set);
}
