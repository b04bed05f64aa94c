// memory.h
// What the program took from the system: keeping it, and taking more before a frame needs it.
#pragma once

namespace memory {

// Called once, at the start. Else the memory of every frame goes back to the system and is asked for anew, which
// doubles the time of drawing.
void keep();
// Whoever first writes to new memory waits for it: up to 2 ms a megabyte, and a new place takes a hundred. Called when
// one begins, this has it done beside the frames.
void fetch();
// What lies free goes back to the system, as phones end games that keep it. Called when a place is complete, behind its
// card: it takes some hundredths of a second.
void give_back();

}
