// field_icons.cpp
#include "Systems/Field/field_icons.h"

#include "Platform/Core/format.h"

Picture hud_icon(std::string_view name) {
    const std::string path = format("Data/Art/Retro/ui/hud/%s.png", name);
    return Picture::exists(path) ? Picture::load(path) : Picture();
}
