#include "Systems/Retro/Place/retro_lighting.h"

#include "Data/Models/told_by_names.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_aloft.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_outdoors.h"
#include "Systems/Retro/Rooms/retro_shelter.h"

namespace {

constexpr Colour LAMP_LIGHT{1, 0.8f, 0.5f}, WINDOW_LIGHT{1, 0.72f, 0.38f};

constexpr size_t MOST_LAMPS = 16;
constexpr double LAMPS_APART = 24, LONGEST_WIRE = 32;
// How high wires hang at the posts and between them.
constexpr double WIRE_HIGH = 6.6, WIRE_LOW = 6.2;

// Dark until its energy is raised; where there is a second picture, only what is bright there shines.
Finish glowing(const Finish& finish, const Colour& glow, const Picture& bright = {}) {
    Finish made = finish.copy();
    FinishLook look = made.look();
    look.glow = glow;
    look.glow_picture = bright;
    look.glow_energy = 0;
    made.set_look(std::move(look));
    return made;
}

Picture picture_of(const std::string& texture) {
    return RetroAssets::texture(RetroAssets::texture_path(texture));
}

bool exists(const std::string& texture) {
    return Picture::exists(RetroAssets::texture_path(texture));
}

bool comes_first(Point a, Point b) {
    return a.x != b.x ? a.x < b.x : a.y < b.y;
}

}

RetroLighting::WindowLook RetroLighting::window_look(const Value& owner) const {
    const Value& map = _place.scenes["maps"][_place.map_id];
    if (told_by_names::in_ruins(map["name"].view()) || told_by_names::in_ruins(owner["name"].view()))
        return {.abandoned = true, .lit = 0};
    const std::string to = owner["to"].text();
    if (!map["rooms"].has(to))
        return {};
    return {.lit = RetroKit::lived_in(RetroPlace::resolve(_place.scenes, _place.map_id, to)) ? 1 : 0.45};
}

Finish RetroLighting::window_glass(std::string_view kind, uint32_t seed, const WindowLook& look) {
    const std::string base = worded("windows/%s_%s_", kind, seed % 2 ? "b" : "a");
    if (!exists(base + "day"))
        return {};
    if (look.abandoned)
        return RetroAssets::surface(base + "broken");
    const Finish day = RetroAssets::surface(base + "day");
    if (seed / 2 % 100 / 100.0 >= look.lit)
        return day;
    const auto known = std::ranges::find(_night_glass, base, &NightGlass::base);
    if (known != _night_glass.end())
        return known->finish;
    const Finish made = glowing(day, {}, picture_of(base + "glow"));
    _night_glass.push_back(
        {.base = base, .finish = made, .day = day.look().picture, .night = picture_of(base + "night")});
    return made;
}

Finish RetroLighting::lit(const Finish& glass) {
    return lit(glass, WINDOW_LIGHT);
}

Finish RetroLighting::lit(const Finish& glass, const Colour& glow) {
    _lit_windows.push_back(glowing(glass, glow));
    return _lit_windows.back();
}

std::string RetroLighting::town_window(std::string_view title, int floors) const {
    const std::string around = _place.room["environment"].text();
    if (around == "military")
        return "military";
    if (around == "factory" || around == "industrial")
        return "factory";
    if (!title.empty() && floors == 1)
        return "shop";
    return floors >= 2 ? "town_old" : "brick_village";
}

void RetroLighting::add_daylight(PointLight* light) {
    _daylight.push_back({.light = light, .energy = light->energy});
}

void RetroLighting::add_daylight(const Finish& window, double energy) {
    _daylight.push_back({.window = window, .energy = energy});
}

void RetroLighting::add_inner_glass(std::string_view base, const Finish& window) {
    _night_glass.push_back({.base = std::string(base),
                            .finish = window,
                            .day = window.look().picture,
                            .night = picture_of(std::string(base) + "night"),
                            .inside = true});
}

void RetroLighting::add_street_lamps() {
    if (!_place.ground->has_mask())
        return;
    const Rect around = _place.rect(_place.room["bounds"]);
    std::vector<Point> spots;
    const auto fits = [&](Point at) {
        return _place.ground->road_at(at) < 0.25 && _place.ground->road_at(at + Point{0, 3}) > 0.6 &&
               !_place.ground->near_solid(at, 1) &&
               std::ranges::all_of(spots, [at](Point other) { return other.distance(at) > LAMPS_APART; });
    };
    for (double y = around.y + 4; y < around.bottom() - 4; y += 4)
        for (double x = around.x + 4; x < around.right() - 4 && spots.size() < MOST_LAMPS; x += 4)
            if (fits({x, y}))
                spots.push_back({x, y});
    RetroMeshBatch batch;
    for (const Point spot : spots)
        add_lamp(spot, batch);
    for (const Point spot : spots) {
        const Point* nearest = nullptr;
        for (const Point& other : spots)
            if (const double away = other.distance(spot); other != spot && away <= LONGEST_WIRE)
                if (!nearest || away < nearest->distance(spot))
                    nearest = &other;
        if (nearest && comes_first(spot, *nearest))
            add_wire(spot, *nearest);
    }
    _kit.mesh(batch.commit("street lamps"));
}

