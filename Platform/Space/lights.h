// lights.h
// Lamps, torches and the sun. Nothing throws a shadow. Up to eight lamps reach any one spot: the strongest ones there.
#pragma once
#include "Platform/Core/colour.h"
#include "Platform/Space/thing.h"

class Light : public Thing {
public:
    // Components may exceed 1.
    Colour colour;
    // Dark at 0.
    double energy = 1;

    Light() = default;
    explicit Light(Point3 at) : Thing(at) {}
};

// Shines all around.
class PointLight : public Light {
public:
    // Nothing is lit beyond.
    double range = 5;
    // How fast it fades on the way there: 1 evenly, up to 2 faster at first.
    double fading = 1;

    using Light::Light;

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;
};

// Shines along its own -z.
class SpotLight : public PointLight {
public:
    // Between the middle and the edge of its cone.
    double angle = 0.42;

    using PointLight::PointLight;

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;
};

// Shines along its own -z, everywhere. A world has one.
class Sun : public Light {
public:
    using Light::Light;

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;
};
