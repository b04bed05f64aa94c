/*
 * Cuts a square around the face from a portrait, or gives a theme icon when there is no such
 * picture.
 */
#include "Systems/UI/npc_face.h"

#include <algorithm>

#include "Systems/UI/ui_theme.h"

Picture npc_face(std::string_view portrait) {
    // Of the shorter side, and of the height.
    constexpr double SIDE = 0.48, MIDDLE = 0.28;
    if (!Picture::exists(portrait))
        return FieldTheme::icon("character");
    const Picture whole = Picture::load(portrait);
    const Size size = whole.size();
    const double side = SIDE * std::min(size.x, size.y);
    // A portrait of 600 by 1000 gives a side of 288, starting at 156 across and 136 down.
    return whole.part({(size.x - side) / 2, std::max(0.0, MIDDLE * size.y - side / 2), side, side});
}
