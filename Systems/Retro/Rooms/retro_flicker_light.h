// retro_flicker_light.h
// A lamp that is about to fail: it mostly glows, and now and then goes almost dark for a moment.
#pragma once
#include "Platform/Core/random.h"
#include "Platform/Space/lights.h"

class RetroFlickerLight : public PointLight {
public:
    using PointLight::PointLight;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    // As its owner set it.
    double _full = 0;
    double _until_change = 0;
    Random _random = Random::free();
};
