// area_progress.h
// Places that can be searched: what a site key ("map/region" and the like) names, and how far the player got there.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace area_progress {

const Value& world();
// The starter quest, and the site that it is about.
const Value& quest();
std::string quest_site();

// The key without its container.
std::string base_site(std::string_view key);
// What stands at a site; nothing for a key that names none. A wild cell looks at the point, if given.
Value definition(std::string_view key, std::optional<Point> point = {});
// The state of a site where nothing has happened yet.
Value empty(std::string_view key);
// All stored states by site key, containers included.
Value states(const Value& profile);
Value state(const Value& profile, std::string_view key);
// Of a state: nothing is left of what lay there.
bool emptied(const Value& state);
// How long the player searches, by his talent and by what he wears.
double search_seconds(const Value& profile);
// Guardian beaten, searched, and nothing left.
bool complete(const Value& profile, std::string_view key);
bool quest_search_needed(const Value& profile, std::string_view key);
// States that are the same as in a `previous` profile, which was sound, aren't looked through again.
bool valid(const Value& profile, const Value& previous = {});

}
