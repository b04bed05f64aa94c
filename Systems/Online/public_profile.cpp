#include "Systems/Online/public_profile.h"

#include "Data/Models/travel_model.h"

PublicProfile::PublicProfile(const Value& person, const Value& snapshot, const Value& own)
    : id(person["id"].text()), name(person["name"].text("Выживший")), level(person["level"].whole(1)) {
    const auto take_from = [this](const Value& list) {
        bool found = false;
        for (const Value& entry : list.items())
            if (entry["id"].view() == id) {
                _take(entry);
                found = true;
            }
        return found;
    };
    is_friend = take_from(snapshot["friends"]);
    const Value& self = snapshot["self"];
    is_self = !id.empty() && self["id"].view() == id;
    if (is_self)
        _take(self);
    take_from(snapshot["players"]);
    take_from(snapshot["group"]["members"]);
    if (!is_self || own.empty())
        return;
    equipment = own["equipment"].is_record() ? own["equipment"] : Value::record();
    map = own["travel"]["map_id"].text();
}

// The group knows more than the eyes, and those more than the list of friends: later entries win.
void PublicProfile::_take(const Value& entry) {
    name = entry["name"].text(name);
    level = entry["level"].whole(level);
    map = entry["map_id"].text(map);
    if (entry.has("online"))
        online = entry["online"].boolean();
    if (entry.has("distance_km"))
        distance = entry["distance_km"].real();
    if (entry["equipment"].is_record())
        equipment = entry["equipment"];
}

std::string PublicProfile::region() const {
    return region(map);
}

std::string PublicProfile::region(const Value& map) {
    return travel_model::map_definition(map.view())["name"].text(map.text());
}
