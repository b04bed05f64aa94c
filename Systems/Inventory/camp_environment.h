// camp_environment.h
// An evening at the fire: what lies behind the character who puts on his things.
#pragma once
#include <optional>

#include "Platform/Interface/control.h"
#include "Systems/Inventory/painted_camp.h"

class camp_environment : public Control {
public:
    // Without effects the fire is out.
    explicit camp_environment(bool effects_enabled = true);

protected:
    void enter() override { _follow_sight(); }
    void visibility_changed() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    void _follow_sight();

    const bool _burns;
    const Picture _ground;
    const Picture _fire;
    // Without both pictures.
    std::optional<painted_camp> _painting;
    int _frame = 0;
    double _since = 0, _time = 0;
};
