// rehearsal.h
// Drivers that draw without a card compile a shader when something is first drawn with it, for up to half a second, and
// keep the result on disk. So while a place is loaded every way of drawing is tried on other threads first, in graphics
// contexts of their own: the frame finds it there, and what the player looks at goes on moving.
#pragma once
#include "Platform/Space/scene.h"

namespace space_parts::rehearsal {

// One way of drawing: a surface, a sky, or both. The other thread has it to itself.
struct Trial {
    Eye eye = {};
    Environment around = {};
    Kind kind = {.drawn = false};
    // With a shader of its own.
    Finish finish = {};
};

// A finish that makes the driver compile the same, without the pictures of the real one.
Finish stand_in(const Finish& finish);
// Nothing happens where no thread can do it: then the frame draws it, however long it takes.
void add(Trial trial);
// 1 when nothing is left to do.
double share_done();

}
