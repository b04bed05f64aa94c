// run.h
// What the server keeps of the field beside a character's profile: his way, his magazines, the enemies of his room and
// how they feel. It goes back with a refused command, and lies in the store, so that a fight goes on where it stood.
//
// Whoever hunts together shares the enemies: each run holds all of them, and before anybody's command they are taken
// over from whichever run of the group was the last to change them (see company.h).
#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "Server/Field/enemy.h"
#include "Server/Field/fighter.h"

// The pet; without a place while none comes along.
struct follower {
    Point point;
    int64_t direction = 0;
    bool moving = false;
    double attack_at = 0;
};

// What all who hunt together share: whoever changed it last has it for all of them.
struct shared_room {
    std::string map;
    std::string room;
    // The last step that the room has taken, in tenths of a second.
    int64_t step = 0;
    // Since when these enemies have been there, for whoever came first, and how often they have changed since.
    double since = 0;
    int64_t version = 0;
    std::vector<enemy> enemies;
    // By id: when those who were killed are back.
    Value back = Value::record();
};

struct field_run : shared_room {
    // Up to which step his own things have lived, his pet and his grenades.
    int64_t lived = 0;
    // What others have done to him and he hasn't felt yet: rows of company.h.
    Value news = Value::list();
    // When the client last said anything.
    double heard_at = 0;
    // When he came into the room, as long as his client hasn't done anything there: it may still be drawing it.
    double arrived_at = 0;
    // Until then beasts that came to his fire, and men whom he has just made his enemies, only watch him: he gets up.
    double spared_until = 0;
    // When his client was first told of the present fight; 0 while there is none.
    double warned_at = 0;

    trail way;
    // Those who join them when all of this moment is done.
    std::vector<enemy> joining;
    // Rows of the room's `patrols` that he has shot at: those are at peace with him no more.
    Value angered = Value::list();
    // By id: when those whose fall has paid him are back. Until then they pay him nothing again, also where they live
    // for others.
    Value paid = Value::record();
    // Rooms that the character has left, as long as something there is dead: by "map/room".
    Value left = Value::record();

    // The trigger, when it was pulled and last told to be, and when the next shot may leave.
    bool held = false;
    double pulled_at = 0;
    double held_at = 0;
    double next_shot = 0;
    // How far the last shot was heard, until the next step has told everybody.
    double noise = 0;
    // By instance id: cartridges in the magazine, and wear that doesn't count as a percent yet.
    Value loaded = Value::record();
    Value worn = Value::record();

    // What was in his hands before he took a grenade.
    std::string sheathed;

    // Kilometres that nobody has been told of yet.
    double walked = 0;
    double driven = 0;

    follower pet;
    wounds hurt;
    // What a fight has brought so far, told when it is over: points of damage given and taken, and the like.
    Value tally = Value::record();
    // What he must find out himself, by area: where the shard lies, what hangs on his hook.
    Value secrets = Value::record();
    // In older worlds `paid` names only some of them. Never true in the store: a server of then still reads it.
    bool lacks_paid = false;

    Value to_value() const;
    static field_run from_value(const Value& row);
    // As it lies in the store, in plain bytes: it is written with every step.
    std::string to_text() const;
    static field_run from_text(std::string_view text);
    // A slow phone needs so long for a new place: meanwhile nobody notices him.
    static constexpr double ARRIVING = 15;
    // His client opens the field only now.
    void surprise(double now) { spared_until = now + ARRIVING; }
    // He sees the place, and has a few steps before those who surprised him come.
    void walk(double now) {
        constexpr double HEAD_START = 4;
        arrived_at = 0;
        spared_until = std::min(spared_until, now + HEAD_START);
    }
    // Nothing hurts him then, he fires no more, and nobody waits for him.
    bool is_silent(double now) const {
        constexpr double SILENCE = 3;
        return now > heard_at + SILENCE;
    }
    // He shoots, or has no client who needs time: nobody spares him.
    void act() { arrived_at = spared_until = 0; }
    // Nobody attacks him before. What it follows from is kept apart: his first shot ends a surprise, but not the time
    // that his client needs to show him a fight, since whoever searches a box has to look up first. And whoever has
    // just arrived isn't even noticed.
    double safe_until() const {
        constexpr double LOOKS_UP = 1.5;
        return warned_at <= 0 ? std::numeric_limits<double>::infinity() : std::max(warned_at + LOOKS_UP, spared_until);
    }
    // The room's enemies are there, or whoever of them is left.
    void enter(std::string_view new_map, std::string_view new_room, double now);
    // Whoever was away long enough is back.
    void settle(double now);
    // Of several who were in one room the enemies of one count for all: whether his do, and not the other's. Those of
    // whoever is asleep never do.
    bool outranks(const field_run& other) const;
    bool is_asleep(double now) const;
    // A row of `news` comes in.
    void hear(Value row);
    // By id: when those whom he has killed in some room are back.
    Value killed_in(std::string_view some_map, std::string_view some_room) const;
    Value paid_in(std::string_view some_map, std::string_view some_room) const;
    // When a shape of a great boss is back for him, whatever others have killed: an hour after the last that has paid
    // him, be it this one or a later one, and not beside its body.
    double boss_back(std::string_view id) const;
    // Somebody has fallen in a room that he has left: the body lies there when he comes back soon.
    void leave_body(const field_run& there, const enemy& one);
    enemy* find(std::string_view id);
    const enemy* find(std::string_view id) const { return const_cast<field_run*>(this)->find(id); }

private:
    void _leave(double now);
    void _bring_up_to_date();
    std::string _shape(std::string_view enemy, int64_t number, double now) const;
};
