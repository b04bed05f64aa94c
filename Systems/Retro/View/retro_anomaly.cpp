#include "Systems/Retro/View/retro_anomaly.h"

#include "Data/Models/anomaly_model.h"
#include "Platform/Core/number.h"
#include "Platform/Space/lights.h"
#include "Systems/Field/canvas.h"

namespace {

// Pictures that stay free for what matters more than motes.
constexpr size_t KEPT_FREE = 4;

Picture glow() {
    return Picture::load("Data/Art/UI/Masks/radial_glow.png");
}

// Without the stone that it grew on: the bag shows that.
Picture crystal() {
    return Picture::load("Data/Art/Retro/icons/free_shard.png");
}

float part(double share) {
    return static_cast<float>(share);
}

}

void retro_anomaly::assemble() {
    retro_effect_batch::assemble();
    _lamp = add<PointLight>();
    _lamp->range = 13;
    set_updating(true);
}

// A little before him and to the right: from right below his eyes the beam would be a line through the whole picture.
Point3 retro_anomaly::_hand() const {
    constexpr Point REACH{0.6, 0.3};
    return at(_state.point + _state.visual_offset, 1.25) + raised(REACH.turned(_state.aim_angle), 0);
}

void retro_anomaly::update(double) {
    begin_frame();
    _lamp->energy = 0;
    if (_scene) {
        const AnomalyScene& scene = *_scene;
        const auto known = std::ranges::find(anomaly_model::KIND_COLORS, scene.kind, &anomaly_model::Tint::id);
        _tint = known == anomaly_model::KIND_COLORS.end() ? rgb(0x7fe36a) : known->colour;
        if (scene.shard)
            _show_shard(scene);
        if (scene.gone > 0)
            _show_gone(scene);
        for (const AnomalyScene::Arc& arc : scene.arcs)
            effect("anomaly", std::min(5, static_cast<int>(arc.age / arc.life * 6)), at(arc.from, 0.6),
                   arc.length * mpp);
        for (const AnomalyScene::Ring& one : scene.rings) {
            const double share = one.age / one.life;
            ring(one.at, 20 + 160 * share, _tint.with_alpha(part(0.6 * (1 - share))));
        }
        for (const AnomalyScene::Mote& mote : scene.motes)
            if (sprites_left() > KEPT_FREE && mote.fade > 0.01)
                _show_mote(scene, mote);
    }
    end_frame();
}

void retro_anomaly::_show_shard(const AnomalyScene& scene) {
    _shard = scene.shard_color;
    const Point3 place = at(scene.shard->point, 1.4 + 0.18 * std::sin(2 * scene.time));
    const double pulse = 1 + 0.12 * std::sin(3 * scene.time);
    sprite(glow(), place, 2.2 * pulse, {}, scene.shard_color.with_alpha(0.35f));
    sprite(crystal(), place, 1.1, {}, _shard.lightened(0.55f));
    _lamp->place = place;
    _lamp->colour = _shard;
    _lamp->energy = 2.6 * pulse;
    if (!scene.capturing)
        return;
    line(_hand(), place, scene.shard_color.lightened(0.5f).with_alpha(0.8f));
    const Point3 above{0, 0.03, 0};
    line(_hand() + above, place + above, scene.shard_color.with_alpha(0.4f));
}

void retro_anomaly::_show_gone(const AnomalyScene& scene) {
    Point3 place = at(scene.gone_at, 1.4);
    // Fast at first.
    if (scene.captured)
        place += (_hand() - place) * (1 - std::pow(scene.gone, 2.5));
    sprite(crystal(), place, 1.1 * std::max(0.2, scene.gone), {}, _shard.lightened(0.55f).with_alpha(part(scene.gone)));
}

void retro_anomaly::_show_mote(const AnomalyScene& scene, const AnomalyScene::Mote& mote) {
    const Point3 place = at(mote.at, 0.3 + std::fmod(mote.seed * 0.8, 2.2) + mote.lift * mpp);
    const float fade = part(mote.fade);
    if (scene.kind == "forest" && static_cast<int64_t>(mote.seed * 10) % 5 == 0) {
        const double turned = 2 * scene.time + mote.seed;
        const Point3 way = Point3{std::sin(turned), 0.5, std::cos(turned)} * 0.12;
        line(place - way, place + way, {0.45f, 0.36f, 0.18f, fade});
    } else if (scene.kind == "forest") {
        sprite(glow(), place, 0.16 * mote.size, {}, _tint.lightened(0.4f).with_alpha(fade));
    } else if (scene.kind == "field") {
        sprite(glow(), place, 0.1 * mote.size, {}, {1, 0.95f, 0.6f, fade});
    } else if (scene.kind == "road") {
        for (const Point3 way : {Point3{0.055, 0, 0}, {0, 0.055, 0}, {0, 0, 0.055}})
            line(place - way, place + way, {0.28f, 0.25f, 0.22f, fade});
    } else if (scene.kind == "shore") {
        sprite(glow(), place, 3.2 * mote.size, {}, _tint.lightened(0.5f).with_alpha(0.12f * fade));
    }
}
