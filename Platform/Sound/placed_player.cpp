#include "Platform/Sound/placed_player.h"

#include "Platform/Space/space_view.h"

PlacedPlayer::PlacedPlayer(Sound sound, std::string bus, Point3 at) : Thing(at), Playing(this) {
    set_sound(std::move(sound));
    set_bus(std::move(bus));
}

Playing::Heard PlacedPlayer::heard() const {
    const SpaceView* shown = in_tree() ? view() : nullptr;
    const Camera* ear = shown ? shown->camera() : nullptr;
    if (!ear)
        return {};
    const Point3 way = world_place() - ear->world_place();
    const double distance = way.length();
    if (distance >= range)
        return {};
    // Half as loud at twice the distance; toward its range it fades out altogether.
    const double near = std::min(unit, range);
    const double beyond = std::max(0.0, distance - near) / std::max(1e-9, range - near);
    const double level = near / std::max({distance, near, 1e-9}) * (1 - beyond * beyond);
    // Never in one ear alone; right beside the head it is heard by both.
    constexpr double WIDEST = 0.8, HEAD = 0.5;
    return {level, WIDEST * way.dot(ear->right()) / std::max(distance, HEAD)};
}
