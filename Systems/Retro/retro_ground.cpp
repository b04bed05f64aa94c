// retro_ground.cpp
#include "Systems/Retro/retro_ground.h"

void RetroGround::load_mask() {}
void RetroGround::lay() {}
void RetroGround::add_water() {}
void RetroGround::yard_solid(RetroMeshBatch&, const Value&) {}
double RetroGround::road_at(Point) const {
    return 0;
}
bool RetroGround::in_water(Point) const {
    return false;
}
bool RetroGround::planned_ground(Point) const {
    return false;
}
bool RetroGround::near_solid(Point, double) const {
    return false;
}
std::string RetroGround::ground_at(Point) const {
    return _place.floor_surface;
}
