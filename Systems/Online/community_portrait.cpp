#include "Systems/Online/community_portrait.h"

#include "Systems/Retro/Figures/retro_portrait.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Colour DUSK{0.8f, 0.82f, 0.78f};
// Shares of the frame: he reaches beyond it, so that his face fills it and the lower edge cuts him at the chest.
constexpr Sides PERSON{-0.4, 0.07, 1.4, 1.75};
constexpr Colour SHAPE{0.8f, 0.76f, 0.6f};

}

community_portrait::community_portrait() {
    set_pointer(Pointer::ignores);
    set_clips(true);
    auto* evening = add<pixel_art>(Picture::load("Data/Art/Environment/shelter_evening.png"), Art::Fit::cover);
    evening->set_tint(DUSK);
    evening->fill_parent();
    _person = add<retro_portrait>(true);
    _person->anchor({PERSON, {}});
    _stranger = add(even_art(FieldTheme::icon("character")));
    _stranger->set_tint(SHAPE);
    _stranger->anchor({{0.18, 0.12, 0.82, 0.86}, {}});
    _person->set_visible(false);
}

void community_portrait::update_profile(const Value& person) {
    const Value& worn = person["equipment"];
    const bool known = worn.is_record();
    _person->set_visible(known);
    _stranger->set_visible(!known);
    if (known && !same(worn, _worn))
        _person->configure(worn);
    _worn = worn;
}
