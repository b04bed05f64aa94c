#include "Systems/Field/ambient_camps.h"

#include <cmath>

#include "Data/Models/ambient_life.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Systems/Field/canvas.h"
#include "Systems/Settings/runtime_settings.h"

void ambient_camps::assemble() {
    runtime_settings::hear(this, runtime_settings::About::graphics, &ambient_camps::refresh_preferences);
    refresh_preferences();
}

void ambient_camps::refresh_preferences() {
    _quality = ambient_life::quality(static_cast<int>(runtime_settings::setting("graphics_quality").whole()));
}

void ambient_camps::clear() {
    camps = {};
    seats.clear();
    members.clear();
    shown.clear();
    _pools.clear();
}

void ambient_camps::configure(const ::canvas& host) {
    const std::string place = host.place();
    if (place == _place)
        return;
    _place = place;
    clear();
    camps = geometry::room_data(host.room, host.map_id)["camps"];
    for (size_t i = 0; i < camps.size(); i++) {
        const Value& camp = camps[i];
        _pools.push_back(ambient_life::exchanges(camp));
        members.emplace_back();
        for (const Value& spec : camp["seats"].items()) {
            const Point at = to_point(spec["at"]);
            const Point looks_at = to_point(spec["face"], to_point(camp["fire"]));
            members.back().push_back(seats.size());
            seats.push_back(
                {i, spec, at, spec.has("facing") ? PI / 2 + spec["facing"].real() * PI / 4 : (looks_at - at).angle()});
        }
    }
}

void ambient_camps::advance(const ::canvas& host) {
    if (seats.empty())
        return;
    if (!_quality["bubbles"].boolean()) {
        shown.clear();
        return;
    }
    for (size_t i = 0; i < camps.size(); i++) {
        Value line = ambient_life::line_at(camps[i], host.world_time, _pools[i]);
        if (line.empty())
            shown.erase(i);
        else
            shown[i] = std::move(line);
    }
}

bool ambient_camps::gone(const ::canvas& host, const Value& camp, const Value& spec) const {
    const Value& lair = camp["lair"];
    if (lair.empty())
        return false;
    if (spec.has("enemy"))
        return campaign_model::lair_beaten(host.campaign, lair);
    return spec["captive"].boolean() && campaign_model::lair_freed(host.campaign, lair);
}

bool ambient_camps::burns(const ::canvas& host, const Value& camp) const {
    return !camp["own"].boolean() || host.world_time < own_fire_until;
}

std::vector<ambient_camps::Fire> ambient_camps::lights(const ::canvas& host) const {
    std::vector<Fire> fires;
    const double time = host.world_time;
    for (const Value& camp : camps.items()) {
        if (!burns(host, camp))
            continue;
        const Point fire = to_point(camp["fire"]);
        const double energy = 0.9 + 0.06 * std::sin(7.3 * time + fire.x) + 0.04 * std::sin(11.1 * time);
        fires.push_back({fire, camp["light"].real(240), energy, Colour{1, 0.62f, 0.3f}});
    }
    return fires;
}
