// near_head.h
// The head of a portrait for whoever is talked to: small, but seen from two metres away.
#pragma once
#include "Platform/Core/value.h"
#include "Tools/Art/Solids/solids.h"

// By the row of the portrait. It looks straight ahead and stands on its chin.
Solids near_head(const Value& looks, Materials& materials);
