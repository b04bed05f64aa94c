#include "Systems/Retro/Figures/retro_portrait.h"

#include "Systems/Retro/Figures/retro_appearance.h"
#include "Systems/UI/pixel_art.h"

retro_portrait::retro_portrait(bool bust) : _bust(bust) {
    if (bust)
        set_material(even_pixels());
    else
        set_hard(true);
    set_needs_room(false);
    set_pointer(Pointer::ignores);
}

void retro_portrait::configure(const Value& equipment, std::string_view name) {
    std::string look = retro_appearance::key_of(equipment) + "/" + std::string(name);
    if (look == _look && shown())
        return;
    _look = std::move(look);
    set_picture(_bust ? retro_appearance::look_near(equipment, name) : retro_appearance::look_front(equipment));
}
