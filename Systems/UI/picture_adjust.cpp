#include "Systems/UI/picture_adjust.h"

#include <cmath>

#include "Platform/Interface/surface.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr int NUMBER = 127;
constexpr const char* NAME = "PictureAdjust";

}

picture_adjust::picture_adjust() : Layer(NUMBER) {
    set_name(NAME);
    set_pointer(Pointer::ignores);
    runtime_settings::hear(this, runtime_settings::About::picture, &picture_adjust::refresh_preferences);
}

void picture_adjust::install() {
    if (WindowSurface* root = WindowSurface::current(); root && !root->child(NAME))
        root->add<picture_adjust>();
}

void picture_adjust::refresh_preferences() {
    constexpr double HAIR = 0.001;
    Material filter("picture_adjust");
    bool differs = false;
    for (const std::string name : {"brightness", "contrast", "saturation"}) {
        const double value = runtime_settings::setting("picture_" + name).real();
        filter.set(name, value);
        differs |= std::abs(value - 1) > HAIR;
    }
    set_filter(filter);
    set_visible(differs);
}
