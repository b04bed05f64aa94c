#include "Data/Models/character_rig.h"

#include "Data/Models/game_data.h"

namespace {

const Value& pose() {
    return character_rig::rules()["pose"];
}

// 1 where the rules say nothing usable.
double divisor(const char* key) {
    const double number = pose()[key].real(1);
    return number > 0 ? number : 1;
}

}

const Value& character_rig::rules() {
    static const Value& parsed = game_data::parsed("character_rig.json");
    return parsed;
}

character_rig::Joint character_rig::direction(double angle) {
    const Point ground = Point{std::cos(angle), std::sin(angle) / divisor("projection")}.direction();
    return {ground.x, ground.y, 0};
}

Point character_rig::project(Joint joint) {
    return {joint.x, joint.y * pose()["projection"].real(1) - joint.z * pose()["vertical_projection"].real()};
}

Point character_rig::position(Joint joint) {
    return project(joint) + Point{0, pose()["origin_y"].real()};
}

std::string character_rig::weapon_style(std::string_view family, std::string_view item) {
    const bool own = family == "pistol" || family == "melee" || family == "grenade";
    return rules()["weapon_styles"][item].text(own ? family : "long");
}

const Value& character_rig::weapon_pose(std::string_view family, std::string_view item) {
    return pose()["weapons"][weapon_style(family, item)];
}

Point character_rig::muzzle_offset(double angle, std::string_view family, std::string_view item) {
    const Joint forward = direction(angle);
    const Value& held = weapon_pose(family, item);
    const double ahead = held["forward"].real() + held["barrel"].real(), side = held["side"].real();
    const Joint muzzle = {forward.x * ahead - forward.y * side, forward.y * ahead + forward.x * side,
                          held["height"].real()};
    return position(muzzle) / divisor("pixels_per_world_unit");
}

double character_rig::scale_for(double actor_scale) {
    return actor_scale * rules()["player_scale"].real(1) / YARD_SCALE;
}
