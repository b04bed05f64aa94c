// boss_lair.h
// What happens around a world boss: the way out of its lair once it is dead, and when it will be back.
#pragma once
#include <string_view>

#include "Server/Field/moment.h"

namespace boss_lair {

// The boss has fallen: he has a while to look around, then he is led out.
void begin_departure(field_moment& moment, const enemy& boss, std::string_view site);
bool may_leave(const Value& profile);
void leave(Value& profile, double now);
// Leads out whoever stays too long, and keeps the timer of the room's boss.
void go_on(field_moment& moment);

}
