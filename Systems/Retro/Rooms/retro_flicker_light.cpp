#include "Systems/Retro/Rooms/retro_flicker_light.h"

void RetroFlickerLight::assemble() {
    set_updating(true);
    _full = energy;
}

void RetroFlickerLight::update(double seconds) {
    _until_change -= seconds;
    if (_until_change > 0)
        return;
    const bool glows = _random.chance(0.82);
    energy = _full * (glows ? _random.real(0.92, 1) : _random.real(0.05, 0.3));
    _until_change = glows ? _random.real(0.4, 2.8) : _random.real(0.04, 0.14);
}
