// field_acoustics.h
// How shots and blasts sound in the field: in the open, in a room, in a basement or in a hangar. Distances are field
// units, results decibels.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace field_acoustics {

struct Profile {
    std::string_view name;
    const char* bus;
    double gain;
    // Shots from farther away aren't heard.
    double range;
    // Of its reverb.
    double wet;
    double room;
    double damping;
    // In seconds.
    double delay;
};

constexpr double SHOT_GAIN_DB = 6;
// From here on a shot is heard as from afar.
constexpr double FAR_FROM = 950;
constexpr double EXPLOSION_RANGE = 3400;

// The name of the place's profile: "open", "room", "basement" or "hangar".
std::string environment(std::string_view map_id, std::string_view room);
// "open" for a name that there isn't.
const Profile& profile(std::string_view name);

// "grenade", "melee", "energy", "suppressed", "shotgun", "smg", "pistol", "rifle" or "automatic".
std::string family(const Value& weapon);
// Which of so many sounds of its family is this weapon's: always the same.
int voice(const Value& weapon, int count);

double gain(std::string_view profile, double distance, bool suppressed);
double explosion_gain(std::string_view profile, double distance);
// Of gas, lightning and the like, wherever they burst.
double blast_gain(double distance);

// Makes the buses that stand for the profiles.
void install();

}
