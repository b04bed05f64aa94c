// read_ahead.h
// Large pictures that would hold up the frame in which they are first seen are read beside the frames before.
#pragma once
#include "Platform/Scene/task.h"

namespace read_ahead {

// While the player still chooses a world: what the device is drawn with.
Task<> device();
// Behind the loading card of the first place: what carries the device's pages.
Task<> pages();

}
