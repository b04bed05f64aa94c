// retro_weapon_art.h
// The pictures of what one holds: which belongs to an item, and where on it muzzle, wrist and stock are.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Picture/image.h"

struct RetroSheet;

namespace retro_weapon_art {

// The key of the item's sheet; empty for what has none.
std::string sprite_for(std::string_view item, std::string_view family);
// The picture over its sights; empty for what is aimed as it is held.
std::string ads_for(std::string_view item, std::string_view family);

enum class Kind { firearm, melee, grenade };
Kind kind_of(std::string_view family);

// All in shares of the picture's sides.
struct Shape {
    // The topmost pixel is the muzzle; the flash stands at the bore.
    Point muzzle{0.3, 0};
    Point bore{0.3, 0};
    // Where the arms leave the picture below.
    double cut_from = 0.3;
    double cut_to = 0.8;
    // Where the stock leaves it on the right; beyond 1 where none does.
    double stock = 2;
    // How far a blade leans from upright, radians.
    double lean = 0;
};
Shape measure(const Image& picture, Kind kind);

// From where to where handlebars are drawn, of a cell's width.
struct Span {
    double from = 0;
    double to = 1;
};
Span span(const RetroSheet& sheet);

}
