// fishing_fx.h
// The line as one sees it: the flight of the float, rings on the water, the bite, the catch flying home. The 3D view
// draws the scene that comes of it.
#pragma once
#include "Systems/Retro/View/retro_activities.h"

class fishing_fx {
public:
    // The float is thrown there; or lies there already.
    void cast_to(Point target, bool flies = true);
    // The line is in.
    void clear();
    void splash(Point at, bool strong);
    void caught(std::string_view item_id);
    void set_reeling(bool reeling) { _scene.reeling = reeling; }
    void set_bite(bool bite) { _scene.bite = bite; }

    void update(double seconds);
    const FishingScene& scene() const { return _scene; }

private:
    // Whether the time has just passed a multiple of it.
    bool _beats(double every, double seconds) const;

    FishingScene _scene;
};
