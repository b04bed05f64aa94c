// encounters.h
// The record of an encounter, whatever its phase, and the way into defeat.
#pragma once
#include <string>
#include <string_view>

#include "Server/Field/moment.h"

namespace encounters {

// The place that an enemy belongs to, as quests name it.
std::string site(const field_run& run, const enemy& one);
// Whether such enemies live at a site of his room, but all have fallen and aren't back yet.
bool is_beaten(const field_run& run, std::string_view site, std::string_view enemy);
// A new encounter with an enemy; `enemy` is null for one whose enemies follow.
Value make(field_moment& moment, std::string_view phase, std::string_view site, const Value& enemy);
// The character has fallen: a cross marks the place, and he waits to be carried off.
void defeat(field_moment& moment);

}
