// moment.h
// One character's field at one moment: what a command changes there, and what time changes.
#pragma once
#include <vector>

#include "Platform/Core/random.h"
#include "Platform/Core/value.h"
#include "Server/Field/run.h"

class company;

struct field_moment {
    Value& profile;
    field_run& run;
    double now = 0;
    // Hits of this moment, for the client to show.
    std::vector<Value> events = {};
    // The others in the room; null where nobody else counts.
    company* with = nullptr;

    const Value& cordon() const { return profile["travel"]["cordon"]; }
    void set(std::string_view key, Value value) { profile.set({"travel", "cordon", key}, std::move(value)); }
    // The same draws whenever the same thing happens to the same character again.
    Random chance(std::string_view what, int64_t number) const;
};

namespace field {

// Whether enemies live where the character is.
bool lives(const Value& profile);
// Whether it is that of a fighter in the pit, where there is nothing but the other one.
bool is_duel(const Value& profile);
// The enemies of the room that he is in now.
void follow(field_moment& moment);
// Brings the room up to now. What the client learns of it is written by `show`.
void go_on(field_moment& moment);

// An enemy loses health by a hit of the character or of something of his.
struct Wound {
    int64_t damage = 0;
    bool critical = false;
    bool blocked = false;
    Point impact;
    std::string weapon;
    // What hurt it when it wasn't a shot or a blow: "grenade", "pet".
    std::string source;
};
void wound(field_moment& moment, enemy& one, const Wound& wound);
void fall(field_moment& moment, enemy& one);
// What the fall of a band brings him: loot on its body, experience, and a deed.
void gain(field_moment& moment, enemy& one);
// The last of a band has fallen: the whole band counts as one kill.
void killed(field_moment& moment, enemy& one);
// What so much damage does to him besides.
void feel(field_moment& moment, int64_t damage);
// The character is hit with so many full damages of the enemy.
void strike(field_moment& moment, const enemy& one, double hits, Random& chance);

// Reports what a fight has brought.
void tell_deeds(field_moment& moment);
// Ends a fight at once: all enemies are at home. False when there is none.
bool break_off(field_moment& moment);

// Puts a row into a short list of the latest, in the place of the oldest one: the others needn't be told again.
void keep_latest(Value& list, int64_t number, Value row);

// Writes weapon, population or fight into the profile, as they are now.
void show(field_moment& moment);
// The population alone.
void show_population(field_moment& moment);

}
