#include "Server/Frame/passing_time.h"

#include <algorithm>

#include "Data/Models/survival_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/number.h"
#include "Server/Crafting/camps.h"
#include "Server/Crafting/crafts.h"
#include "Server/Crafting/wells.h"
#include "Server/Field/walking.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/season.h"
#include "Server/Shelter/household.h"
#include "Server/Travel/roadside.h"

namespace {

// Stamina comes back everywhere, also while it is spent on running.
void rest(Value& profile, double now) {
    const Value& travel = profile["travel"];
    const double most = profile["stats"]["stamina"].real();
    const double stamina = profile["stamina"].real() + travel["stamina_remainder"].real() +
                           travel_model::regeneration(profile, travel["updated_at"].real(), now);
    const double reached = std::min(stamina, most);
    profile.set("stamina", cut(reached));
    profile.set({"travel", "stamina_remainder"}, reached - std::floor(reached));
}

// A client in a world asks every second, one on a phone in a pocket every few minutes. After a longer silence the
// character was put away with it, and nobody starves in a drawer.
void skip_absence(Value& profile, double now) {
    constexpr double LONGEST_SILENCE = 10 * 60;
    const double silence = now - profile["travel"]["updated_at"].real();
    if (silence > LONGEST_SILENCE)
        profile.set({"needs", "updated_at"}, profile["needs"]["updated_at"].real() + silence - LONGEST_SILENCE);
}

// In this order. Each finds in `travel.updated_at` how far the profile has come.
constexpr void (*GOING_ON[])(Value& profile, double now) = {
    rest,          skip_absence,    survival_model::advance, crafts::go_on,
    camps::go_on,  wells::go_on,    household::go_on,        backpack::deliver_pending,
    season::go_on, roadside::go_on, walking::keep_pace,
};

}

void pass_time(Value& profile, double now) {
    for (const auto go_on : GOING_ON)
        go_on(profile, now);
    profile.set({"travel", "updated_at"}, now);
}

void pass_breath(Value& profile, double now) {
    rest(profile, now);
    walking::keep_pace(profile, now);
    profile.set({"travel", "updated_at"}, now);
}
