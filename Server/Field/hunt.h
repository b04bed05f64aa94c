// hunt.h
// One step of a room's life: what its enemies perceive, whom of those in it they go for, how they attack.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Data/Models/geometry.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/random.h"
#include "Server/Field/enemy.h"

// What can be perceived of a player at one moment.
struct quarry {
    // The character; needed only where there are several.
    std::string id = {};
    Point point;
    // Units a second.
    Point velocity;
    // Radians a second, for whoever goes round something.
    double bend = 0;
    double aim = 0;
    bool stands = false;
    int64_t level = 1;
    bool running = false;
    bool reloading = false;
    // How far his lamp shines; 0 for none.
    double shines = 0;
    // How far off his last shot was heard in this step; 0 for none.
    double noise = 0;
    // He has shot lately.
    bool fights = false;

    // --- What else may keep enemies from him: see `hunt::_stance`

    bool has_fallen = false;
    // His client has said nothing for a while, or may still be drawing the place.
    bool is_silent = false;
    bool arrives = false;
    double safe_until = 0;
    // Rows of the room's `patrols` with whom he has come to terms.
    std::vector<int64_t> friends = {};
    // Flags of his gang, and how far their guards live from them.
    std::vector<Point> flags = {};
    double guarded = 0;

    // Nothing can be done to him, and he is in nobody's way.
    bool is_away() const { return has_fallen || is_silent || arrives; }
};

class hunt {
public:
    static constexpr double STEP = 0.1;

    struct Room {
        std::string map;
        std::string name;
        const geometry::Walls* walls = nullptr;
    };

    // There is always somebody, if only somebody absent.
    hunt(Room room, std::vector<enemy>& all, std::vector<quarry> them, double now, Random chance)
        : now(now),
          _them(std::move(them)),
          _room(std::move(room)),
          _is_village(geometry::room_data(_room.name, _room.map)["safe_zone"].boolean()),
          _darkness(world_clock::darkness(now)),
          _all(all),
          _chance(chance) {}

    // Lets everybody act once.
    void step();
    // An enemy that was hit by the first of them knows where he is, and so do those who belong to it.
    void provoke(enemy& one);
    // What a shot of his from there leaves of its full damage.
    double exposed(const enemy& one, Point from) const;

    // Called for each blow that lands, with the number of full damages.
    std::function<void(enemy& one, double hits, const quarry& him)> on_hit;

    const double now;

private:
    // Whoever flees does so for as long, unless he has got away before.
    static constexpr double FLEES = 12;

    void _act(enemy& one);
    void _choose(enemy& one);
    void _turn_to_another(enemy& one);
    void _stroll(enemy& one);
    void _perceive(enemy& one);
    bool _perceives(const enemy& one) const;
    void _join(enemy& one);

    enum class Stance {
        ignores,
        lets_go,  // goes home, if it was after him
        watches,  // comes near, and doesn't attack yet
        hunts,
    };
    Stance _stance(const enemy& one) const;
    bool _leaves_alone(const enemy& one) const { return _stance(one) <= Stance::lets_go; }

    void _hunt(enemy& one);
    bool _holds_out(const enemy& one) const;
    void _hunt_pack(enemy& one);
    void _hunt_charge(enemy& one);
    void _hunt_shoot(enemy& one);
    void _hunt_strike(enemy& one);
    void _hunt_lurk(enemy& one);
    void _hunt_leap(enemy& one);
    void _hunt_dive(enemy& one);

    // The attack itself: shown first, then carried out where he was expected.
    bool _may_attack(const enemy& one) const;
    double _windup(const enemy& one) const;
    Point _expected(const enemy& one) const;
    void _keep_off(enemy& one);
    void _aim(enemy& one, double reach);
    void _carry_out(enemy& one);
    void _judge(enemy& one);
    double _weight(const enemy& one, double hits) const;
    void _hit(enemy& one, double hits);
    // An attack that may reach several: `hits` tells for `_him`, who is each of them in turn, how hard; 0 for a miss.
    bool _hit_all(enemy& one, const std::function<double()>& hits);
    bool _meets(enemy& one, double radius, double arc);
    Point _end_of_charge(const enemy& one) const;
    void _rush(enemy& one);
    void _stay(enemy& one, double pause);
    void _threaten(enemy& one, double seconds);
    bool _learns(const enemy& one) const;
    void _hold(enemy& one);
    void _rest(enemy& one);
    Point _cover(const enemy& one) const;
    Point _run_up(const enemy& one) const;

    bool _walk(enemy& one, Point to, double speed);
    bool _move(enemy& one, Point step);
    void _face(enemy& one, Point at) const;
    bool _sees(Point from, Point to) const;
    bool _reaches(const enemy& one, double radius, double arc) const;
    bool _is_watched(const enemy& one) const;
    double _share(const enemy& one) const;
    std::vector<enemy*> _band(const enemy& one) const;

    std::vector<quarry> _them;
    // The one whom the acting enemy minds.
    const quarry* _him = _them.data();
    Room _room;
    bool _is_village;
    // From 0 to 1.
    double _darkness;
    std::vector<enemy>& _all;
    Random _chance;
};
