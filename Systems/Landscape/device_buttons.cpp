#include "Systems/Landscape/device_buttons.h"

#include "Systems/Landscape/count_chip.h"
#include "Systems/UI/inactive_visual.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 8;
// In an area that is 830 high or more.
constexpr Size CORNER_BUTTON{94, 94};
constexpr Point EDGE{14, 24};
constexpr double GAP = 12;
constexpr double FULL_HEIGHT = 830;
// The sign above its caption.
constexpr double RAISED = 8;
// They stay readable when they can't be pressed.
constexpr double SHADE = 0.78;

}

device_buttons::Pair device_buttons::make(Control& parent, double picture) {
    const auto add = [&](const char* id, const char* hint, Held<Art> art) {
        auto* button = parent.add<soft_button>();
        button->set_name(std::string("Nav_") + id);
        button->set_tooltip(hint);
        art->set_name("Sign");
        art->set_least(picture, picture);
        art->center_in_parent();
        button->add(std::move(art));
        button->pressed.connect(button, [this, id] { chosen.emit(id); });
        return button;
    };
    Pair pair{};
    pair.character = add("character", "Персонаж", FieldTheme::texture("character", {picture, picture}));
    pair.menu = add("menu", "Duvivuv · приложения", even_art(Picture::load("Data/Art/Retro/ui/vovezev_icon.png")));
    pair.attention = pair.menu->add<count_chip>("");
    _pairs.push_back(pair);
    return pair;
}

void device_buttons::show(const State& state) {
    for (const Pair& pair : _pairs) {
        const auto set = [&state](soft_button& button, bool possible, bool chosen) {
            button.set_enabled(possible);
            inactive_visual::dim(button, !possible, SHADE);
            FieldTheme::selection(button, chosen);
        };
        set(*pair.character, state.character, state.page == "character");
        set(*pair.menu, state.menu, state.page == "device");
        pair.attention->set_text(state.attention ? "!" : "");
    }
}

field_corner::field_corner(device_buttons& buttons, Control& area) : Layer(NUMBER), _area(&area) {
    set_name("FieldCorner");
    // It lies over the whole field, whose own small buttons are to be found by a fingertip, too.
    set_pointer(Pointer::ignores);
    _pair = buttons.make(*this, 52);
    // Nobody's finger rests on it to read a hint.
    _pair.character->find<Art>("Sign")->set_shift({0, -RAISED});
    auto* caption = _pair.character->add(FieldTheme::label("Персонаж"));
    caption->set_mark(text_scale::CATEGORY, "fixed");
    caption->override("font_size", 20.0);
    caption->set_align(Align::center, Fill::end);
    caption->fill_parent({0, 0, 0, 5});
    area.resized.connect(this, [this] { relayout(); });
}

void field_corner::arrange() {
    if (!_area)
        return;
    const Rect area = _area->window_area();
    const double fit = std::clamp(area.height / FULL_HEIGHT, 0.5, 1.0);
    const Size size = CORNER_BUTTON * fit;
    Point place = Point{area.right(), area.bottom()} - EDGE * fit - size;
    for (soft_button* button : {_pair.menu, _pair.character}) {
        this->place(*button, {place, size});
        place.x -= size.x + GAP * fit;
    }
}
