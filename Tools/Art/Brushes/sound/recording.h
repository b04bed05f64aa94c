// recording.h
// Recordings of the installed packages, as one channel of 48 kHz.
#pragma once
#include <string_view>

#include "Tools/Art/Brushes/sound/track.h"
#include "Tools/Art/materials.h"

namespace sound {

// A sound file by its path, or "freedoom/DSPISTOL": a lump of the game's archive.
Samples recording(std::string_view name, Materials& materials);

}
