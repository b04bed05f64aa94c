// retro_hum.h
// A sound that a thing of a place makes all the time: a clock, a fire, water that drips.
#pragma once
#include <string_view>

#include "Platform/Space/thing.h"

// Silent from so many metres on. Nothing happens where no folder of sounds has the file.
void add_hum(Thing& parent, std::string_view file, Point3 place, double level, double range);
