// retro_burn.h
// Fire and smoke of burned places. The place builder lights them; they burn for as long as the place stands.
#pragma once
#include <vector>

#include "Platform/Space/lights.h"
#include "Systems/Retro/Place/retro_effect_batch.h"

class retro_burn : public retro_effect_batch {
public:
    // At a point of the field and metres above it. Widths in metres: without a flame it only glows, without smoke the
    // air stays clear.
    void add_fire(Point field, double height, double flame, double smoke);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    struct Fire {
        Point point = {};
        double height = 0;
        double flame = 0;
        double smoke = 0;
        // So that no two burn alike.
        int phase = 0;
    };

    void _show_flame(const Fire& fire, double time, size_t& lights_used);
    void _show_ember(const Fire& fire, double time);
    void _show_smoke(const Fire& fire, double time);

    std::vector<Fire> _fires;
    // On the nearest flames.
    std::vector<PointLight*> _lights;
};
