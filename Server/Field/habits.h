// habits.h
// How enemies live and fight, by `enemy_behaviors.json`. Distances in field units, times in seconds.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

struct habit {
    // How it hunts: each has a function in hunting.cpp.
    enum class Way { pack, charge, shoot, strike, lurk, leap, dive };
    Way way = Way::pack;
    // The attack as clients show it.
    std::string kind;
    // Of a boss: the special move by which it gets to the place of its attack.
    std::string motion;

    double speed = 200;
    // While it attacks.
    double rush = 300;
    double sees_by_day = 400;
    double sees_at_night = 250;
    double hears_steps = 150;
    double hears_running = 300;
    // How near and how far it stays between attacks.
    double near = 170;
    double far = 170;

    // How long each attack of a row is shown before it comes.
    std::vector<double> windups = {0.8};
    // How far an attack reaches, and half the angle that it covers.
    double reach = 210;
    double arc = 1;
    // Bodies keep so far apart; a blow reaches a little further.
    double contact = 36;
    // Full damages at once, those beyond `weak_from`, and one more each `again` for whoever stays.
    double hits = 2;
    double weak_hits = 2;
    double weak_from = 10000;
    double again = 0;
    // Between attacks, and after the last of a row.
    double pause = 0.6;
    double longest_pause = 1.3;
    int64_t row = 1;
    double rest = 0;

    // Up to where it calls its like, and below which share of health the last one runs.
    double calls = 0;
    // Up to where others falter when it falls, as those of its own group do.
    double leads = 0;
    double flees = 0;
    // What is left of a hit while it is shut or shows its front, and what its weak moment adds.
    double guarded = 1;
    double open = 1;

    // Gets to the place of its blow in the last moment of the wind-up.
    bool leaps() const { return way == Way::pack || way == Way::strike; }
};

namespace habits {

// Of an enemy's definition: by its own `habit`, else by its kind.
const habit& of(const Value& enemy);
// How far around its middle a shot hits it.
double hit_radius(const Value& enemy);

}
