// sparring.h
// How the server's own people fight in the pit: some rush in with a blade, some wait behind a container, some throw
// first. They know only what they see and hear, reload behind cover, and aim as people do: late, and badly at whoever
// runs.
//
// They use their weapons as players do, by `Field/weapons.h`.
#pragma once
#include <string_view>

#include "Server/Field/company.h"

struct sparring {
    enum class Way { shoots, rushes, waits, throws, stands };
    static Way way_of(std::string_view name);

    Way way = Way::shoots;
    // From 0 for whoever learns it today to 1 for a master.
    double skill = 0.5;

    // Where he believes the other one to be, and since when he sees him; 0 for not at all.
    Point believed = {};
    double known_at = -100;
    double sees_since = 0;
    // Where he goes, and when he thinks again.
    Point goal = {};
    double thinks_at = 0;
    double side = 1;
    // When he runs at the other one with his blade.
    double charges_at = 0;
    // Behind cover until then, and his health when he last came out of it.
    double hides_until = 0;
    double came_with = 0;
    // From then on he hides no more.
    double bold_from = 0;
    // Between two bursts.
    double breathes_until = 0;

    // A moment of his. Before the fight he only looks around.
    void live(game& all, character& own, character& foe, bool fights, double now, double seconds);

private:
    void _look(const character& own, const character& foe, double now, double seconds);
    // Whoever has had enough for now gets behind cover.
    void _flinch(const field_moment& moment);
    void _decide(const character& own, double now);
    void _walk(character& own, double now, double seconds);
    // What he begins with.
    void _take_up(field_moment& moment);
    void _use_hands(field_moment& moment, const character& foe);
    bool _throw(field_moment& moment);
    void _strike(field_moment& moment, const character& foe);
};
