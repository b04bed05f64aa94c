/*
 * Reads and checks the `pvp` part of a profile. The readers take a missing or malformed part as an
 * empty record, so callers needn't test for it, while `valid` is strict about whatever is present.
 * The last death and the crosses in `loot` have the same shape and share one check. Times are
 * compared with the `now` that the caller passes in.
 */
#include "Data/Models/pvp_model.h"

#include <limits>

#include "Data/Models/checks.h"
#include "Data/Models/points.h"

namespace {

constexpr size_t MOST_ITEMS = 512;

// The largest finite double, so that an infinite value falls outside the range.
constexpr double ANY = std::numeric_limits<double>::max();

// Finite, 0 or more.
bool is_amount(const Value& value) {
    return value.is_number(0, ANY);
}

bool valid_items(const Value& items) {
    if (!items.is_list() || items.size() > MOST_ITEMS)
        return false;
    for (const Value& item : items.items())
        if (!item["instance_id"].is_text() || !item["definition_id"].is_text())
            return false;
    return true;
}

// `person` is the key that names the other player: "killer" in a death, "victim" in loot.
bool valid_cross(const Value& cross, std::string_view person) {
    return cross["id"].is_text() && cross[person].is_text() && cross["map_id"].is_text() && cross["room"].is_text() &&
           is_amount(cross["until"]) && is_point(cross["point"], 0, ANY) && valid_items(cross["items"]);
}

bool valid_loot(const Value& loot) {
    if (!loot.is_list() || loot.size() > pvp_model::CROSSES)
        return false;
    for (const Value& cross : loot.items())
        if (!valid_cross(cross, "victim"))
            return false;
    return true;
}

Value record_or_nothing(const Value& value) {
    return value.is_record() ? value : Value::record();
}

}

Value pvp_model::state(const Value& profile) {
    return record_or_nothing(profile["pvp"]);
}

bool pvp_model::fights(const Value& profile, double now) {
    // The fight is over at the very moment of `combat_until`.
    return state(profile)["combat_until"].real() > now;
}

Value pvp_model::death(const Value& profile) {
    return record_or_nothing(profile["pvp"]["death"]);
}

Value pvp_model::crosses(const Value& profile, double now, std::string_view map_id, std::string_view room) {
    Value standing = Value::list();
    for (const Value& cross : profile["pvp"]["loot"].items()) {
        // A cross that stands until 100 is listed at 99 and gone at 100.
        if (!cross.is_record() || cross["until"].real() <= now)
            continue;
        // Without a map the room is ignored too.
        if (map_id.empty() || (cross["map_id"].view() == map_id && cross["room"].view() == room))
            standing.add(cross);
    }
    return standing;
}

bool pvp_model::valid(const Value& profile) {
    if (!profile.has("pvp"))
        return true;
    const Value& pvp = profile["pvp"];
    if (!pvp.is_record() || !checks::given(pvp, "enabled", false).is_boolean())
        return false;
    // Absent fields pass through their defaults; only a present one of the wrong kind fails the
    // profile.
    for (const char* key : {"since", "combat_until", "seq"})
        if (!is_amount(checks::given(pvp, key, 0)))
            return false;
    for (const char* key : {"hit", "hurt"})
        if (!checks::given(pvp, key, Value::record()).is_record())
            return false;
    return (!pvp.has("death") || valid_cross(pvp["death"], "killer")) && (!pvp.has("loot") || valid_loot(pvp["loot"]));
}
