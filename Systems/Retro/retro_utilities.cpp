// retro_utilities.cpp
#include "Systems/Retro/retro_utilities.h"

// Returns false for every item and adds nothing to the batch.
bool RetroUtilities::plan(RetroMeshBatch&, const Rect&, const Value&) {
    return false;
}

void RetroUtilities::set_relay_state(const Value&) {}
