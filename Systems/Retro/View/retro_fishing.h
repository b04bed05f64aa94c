// retro_fishing.h
// Fishing as one sees it: the rod held out, the line, the float on the water and the catch on its way.
#pragma once
#include <array>

#include "Platform/Space/model.h"
#include "Platform/Space/sketch.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/View/retro_activities.h"

class canvas;

class retro_fishing : public Thing {
public:
    retro_fishing(const ::canvas& state, const std::optional<FishingScene>& scene, double metres)
        : _state(state), _scene(scene), _mpp(metres) {}

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    Point3 _at(Point point, double height = 0.08) const { return raised(point * _mpp, height); }
    void _hold_rod(Point3 grip, Point3 middle, Point3 tip);
    Point3 _float_place(const FishingScene& scene, Point3 tip) const;
    void _show_line(const FishingScene& scene);
    void _show_ripples(const FishingScene& scene);
    void _show_catch(const FishingScene& scene);

    const ::canvas& _state;
    const std::optional<FishingScene>& _scene;
    const double _mpp;
    Thing* _float = nullptr;
    std::array<Model*, 3> _rod = {};
    Sketch* _sketch = nullptr;
    Sprite* _catch = nullptr;
};
