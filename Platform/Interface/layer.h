// layer.h
// A drawing of its own above or below the page: dialogs, counters, hints. Its number orders drawing and input over the
// whole surface; within a number the later one in the tree is on top.
//
// From its parents it takes life, visibility, being switched off and theme, but no place, scale, tint or clip.
#pragma once
#include "Platform/Interface/control.h"

class Layer : public Control {
public:
    explicit Layer(int number);

    int number() const { return _number; }
    // A shader over the finished picture of all that lies beneath; drawn before the layer's own content.
    void set_filter(Material filter);
    const Material& filter() const { return _filter; }

private:
    bool _stands_alone() const override { return true; }

    const int _number;
    Material _filter;
};
