// player_profile.h
// The server's record of one character: its equipment slots, its name, and the check that every profile passes
// before anything else of the client sees it.
#pragma once
#include <array>
#include <string_view>

#include "Platform/Core/value.h"

namespace player_profile {

inline constexpr std::array<std::string_view, 15> EQUIPMENT_SLOTS = {
    "head",     "face",     "chest",   "legs",           "feet",
    "hands",    "backpack", "armor",   "primary_weapon", "secondary_weapon",
    "device_1", "melee",    "grenade", "transport",      "night_vision",
};

// `ok`, the stripped `name`, and the `error` that the player reads.
Value validate_display_name(std::string_view name);

// Whether somebody with this equipment may wear the item there: goggles may sit on the head while their own place is
// free.
bool fits(const Value& equipment, const Value& item, std::string_view slot);

// Whether a profile can be used. With the `previous` profile of the same character and the set of top-level keys
// that `changed` (a record, as `profile_patch::apply` fills it), only what these keys touch is checked again.
bool is_valid(const Value& profile, const Value& previous = {}, const Value& changed = {});
// The key whose check fails; empty for a valid profile.
std::string_view fault(const Value& profile, const Value& previous = {}, const Value& changed = {});
// Says in the log who had to refuse whom, and for what part of him: "travel/cordon/drive". Finding it takes long: of
// many refusals only the first are looked into.
void tell_fault(std::string_view event, const Value& profile, const Value& previous = {}, const Value& changed = {});

}
