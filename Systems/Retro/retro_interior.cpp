// retro_interior.cpp
#include "Systems/Retro/retro_interior.h"

Task<> RetroInterior::build() {
    co_return;
}

double RetroInterior::scale(const Value& scenes, const Value& room) {
    const std::string environment = room["environment"].text();
    const Value scales = scenes["movement"]["indoor_scale"];
    return scales[environment.starts_with("underground") ? "underground" : environment].real(1);
}
