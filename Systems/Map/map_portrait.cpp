#include "Systems/Map/map_portrait.h"

#include "Data/Models/transport_model.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Figures/retro_appearance.h"

namespace {

// Of a portrait's height: his face.
constexpr double FACE = 0.72;

// The upper square of a portrait, the middle one of a vehicle.
Picture square(const Picture& whole, bool vehicle) {
    const Size size = whole.size();
    const double side = std::floor(std::min(size.x, size.y * (vehicle ? 1 : FACE)));
    return whole.part({std::floor((size.x - side) / 2), vehicle ? std::floor((size.y - side) / 2) : 0, side, side});
}

// By the vehicle that he is in; empty on foot.
std::string vehicle_of(const Value& person) {
    const Value vehicle = transport_model::vehicle(person);
    const std::string sheet = transport_model::sheet(vehicle["definition_id"].view());
    return sheet.empty() ? "" : "vehicle/" + sheet;
}

}

map_portrait::map_portrait(double side) {
    set_name("MapPortrait");
    set_least(side, side);
    set_fill(Fill::center, Fill::center);
    set_pointer(Pointer::ignores);
    set_material(Material("map_portrait"));
    update_profile({});
}

void map_portrait::update_profile(const Value& person) {
    const Value& worn = person["equipment"];
    const std::string_view name = person["name"].view();
    if (same(worn, _worn) && name == _name && shown())
        return;
    _worn = worn;
    _name = name;
    const std::string vehicle = vehicle_of(person);
    const std::string look = vehicle.empty() ? retro_appearance::key_of(worn) + "/" + std::string(name) : vehicle;
    if (look == _look)
        return;
    _look = look;
    if (vehicle.empty())
        return set_picture(square(retro_appearance::look_near(worn, name), false));
    if (const RetroSheet sheet = RetroActor::sheet(vehicle))
        set_picture(square(sheet.picture.part(sheet.cell(0, 0)), true));
}

void map_portrait::set_disconnected(bool disconnected) {
    Material shown = material();
    shown.set("disconnected", disconnected ? 1.0 : 0.0);
    if (shown != material())
        set_material(shown);
}
