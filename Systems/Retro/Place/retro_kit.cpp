#include "Systems/Retro/Place/retro_kit.h"

#include <charconv>

#include "Data/Models/geometry.h"
#include "Data/Models/told_by_names.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/hash.h"
#include "Platform/Scene/work.h"
#include "Systems/Retro/Place/retro_aloft.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_houses.h"
#include "Systems/Retro/Place/retro_landmarks.h"
#include "Systems/Retro/Place/retro_object_props.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_outposts.h"
#include "Systems/Retro/Place/retro_settlement.h"
#include "Systems/Retro/Place/retro_shadows.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/Place/retro_terrain.h"
#include "Systems/Retro/Place/retro_town.h"
#include "Systems/Retro/Place/retro_trees.h"
#include "Systems/Retro/Place/retro_vehicles.h"
#include "Systems/Retro/Place/retro_yards.h"
#include "Systems/Retro/Rooms/retro_interior.h"

namespace {

// In order of preference: the first one a set has a picture for is taken.
constexpr std::string_view SURFACES[] = {"concrete", "dirt", "grass", "gravel", "wood", "metal"};
// Even a wall drawn as a line blocks.
constexpr double THINNEST = 0.05;

}

// Each builder is handed the kit while the rest are still being made, so a builder's constructor
// may keep the reference but not call on other builders. `place` must stay the first member,
// because the base of the builders reads it at once.
RetroKit::RetroKit(RetroPlace& its_place)
    : place(its_place),
      terrain(std::make_unique<RetroTerrain>(*this)),
      object_props(std::make_unique<RetroObjectProps>(*this)),
      settlement(std::make_unique<RetroSettlement>(*this)),
      houses(std::make_unique<RetroHouses>(*this)),
      town(std::make_unique<RetroTown>(*this)),
      openings(std::make_unique<RetroOpenings>(*this)),
      vehicles(std::make_unique<RetroVehicles>(*this)),
      yards(std::make_unique<RetroYards>(*this)),
      signs(std::make_unique<RetroSigns>(*this)),
      landmarks(std::make_unique<RetroLandmarks>(*this)),
      outposts(std::make_unique<RetroOutposts>(*this)),
      trees(std::make_unique<RetroTrees>(*this)),
      fences(std::make_unique<RetroFences>(*this)),
      bounds(std::make_unique<RetroBounds>(*this)),
      shadows(std::make_unique<RetroShadows>(*this)),
      aloft(std::make_unique<RetroAloft>(*this)),
      interior(std::make_unique<RetroInterior>(*this)) {}

// Defaulted here and not in the header, because the owning pointers need the builders' full types
// to delete them.
RetroKit::~RetroKit() = default;

double RetroKit::px_distance(const Value& rect, Point point) {
    // The far edge is never let below the near one, since `std::clamp` is undefined when its
    // bounds are swapped, as a negative width would do. For a rectangle 10, 10, 20, 5 and the
    // point 40, 12 the nearest point is 30, 12 and the distance 10.
    const double x = rect[0].real(), y = rect[1].real();
    const Point nearest{std::clamp(point.x, x, std::max(x, x + rect[2].real())),
                        std::clamp(point.y, y, std::max(y, y + rect[3].real()))};
    return point.distance(nearest);
}

Finish RetroKit::set_material(std::string_view environment, std::string_view its_surface, std::string_view part,
                              const Colour& tint) const {
    const auto named = [&](const std::string& name) {
        return Picture::exists(RetroAssets::texture_path(name)) ? RetroAssets::surface(name, tint) : Finish();
    };
    // Underground sets have no surface in their names, so they are tried apart from the loop
    // below; if the picture is missing, the ordinary search goes on.
    if (environment.starts_with("underground_"))
        if (const Finish found = named("sets/" + std::string(environment) + "_" + std::string(part)))
            return found;
    // From the nearest match to the most general. A set is searched through all its surfaces
    // before the next one gets its turn, so a wrong surface of the right environment wins over the
    // right surface of "urban".
    for (const std::string& set : {std::string(environment), place.room["environment"].text(), std::string("urban")}) {
        if (set.empty())
            continue;
        const auto with = [&](std::string_view word) {
            return named("sets/" + set + "_" + std::string(word) + "_" + std::string(part));
        };
        if (const Finish found = with(its_surface))
            return found;
        for (const std::string_view word : SURFACES)
            if (const Finish found = with(word))
                return found;
    }
    return {};
}

Finish RetroKit::facade(std::string_view set, std::string_view part, const Finish& otherwise,
                        const Colour& tint) const {
    const std::string name = "sets/" + std::string(set) + "_" + std::string(part);
    // The tint goes on the found picture alone: `otherwise` comes back as it was given, so a
    // caller who wants it coloured must tint it beforehand.
    return Picture::exists(RetroAssets::texture_path(name)) ? RetroAssets::surface(name, tint) : otherwise;
}

Finish RetroKit::snow_roof(const Finish& roof, Random& random) const {
    // The season is asked first, so outside winter the generator doesn't move on and later draws
    // of the same builder shift between seasons. The lot is drawn before the picture is looked
    // for, so a missing picture doesn't change the draws that follow.
    if (place.season != "winter" || random.real() > 0.8)
        return roof;
    constexpr std::string_view SNOW = "sets/ground_snow_main";
    return Picture::exists(RetroAssets::texture_path(SNOW)) ? RetroAssets::surface(SNOW, {0.95f, 0.97f, 1}) : roof;
}

