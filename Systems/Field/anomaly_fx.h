// anomaly_fx.h
// What an anomaly fills the air with around the player, and its shard: motes, arcs and rings, more of them the nearer
// it lies. The 3D view draws the scene that comes of it.
#pragma once
#include <vector>

#include "Platform/Core/random.h"
#include "Systems/Retro/View/retro_activities.h"

class Value;

class anomaly_fx {
public:
    // With every profile.
    void configure(const Value& profile);
    // The shard is gone, "captured" or "escaped".
    void result(std::string_view kind, Point at);
    // A frame; where the player is drawn.
    void update(double seconds, Point player);
    // For the 3D view; nothing outside of an anomaly.
    std::optional<AnomalyScene> scene() const;

private:
    struct Mote {
        Point point;
        Point velocity;
        double age = 0;
        double life = 1;
        double size = 1;
        double seed = 0;
        double lift = 0;
    };

    Mote _mote(bool anywhere);
    void _drift(double seconds);
    void _spark(double seconds);

    bool _inside = false;
    double _closeness = 0;
    AnomalyScene _scene{.shard_color = rgb(0x6cff8a)};
    std::vector<Mote> _motes;
    // Around the player; what drifts out of it comes back at the other end.
    Rect _window;
    Random _random{124};
};
