// camp_environment.h
// An evening at the fire: what lies behind the character who puts on his things.
#pragma once
#include "Platform/Interface/control.h"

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
    int _frame = 0;
    double _since = 0;
};
