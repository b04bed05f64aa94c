/*
 * Builds the inside of the player's house and sets its light for the time of day. `build_place`
 * sets up bounds, solids and an environment, then adds the house, whose `build` takes a profile
 * and hands over to `_rebuild`. That derives a level, maps it to one of three looks and makes the
 * shell, views, rays, lamps, dressing and furniture from tables indexed by the look. Finishes that
 * darkness must reach are gathered on the way in `_lit`, `_views` and `_rays`, and `_apply_light`
 * walks these lists at the end and again whenever the darkness is set. Places in the tables are
 * metres in the room, so they pass through `at` before anything is put there.
 */
#include "Systems/Retro/Rooms/retro_shelter.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/shelter_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Scene/task.h"
#include "Platform/Space/particles.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Rooms/retro_hum.h"

namespace {

// A quarter turn in radians. As a pitch, -QUARTER lays a picture on the floor, and +QUARTER is
// used for the sky above the hole.
constexpr double QUARTER = M_PI / 2;
constexpr Point3 SOUTH{0, 0, 1}, NORTH{0, 0, -1}, EAST{1, 0, 0}, WEST{-1, 0, 0}, UP{0, 1, 0};
constexpr Colour LAMP{1, 0.72f, 0.42f};

// One row of `LOOKS`. The three names go through `set_path`, and a picture that doesn't exist is
// left out of the shell's finish.
struct Look {
    const char *wall, *floor, *ceiling;
    // Both go to the finishes in `_lit`, and `_apply_light` darkens them by night; the table holds
    // their values by day.
    Colour ambient, sky;
    // Of the views outside.
    double rain, leaves, flies, glass;
    Colour grade;
    // Strengths handed to the shell's shader alone; pieces of mould and puddles come from
    // `DRESSING` instead.
    double mould, wet;
    // Of everything but the walls.
    Colour room_ambient;
    // Goes with `room_ambient` into the place's environment, once for each rebuild; darkness
    // doesn't change it.
    double room_energy;
};
// A ruin, a clean room, a home.
constexpr Look LOOKS[] = {
    {"wall_damp",
     "floor_1",
     "ceil_1",
     {0.42f, 0.46f, 0.55f},
     {1.75f, 1.85f, 2.2f},
     0.75,
     0,
     0,
     0,
     {0.92f, 0.92f, 0.98f},
     1,
     1,
     {0.46f, 0.5f, 0.58f},
     0.8},
    {"wall_clean",
     "floor_2",
     "ceil_2",
     {0.2f, 0.18f, 0.16f},
     {2, 1.55f, 1},
     0,
     0.6,
     0,
     0,
     {1.08f, 1, 0.86f},
     0,
     0,
     {0.38f, 0.34f, 0.3f},
     0.6},
    {"wall_clean",
     "floor_3",
     "ceil_3",
     {0.3f, 0.25f, 0.2f},
     {1, 0.8f, 0.6f},
     0,
     0.8,
     0.9,
     1,
     {1.12f, 1, 0.9f},
     0,
     0,
     {0.5f, 0.42f, 0.34f},
     0.75},
};

// Houses of later levels look like the best that is known.
int look_of(int64_t level) {
    // The result is 1 to 3 whatever the level: 0 gives 1, and 7 gives 3. Tables with a row for
    // each look are therefore read at this number less one, and a new row in `LOOKS` needs one in
    // `HOLES` and `FIXTURES` too.
    return static_cast<int>(std::clamp<int64_t>(level, 1, std::ssize(LOOKS)));
}
const Look& look(int64_t level) {
    return LOOKS[look_of(level) - 1];
}

// In the ceiling, around (4.7, 2.8); the third house has none.
constexpr Point HOLE{4.7, 2.8};
// One for each look, in the order of `LOOKS`. The empty last one has a width of 0, which the
// builders test to leave out the sky, the shaft of light and the drops.
constexpr Size HOLES[] = {{1.6, 1.4}, {0.9, 0.7}, {}};

std::string set_path(std::string_view name) {
    return RetroAssets::texture_path("sets/shelter_" + std::string(name));
}
std::string view_path(std::string_view name) {
    return "Data/Art/Shelter/View/" + std::string(name) + ".png";
}
std::string decor_path(std::string_view name) {
    return "Data/Art/Retro/decor/shelter_" + std::string(name) + ".png";
}
// A missing file gives an empty picture instead of a failed load, so callers test the result
// before they set a parameter.
Picture picture_at(const std::string& path) {
    return Picture::exists(path) ? Picture::load(path) : Picture();
}

// What hangs on walls or lies on the floor, and what stands there and turns to whoever looks.
enum class Hangs { east, west, south, north, flat, stands };
// One thing of the dressing. For `stands` the place is the foot on the floor, for all others it is
// the middle of the picture.
struct Piece {
    // Compared with the look, not with the shelter's own level, so a house of level 5 gets the
    // rows marked 3.
    int level;
    const char* name;
    Hangs how;
    Point3 place;
    Size size;
    Colour tint = {};
};
// Rows for walls already stand 0.012 or more inside the wall's plane, and `_dress` adds `OFF_WALL`
// to that. The room is 9 by 7 metres by these numbers: 8.988 is the east wall, 6.988 the south
// one.
constexpr Piece DRESSING[] = {
    {1, "rags", Hangs::south, {0.8, 2.07, -0.12}, {0.9, 0.62}, {0.55f, 0.52f, 0.5f}},
    {1, "mould", Hangs::east, {0.012, 2.3, 5.4}, {1.9, 1.4}, {0.6f, 0.62f, 0.6f}},
    {1, "mould", Hangs::west, {8.988, 2.45, 5.9}, {1.5, 1.1}, {0.55f, 0.58f, 0.55f}},
    {1, "mould", Hangs::south, {6.6, 2.4, 0.012}, {1.7, 1.2}, {0.55f, 0.58f, 0.55f}},
    {1, "stain", Hangs::south, {4.0, 2.35, 0.012}, {1.5, 1.3}, {0.5f, 0.48f, 0.46f}},
    {1, "stain", Hangs::west, {8.988, 2.35, 2.6}, {1.4, 1.3}, {0.5f, 0.48f, 0.46f}},
    {1, "stain", Hangs::north, {1.8, 2.37, 6.988}, {1.6, 1.25}, {0.5f, 0.48f, 0.46f}},
    {1, "crack", Hangs::north, {7.2, 1.2, 6.988}, {1.2, 1.5}, {0.6f, 0.58f, 0.56f}},
    {1, "cobweb", Hangs::north, {0.35, 2.72, 6.988}, {0.9, 0.7}, {0.72f, 0.72f, 0.7f}},
    {1, "cobweb", Hangs::south, {8.62, 2.7, 0.012}, {0.9, 0.7}, {0.72f, 0.72f, 0.7f}},
    {1, "puddle", Hangs::flat, {4.6, 0.008, 2.9}, {1.9, 1.3}, {0.8f, 0.85f, 0.95f}},
    {1, "moss", Hangs::flat, {8.3, 0.008, 6.5}, {1.2, 0.9}, {0.7f, 0.75f, 0.65f}},
    {1, "moss", Hangs::flat, {3.0, 0.008, 0.5}, {0.9, 0.6}, {0.7f, 0.75f, 0.65f}},
    {1, "debris", Hangs::stands, {7.7, 0, 0.45}, {1.3, 0.7}, {0.68f, 0.64f, 0.6f}},
    {1, "debris", Hangs::stands, {2.1, 0, 6.55}, {1.1, 0.6}, {0.6f, 0.56f, 0.52f}},
    {2, "crack", Hangs::north, {2.0, 1.6, 6.988}, {0.9, 1.1}, {0.55f, 0.52f, 0.5f}},
    {2, "cobweb", Hangs::south, {8.62, 2.7, 0.012}, {0.8, 0.6}, {0.6f, 0.6f, 0.58f}},
    {2, "bucket", Hangs::stands, {4.7, 0, 2.85}, {0.5, 0.52}},
    {2, "puddle", Hangs::flat, {4.8, 0.008, 3.05}, {0.9, 0.5}, {0.75f, 0.75f, 0.8f}},
    {2, "firewood", Hangs::stands, {6.75, 0, 0.5}, {0.95, 0.6}},
    {2, "stool", Hangs::stands, {4.6, 0, 5.1}, {0.42, 0.5}},
    {3, "curtains", Hangs::south, {1.25, 1.65, 0.03}, {2.42, 1.72}, {1, 0.95f, 0.88f}},
    {3, "clock", Hangs::north, {7.3, 2.15, 6.988}, {0.52, 0.52}},
    {3, "shelf", Hangs::south, {6.9, 1.75, 0.012}, {1.15, 0.72}},
    {3, "herbs", Hangs::south, {8.25, 2.3, 0.012}, {0.95, 0.72}},
    {3, "coat", Hangs::north, {2.4, 1.32, 6.988}, {0.95, 1.5}},
    {3, "valenki", Hangs::stands, {2.75, 0, 6.72}, {0.5, 0.42}},
    {3, "firewood", Hangs::stands, {6.75, 0, 0.5}, {0.95, 0.6}},
    {3, "stool", Hangs::stands, {4.5, 0, 5.0}, {0.42, 0.5}},
};
// In the order of `Hangs`, whose value is the index here. `stands` is last there and has no
// normal, so it must be dealt with before this is read.
constexpr Point3 NORMALS[] = {EAST, WEST, SOUTH, NORTH, UP};
// Added along the normal, so that a picture doesn't lie in the same plane as what is behind it: a
// stain at x 8.988 that faces west ends up at 8.976.
constexpr double OFF_WALL = 0.012;

// What is seen of the lamp: a wire, a picture of glass or shade, and a glow around it.
struct Fixture {
    const char* name;
    Colour tint;
    Point3 place;
    Size size;
    // Height of the wire's middle and its length. The bulb's reaches from 2.68 - 0.31 = 2.37 to
    // 2.99, just under the ceiling at 3.
    double wire_middle, wire_length;
    double glow_height, glow_side;
    Colour glow;
};
// Begins with the second look, since the first has no lamp: the row is the look less two.
constexpr Fixture FIXTURES[] = {
    {"bulb", {1.25f, 1.12f, 0.95f}, {6.9, 2.28, 4.2}, {0.22, 0.44}, 2.68, 0.62, 2.22, 0.8, {1, 0.75f, 0.42f}},
    {"shade", {1.3f, 1.15f, 0.95f}, {4.5, 2.32, 3.5}, {0.86, 0.72}, 2.78, 0.45, 2.2, 1.2, {1, 0.78f, 0.5f}},
};

// Adds its light to whatever lies behind it.
Finish shining(const char* shader, const Colour& tint, Facing facing = Facing::fixed) {
    // Unlit and without fog, so that neither changes its brightness; that comes from the `power`
    // parameter, which has to be set on the finish afterwards.
    return Finish(
        {.tint = tint, .cover = Cover::added, .facing = facing, .lit = false, .fogged = false, .shader = shader});
}

}

