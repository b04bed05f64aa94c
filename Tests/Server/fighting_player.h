// fighting_player.h
// For tests of fights: a character in a room with a few enemies, and a player of simple habits who fights them, a
// command every tenth of a second. Needs no server and no time.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Server/Field/moment.h"

struct fighting_player {
    enum class Habit {
        stands,   // and shoots at whoever is nearest
        moves,    // one way after the other, shooting all the while
        dodges,   // turns aside when an attack is shown
        waits,    // and does nothing at all
        strafes,  // keeps his eyes on the nearest and walks sideways, one way and the other
        knows,    // the same, and turns aside when an attack is shown
        wakes,    // stands until something hurts him, and knows half a second later
    };

    // `enemies` are kinds of `adventure.json`, 500 units away.
    fighting_player(int number, int level, std::string_view weapon, std::vector<std::string_view> enemies);
    // In the middle of a room of the game, whose own enemies have all noticed him.
    fighting_player(int level, std::string_view weapon, std::string_view map, std::string_view room,
                    double seconds_later);

    // Comes up to one of the groups that live in a room of the game, at noon, and has been noticed by it.
    fighting_player(int number, int level, std::string_view weapon, std::string_view map, std::string_view room,
                    int64_t band);

    // There, with the room's enemies at home.
    void stand(Point point);
    // Walks to an object of the room, and through it if it leads on. On the way he shoots only at whoever hunts him.
    // False when he doesn't get there.
    bool go(std::string_view object);
    // The same, but he goes on only when nobody hunts him any more, and binds up his wounds.
    bool go_fighting(std::string_view object, Habit habit, int bandages);
    // Until one side is dead, or for so long.
    void fight(Habit habit, double seconds = 120);

    bool has_won() const;
    // From 0 to 1.
    double health() const;
    int64_t shots() const { return profile["travel"]["cordon"]["shot_id"].whole(); }

    Value profile;
    field_run run;
    double now = 0;
    // When he was hurt first.
    double hurt_at = 0;
    // Where everybody was, for plans.
    std::vector<std::vector<Point>> ways;

private:
    void _arm(int level, std::string_view weapon);
    void _walk(Habit habit);
    void _step(Point way, double speed);
    bool _walk_to(Point goal);
    void _bind_up();
    Point _seen_at(const enemy& target) const;
    void _shoot(bool at_hunters = false);
    const enemy* _nearest(bool hunts = false) const;

    Random _chance;
    // A street without houses in the way.
    std::string _map = "zone_burned_ozerki__razdolye";
    std::string _room = "yard";
    // The group that he has come for; -1 for whoever is there.
    int64_t _band = -1;
    double _ready_at = 0;
    // At whom he shoots.
    std::string _target;
    int _way = 0;
    double _turn_at = 0;
    // What he does about whoever hunts him on his way: without a habit he goes on.
    std::optional<Habit> _stops;
    int _bandages = 0;
    // When the attack began that he has turned from.
    double _seen = 0;
};