void RetroKit::solid(const Rect& ground, double height, std::string_view made_of) {
    if (visual_only)
        return;
    // Widened evenly about the middle: a wall of 4 by 0 becomes 4 by 0.05, reaching 0.025 to
    // either side of its line.
    const Size size{std::max(ground.width, THINNEST), std::max(ground.height, THINNEST)};
    place.solids.add_box({ground.center() - size / 2, size}, 0, height, made_of);
}

Model* RetroKit::mesh(Mesh shown, Point3 at) {
    if (shown.empty())
        return nullptr;
    Model* model = place.add<Model>(std::move(shown), at);
    // The name is read from the model's own mesh, since `shown` has been moved from by now.
    model->set_name(model->mesh.name());
    return model;
}

void RetroKit::grow_around(const Rect& walls) {
    for (const Side side : SIDES) {
        const WallFace wall = retro_facade::face_of(walls, side);
        // Grass is wanted on the outer side of a wall only, hence `false`.
        verges.push_back({wall.left, wall.right, false});
    }
}

int RetroKit::floors(std::string_view building) const {
    constexpr std::string_view FLOOR = "_floor_";
    int highest = 1;
    for (const auto& [id, its_room] : place.scenes["maps"][place.map_id]["rooms"].entries()) {
        const std::string_view name = id.view();
        // What follows the building's id must begin with the marker at once: for "shop" the room
        // "shop_floor_3" counts, while "shop2_floor_3" doesn't.
        if (!name.starts_with(building) || !name.substr(building.size()).starts_with(FLOOR))
            continue;
        const std::string_view digits = name.substr(building.size() + FLOOR.size());
        int floor = 0;
        // Without digits `floor` stays 0, and the maximum then keeps at least 1. So a building
        // with no such rooms has one storey.
        std::from_chars(digits.data(), digits.data() + digits.size(), floor);
        highest = std::max(highest, floor);
    }
    return highest;
}

const Font& RetroKit::sign_font() {
    static const Font font = Font::load("Data/Font/TverdynPixel.ttf", {.smooth = false});
    return font;
}

Finish RetroKit::track(const Finish& sprite) {
    // The tint is noted as it is now, so a sprite must be handed over while it still has its
    // colour of day. Empty finishes are passed through without being listed.
    if (sprite)
        tracked.push_back({sprite, sprite.look().tint});
    return sprite;
}

Random RetroKit::draws(std::string_view key) {
    // The same key starts the same sequence, so two things that share a key also share their lots.
    return Random(text_hash(key));
}

std::string RetroKit::key(Point metres) {
    // Rounding keeps tiny differences in the sums from changing the lots: 1.5, -2 gives
    // "1500,-2000", and so does 1.5001, -2.
    return std::to_string(std::llround(metres.x * 1000)) + "," + std::to_string(std::llround(metres.y * 1000));
}

std::string RetroKit::key(const Value& pixels) {
    std::string all;
    for (const Value& number : pixels.items())
        all += (all.empty() ? "" : ",") + std::to_string(std::llround(number.real()));
    return all;
}

bool RetroKit::rural(std::string_view environment) {
    return told_by_names::rural(environment);
}

bool RetroKit::lived_in(const Value& room) {
    return room["safe_zone"].boolean() || std::ranges::any_of(room["objects"].items(), geometry::is_person);
}

const std::vector<Colour>& RetroKit::paint() {
    static const std::vector<Colour> colours = {
        {0.62f, 0.8f, 0.6f}, {0.62f, 0.76f, 0.92f}, {0.95f, 0.85f, 0.55f}, {0.85f, 0.66f, 0.55f}, {1, 1, 1}, {1, 1, 1}};
    return colours;
}

void RetroKit::begin_slice() {
    _slice_began = Clock::now();
}

Task<> RetroKit::slice() {
    constexpr double WORK = 0.005;
    // Checked between items only, so one slow item can still overrun. While time is left it
    // returns without waiting.
    if (Clock::now() - _slice_began >= WORK)
        co_await frame();
}

Task<> RetroKit::frame() {
    co_await frames(1);
    // Restarted after the wait, so that time spent outside this work doesn't count against the new
    // slice.
    begin_slice();
}

Task<> RetroKit::read(std::string path) {
    // Whoever needs it reads it himself if it takes longer.
    constexpr int PATIENCE = 60;
    // The path is taken by value because the coroutine still needs it after its waits, when a
    // caller's string might be gone. A missing picture is passed over without a word.
    if (!Picture::exists(path))
        co_return;
    // A picture already held needs no reading; it is still added to `_read`, so that the kit has
    // its own hold on it.
    if (Picture::holds(path)) {
        _read.push_back(Picture::load(path));
        co_return;
    }
    const Running<> reading = place.run([this, path]() -> Task<> {
        std::vector<Image> sizes = co_await work(read_with_smaller, path);
        _read.push_back(Picture::keep(path, std::move(sizes)));
    });
    // Ends as soon as the reading is done, and after 60 frames at the latest, so one slow picture
    // can't hold up the building of the place.
    for (int i = 0; i < PATIENCE && reading.running(); i++)
        co_await frame();
}
