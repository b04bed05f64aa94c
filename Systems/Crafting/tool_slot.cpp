#include "Systems/Crafting/tool_slot.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Interface/series.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

tool_slot::tool_slot(std::string kind, std::string name) : _kind(std::move(kind)), _name(std::move(name)) {
    set_name("Tool_" + _kind);
    FieldTheme::slot_button(*this, false);
    set_stretch(1);
    auto* column = add<Column>();
    column->set_pointer(Pointer::ignores);
    column->set_gap(0);
    column->set_align(Fill::center);
    _art = column->add(even_art());
    _art->set_least(0, 32);
    _art->set_stretch(1, 1);
    _text = column->add(FieldTheme::label("", 20));
    _text->set_align(Align::center);
    FieldTheme::fit_caption(*_text, 24, 18, true);
}

void tool_slot::show(int64_t tier, const Value& tool) {
    const Value& definition = item_catalog::definition_of(tool);
    const bool there = !tool.is_null();
    FieldTheme::set_slot_occupied(*this, there);
    set_opacity(tier == 0 ? 0.45 : 1);
    set_tooltip(there ? definition["name"].text() : "");
    _art->set_visible(there);
    _art->set_picture(there ? item_icon::texture_for(definition) : Picture());
    _text->set_text(there       ? worded("%d%%", rounded(tool["condition"].real(100)))
                    : tier == 0 ? _name + "\n—"
                                : _name + worded("\nнет · ур. %d", tier));
}
