#include "Platform/Sound/player.h"

Playing::~Playing() = default;

void Playing::set_bus(std::string bus) {
    _bus = std::move(bus);
}
void Playing::set_level(double level) {
    _level = level;
}
void Playing::set_pitch(double pitch) {
    _pitch = pitch;
}
void Playing::set_loops(bool loops) {
    _loops = loops;
}
void Playing::play(double) {}
void Playing::stop() {}
void Playing::set_paused(bool paused) {
    _paused = paused;
}
double Playing::position() const {
    return 0;
}

Player::Player(Sound sound, std::string bus) : Playing(this) {
    set_sound(std::move(sound));
    set_bus(std::move(bus));
}