// What `_add_view` needs for one picture of the outside. The stand is given in the room's metres
// and turned into the place's there.
struct retro_shelter::Opening {
    Size size;
    Stand stand;
    // Passed to the shader as it is: -1 for the window in the north wall, 1 for the opening in the
    // south one.
    double outward;
    // Of the opening, along the wall.
    Point3 centre;
    // Set only for the hole in the ceiling, where the view goes upwards.
    bool up = false;
};

bool retro_shelter::applies(std::string_view map, std::string_view room) {
    return map == "shelter" && room == "house";
}

// Sets up what the place needs to be walked in, then adds the house itself. It waits for a frame
// after each of the two stages, so the work isn't done in one go.
Task<> retro_shelter::build_place(RetroKit& kit) {
    RetroPlace& place = kit.place;
    place.progress.emit("Пол, стены и потолок", 0.2);
    place.ambient_sound = "amb_wind.ogg";
    const Rect bounds = place.rect(place.room["bounds"]);
    place.inner_shell = bounds;
    place.inner_height = HEIGHT;
    place.wall_surface = "plaster";
    place.floor_surface = "wood";
    kit.bounds->add_walls(bounds, HEIGHT);
    for (const Value& solid : place.room["solids"].items())
        kit.solid(place.rect(solid), 1, "wood");
    // Must be there before the house is built: `_rebuild` writes the look's ambient light into it,
    // and skips that when there is none.
    place.environment = std::make_shared<Environment>();
    co_await kit.frame();

    place.progress.emit("Мебель и предметы", 0.5);
    auto* shelter = place.add<retro_shelter>(place);
    place.shelter = shelter;
    // A profile set on the place wins; only an empty one makes the house read the live one.
    shelter->build(place.shelter_profile.empty() ? shelter->_live_profile() : place.shelter_profile);
    co_await kit.frame();
}

