// ogg.h
// Writes a sound as Ogg Vorbis.
#pragma once
#include <string>

#include "Tools/Art/Brushes/sound/track.h"

namespace sound {

// One channel where both are the same.
std::string ogg(const Track& track);

}
