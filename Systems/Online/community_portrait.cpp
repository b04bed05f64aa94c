#include "Systems/Online/community_portrait.h"

#include "Systems/Retro/Figures/retro_portrait.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Colour DUSK{0.8f, 0.82f, 0.78f};
// Of the frame's height: the lower edge cuts him at the chest. Narrow frames cut his shoulders.
constexpr double TOP = 0.02, HEIGHT = 1.12;
// In a wide frame he stands aside, whole: there is room for words, and they don't reach his chin.
constexpr double WIDE = 1.4, ASIDE = 0.83;
constexpr Colour SHAPE{0.8f, 0.76f, 0.6f};

}

community_portrait::community_portrait() {
    set_pointer(Pointer::ignores);
    set_clips(true);
    auto* evening = add(even_art(Picture::load("Data/Art/Environment/shelter_evening.png")));
    evening->set_fit(Art::Fit::cover);
    evening->set_tint(DUSK);
    evening->fill_parent();
    _person = add<retro_portrait>(true);
    _stranger = add(even_art(FieldTheme::icon("character")));
    _stranger->set_tint(SHAPE);
    _stranger->anchor({{0.18, 0.12, 0.82, 0.86}, {}});
    _person->set_visible(false);
}

void community_portrait::arrange() {
    Control::arrange();
    const bool wide = size().x > WIDE * size().y;
    const double height = (wide ? 1 : HEIGHT) * size().y, middle = (wide ? ASIDE : 0.5) * size().x;
    place(*_person, {middle - height, TOP * size().y, 2 * height, height});
}

void community_portrait::show(const Value& equipment, std::string_view name) {
    const bool known = equipment.is_record();
    _person->set_visible(known);
    _stranger->set_visible(!known);
    if (!known || (name == _name && same(equipment, _worn)))
        return;
    _worn = equipment;
    _name = name;
    _person->configure(equipment, name);
}
