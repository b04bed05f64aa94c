// retro_landmarks.cpp
#include "Systems/Retro/retro_landmarks.h"

bool RetroLandmarks::plan(RetroMeshBatch&, const Rect&, const Value&) {
    return false;
}
