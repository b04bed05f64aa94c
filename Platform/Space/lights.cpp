/*
 * Hands lights to the scene in the form it takes. Point and spot lights share one conversion,
 * which multiplies energy into the colour, and are left out at zero energy or less; a sun is
 * passed on as it is.
 */
#include "Platform/Space/lights.h"

#include <cmath>

#include "Platform/Space/scene.h"

namespace {

// With the energy of a lamp, a torch would hardly show on the ground.
constexpr double TORCH = 4;

space_parts::Lamp lamp(const PointLight& light, const Transform3& to_world, double factor = 1) {
    space_parts::Lamp lamp;
    const Colour shining = light.colour.light(light.energy * factor);
    lamp.place = space_parts::Triple(to_world.origin);
    lamp.colour = {shining.r, shining.g, shining.b};
    // Keeps the range above zero: a light with range 0 gets 0.01.
    lamp.range = static_cast<float>(std::max(light.range, 0.01));
    lamp.fading = static_cast<float>(light.fading);
    return lamp;
}

}

void PointLight::show(space_parts::Scene& scene, const Transform3& to_world) {
    if (energy > 0)
        scene.add_lamp(lamp(*this, to_world));
}

void SpotLight::show(space_parts::Scene& scene, const Transform3& to_world) {
    if (energy <= 0)
        return;
    // A spot of energy 2 goes in as 8.
    space_parts::Lamp cone = lamp(*this, to_world, TORCH);
    cone.way = space_parts::Triple(-to_world.z.direction());
    // Kept as a cosine: an angle of a third of pi gives 0.5.
    cone.edge = static_cast<float>(std::cos(angle));
    scene.add_lamp(cone);
}

void Sun::show(space_parts::Scene& scene, const Transform3& to_world) {
    scene.add_sun(*this, to_world);
}
