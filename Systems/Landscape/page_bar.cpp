#include "Systems/Landscape/page_bar.h"

#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"

page_bar::page_bar(std::string title, const Picture& sign) {
    set_style(FieldTheme::plaque(safe_layout::phone() ? 4 : 10));
    _row = add<Row>();
    if (sign)
        _row->add<pixel_art>(sign)->set_least(46, 46);
    concept_layout::text(*_row, std::move(title), 30, FieldTheme::GOLD);
}

void page_bar::add_way_out(std::string name, std::string caption, std::function<void()> callback) {
    auto* button = concept_layout::button(*_row, std::move(caption), std::move(callback));
    button->set_name(std::move(name));
    button->set_least(170, 46);
}
