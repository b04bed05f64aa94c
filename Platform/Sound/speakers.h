// speakers.h
// The device that makes it heard. Without one, or when it was pulled out, time goes on for all players, and the next
// device joins in where they are.
#pragma once
#include <vector>

namespace speakers {

// Looks for a device from now on, beside the frame. Programs that don't ask stay silent.
void open();

// For tests and tools: what would be heard is added there, 48000 times a second of the program's clock left and right.
// Null ends it.
void record(std::vector<float>* into);
bool recording();

// Once a frame, for the players' stage.
void tend();

}
