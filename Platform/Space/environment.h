// environment.h
// What surrounds a 3D world: sky or a plain background, light from all around, fog. Whoever shares it may change it at
// any time.
#pragma once
#include <memory>

#include "Platform/Space/finish.h"

struct Environment {
    // A finish with a shader that draws by direction; without one the background is plain.
    Finish sky = {};
    // It changes at once: lightning, or seen through a scope. Else a map of it is shown that is a little behind.
    bool lively_sky = false;
    Colour background{0, 0, 0, 1};
    // Factor of either.
    double background_energy = 1;
    Colour ambient = {};
    double ambient_energy = 1;
    // At a distance of d metres, 1 - exp(-d * density) of what is seen is fog; of the sky, `fog_on_sky`.
    Colour fog = {};
    double fog_density = 0;
    double fog_on_sky = 0;
    // How strongly what lies before the fog keeps away from a middle brightness: 1 leaves all as it is. From there dark
    // colours turn cold and light ones warm.
    double contrast = 1;
    double contrast_middle = 0.3;
};
