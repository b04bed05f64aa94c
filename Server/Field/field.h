// field.h
// What the field asks of every moment, whether the character moves or not.
#pragma once
#include "Platform/Core/value.h"

namespace field {

// Tells the client how fast the character walks, or runs, from now on.
void keep_pace(Value& profile, double now);

}
