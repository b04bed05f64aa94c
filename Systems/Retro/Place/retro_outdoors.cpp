#include "Systems/Retro/Place/retro_outdoors.h"

#include "Data/Models/game_data.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_terrain.h"
#include "Systems/Retro/Place/retro_trees.h"

namespace {

// At the horizon the sky is a little lighter than the fog, and what stands there darker.
constexpr double HAZE_LIFT = 1.12f, HORIZON_DARK = 0.66f;
constexpr double BOLT_WIDTH = 0.07;
// Around the room only tall props stand, that far out.
constexpr double AROUND = 15;
// Higher props stand in the way: within the room only on raised ground.
constexpr double LOW = 0.35;

bool is_country(std::string_view biome) {
    return biome == "field" || biome == "forest" || biome == "swamp" || biome == "river";
}

}

Task<> RetroOutdoors::read_sky() {
    // All of them: the weather changes and night falls while one looks.
    for (const char* name :
         {"overcast", "fair", "gloom", "storm", "dawn", "sunset", "night", "blacknight", "vovoz", "bolts", "moon"}) {
        co_await _kit.read(RetroSkies::path(name));
        RetroSkies::texture(name);
    }
    co_await _kit.read(RetroSkies::path(_horizon()));
}

// What stands far away: its own for each kind of place.
std::string RetroOutdoors::_horizon() const {
    const bool rural = RetroKit::rural(_place.room["environment"].view()) || is_country(_kit.biome);
    const Value& own = game_data::parsed("skies.json")["horizons"][_place.map_id];
    return "horizon_" + own.text(rural ? "rural" : "town");
}

std::shared_ptr<Environment> RetroOutdoors::make_environment() {
    const SectorPalette& palette = _place.palette;
    _sky = Finish({.lit = false, .fogged = false, .shader = "retro_sky"});
    _sky.set("sky_a", RetroSkies::texture("overcast"));
    _sky.set("sky_b", RetroSkies::texture("overcast"));
    _sky.set("horizon", RetroSkies::texture(_horizon()));
    _sky.set("bolts", RetroSkies::texture("bolts"));
    _sky.set("moon", RetroSkies::texture("moon"));
    if (palette.sky.empty())
        _sky.set("grade", 0.6);

    auto made = std::make_shared<Environment>();
    made->sky = _sky;
    made->background = palette.fog;
    made->ambient = palette.ambient;
    made->ambient_energy = palette.ambient_energy;
    made->fog = palette.fog;
    made->fog_density = palette.fog_density;
    made->fog_on_sky = 0.12;
    return made;
}

void RetroOutdoors::show_sky(const SkyPlan& plan, double now) {
    const SkyLight& light = plan.light;
    // Weather darkens the clouds, not the fog.
    const auto lifted = [&](double by) {
        const auto factor = static_cast<float>(by / _place.environment->background_energy);
        return light.fog * Colour{factor, factor, factor};
    };
    _sky.set("sky_a", RetroSkies::texture(plan.from));
    _sky.set("sky_b", RetroSkies::texture(plan.to));
    _sky.set("blend", plan.blend);
    _sky.set("wind", RetroSkies::wind(now));
    _sky.set("haze", lifted(HAZE_LIFT));
    _sky.set("horizon_tint", lifted(HORIZON_DARK));
    _sky.set("glow_amount", light.glow);
    _sky.set("glow_color", light.glow_colour);
    _sky.set("view", std::exp(-50 * _place.environment->fog_density));
    _sky.set("stars", light.stars);
    _sky.set("moon_alpha", light.moon);
}

void RetroOutdoors::set_discharge(const DischargeState& charge) {
    if (!_sky)
        return;
    const StrikeState strike = charge.strike.value_or(StrikeState{});
    _sky.set("veins", charge.strength * (0.25 + strike.strength * 1.2));
    _sky.set("flash", charge.flash);
    const std::array bolt = {static_cast<float>(strike.heading), static_cast<float>(charge.strike ? BOLT_WIDTH : 0),
                             static_cast<float>(strike.frame), static_cast<float>(strike.strength)};
    _sky.set("bolt", bolt);
}

Task<> RetroOutdoors::add_biome_props() {
    const Value& all = game_data::parsed("retro_props.json");
    std::vector<Value> specs(all[_kit.biome].items().begin(), all[_kit.biome].items().end());
    if (_place.season == "winter")
        specs.insert(specs.end(), all["snow"].items().begin(), all["snow"].items().end());
    if (specs.empty())
        co_return;
    Random random = RetroKit::draws(_place.map_id + "props");
    const Rect inner = _place.rect(_place.room["bounds"]), outer = inner.grown(AROUND);
    const auto is_free = [&](Point at, const Value& spec) {
        const bool inside = inner.holds(at);
        if (inside ? spec["height"].real() > LOW && !RetroTerrain::contains(_kit.terrain_polygons, at, 1)
                   : spec["shape"].view() != "tall")
            return false;
        if (_place.ground->in_water(at) || _place.ground->planned_ground(at) ||
            std::ranges::any_of(_kit.gate_lanes, [at](const Rect& lane) { return lane.holds(at); }))
            return false;
        return !inside || (_place.ground->road_at(at) <= 0.3 && !_place.ground->near_solid(at, 1.2));
    };
    std::vector<std::vector<Transform3>> places(specs.size());
    const int wanted = static_cast<int>(inner.width * inner.height / 30);
    for (int attempt = 0, placed = 0; attempt < wanted * 6 && placed < wanted; attempt++) {
        if (attempt % 32 == 0)
            co_await _kit.slice();
        const double x = random.real(outer.x, outer.right());
        const Point at{x, random.real(outer.y, outer.bottom())};
        const size_t index = random.next() % specs.size();
        if (!is_free(at, specs[index]))
            continue;
        places[index].push_back(Transform3::shift(raised(at)) * Transform3::scale(random.real(0.85, 1.2)));
        placed++;
    }
    const Colour ash = _kit.burned_place ? Colour{0.5f, 0.46f, 0.44f} : Colour();
    const Colour tint = _place.palette.sprite * Colour{1.04f, 1.04f, 1.03f} * ash;
    for (size_t i = 0; i < specs.size(); i++) {
        if (places[i].empty())
            continue;
        Mesh prop = RetroTrees::standing(specs[i]["texture"].text(), tint, specs[i]["height"].real());
        if (!prop.empty())
            _place.add<Copies>(std::move(prop))->set(std::move(places[i]));
    }
}
