// notes.h
// Music, played by instruments:
//   {"tempo": 60, "parts": [{"instrument": 24, "volume": 0.8, "side": -0.3, "at": 4, "times": 2, "notes": "…"}]}
// An instrument is its General MIDI number from 0 on, or "drums". Notes are beats after another: "a2/3" sounds three
// beats, "a2+c3+e3/2" is a chord, "-/1" a rest, "^90" sets how hard the next are struck (0 to 127). Without a length a
// note is as long as the last one. Drums are struck by their numbers: "36/1".
#pragma once
#include "Tools/Art/Brushes/sound/track.h"
#include "Tools/Art/materials.h"

namespace sound {

// From the first note until the last has died away.
Track music(const Value& score, double seconds, Materials& materials);

}
