// retro_outposts.h
// What people put up where no law holds: watchtowers, barricades, stalls, the gates of camps; and what industry left
// there. Each site has a paint of its own.
#pragma once
#include <string_view>

#include "Systems/Retro/Place/retro_beams.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroOutposts : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // By the item's `model`. One that isn't known still blocks the way.
    void plan(RetroMeshBatch& batch, const Rect& ground, const Value& item, const DoorFace& face);

private:
    struct Site {
        RetroMeshBatch& batch;
        const Rect& ground;
        const Value& item;
        const DoorFace& face;
        RetroBeams& beams;
        Colour paint;
    };

    void _tank(const Site& site);
    void _refinery(const Site& site);
    void _wall(const Site& site);
    void _fort_wall(const Site& site);
    void _silo(const Site& site);
    void _headframe(const Site& site);
    void _shed(const Site& site);
    void _plates(const Site& site);
    void _stall(const Site& site);
    void _watchtower(const Site& site);
    void _fort_tower(const Site& site);
    void _barricade(const Site& site);
    void _gate(const Site& site);
    void _garland(const Site& site);
    void _boom(const Site& site);
    void _glasshouse(const Site& site);
    void _ladder(const Site& site, Point foot, Point out, double high);
    Finish _sheets(const Colour& paint) const;
    Finish _timber() const;
};
