#include "Systems/Retro/Figures/retro_portrait.h"

#include "Systems/Retro/Figures/retro_appearance.h"

retro_portrait::retro_portrait(bool bust) : _bust(bust) {
    set_hard(true);
    set_needs_room(false);
    set_pointer(Pointer::ignores);
}

void retro_portrait::configure(const Value& equipment) {
    const std::string look = retro_appearance::key_of(equipment);
    if (look == _look && shown())
        return;
    _look = look;
    set_picture(retro_appearance::look_front(equipment, _bust));
}
