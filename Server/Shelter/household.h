// household.h
// The character's own house (`shelter`): the way there, and the furniture that is being put up.
#pragma once
#include "Platform/Core/value.h"

namespace household {

// Whoever gave up going home, or put a piece down and went away, isn't asked about it for ever.
void go_on(Value& profile, double now);

}
