// craft_process.h
// Lies over whatever is being worked at: how far the work is, and a glint that moves while it goes on. What it is to
// say stands in it as children.
#pragma once
#include "Platform/Interface/panel.h"
#include "Platform/Scene/tween.h"

class craft_process : public Panel {
public:
    craft_process();

    // The share that is done; what is shown follows.
    void set_progress(double progress) { _progress = progress; }
    void set_working(bool working) { _working = working; }

protected:
    void visibility_changed() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    double _progress = 0;
    double _displayed = 0;
    // Seconds that it was seen, in all.
    double _elapsed = 0;
    bool _working = false;
    Tween _fade;
};
