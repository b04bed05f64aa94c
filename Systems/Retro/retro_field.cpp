#include "Systems/Retro/retro_field.h"

#include "Systems/Retro/retro_player.h"

namespace {

constexpr double STEEPEST = 55 * M_PI / 180;

}

Point RetroField::forward2d() const {
    return {-std::sin(yaw), -std::cos(yaw)};
}

Point RetroField::world_move(Point stick) const {
    const Point forward = forward2d();
    return Point{-forward.y, forward.x} * stick.x - forward * stick.y;
}

void RetroField::look(Point way, bool by_touch) {
    const double speed = by_touch ? RetroPlayer::TOUCH_SENSITIVITY : RetroPlayer::MOUSE_SENSITIVITY;
    yaw -= way.x * speed;
    pitch = std::clamp(pitch - way.y * speed, -STEEPEST, STEEPEST);
}

void RetroField::ease_yaw(double difference) {
    yaw += difference;
}

void RetroField::set_hears_input(bool hears) {
    _hears_input = hears;
}

bool RetroField::active() const {
    return true;
}

bool RetroField::loading() const {
    return false;
}

Picture RetroField::snapshot() {
    return {};
}

bool RetroField::crosshair_shown() const {
    return false;
}

std::optional<RetroField::Finger> RetroField::waiting_move_finger() const {
    return {};
}

void RetroField::forget_move_finger(int) {}
void RetroField::confirm_hit() {}
void RetroField::concuss(double) {}
void RetroField::throw_released(const Value&) {}

Point3 RetroField::muzzle_point() const {
    return {};
}

Point3 RetroField::aim_point(Point) const {
    return {};
}

bool RetroField::shelter_active() const {
    return false;
}

Value RetroField::shelter_object(const Value&) {
    return {};
}

Value RetroField::rift_object() const {
    return {};
}

void RetroField::highlight(const Value&) {}
