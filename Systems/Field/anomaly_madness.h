// anomaly_madness.h
// The mind gives way in an anomaly: the screen goes dark, somebody laughs, and one comes to somewhere else. It lies
// over every page.
#pragma once
#include "Platform/Interface/layer.h"
#include "Platform/Scene/tween.h"

class Shade;
class soft_label;

class anomaly_madness : public Layer {
public:
    anomaly_madness();

    // With every profile. What had happened before the first one isn't played.
    void observe(const Value& previous, const Value& profile);
    void play();
    bool playing() const { return _playing; }
    static int64_t event_seq(const Value& profile);

private:
    // Below 0 before the first profile.
    int64_t _seen = -1;
    bool _playing = false;
    Shade* _veil;
    soft_label* _line;
    Tween _scene;
};