retro_shelter::retro_shelter(RetroPlace& place) : _place(place) {
    set_name("ShelterHouse");
    set_updating(true);
}

// The origin comes first, because `at` adds it to each place and `_in_light` writes it into each
// finish. The profile must be taken before `_rebuild`, which reads the level from it.
void retro_shelter::build(const Value& profile) {
    _origin = _place.m(shelter_model::rules()["origin_px"]);
    _take(profile);
    _rebuild();
}

// Replaces the whole house, so it can be called again after any change. The order matters: lists
// are emptied before the first `_in_light`, the level is known before any look is asked for, both
// parents exist before their children, and the light is applied once all finishes are listed.
// `_darkness` is kept, so a rebuild at night stays dark.
void retro_shelter::_rebuild() {
    // Both are null the first time. The old things are only marked for removal here; the pointers
    // get new ones below.
    for (Thing* old : {_house, _pieces})
        if (old)
            old->free_later();
    // Without this `_apply_light` would go on setting finishes of the house that was thrown away,
    // and the lists would grow with each rebuild.
    _views.clear();
    _rays.clear();
    _lit.clear();
    _marks.clear();
    // Forgotten together with its name, so that no pointer to a model of the former house is kept.
    _ghost = nullptr;
    _ghost_piece.clear();
    _fire_power = 0;
    _level = shelter_model::level(_profile);
    // Goes through `_in_light`, so it has to come after `_lit.clear()` and after the level is set.
    // The window's frame is drawn with it.
    _kit = _in_light(RetroAssets::cutout(RetroAssets::model_picture_path("shelter_kit"), {0.3f, 0.25f, 0.2f}));
    _house = add<Thing>();
    _house->set_name("House");
    _pieces = add<Thing>();
    _pieces->set_name("Pieces");
    _build_shell();
    _build_views();
    _build_window();
    _build_rays();
    _build_lamps();
    _dress();
    _build_motes();
    _build_pieces();
    _build_marks();
    _apply_light();
    if (_place.environment) {
        _place.environment->ambient = look(_level).room_ambient;
        _place.environment->ambient_energy = look(_level).room_energy;
    }
}

