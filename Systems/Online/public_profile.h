// public_profile.h
// What this player knows of somebody at this moment, put together from all that the social snapshot says of him.
//
// Where he is and how he looks is only known of friends, of who is near, and within the group.
#pragma once
#include <optional>
#include <string>

#include "Platform/Core/value.h"

struct PublicProfile {
    // `person` has at least an id, and his name and level as they were known last. `own` is the player's own profile.
    PublicProfile(const Value& person, const Value& snapshot, const Value& own);

    std::string id;
    std::string name;
    int64_t level = 1;
    std::optional<bool> online;
    std::string map;
    std::optional<double> distance;
    // By slot; null when his looks aren't known.
    Value equipment;
    bool is_friend = false;
    bool is_self = false;

    // The name of the map; empty when it isn't known.
    std::string region() const;
    static std::string region(const Value& map);

private:
    void _take(const Value& entry);
};
