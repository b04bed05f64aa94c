// field_sounds.h
// What the field makes heard, each sound where it comes from. Offsets are field units from the character.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"

class Value;
class canvas;

namespace field_sounds {

// A sound by its key, at its own level or at that many decibels.
void play(std::string_view key, double volume, std::string_view bus = "SFX");
void at(std::string_view key, Point offset, double volume);
// Both sound as the host's room makes them sound.
void shot(const canvas& host, const Value& weapon, Point offset = {});
// An enemy of that definition falls.
void fall(const Value& enemy, Point offset);
void explosion(const canvas& host, std::string_view key, Point offset);
void reload(const Value& weapon);
// A blast near by: for that long the world sounds dull.
void concussion(double seconds);
// Which way the character looks.
void face(Point ahead);

}