// Takes its place as it is, so callers pass it through `at` first. The parent owns the model.
Model* retro_shelter::_flat(Thing* parent, Size size, const Stand& stand, const Finish& finish) const {
    Model* quad = parent->add<Model>(shapes::quad(size).with(finish), stand.place);
    quad->turn = {stand.pitch, stand.yaw, 0};
    return quad;
}

retro_shelter::Stand retro_shelter::_facing(Point3 place, Point3 normal) {
    // A normal that points up or down has no direction on the ground to turn to, so the picture is
    // laid flat with a fixed yaw. For walls the yaw alone turns it.
    if (std::abs(normal.y) > 0.5)
        return {place, 0, -QUARTER};
    return {place, turn_to_face(normal.ground()), 0};
}

// Makes a copy that uses the room's shader, with the light pictures of the present look, and lists
// it in `_lit`. `_apply_light` reaches only what is listed there, so whatever should darken with
// the room has to be made here. The finish passed in stays unchanged.
Finish retro_shelter::_in_light(const Finish& plain, bool turns) {
    Finish made = plain.copy();
    FinishLook its_look = made.look();
    its_look.shader = "retro_shelter_shell";
    if (turns)
        its_look.facing = Facing::upright;
    made.set_look(std::move(its_look));
    // For the second look these are `shelter_lm1_2` and `shelter_lm2_2`; each is set only if it
    // exists.
    for (const char* light : {"lm1", "lm2"})
        if (const Picture picture = picture_at(set_path(worded("%s_%d", light, look_of(_level)))))
            made.set(light, picture);
    // Tells the shader what it draws: 0 for the shell, 1 for things that stand still, 2 for those
    // that turn to the viewer.
    made.set("thing", turns ? 2 : 1);
    // The room's origin in the place, the same that `at` adds, so the shader can get back to the
    // room's own metres.
    const float corner[] = {static_cast<float>(_origin.x), static_cast<float>(_origin.y),
                            static_cast<float>(_origin.z)};
    made.set("corner", corner);
    _lit.push_back(made);
    return made;
}

