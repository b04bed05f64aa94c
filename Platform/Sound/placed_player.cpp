#include "Platform/Sound/placed_player.h"

PlacedPlayer::PlacedPlayer(Sound sound, std::string bus, Point3 at) : Thing(at), Playing(this) {
    set_sound(std::move(sound));
    set_bus(std::move(bus));
}

Playing::Heard PlacedPlayer::heard() const {
    return {};
}