void RetroLighting::add_lamp(Point at, RetroMeshBatch& batch) {
    Point out{0, 1};
    if (_place.ground->has_mask())
        for (const Point side : {Point{0, 1}, {1, 0}, {0, -1}, {-1, 0}})
            if (_place.ground->road_at(at + side * 3) > _place.ground->road_at(at + out * 3) + 0.05)
                out = side;
    const std::string path = RetroAssets::sprite_path("lamp_post");
    const Picture picture = RetroAssets::texture(path);
    const Mesh model = RetroAssets::model("lamp_post");
    if (picture && !model.empty()) {
        const Transform3 turned = Transform3::turn(std::atan2(-out.y, out.x));
        batch.mesh(RetroAssets::cutout(path), model, Transform3::shift(raised(at)) * turned);
    } else if (picture) {
        auto* post = _place.add<Sprite>(picture, raised(at));
        post->set_height(7);
        post->middle = {0.5, 1};
        post->tint = _place.palette.sprite;
        post->join_group("retro_dimmed");
    }
    auto* light = _place.add<PointLight>(raised(at + out * 0.8, 6.4));
    light->colour = LAMP_LIGHT;
    light->range = 13;
    light->energy = 0;
    _lamps.push_back(light);
}

void RetroLighting::add_porch_light(Point3 at) {
    auto* light = _place.add<PointLight>(at);
    light->colour = WINDOW_LIGHT;
    light->range = 5.5;
    light->energy = 0;
    _porch_lights.push_back(light);
}

void RetroLighting::add_wire(Point from, Point to) {
    constexpr int PARTS = 6;
    constexpr Colour BLACK{0.08f, 0.08f, 0.08f, 0.8f};
    if (!_wires)
        _wires = _place.add<Sketch>();
    const auto at = [&](int part) {
        const double share = static_cast<double>(part) / PARTS, bow = 1 - 4 * (share - 0.5) * (share - 0.5);
        return raised(from + (to - from) * share, mix(WIRE_HIGH, WIRE_LOW, bow));
    };
    for (int part = 0; part < PARTS; part++)
        _wires->line(at(part), at(part + 1), BLACK);
}

void RetroLighting::set(double darkness, const WeatherState& weather) {
    if (!_place.environment)
        return;
    if (_place.shelter)
        return _place.shelter->set_lighting(darkness);
    const double murk = weather.kind == "clear" ? 0 : weather.strength;
    if (_place.outdoor)
        _set_sky(darkness, weather, murk);
    for (PointLight* lamp : _lamps)
        lamp->energy = smoothstep(0.35, 0.7, darkness) * 2.4;
    // People light their lamps in bad weather, too.
    const double evening = std::max(smoothstep(0.3, 0.7, darkness), 0.7 * murk);
    for (PointLight* light : _porch_lights)
        light->energy = evening * 2.3;
    for (Finish& window : _lit_windows)
        window.set_glow_energy(evening * 1.4);
    // Rooms are lit before it is dark outside.
    const bool is_dark = darkness > 0.5, is_dusk = weather.now && RetroSkies::night(*weather.now) < 0.5;
    for (NightGlass& glass : _night_glass) {
        const bool by_night = is_dark && !(glass.inside && is_dusk);
        glass.finish.set_picture(by_night && glass.night ? glass.night : glass.day);
        if (!glass.inside)
            glass.finish.set_glow_energy(evening * 1.8);
    }
    const double day = 1 - smoothstep(0.25, 0.75, darkness) * 0.9;
    for (Daylight& source : _daylight) {
        if (source.light)
            source.light->energy = source.energy * day;
        source.window.set_glow_energy(source.energy * day);
    }
    _light_room(darkness);
}

void RetroLighting::set_room_colours(const std::array<Colour, 4>& colours) {
    _room_colours = colours;
    _follows_day = false;
}

void RetroLighting::_light_room(double darkness) {
    struct Hours {
        const char* name;
        Colour day, night;
    };
    constexpr Hours KINDS[] = {{"window_colour", {1.3f, 1.4f, 1.5f}, {0.05f, 0.07f, 0.13f}},
                               {"lamp_colour", {0.4f, 0.3f, 0.15f}, {1.4f, 0.95f, 0.5f}},
                               {"fire_colour", {1.3f, 0.7f, 0.3f}, {2.4f, 1.2f, 0.5f}},
                               {"sun_colour", {2.2f, 1.9f, 1.4f}, {0, 0, 0}}};
    constexpr size_t SUN = 3;
    const auto night = static_cast<float>(smoothstep(0.25, 0.75, darkness));
    // Eyes get used to the dark: one finds furniture and doors without a torch.
    const float moon = _moonlit ? 4 : 1;
    const Colour gain{moon, moon, moon};
    for (size_t i = 0; i < std::size(KINDS); i++) {
        if (_follows_day)
            _room_colours[i] = KINDS[i].day.mixed(KINDS[i].night * gain, night);
        for (Finish& finish : _room_finishes)
            if (i != SUN || finish.look().shader != "retro_sunless")
                finish.set(KINDS[i].name, _room_colours[i]);
    }
    if (_air.lights.empty())
        return;
    // Whoever belongs to the room; the field sees to all others.
    for (Node* child : _place.children())
        if (auto* figure = dynamic_cast<RetroActor*>(child); figure && !figure->hostile && !figure->puppet)
            figure->tint = figure_tint(figure->place.ground());
}

