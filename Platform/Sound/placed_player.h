// placed_player.h
// A player that stands in a 3D world and is heard by the camera of the view that shows it. Where no camera looks, it is
// silent.
#pragma once
#include "Platform/Sound/player.h"
#include "Platform/Space/thing.h"

class PlacedPlayer : public Thing, public Playing {
public:
    // In metres: at its full level up to `unit`, then ever softer, silent from `range` on.
    double unit = 5;
    double range = 40;

    PlacedPlayer() : Playing(this) {}
    explicit PlacedPlayer(Sound sound, std::string bus = "Master", Point3 at = {});

private:
    Heard heard() const override;
};
