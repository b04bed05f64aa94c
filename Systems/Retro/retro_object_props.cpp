// retro_object_props.cpp
#include "Systems/Retro/retro_object_props.h"

void RetroObjectProps::match() {}

std::string RetroObjectProps::kind_of(const Value&) const {
    return {};
}

void RetroObjectProps::add_lone(RetroMeshBatch&) {}
