// retro_settlement.cpp
#include "Systems/Retro/retro_settlement.h"

void RetroSettlement::plan(RetroMeshBatch&, const Rect&, const Value&) {}
