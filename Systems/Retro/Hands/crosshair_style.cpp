#include "Systems/Retro/Hands/crosshair_style.h"

#include <algorithm>

#include "Systems/Settings/runtime_settings.h"

crosshair_style crosshair_style::read() {
    const Value stored = runtime_settings::setting("crosshair");
    crosshair_style style;
    if (const std::string shape = stored["shape"].text(); std::ranges::count(SHAPES, shape))
        style.shape = shape;
    style.size = static_cast<int>(std::clamp<int64_t>(stored["size"].whole(style.size), 1, 4));
    style.color = Colour::from_hex(stored["color"].text(), style.color);
    style.alpha = std::clamp(stored["alpha"].real(style.alpha), 0.2, 1.0);
    return style;
}