void retro_shelter::_build_shell() {
    const Look& own = look(_level);
    Finish walls = _in_light(Finish({.tint = {}}));
    // Overrides the 1 that `_in_light` has just set, so it must come after that call.
    walls.set("thing", 0);
    for (const auto& [parameter, name] :
         {std::pair("wall_tex", own.wall), {"floor_tex", own.floor}, {"ceil_tex", own.ceiling}, {"mould_tex", "mould"}})
        if (const Picture picture = picture_at(set_path(name)))
            walls.set(parameter, picture);
    walls.set("mould", own.mould);
    walls.set("wet", own.wet);
    Model* shell =
        _house->add<Model>(RetroAssets::model(worded("shelter_shell_%d", look_of(_level))).with(walls), at({}));
    shell->set_name("Shell");
}

// Outside ------------------------------------------------------------------------------------------------------------

void retro_shelter::_build_views() {
    // The picture hangs 0.3 outside the north wall and is larger than the panes: it spans x 0.2 to
    // 2.3, while the glass goes from 0.33 to 2.17. This way its edges stay hidden from most
    // angles.
    _add_view({{2.1, 1.5}, {{1.25, 1.65, -0.3}}, -1, {1.25, 0, 0}});
    // Turned by half a circle, since it stands beyond the south wall and has to face back into the
    // room.
    _add_view({{1.1, 2.25}, {{4.1, 1.075, 7.3}, M_PI}, 1, {4.1, 0, 0}});
    // Lies 0.27 above the ceiling, facing down, and reaches 0.3 beyond the hole on each side: 2.2
    // by 2 for the ruin's 1.6 by 1.4.
    if (const Size hole = HOLES[look_of(_level) - 1]; hole.x > 0)
        _add_view({{hole.x + 0.6, hole.y + 0.6}, {raised(HOLE, 3.27), 0, QUARTER}, -1, {HOLE.x, 0, 0}, true});
}

// Hangs one layered picture of the outside behind an opening. The shader puts the layers together;
// here it gets the pictures, the look's weather and where the opening is.
void retro_shelter::_add_view(const Opening& opening) {
    const Look& own = look(_level);
    Finish view({.lit = false, .fogged = false, .shader = "retro_shelter_view"});
    // Only the day's sky differs between looks; the other four pictures are shared.
    const std::pair<const char*, std::string> pictures[] = {{"sky_day", worded("sky_%d", look_of(_level))},
                                                            {"sky_night", "sky_night"},
                                                            {"far_tex", "far"},
                                                            {"mid_tex", "mid"},
                                                            {"near_tex", "near"}};
    for (const auto& [parameter, name] : pictures)
        if (const Picture picture = picture_at(view_path(name)))
            view.set(parameter, picture);
    view.set("rain", own.rain);
    view.set("leaves", own.leaves);
    view.set("fireflies", own.flies);
    view.set("glass", own.glass);
    view.set("grade", own.grade);
    view.set("outward", opening.outward);
    view.set("up_view", opening.up ? 1 : 0);
    const Point3 centre = at(opening.centre);
    const float place[] = {static_cast<float>(centre.x), static_cast<float>(centre.y), static_cast<float>(centre.z)};
    view.set("centre", place);
    view.set("lantern", Point{0.76, 0.42});
    Stand stand = opening.stand;
    stand.place = at(stand.place);
    _flat(_house, opening.size, stand, view);
    // Kept so that `_apply_light` can tell the view how dark it is.
    _views.push_back(view);
}

