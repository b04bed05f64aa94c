// inactive_visual.h
// How things look that can't be used now: grey and dark, with all that stands in them.
#pragma once

class Control;

namespace inactive_visual {

constexpr double SHADE = 0.38;

// Again and again with the same answer changes nothing; restoring gives back what was there before.
void dim(Control& control, bool inactive, double shade = SHADE);

}
