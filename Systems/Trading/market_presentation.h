// market_presentation.h
// What the pages of trade are made of: sums, facts, banners, and all about a thing. Each adds a piece at the end of its
// parent; those with something to change later return it.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Interface/art.h"
#include "Systems/UI/ui_theme.h"

class item_icon;

namespace market_presentation {

// "12 500 ₽", with a real minus.
std::string money(int64_t rubles);
void rule(Control& parent);
// A caption with its value at the far end, and a line below.
soft_label* fact(Control& parent, std::string caption, std::string value, std::string_view icon_id = {},
                 const Colour& color = FieldTheme::TEXT);
soft_label* compact_fact(Control& parent, std::string caption, std::string value,
                         const Colour& color = FieldTheme::TEXT);
// One line; what is too much ends in "…".
soft_label* quiet_label(Control& parent, std::string caption, int points = 20, const Colour& color = FieldTheme::TEXT);
// Below the picture of a tile, from which a long name takes a line.
soft_label* tile_name(Control& parent, std::string name);
// Without the marks for count, damage, wear and water.
void clean_art(item_icon& art);
// A picture over the whole parent, darker toward the left.
Art* backdrop(Control& parent, Picture picture, double shade = 0.55);
// The same as a plate, for that part of a picture.
void banner(Control& parent, const Picture& picture, const Rect& source);
// Replaces all that stands in the parent.
void item_details(Control& parent, const Value& item, double height = 230);

}
