#include "Data/Models/death_marker.h"

#include <map>
#include <string>
#include <vector>

#include "Data/Models/pvp_model.h"
#include "Platform/Core/json.h"

namespace {

constexpr size_t MOST = 64;

std::string id_text(const Value& id) {
    return id.is_text() ? id.text() : json::write(id);
}

// One marker for each id, in the order in which the ids came first.
class Markers {
public:
    void add(const Value& marker) {
        if (!marker.has("id"))
            return;
        const auto [place, fresh] = _places.try_emplace(id_text(marker["id"]), _markers.size());
        if (fresh)
            _markers.push_back(marker);
        else
            _markers[place->second] = marker;
    }
    void add_all(const Value& markers) {
        for (const Value& marker : markers.items())
            add(marker);
    }
    Value last() const {
        const size_t first = _markers.size() > MOST ? _markers.size() - MOST : 0;
        return Value::list(std::vector<Value>(_markers.begin() + static_cast<std::ptrdiff_t>(first), _markers.end()));
    }

private:
    std::map<std::string, size_t> _places;
    std::vector<Value> _markers;
};

}

Value death_marker::collect(const Value& profile) {
    const Value& adventure = profile["adventure"];
    Markers markers;
    markers.add_all(profile["travel"]["cordon"]["death_markers"]);
    markers.add_all(adventure["encounter"]["field"]["player_deaths"]);
    markers.add(adventure["death_marker"]);
    for (const Value& cross : pvp_model::crosses(profile, 0).items())
        markers.add(Value::record({{"id", "pvp:" + id_text(cross["id"])},
                                   {"map_id", cross["map_id"]},
                                   {"room", cross["room"]},
                                   {"point", cross["point"]},
                                   {"position", Value::list({0, 0})},
                                   {"at", cross["at"].real()},
                                   {"until", cross["until"]}}));
    return markers.last();
}

bool death_marker::visible_at(const Value& marker, double now, std::string_view map, std::string_view room) {
    return marker["map_id"].view() == map && marker["room"].view() == room && marker["at"].real() <= now &&
           now < marker["until"].real() && marker["point"].size() == 2;
}
