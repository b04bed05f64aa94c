#include "Data/Models/transport_model.h"

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"

namespace {

const Value& entry(std::string_view vehicle) {
    return transport_model::data()["vehicles"][vehicle];
}

}

const Value& transport_model::data() {
    static const Value& parsed = game_data::parsed("transport.json");
    return parsed;
}

Value transport_model::vehicle_rules(const Value& item) {
    Value rules = data();
    rules.merge(entry(item_catalog::definition_of(item)["vehicle"].view()));
    return rules;
}

Value transport_model::rules(const Value& profile) {
    return vehicle_rules(vehicle(profile));
}

bool transport_model::needs_fuel(const Value& rules) {
    return rules["liters_per_km"].real() > 0;
}

Value transport_model::vehicle(const Value& profile) {
    const Value& worn = profile["equipment"]["transport"];
    if (!worn.is_record())
        return {};
    for (const Value& item : profile["inventory"].items())
        if (item["instance_id"] == worn["instance_id"] && item_catalog::definition_of(item).has("vehicle"))
            return item;
    return {};
}

bool transport_model::available(const Value& profile) {
    return profile["travel"]["map_id"].view() == "world" && vehicle(profile).is_record();
}

double transport_model::fuel(const Value& profile) {
    return vehicle(profile)["fuel_liters"].real();
}

double transport_model::can_liters(const Value& item) {
    const Value& nominal = item_catalog::definition_of(item)["fuel_liters"];
    return nominal.is_number() ? item["fuel_liters"].real(nominal.real()) : 0;
}

double transport_model::supply(const Value& profile) {
    double liters = 0;
    for (const Value& item : profile["inventory"].items())
        liters += can_liters(item) * item["quantity"].real(1);
    return liters;
}

std::string transport_model::item_name(const Value& item) {
    if (item_catalog::definition_of(item).has("fuel_liters"))
        return worded("Канистра с бензином · %s л", short_decimals(can_liters(item), 2));
    return item_catalog::definition_of(item)["name"].text("Предмет");
}

std::string transport_model::sheet(std::string_view definition_id) {
    return item_catalog::peek(definition_id)["vehicle"].text();
}

std::string transport_model::seat(std::string_view definition_id) {
    const std::string vehicle = sheet(definition_id);
    return entry(vehicle)["fpv"].text(vehicle);
}

double transport_model::height(std::string_view vehicle) {
    return entry(vehicle)["height"].real(1.9);
}

bool transport_model::closed(std::string_view vehicle) {
    const std::string seat = entry(vehicle)["fpv"].text(vehicle);
    return seat == "car" || seat == "truck" || seat == "armor" || seat == "tractor";
}
