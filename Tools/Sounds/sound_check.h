// sound_check.h
// Whether all sounds are there, clean, equally loud, and none the copy of another.
#pragma once
#include <string>
#include <vector>

namespace sound_check {

// Paths of all packaged sounds.
std::vector<std::string> all();
// Keys and file names that the game can ask for and nobody makes.
std::vector<std::string> missing();
// "Data/Audio/SFX/notice.ogg: 3 dB too loud"
std::vector<std::string> faults();

}
