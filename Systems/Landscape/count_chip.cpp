#include "Systems/Landscape/count_chip.h"

#include "Systems/UI/ui_theme.h"

count_chip::count_chip(std::string text) {
    set_pointer(Pointer::ignores);
    static const Style red = std::make_shared<FlatStyle>(
        Box{.fill = rgb(0x9c4a32), .border = FieldTheme::GOLD, .border_width = 2, .radius = 3}, Sides{6, 0, 6, 0});
    set_style(red);
    _label = add(FieldTheme::label("", 13, rgb(0xfff0dc)));
    _label->set_align(Align::center);
    anchor({{1, 0, 1, 0}, {-24, -8, 8, 22}});
    set_text(std::move(text));
}

void count_chip::set_text(std::string text) {
    set_visible(!text.empty());
    _label->set_text(std::move(text));
}

std::string count_chip::short_count(int64_t count) {
    return count <= 0 ? "" : count > 99 ? "99+" : std::to_string(count);
}
