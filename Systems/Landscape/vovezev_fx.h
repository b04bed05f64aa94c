// vovezev_fx.h
// The glass over the device's screen: it comes on when the device opens, and a change of page sweeps across it.
#pragma once
#include "Platform/Interface/art.h"

class vovezev_fx : public Shade {
public:
    vovezev_fx();

    void wake();
    // With a picture, an app's icon flies out of its tile, which lay there in the window.
    void page(const Picture& icon = {}, const Rect& from = {});

private:
    void _stop();
    void _launch(const Picture& icon, const Rect& from);

    Tween _motion;
    Weak<Control> _flying;
};
