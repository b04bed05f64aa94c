// retro_activities.h
// What capturing a shard and fishing look like at a moment. Whoever runs them writes it into the field view in every
// frame; its layers only draw. Points are field units.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Picture/picture.h"

struct AnomalyScene {
    // "forest", "field", "road" or "shore".
    std::string kind = {};
    // Seconds that it goes on.
    double time = 0;

    struct Shard {
        std::string item_id = {};
        Point point = {};
    };
    std::optional<Shard> shard = {};
    Colour shard_color = {};
    bool capturing = false;

    // One that was captured or has escaped: from 1 down to 0.
    double gone = 0;
    bool captured = false;
    Point gone_at = {};

    struct Arc {
        Point from = {};
        double length = 0;
        double age = 0;
        double life = 1;
    };
    std::vector<Arc> arcs = {};
    struct Ring {
        Point at = {};
        double age = 0;
        double life = 1;
    };
    std::vector<Ring> rings = {};
    // Whatever floats in the air.
    struct Mote {
        Point at = {};
        double seed = 0;
        double size = 1;
        // Field units that it has risen.
        double lift = 0;
        double fade = 1;
    };
    std::vector<Mote> motes = {};
};

struct FishingScene {
    // The line is out; then a fish bites, then it is reeled in.
    bool out = false;
    bool bite = false;
    bool reeling = false;
    Point target = {};
    // Of a cast, from 0 to 1 on the water.
    double flight = 1;
    double time = 0;

    struct Ripple {
        Point at = {};
        // Waits below 0.
        double age = 0;
        double life = 1;
        double size = 0;
    };
    std::vector<Ripple> ripples = {};

    // From 1 down to 0 while the catch flies to the player.
    double caught = 0;
    Picture catch_icon = {};
    Point caught_at = {};
};