void retro_shelter::_build_window() {
    Model* frame =
        _house->add<Model>(RetroAssets::model(worded("shelter_window_%d", look_of(_level))), at({1.25, 0.95, -0.14}));
    frame->finish = _kit;
    // The better houses have whole windows; only the ruin gets shards.
    if (look_of(_level) > 1)
        return;
    // What is left of the panes.
    constexpr double X0 = 0.33, X1 = 2.17, Y0 = 1.03, Y1 = 2.27;
    // Triangles in the plane of the frame, four in the corners and one standing on the sill.
    constexpr Point SHARDS[][3] = {{{X0, Y0}, {X0 + 0.34, Y0}, {X0, Y0 + 0.5}},
                                   {{X1, Y1}, {X1 - 0.5, Y1}, {X1, Y1 - 0.34}},
                                   {{X1, Y0}, {X1 - 0.22, Y0}, {X1, Y0 + 0.2}},
                                   {{X0, Y1}, {X0, Y1 - 0.26}, {X0 + 0.2, Y1}},
                                   {{1.21, Y0}, {0.97, Y0}, {1.21, Y0 + 0.3}}};
    Mesh::Part glass{.finish = Finish({.tint = {0.72f, 0.8f, 0.82f, 0.3f}, .cover = Cover::blended, .lit = false})};
    for (const auto& shard : SHARDS)
        for (const Point corner : shard)
            glass.triangles.emplace_back(Point3{corner.x, corner.y, -0.14}, SOUTH, Point{});
    _house->add<Model>(Mesh({glass}, "glass"), at({}));
}

// Light --------------------------------------------------------------------------------------------------------------

void retro_shelter::_build_rays() {
    // One row for each beam from the window; `power` is its strength by day, before darkness
    // lowers it.
    struct Ray {
        int level;
        double height;
        Size size;
        Colour tint;
        double power;
    };
    constexpr Colour WARM{1, 0.72f, 0.36f};
    // The second look has four beams about 0.26 apart in height, the others a single one.
    constexpr Ray RAYS[] = {{1, 1.5, {1.9, 2.8}, {0.72f, 0.78f, 1}, 0.07},
                            {2, 2.13, {1.9, 2.3}, WARM, 0.075},
                            {2, 1.87, {1.9, 2.3}, WARM, 0.075},
                            {2, 1.61, {1.9, 2.3}, WARM, 0.075},
                            {2, 1.36, {1.9, 2.3}, WARM, 0.075},
                            {3, 1.5, {2, 3}, {1, 0.74f, 0.46f}, 0.1}};
    for (const Ray& ray : RAYS)
        if (ray.level == look_of(_level))
            _add_ray({1.35, ray.height, 0}, ray.size, ray.tint, ray.power);
    const Size hole = HOLES[look_of(_level) - 1];
    if (hole.x <= 0)
        return;
    Finish shaft = shining("retro_shelter_ray", look_of(_level) == 1 ? Colour{0.72f, 0.8f, 1} : Colour{1, 0.8f, 0.55f});
    // The power is only noted here; `_apply_light` sets it on the finish at the end of the
    // rebuild.
    _rays.push_back({shaft, 0.11});
    // Two upright pictures that cross at a right angle, so the shaft doesn't vanish when one is
    // seen edge on. For the ruin each is 0.8 * 1.6 = 1.28 wide and as high as the room.
    for (const double yaw : {0.0, QUARTER})
        _flat(_house, {0.8 * hole.x, HEIGHT}, {at(raised(HOLE, HEIGHT / 2)), yaw}, shaft);
}

