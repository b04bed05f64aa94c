#include "Systems/Crafting/profession_sign.h"

#include "Systems/UI/ui_theme.h"

Held<Art> profession_sign(const std::string& profession, double side) {
    const std::string path = "Data/Art/Professions/Icons/" + profession + ".png";
    auto sign = even_art(Picture::exists(path) ? Picture::load(path) : FieldTheme::icon("craft"));
    sign->set_least(side, side);
    return sign;
}
