// enemy.h
// One enemy in a room: where it is, how it feels, what it is about to do. What clients see of it is made in
// records.cpp.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"
#include "Server/Field/habits.h"

struct enemy {
    // How long a body lies about.
    static constexpr double LIES = 120;

    enum class Mood {
        calm,     // strolls about its home
        wary,     // has heard or half seen something, and looks there
        hunting,  // stays about the player and waits for its moment
        aiming,   // the attack is shown; its place is fixed
        rushing,  // runs or flies through that place
        holding,  // has struck, and strikes again whoever stays
        resting,  // out of breath, reloading or stuck: its weak moment
        fleeing,
        returning,
        hidden,  // under the mud
        dead,
        coming,  // the next shape of a boss, not yet awake
    };

    // Its kind and a number, once in a room.
    std::string id;
    // The row of the room's `patrols`, what its group is called, and its place in the group.
    int64_t band = 0;
    std::string group;
    int64_t member = 0;

    Point point;
    Point home;
    int64_t direction = 0;
    bool moving = false;
    int64_t health = 0;

    Mood mood = Mood::calm;
    // When the mood began and when it may end.
    double since = 0;
    double until = 0;
    // Where it wants to go.
    Point goal;
    // The character whom it minds, where there are several.
    std::string prey;
    // Which way round the player it goes: 1 or -1.
    double side = 1;
    // From 0 to 1, how sure it is that somebody is there.
    double notice = 0;

    // The attack that is shown or was the last.
    Point origin;
    Point target;
    double windup_started = 0;
    double windup_end = 0;
    int64_t attacks = 0;
    // How many of the present row are done.
    int64_t done = 0;
    bool struck = false;
    // Since when he has looked at it; 0 while he doesn't.
    double watched_since = 0;

    double died_at = 0;
    // What its body still holds; empty for one that never held anything.
    std::string corpse;
    Value loot;
    // He has been through it: what he left there is at hand.
    bool searched = false;
    // The last of its band that fell: the whole band was its kill.
    bool ended_band = false;
    // The experience that it brought.
    int64_t earned = 0;

    // For how many a great boss is a match by now.
    int64_t fighters = 1;

    // Not kept: follow from group and member.
    Value spec;
    const habit* its = nullptr;
    double hit_radius = 0;

    bool alive() const { return mood != Mood::dead; }
    // Whether it can be seen, hit and bumped into.
    bool is_there() const { return alive() && mood != Mood::hidden && mood != Mood::coming; }
    bool hunts() const {
        return mood == Mood::hunting || mood == Mood::aiming || mood == Mood::rushing || mood == Mood::holding ||
               mood == Mood::resting || mood == Mood::hidden || mood == Mood::coming;
    }
    // Where a leap at the target ends: before it, so that he sees what stands there.
    Point landing() const {
        const Point way = target - origin;
        return target - way.direction() * std::min(its->contact, way.length());
    }
    void feel(Mood next, double now, double seconds = 0) {
        mood = next;
        since = now;
        until = now + seconds;
    }
    // At once, as if nothing had been.
    void go_home(double now);
};

namespace enemies {

// Whether that body, by its id, is a great boss's.
bool is_boss(std::string_view id);
// The members of a group, or the enemy alone, as its definition has them.
std::vector<Value> members(std::string_view enemy);

Value to_value(const enemy& one);
enemy from_value(const Value& row);
// The same as plain bytes: in a fight all of them are written with every step.
void pack(const enemy& one, std::string& bytes);
// Takes the next one from the front of the bytes.
enemy unpack(std::string_view& bytes);
// Fills in what isn't kept; false when the definitions no longer know it.
bool complete(enemy& one);
// Another one fights it.
void match(enemy& one, int64_t fighters);

}
