// What lies around the character and what he carries to see by: bags and crosses with their windows, lamps and goggles.
#include <algorithm>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/vision_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/format.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/field_activities.h"
#include "Systems/Field/field_interactions.h"
#include "Systems/Field/field_motion.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Field/view.h"
#include "Systems/Field/vision_control.h"
#include "Systems/Online/map_players.h"
#include "Systems/Online/player_menu.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/Windows/ground_bag_view.h"
#include "Systems/Retro/Windows/pvp_cross.h"

namespace {

constexpr std::string_view BAG = "bag:", CROSS = "pvp:", PERSON = "player:", CAMP = "camp:";
// One speaks to people from further away than one reaches, but has to look at them.
constexpr double PEOPLE_REACH = 1.6, PERSON_SLACK = 12, PEOPLE_CONE = 0.2793;
// So much further than one reaches, a window stays open.
constexpr double WINDOW_SLACK = 40;
constexpr double DEVICE_VOLUME = -16;

social_service* people() {
    return tree().first<social_service>(social_service::GROUP);
}

}

// Lamps and goggles --------------------------------------------------------------------------------------------------

void view::hold_device(bool held) {
    if (!_devices->visible_in_tree())
        _devices->let_go();
    else if (held)
        _devices->hold();
    else
        _devices->lift();
}

void view::_ask_device(const std::string& action, const Value& payload) {
    if (_commands->halted() || _commands->waits(field_commands::DEVICE))
        return;
    _device_kind = payload["kind"].text();
    _commands->ask(field_commands::DEVICE, action, payload);
}

// With each profile: what the server switched, and what the character has taken off.
void view::_hear_devices() {
    const Value& vision = profile["vision"];
    const int64_t revision = vision["revision"].whole();
    const std::string event = vision["event"].text();
    const bool known = event == "on" || event == "off" || event == "battery" || event == "depleted";
    if (_device_revision >= 0 && revision > _device_revision && known)
        field_sounds::play("device_" + event, DEVICE_VOLUME);
    _device_revision = revision;
    if (vision_model::equipped(profile, _device_kind).is_null())
        _commands->drop({field_commands::DEVICE});
}

// What lies there ----------------------------------------------------------------------------------------------------

Value view::_usable() const {
    if (retro->shelter_active()) {
        const Value aimed = retro->shelter_object(profile);
        return aimed.empty() ? Value::list() : Value::list({aimed});
    }
    Value others = Value::list();
    if (const social_service* social = people())
        for (const Value& bag : social->snapshot()["ground_bags"].items())
            others.add(Value::record({{"id", std::string(BAG) + bag["id"].text()},
                                      {"kind", "bag"},
                                      {"name", "Открыть пакет"},
                                      {"choice_name", "Пакет с вещами"},
                                      {"point", bag["point"]}}));
    if (const Value shard = _activities->shard(); !shard.is_null())
        others.add(shard);
    if (const Value rift = retro->rift_object(); retro->active() && !rift.is_null())
        others.add(rift);
    const Value found = field_interactions::nearby(*canvas, profile, _nearby, others);
    if (!_motion->riding()) {
        if (!found.empty())
            return found;
        const Value person = _person(), next = person.is_null() ? _way_to_camp() : person;
        return next.is_null() ? found : Value::list({next});
    }
    // From the saddle one only leaves.
    Value ways = Value::list();
    for (const Value& object : found.items())
        if (object["kind"].view() == "zone_exit")
            ways.add(object);
    return ways;
}

Value view::_person() const {
    if (!_players || !canvas->encounter.empty() || !retro->active())
        return {};
    const double reach = PEOPLE_REACH * geometry::reach();
    const Value seen = _players->looked_at(canvas->point, retro->forward2d(),
                                           reach + (_nearby.starts_with(PERSON) ? PERSON_SLACK : 0), PEOPLE_CONE);
    if (seen.is_null())
        return {};
    const Value& person = seen["person"];
    const std::string name = person["name"].text("Игрок");
    return Value::record({{"id", std::string(PERSON) + person["id"].text()},
                          {"kind", "player"},
                          {"name", name},
                          {"choice_name", "Игрок: " + name},
                          {"point", seen["point"]},
                          {"person", person}});
}

// Of his own camp nothing is seen from the road: the way to it turns off where he laid it out.
Value view::_way_to_camp() const {
    if (!canvas->encounter.empty() || !world_roads::outdoors(profile))
        return {};
    const Point here = world_roads::profile_point(profile);
    const double reach = workshop_model::data()["camp"]["radius"].real();
    for (const Value& camp : profile["workshop"]["camps"].items())
        if (here.distance(to_point(camp["position"])) <= reach)
            return Value::record({{"id", std::string(CAMP) + camp["id"].text()},
                                  {"kind", "campfire"},
                                  {"name", "Ваш лагерь"},
                                  {"point", to_value(canvas->point)}});
    return {};
}

bool view::_open_person(const std::string& object) {
    if (!object.starts_with(PERSON))
        return false;
    const Value seen = _person();
    if (seen["id"].view() == object && _players->service())
        add<player_menu>(seen["person"], *_players->service());
    return true;
}

// Opens a bag or a cross, or the way to his camp; false for anything else.
bool view::_open_find(const std::string& object) {
    if (object.starts_with(CAMP)) {
        camp_requested.emit(object.substr(CAMP.size()));
        return true;
    }
    if (!object.starts_with(BAG) && !object.starts_with(CROSS))
        return false;
    _close_find();
    _found = object;
    if (object.starts_with(BAG)) {
        auto bag = make<ground_bag_view>();
        bag->bag_id = object.substr(BAG.size());
        bag->profile = profile;
        bag->social = people();
        _find = add(std::move(bag));
    } else {
        auto cross = make<pvp_cross>();
        cross->corpse_id = object.substr(CROSS.size());
        cross->profile = profile;
        cross->server_at = profile["travel"]["updated_at"].real();
        cross->taken.connect(this, [this](const std::string& corpse, const std::vector<std::string>& instances) {
            Value items = Value::list();
            for (const std::string& instance : instances)
                items.add(instance);
            _commands->ask(field_commands::CROSS, "pvp_loot", Value::record({{"corpse_id", corpse}, {"items", items}}));
        });
        _find = add(std::move(cross));
    }
    _find->closed.connect(this, &view::_close_find);
    return true;
}

void view::_close_find() {
    if (_find)
        std::exchange(_find, nullptr)->free_later();
}

// It stays while he stands by it and something is left.
void view::_refresh_find() {
    if (!_find)
        return;
    const double reach = geometry::reach(WINDOW_SLACK);
    const auto lies_near = [&](const Value& list, std::string_view kind) {
        return std::ranges::any_of(list.items(), [&](const Value& one) {
            return std::string(kind) + one["id"].text() == _found &&
                   to_point(one["point"]).distance(canvas->point) <= reach;
        });
    };
    bool stays = false;
    if (auto* bag = dynamic_cast<ground_bag_view*>(_find)) {
        const social_service* social = people();
        stays = social && lies_near(social->snapshot()["ground_bags"], BAG) && bag->refresh(profile);
    } else if (auto* cross = dynamic_cast<pvp_cross*>(_find)) {
        stays = lies_near(pvp_model::crosses(profile, canvas->world_time, canvas->map_id, canvas->room), CROSS) &&
                cross->refresh(profile, profile["travel"]["updated_at"].real());
    }
    if (!stays)
        _close_find();
}
