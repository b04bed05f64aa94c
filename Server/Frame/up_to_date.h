// up_to_date.h
// Definitions change, and characters outlive them: whoever is read from the store is brought in line with today's.
#pragma once
#include "Platform/Core/value.h"

// He loses nothing that still exists: what no longer fits where it was lies in the backpack, or waits until there is
// room. What is gone is put aside, and the log tells so. A profile that fits stays as it is.
void bring_up_to_date(Value& profile);
