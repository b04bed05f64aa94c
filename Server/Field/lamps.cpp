// A charge stands in the bag, which is long: so it is written every ten seconds, and when something is switched.
#include "Server/Field/lamps.h"

#include <algorithm>

#include "Data/Models/item_catalog.h"
#include "Data/Models/vision_model.h"
#include "Data/Models/workshop_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/areas.h"

namespace {

// Each kind is also a key in the profile's `vision` record, holding the instance id of the device
// that is on, or empty text when it is off.
constexpr const char* KINDS[] = {"nvg", "flashlight"};
constexpr const char* BATTERY = "battery";
constexpr double WRITTEN_EVERY = 10;
// So long a lamp burns on after its owner was last heard of.
constexpr double ALONE = 30;

// The revision rises with each change noted here, and `cordon_battery` compares it to recognise a
// command sent before the last change.
void note(Value& profile, const char* event) {
    profile.set({"vision", "revision"}, profile["vision"]["revision"].whole() + 1);
    profile.set({"vision", "event"}, event);
}

// An item without `charge_seconds` counts as full, with the capacity from its definition.
double charge(const Value& item) {
    return item["charge_seconds"].real(item_catalog::definition_of(item)["vision"]["battery_seconds"].real());
}

void set_charge(Value& profile, Value item, double seconds) {
    item.set("charge_seconds", seconds);
    backpack::replace(profile, item);
}

// Null unless the device now worn is the very one that was switched on, so a swapped lamp doesn't
// inherit the light.
Value lit(const Value& profile, std::string_view kind) {
    const Value item = vision_model::equipped(profile, kind);
    return item.is_record() && profile["vision"][kind] == item["instance_id"] ? item : Value();
}

// Takes off what has burnt since the last time.
void settle(Value& profile, double now) {
    const Value& vision = profile["vision"];
    // Time past the lease is free: with `at` 100, the lease until 130 and now 200, 30 seconds are
    // taken, not 100.
    const double burnt = std::max(0.0, std::min(now, vision["lease_until"].real()) - vision["at"].real());
    bool is_empty = false;
    for (const char* kind : KINDS) {
        const Value item = lit(profile, kind);
        if (item.is_null()) {
            // What was switched on is no longer worn, so it goes out without an event.
            profile.set({"vision", kind}, "");
            continue;
        }
        const double left = std::max(0.0, charge(item) - burnt);
        set_charge(profile, item, left);
        if (left > 0)
            continue;
        profile.set({"vision", kind}, "");
        is_empty = true;
    }
    // Moves on only after `burnt` was worked out, so that no second is taken twice.
    profile.set({"vision", "at"}, now);
    profile.set({"vision", "lease_until"}, now + ALONE);
    if (is_empty)
        note(profile, "depleted");
}

// The lease ends at once in a new record, so the first `settle` takes nothing.
void ensure_record(Value& profile, double now) {
    if (!profile["vision"].is_record())
        profile.set(
            "vision",
            Value::record({{"nvg", ""}, {"flashlight", ""}, {"at", now}, {"lease_until", now}, {"revision", 0}}));
}

// --- The commands

Refusal cordon_device(turn& now) {
    const std::string kind = now.payload["kind"].text();
    if (std::ranges::find(KINDS, kind) == std::end(KINDS) || !now.payload["enabled"].is_boolean())
        return "invalid_payload";
    const Value item = vision_model::equipped(now.profile, kind);
    if (item.is_null())
        return "device_not_equipped";
    ensure_record(now.profile, now.now);
    const bool on = now.payload["enabled"].boolean();
    // Asking for the state it already has succeeds, without a new revision.
    if (on == vision_model::active(now.profile, kind))
        return nullptr;
    if (on && charge(item) <= 0)
        return "battery_empty";
    // Comes before the switch: otherwise a lamp switched on now would pay for the time since `at`,
    // and one switched off would not pay for its last seconds.
    settle(now.profile, now.now);
    // One that has never been switched on doesn't say how full it is.
    if (on && !item.has("charge_seconds"))
        set_charge(now.profile, item, charge(item));
    now.profile.set({"vision", kind}, on ? item["instance_id"] : Value(""));
    note(now.profile, on ? "on" : "off");
    return nullptr;
}

Refusal cordon_battery(turn& now) {
    const std::string kind = now.payload["kind"].text();
    // Two commands with revision 4: the first raises it to 5, the second is refused. A missing
    // revision reads as -1 and never matches, as counting starts at 0.
    ensure_record(now.profile, now.now);
    // Said twice, it takes one battery.
    if (now.payload["revision"].whole(-1) != now.profile["vision"]["revision"].whole())
        return "device_changed";
    settle(now.profile, now.now);
    // Fetched after `settle`, so that its charge is the current one.
    const Value item = vision_model::equipped(now.profile, kind);
    if (item.is_null())
        return "device_not_equipped";
    const double full = item_catalog::definition_of(item)["vision"]["battery_seconds"].real();
    if (charge(item) >= full)
        return "battery_full";
    if (workshop_model::count(now.profile, BATTERY) < 1)
        return "battery_missing";
    // Paid only once every refusal is ruled out.
    backpack::pay(now.profile, BATTERY, 1);
    // Filled up, not added to: what was left in the old battery is lost. A lamp that had gone out
    // stays off until it is switched on.
    set_charge(now.profile, item, full);
    note(now.profile, "battery");
    return nullptr;
}

}

void lamps::go_on(field_moment& moment) {
    const Value& vision = moment.profile["vision"];
    const auto burns = [&](const char* kind) { return !vision[kind].view().empty(); };
    if (!std::ranges::any_of(KINDS, burns))
        return;
    const double burnt = moment.now - vision["at"].real();
    // With 4 seconds left at the last writing, the lamp goes out after 4 and doesn't burn on until
    // the tenth.
    const bool is_empty = std::ranges::any_of(KINDS, [&](const char* kind) {
        const Value item = lit(moment.profile, kind);
        return !item.is_null() && charge(item) <= burnt;
    });
    // Settling also renews the lease, so steps that keep coming never let its 30 seconds run out.
    if (burnt >= WRITTEN_EVERY || is_empty)
        settle(moment.profile, moment.now);
}

// Each row names the refusals its handler can return; the two lists have to stay in step.
Commands lamp_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_device", cordon_device, {"invalid_payload", "device_not_equipped", "battery_empty"}, anything},
        {"cordon_battery",
         cordon_battery,
         {"device_changed", "device_not_equipped", "battery_full", "battery_missing"},
         anything},
    };
    return TABLE;
}
