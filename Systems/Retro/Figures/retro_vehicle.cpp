#include "Systems/Retro/Figures/retro_vehicle.h"

#include "Data/Models/black_market_model.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/number.h"
#include "Platform/Space/model.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_scatter.h"

namespace {

struct Form {
    std::string_view sheet;
    RetroVehicle::Seat seat;
    // Metres from side to side.
    double breadth;
};
constexpr Form FORMS[] = {
    {"lastochka", {-0.3, 0.25, -0.03}, 1.5}, {"pchelka", {-0.37, 0, -0.02}, 0.5}, {"groza", {-0.31, 0, 0}, 2.4},
    {"sokol", {-0.34, 0, 0.02}, 1.6},        {"kometa", {0, 0, 0}, 1.6},          {"muravey", {0, 0, 0.01}, 1.3},
    {"shmel", {0, 0, -0.07}, 1.8},           {"skif", {-0.16, 0.34, -0.2}, 2.5}};
constexpr double TURN_SPEED = 9, ROCK = 0.012;

Form form_of(std::string_view sheet) {
    const auto known = std::ranges::find(FORMS, sheet, &Form::sheet);
    return known == std::end(FORMS) ? Form{sheet, {}, 0} : *known;
}

Colour paint_colour(std::string_view paint) {
    for (const Value& row : black_market_model::data()["palettes"]["paint"].items())
        if (row["id"].view() == paint)
            return Colour::from_hex(row["color"].text());
    return {};
}

}

RetroVehicle::Seat RetroVehicle::seat(std::string_view sheet) {
    return form_of(sheet).seat;
}

RetroVehicle* RetroVehicle::make_vehicle(RetroPlace& place, std::string_view sheet, std::string_view paint) {
    const std::string key = "vehicle/" + std::string(sheet);
    if (sheet.empty() || !place.population->has_pictures(key))
        return nullptr;
    auto vehicle = make<RetroVehicle>();
    vehicle->actor_id = vehicle->_sheet = sheet;
    vehicle->sprite_key = key;
    vehicle->_paint = paint;
    vehicle->height = transport_model::height(sheet);
    vehicle->breadth = form_of(sheet).breadth;
    vehicle->hostile = false;
    vehicle->puppet = true;
    return place.add(std::move(vehicle));
}

void RetroVehicle::assemble() {
    const Mesh model = RetroAssets::model("vehicle_" + _sheet);
    bodiless = !model.empty();
    RetroActor::assemble();
    if (bodiless) {
        _body = add<Model>(model);
        _body->set_name("VehicleBody");
    }
    _paint_body();
}

void RetroVehicle::_paint_body() {
    const Colour paint = paint_colour(_paint);
    if (_body)
        _body->finish =
            above<RetroPlace>()->scatter->prop_material(RetroAssets::model_picture_path("vehicle_" + _sheet), paint);
    const Value& coat = sheets()[sprite_key]["coat"];
    if (_body || _paint.empty() || !coat.is_text())
        return;
    // The picture of the coat is light grey.
    constexpr float GREY = 0.75f;
    _hue = {paint.r / GREY, paint.g / GREY, paint.b / GREY};
    _coats = Picture::load(coat.text());
    if (!_coat)
        _coat = add<Sprite>();
}

void RetroVehicle::_show_coat() {
    if (!_coat)
        return;
    _coat->picture = _coats.part(body->picture.area());
    _coat->tint = body->tint * _hue;
    _coat->cover = body->cover;
    _coat->set_visible(body->visible());
    lay_over_body(*_coat, 0.01);
}

void RetroVehicle::repaint(std::string_view paint) {
    if (paint == _paint)
        return;
    _paint = paint;
    _paint_body();
}

void RetroVehicle::update(double seconds) {
    if (!_body) {
        RetroActor::update(seconds);
        _show_coat();
        return;
    }
    // Its nose is its own +x.
    const double wanted = std::atan2(-facing.y, facing.x), share = std::min(velocity().length() / 6, 1.0);
    _angle =
        std::exchange(_has_turned, true) ? _angle + wrapped(wanted - _angle) * approach(TURN_SPEED, seconds) : wanted;
    _rocking += seconds * (4 + 9 * share);
    _body->turn = {std::sin(0.7 * _rocking) * ROCK * share, _angle, std::sin(_rocking) * ROCK * share};
}