Colour RetroLighting::figure_tint(Point at) const {
    if (_air.lights.empty())
        return {};
    const retro_room_rays::Light here = _air.at(at);
    const auto& [windows, lamps, fire, sun] = _room_colours;
    const auto seen = [&](float Colour::*part) {
        // Nobody is so dark that one wouldn't know him.
        constexpr float LEAST = 0.65f, MOST = 1.15f;
        const float light = windows.*part * here.windows + lamps.*part * here.lamps + fire.*part * here.fire;
        return std::clamp(std::sqrt(light * 1.25f / (1 + light / 4)), LEAST, MOST);
    };
    return {seen(&Colour::r), seen(&Colour::g), seen(&Colour::b)};
}

void RetroLighting::_set_sky(double darkness, const WeatherState& weather, double murk) {
    sky_plan = RetroSkies::plan(darkness, weather, _place.palette);
    const SkyLight& light = sky_plan.light;
    const bool foggy = weather.kind == "fog";
    Environment& around = *_place.environment;
    // Night vision shows the place as it is by day, and as bright as its wearer wants it.
    const bool goggles = weather.vision > 0;
    const double gain = goggles ? weather.vision : 1;
    around.background_energy = (1 - murk * 0.2) * gain;
    around.ambient = light.ambient;
    around.ambient_energy =
        mix(light.ambient_energy * (1 - murk * 0.25), _place.palette.ambient_energy, goggles ? 0.6 : 0) * gain;
    // Dark hours have their middle lower: rain shall not turn black.
    const double day_light = smoothstep(0.8, 0.97, light.sprite * (1 - murk * 0.1));
    around.contrast = mix(mix(1.25, 1.35, smoothstep(0.36, 0.7, light.sprite)), 1.4, day_light);
    around.contrast_middle = mix(0.14, 0.32, day_light);
    // Charred things are dark enough: only what is bright grows brighter.
    if (_kit.burned_place) {
        around.contrast = mix(1.15, 1.4, day_light);
        around.contrast_middle = mix(0.14, 0.04, day_light);
    }
    // Fog holds what little light a night has: trees stand out against it, and it is no black wall.
    const double night_fog = foggy ? murk * (1 - smoothstep(0.36, 0.7, light.sprite)) : 0;
    const auto lifted = static_cast<float>(1 + 1.6 * night_fog);
    around.fog = light.fog * Colour{lifted, lifted, lifted};
    around.fog_density = _place.palette.fog_density * light.density + (foggy ? 0.05 : 0.012) * murk;
    around.fog_on_sky = 0.12 + murk * (foggy ? 0.55 : 0.2);
    const RetroAloft::Gloom* gloom = _kit.aloft->gloom();
    if (gloom) {
        around.ambient_energy *= gloom->around;
        around.background_energy *= gloom->sky;
        around.fog = around.fog.mixed(gloom->fog, static_cast<float>(gloom->fog_share));
        around.contrast = 1.25;
        around.contrast_middle = 0.14;
    }
    _place.ground->set_rain(weather.kind == "rain" ? murk : 0);
    const double sunshine = light.sun_energy * (1 - murk * 0.5) / std::max(_place.palette.sun_energy, 0.01);
    _place.ground->set_shade(std::clamp(sunshine / 1.2 - 0.15, 0.0, 1.0) * (1 - 0.7 * light.glow) *
                             smoothstep(0.4, 0.75, light.sprite));
    _place.outdoors->show_sky(sky_plan, weather.now.value_or(0));
    if (_kit.sun) {
        _kit.sun->colour = light.sun;
        _kit.sun->energy = light.sun_energy * (1 - murk * 0.5) * gain * (gloom ? gloom->sun : 1);
    }
    sprite_light = std::min(1.0, light.sprite * (1 - murk * 0.15) * gain);
    sky_tint = light.tint;
    const auto bright = static_cast<float>(sprite_light);
    const Colour factor = sky_tint * Colour{bright, bright, bright * static_cast<float>(_place.palette.night_blue)};
    for (RetroKit::Tracked& sprite : _kit.tracked)
        sprite.finish.set_tint(sprite.day * factor);
}
