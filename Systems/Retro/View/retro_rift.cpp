#include "Systems/Retro/View/retro_rift.h"

#include "Data/Models/anomaly_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/number.h"
#include "Platform/Scene/timer.h"
#include "Platform/Scene/tween.h"
#include "Platform/Sound/placed_player.h"
#include "Platform/Space/model.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_skies.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// Field units: how far from the player it opens, and the room that it needs.
constexpr double STEP = 340, ROOM = 40;
constexpr double LEAST_LEFT = 30;
constexpr double MIDDLE = 1.6;

Colour colour_of(std::string_view kind) {
    const auto known = std::ranges::find(anomaly_model::KIND_COLORS, kind, &anomaly_model::Tint::id);
    return known == anomaly_model::KIND_COLORS.end() ? rgb(0x7fe36a) : known->colour;
}

std::string name_of(const Value& anomaly) {
    return anomaly_model::rules()["kinds"][anomaly["kind"].view()]["name"].text("аномалия");
}

}

// It is its own light, in the middle of the tear.
RetroRift::RetroRift(std::string kind, Point3 at) : PointLight(at + Point3{0, MIDDLE, 0}), _kind(std::move(kind)) {
    set_name("AnomalyRift");
    colour = colour_of(_kind);
    energy = 0;
    range = 7;
}

void RetroRift::_play(std::string_view file, double level) {
    auto* sound = add<PlacedPlayer>(Sound::load(RetroAssets::sound(file)), "SFX");
    sound->unit = 5;
    sound->range = 45;
    sound->set_level(level);
    sound->play();
}

Mesh RetroRift::tear(const std::string& kind) {
    Finish tear(
        {.cover = Cover::blended, .facing = Facing::upright, .lit = false, .fogged = false, .shader = "retro_tear"});
    tear.set("accent", colour_of(kind));
    tear.set("day_sky", RetroSkies::texture("fair"));
    tear.set("horizon", RetroSkies::texture("horizon_rural"));
    const std::string land = kind == "shore" ? "river" : kind;
    tear.set("soil", RetroAssets::texture(RetroAssets::texture_path("sets/ground_" + land + "_main")));
    return shapes::quad({1.9, 3.1}).with(tear);
}

void RetroRift::assemble() {
    _body = add<Model>(tear(_kind));
    const auto hum = [this](const std::string& file, double unit, double reach, double level) {
        auto* sound = add<PlacedPlayer>(Sound::load(RetroAssets::sound(file)), "SFX");
        sound->unit = unit;
        sound->range = reach;
        sound->set_level(level);
        sound->set_loops(true);
        return sound;
    };
    hum("anomaly_" + _kind + ".ogg", 4, 40, -14)->play();
    _hum = hum("rift_hum.ogg", 2.5, 18, -4);
    _play("rift_open.ogg", 0);
    const auto grow = [this](double share) { _body->scale = {share, share, 1}; };
    const auto shine = [this](double light) { energy = light; };
    tween()
        .slide(0.05, 1.0, 0.75, grow, Curve::back_out)
        .with()
        .slide(0.0, 5.0, 0.25, shine)
        .slide(5.0, 0.9, 0.9, shine);
    after(1.35, [this] {
        if (_hum)
            _hum->play();
    });
}

void RetroRift::collapse() {
    // One that falls shut at once never hums.
    std::exchange(_hum, nullptr)->stop();
    _play("rift_close.ogg", 2);
    const auto grow = [this](double share) { _body->scale = {share, share, 1}; };
    const auto shine = [this](double light) { energy = light; };
    tween()
        .slide(1.0, 1.25, 0.35, grow, Curve::sine_in_out)
        .slide(1.25, 0.02, 0.5, grow, Curve::back_in)
        .with()
        .slide(energy, 0.4, 0.8, shine)
        .slide(0.4, 6.0, 0.06, shine)
        .slide(6.0, 0.0, 0.5, shine)
        .wait(1)
        .call([this] { free_later(); });
}

// Which and where -----------------------------------------------------------------------------------------------------

Value retro_rifts::_anomaly() const {
    const ::canvas& state = *_field.canvas;
    const Value& profile = state.profile();
    if (state.room != "yard" || state.map_id == "world" || state.encounter.is_record() || profile.empty())
        return {};
    const Point here = world_roads::profile_point(profile);
    const Value& sector = world_geometry::sector_at(here)["id"];
    double nearest = anomaly_model::rules()["entry_radius_3d"].real(0.2);
    Value best;
    for (const Value& row : anomaly_model::active(state.world_time).items()) {
        const double away = to_point(row["position"]).distance(here);
        if (row["sector"] == sector && row["expires_at"].real() - state.world_time > LEAST_LEFT && away <= nearest) {
            nearest = away;
            best = row;
        }
    }
    return best;
}

Point retro_rifts::spot(Point point, std::string_view map, const Value& anomaly) {
    // A few steps along a road lead far on the map of the world.
    const double reach = anomaly_model::rules()["entry_radius_3d"].real();
    const auto leads_in = [&](Point at) {
        return world_roads::world_point(map, at).distance(to_point(anomaly["position"])) <= reach;
    };
    const geometry::Walls& walls = geometry::walls("yard", map);
    for (const double steps : {1.0, 1.5, 0.7, 2.0})
        for (int turn = 0; turn < 12; turn++) {
            const Point at = point + Point{STEP * steps, 0}.turned(turn * PI / 6);
            if (leads_in(at) && geometry::clear(at, walls, geometry::Body::walker, ROOM))
                return at;
        }
    return point + Point{STEP / 2, 0};
}

void retro_rifts::update(double seconds) {
    if ((_until_look -= seconds) > 0)
        return;
    _until_look = 1;
    const Value found = _anomaly();
    RetroRift* rift = _rift.get();
    if (!found.is_null() && rift && found["id"] == _row["id"])
        return;
    if (rift)
        rift->collapse();
    _rift = nullptr;
    _row = found;
    if (found.is_null())
        return;
    _spot = spot(_field.canvas->point, _field.canvas->map_id, found);
    _rift = _field.place()->add<RetroRift>(found["kind"].text(), raised(_spot * _field.place()->mpp));
    // It is no news to somebody who comes out of a house.
    if (found["id"] != std::exchange(_told, found["id"]))
        _field.noted.emit("Рядом открылся разлом: " + name_of(found), 5, true);
}

Value retro_rifts::object() const {
    if (_row.is_null() || !_rift.get())
        return {};
    return Value::record({{"id", "rift"},
                          {"kind", "rift"},
                          {"anomaly_id", _row["id"]},
                          {"name", "Войти в разлом · " + name_of(_row)},
                          {"point", to_value(_spot)}});
}
