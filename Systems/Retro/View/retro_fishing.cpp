#include "Systems/Retro/View/retro_fishing.h"

#include "Systems/Field/canvas.h"
#include "Systems/Retro/Place/retro_assets.h"

namespace {

struct Piece {
    double radius, height, up;
    unsigned colour;
};
// Of the float, from the water up. Metres.
constexpr Piece FLOAT[] = {{0.08, 0.15, 0.08, 0xeee5ca},
                           {0.075, 0.1, 0.2, 0xef4025},
                           {0.014, 0.2, 0.33, 0x322b22},
                           {0.027, 0.04, 0.44, 0xff5135}};

// Between three points, the middle one of which only bends it.
Point3 curve(Point3 from, Point3 bend, Point3 to, double share) {
    return from * ((1 - share) * (1 - share)) + bend * (2 * share * (1 - share)) + to * (share * share);
}

// An upright metre laid between two places.
Transform3 between_places(Point3 from, Point3 to) {
    const Point3 way = to - from, up = way.direction();
    const Point3 aside = (std::abs(up.y) < 0.9 ? Point3{0, 1, 0} : Point3{1, 0, 0}).cross(up).direction();
    return {aside, way, aside.cross(up), (from + to) / 2};
}

// One part of a rod stands where its transform says, which no turn and scale could tell as simply.
class RodPart : public Model {
public:
    using Model::Model;
    Transform3 laid;

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override { Model::show(scene, to_world * laid); }
};

}

void retro_fishing::assemble() {
    _float = add<Thing>();
    _float->set_name("FishingFloat");
    for (const Piece& piece : FLOAT) {
        const Mesh body =
            shapes::cylinder({.bottom = piece.radius, .top = piece.radius, .height = piece.height, .sides = 6});
        _float->add<Model>(body.with(Finish({.tint = rgb(piece.colour), .lit = false})), Point3{0, piece.up, 0});
    }
    for (size_t i = 0; i < _rod.size(); i++) {
        const double thin = 0.009 * static_cast<double>(i);
        const Mesh part = shapes::cylinder({.bottom = 0.038 - thin, .top = 0.032 - thin, .height = 1, .sides = 6});
        _rod[i] = add<RodPart>(part.with(RetroAssets::color(i == 0 ? rgb(0x886747) : rgb(0x423e31))));
    }
    _sketch = add<Sketch>();
    _catch = add<Sprite>();
    _catch->facing = Facing::fully;
    set_updating(true);
}

void retro_fishing::update(double) {
    _sketch->clear();
    const bool out = _scene && _scene->out;
    _float->set_visible(out);
    for (Model* part : _rod)
        part->set_visible(out);
    _catch->set_visible(false);
    if (!_scene)
        return;
    if (out)
        _show_line(*_scene);
    _show_ripples(*_scene);
    _show_catch(*_scene);
}

void retro_fishing::_hold_rod(Point3 grip, Point3 middle, Point3 tip) {
    for (size_t i = 0; i < _rod.size(); i++)
        static_cast<RodPart*>(_rod[i])->laid = between_places(curve(grip, middle, tip, static_cast<double>(i) / 3),
                                                              curve(grip, middle, tip, static_cast<double>(i + 1) / 3));
}

Point3 retro_fishing::_float_place(const FishingScene& scene, Point3 tip) const {
    const Point3 water = _at(scene.target);
    const double time = scene.time, flight = scene.flight;
    if (flight < 1)
        return tip + (water - tip) * flight + Point3{0, 2.7 * 4 * flight * (1 - flight), 0};
    if (scene.reeling)
        return water + Point3{std::sin(23 * time) * 0.12, -0.16 + std::sin(17 * time) * 0.04, 0};
    if (scene.bite)
        return water - Point3{0, 0.24 + std::sin(19 * time) * 0.06, 0};
    return water + Point3{0, std::sin(2.2 * time) * 0.035, 0};
}

void retro_fishing::_show_line(const FishingScene& scene) {
    const Point player = _state.point + _state.visual_offset;
    const Point forward = (scene.target - player).direction(), right{-forward.y, forward.x};
    const Point3 grip = _at(player + right * 13 + forward * 8, 1.05);
    const Point3 tip = _at(player + right * 12 + forward * 80, scene.reeling ? 1.56 : 1.7);
    const double shake = std::sin(18 * scene.time) * (scene.reeling ? 0.05 : 0.005);
    _hold_rod(grip, grip + (tip - grip) * 0.55 + Point3{0, 0.1 + shake, 0}, tip);
    _float->place = _float_place(scene, tip);
    const double slack = scene.reeling || scene.flight < 1 ? 0 : scene.bite ? 0.12 : 0.4;
    const Point3 hanging = (tip + _float->place) / 2 - Point3{0, slack, 0};
    for (int i = 0; i < 16; i++)
        _sketch->line(curve(tip, hanging, _float->place, i / 16.0), curve(tip, hanging, _float->place, (i + 1) / 16.0),
                      {0.92f, 0.94f, 0.88f, 0.85f});
}

void retro_fishing::_show_ripples(const FishingScene& scene) {
    for (const FishingScene::Ripple& ripple : scene.ripples) {
        if (ripple.age < 0)
            continue;
        const double share = ripple.age / ripple.life, radius = 8 + ripple.size * share;
        const auto spot = [&](int i) { return _at(ripple.at + Point{radius, 0}.turned(TAU * i / 24), 0.065); };
        for (int i = 0; i < 24; i++)
            _sketch->line(spot(i), spot(i + 1), {0.86f, 0.93f, 1, static_cast<float>(0.7 * (1 - share))});
    }
}

void retro_fishing::_show_catch(const FishingScene& scene) {
    if (scene.caught <= 0 || !scene.catch_icon)
        return;
    const double share = 1 - scene.caught;
    const Point3 start = _at(scene.caught_at), end = _at(_state.point + _state.visual_offset, 1.05);
    _catch->set_visible(true);
    _catch->picture = scene.catch_icon;
    _catch->set_width(0.7);
    _catch->place = start + (end - start) * (1 - (1 - share) * (1 - share)) + Point3{0, 8 * share * (1 - share), 0};
}
