#include "Data/Models/server_directory.h"

#include <algorithm>
#include <initializer_list>
#include <limits>
#include <string_view>

#include "Data/Models/checks.h"

namespace {

constexpr size_t MOST_WORLDS = 128;
constexpr size_t LONGEST_DOCUMENT = 16000;
constexpr size_t LONGEST_TEXT = 1600;
constexpr size_t LONGEST_LABEL = 320;
constexpr int64_t NO_BOUND = std::numeric_limits<int64_t>::max();

using Keys = std::initializer_list<std::string_view>;

bool are_documents(const Value& record, Keys keys) {
    return std::ranges::all_of(keys, [&](auto key) { return checks::is_text(record[key], 1, LONGEST_DOCUMENT); });
}

bool valid_rules(const Value& rules) {
    if (!rules["required"].is_boolean() || !are_documents(rules, {"version", "digest", "title", "text"}))
        return false;
    const Value& documents = rules["documents"];
    if (!rules.has("documents"))
        return true;
    // The user agreement, the rules of the game and the privacy policy.
    return documents.is_list() && documents.size() == 3 && std::ranges::all_of(documents.items(), [](const Value& one) {
               return are_documents(one, {"id", "title", "text"});
           });
}

bool valid_character(const Value& character) {
    if (character.is_null())
        return true;
    if (!character["exists"].is_boolean())
        return false;
    return !character["exists"].boolean() ||
           (checks::is_text(character["name"], 0, 64) && character["level"].is_whole(1, 100));
}

bool valid_world(const Value& world) {
    const auto is_text = [&](auto key) { return checks::is_text(world[key], 0, LONGEST_TEXT); };
    const auto is_flag = [&](auto key) { return !world.has(key) || world[key].is_boolean(); };
    const auto is_label = [&](auto key) { return !world.has(key) || checks::is_text(world[key], 0, LONGEST_LABEL); };
    const bool seats_unknown = world.has("online") && world["online"].is_null();
    return checks::is_text(world["id"], 1, 80) &&
           std::ranges::all_of(Keys{"name", "description", "mode", "status"}, is_text) &&
           (seats_unknown || world["online"].is_whole(0, NO_BOUND)) && world["capacity"].is_whole(1, NO_BOUND) &&
           world["available"].is_boolean() && valid_character(world["character"]) &&
           std::ranges::all_of(Keys{"local", "full", "can_rejoin"}, is_flag) &&
           (world["ping_ms"].is_null() || world["ping_ms"].is_whole(0, 600000)) &&
           std::ranges::all_of(Keys{"region", "summary", "language", "created", "illustration"}, is_label);
}

}

bool server_directory::valid(const Value& directory) {
    if (directory.has("rules") && !valid_rules(directory["rules"]))
        return false;
    const Value& worlds = directory["servers"];
    if (!worlds.is_list() || worlds.size() > MOST_WORLDS)
        return false;
    Value seen = Value::record();
    for (const Value& world : worlds.items()) {
        if (!valid_world(world) || seen.has(world["id"].view()))
            return false;
        seen.set(world["id"].view(), true);
    }
    return true;
}