// Hangs a slanting beam as two pictures with a quarter turn between them, both with one finish and
// so one entry in `_rays`.
void retro_shelter::_add_ray(Point3 from, Size size, const Colour& tint, double power) {
    constexpr double SLANT = -48 * M_PI / 180;
    Finish ray = shining("retro_shelter_ray", tint);
    _rays.push_back({ray, power});
    // `from` is near the upper end, and the middle lies down and into the room by 0.42 of the
    // length. A beam 2.8 long from height 1.5 has its middle 1.176 from the wall, at height 0.324.
    const Point3 middle = at(from + Point3{0, -0.42, 0.42} * size.y);
    _flat(_house, size, {middle, 0, SLANT}, ray);
    _flat(_house, {0.7 * size.y, size.y}, {middle, QUARTER, SLANT}, ray);
}

// The power is set once and not listed in `_rays`, so a glow stays as bright when it gets dark.
// The place must have gone through `at` already.
void retro_shelter::_add_glow(Thing* parent, Point3 place, double side, const Colour& tint, double power) const {
    Finish glow = shining("retro_core_glow", tint, Facing::fully);
    glow.set("power", power);
    _flat(parent, {side, side}, {place}, glow);
}

// Their light is that of the walls.
void retro_shelter::_build_lamps() {
    const int number = look_of(_level);
    if (number < 2)
        return;
    const Fixture& fixture = FIXTURES[number - 2];
    const Finish black({.tint = {0.04f, 0.035f, 0.03f}, .facing = Facing::upright, .lit = false});
    const Point hangs = fixture.place.ground();
    _flat(_house, {0.03, fixture.wire_length}, {at(raised(hangs, fixture.wire_middle))}, black);
    // Wire and glow are made even if this picture is missing.
    if (const std::string path = decor_path(fixture.name); Picture::exists(path))
        _flat(_house, fixture.size, {at(fixture.place)}, RetroAssets::billboard(path, fixture.tint));
    _add_glow(_house, at(raised(hangs, fixture.glow_height)), fixture.glow_side, fixture.glow, 0.4);
}

// Only sets parameters and rebuilds nothing, so it can be called often. Values outside 0 to 1 are
// clamped.
void retro_shelter::set_lighting(double darkness) {
    _darkness = std::clamp(darkness, 0.0, 1.0);
    _apply_light();
}

void retro_shelter::_apply_light() {
    const Look& own = look(_level);
    const auto night = static_cast<float>(_darkness);
    // By full night the sky's colour is multiplied by the bluish factor: the ruin's red goes from
    // 1.75 to 0.56, its blue only from 2.2 to 1.364.
    const Colour sky = own.sky.mixed(own.sky * Colour{0.32f, 0.38f, 0.62f}, night);
    const float dim = 1 - 0.2f * night;
    for (Finish& finish : _lit) {
        finish.set("ambient_colour", own.ambient * Colour{dim, dim, dim});
        finish.set("sky_colour", sky);
        finish.set("lamp_colour", LAMP);
        finish.set("night", _darkness);
    }
    for (Finish& view : _views)
        view.set("night", _darkness);
    // Worked out from the stored power each time, so repeated calls don't add up. At full darkness
    // 15% is left: 0.07 becomes 0.0105.
    for (Ray& ray : _rays)
        ray.finish.set("power", ray.power * (1 - 0.85 * _darkness));
}

// Dressing -----------------------------------------------------------------------------------------------------------

void retro_shelter::_dress() {
    const int number = look_of(_level);
    // All that doesn't turn is one mesh.
    RetroMeshBatch batch;
    // Turns the picture about its own middle first and moves it afterwards; the other way round it
    // would swing about the place's origin.
    const auto lay = [&](Size size, const Stand& stand, const Finish& finish) {
        batch.mesh(finish, shapes::quad(size),
                   Transform3::shift(at(stand.place)) * Transform3::turn({stand.pitch, stand.yaw, 0}));
    };
    for (const Piece& piece : DRESSING) {
        const std::string path = decor_path(piece.name);
        if (piece.level != number || !Picture::exists(path))
            continue;
        // These turn to the viewer, so each needs a model of its own. They are raised by half
        // their height to stand on the floor: the bucket, 0.52 high, has its middle at 0.26.
        if (piece.how == Hangs::stands) {
            _flat(_house, piece.size, {at(piece.place + Point3{0, piece.size.y / 2, 0})},
                  _in_light(RetroAssets::cutout(path, {0.3f, 0.2f, 0.15f}, piece.tint), true));
            continue;
        }
        const Point3 normal = NORMALS[static_cast<size_t>(piece.how)];
        Finish drawn = RetroAssets::cutout(path, {0.2f, 0.15f, 0.1f}, piece.tint);
        // Damp soaked into the wall, which is seen through it.
        if (piece.name == std::string_view("mould") || piece.name == std::string_view("stain")) {
            FinishLook soaked = drawn.look();
            soaked.cover = Cover::blended;
            drawn = Finish(std::move(soaked));
        }
        lay(piece.size, _facing(piece.place + normal * OFF_WALL, normal), _in_light(drawn));
    }
    // The carpet gives its full height of 0.012 itself, without `OFF_WALL`, and the same pitch
    // that `_facing` has for floors.
    if (number == 3)
        lay({4.2, 2.4}, {{4.4, 0.012, 3.5}, 0, -QUARTER},
            _in_light(RetroAssets::cutout("Data/Art/Shelter/carpet_3.png", {0.4f, 0.1f, 0.1f})));
    if (const Mesh dressing = batch.commit("dressing"); !dressing.empty())
        _house->add<Model>(dressing);
    // A clock ticks in the home, just in front of its picture; the other two looks have a hole,
    // and the dripping is heard below it.
    if (number == 3)
        add_hum(*_house, "amb_clock.wav", at({7.3, 2.15, 6.9}), -22, 16);
    else
        add_hum(*_house, "amb_drip.wav", at({HOLE.x, number == 1 ? 0.2 : 0.3, HOLE.y}), number == 1 ? -9 : -15, 16);
}

void retro_shelter::_build_motes() {
    const int number = look_of(_level);
    const bool damp = number == 1;
    // Specks floating in front of the window: fewer and bluish in the ruin, more and golden in the
    // other looks.
    _house->add<Particles>(
        ParticleLook{.count = damp ? 14 : 26,
                     .life = 9,
                     .room = {3, 1.8, 3},
                     .way = {0.2, 0.2, 0.1},
                     .spread = M_PI,
                     .slowest = 0.01,
                     .fastest = 0.05,
                     .pull = {0, -0.002, 0},
                     .size = {0.008, 0.008},
                     .colour = damp ? Colour{0.75f, 0.8f, 0.9f, 0.4f} : Colour{1, 0.82f, 0.55f, 0.65f},
                     .cover = Cover::added,
                     .ahead = 9},
        at({1.8, 1.3, 2.1}));
    const Size hole = HOLES[number - 1];
    if (hole.x <= 0)
        return;
    // Drops from just under the ceiling, over an area that follows the hole: 1.344 by 1.176 for
    // the ruin, and with 14 drops there against 3 in the second look.
    _house->add<Particles>(ParticleLook{.count = damp ? 14 : 3,
                                        .life = 0.72,
                                        .room = {0.84 * hole.x, 0.04, 0.84 * hole.y},
                                        .way = {0, -1, 0},
                                        .slowest = 0.5,
                                        .fastest = 0.8,
                                        .size = {0.012, 0.09},
                                        .colour = {0.72f, 0.8f, 0.95f, 0.7f},
                                        .cover = Cover::added,
                                        .facing = Facing::upright},
                           at(raised(HOLE, 2.95)));
}
