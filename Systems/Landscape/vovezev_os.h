// vovezev_os.h
// How the device's operating system looks: its pictures, and the tiles of its apps.
#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "Platform/Picture/picture.h"

class Art;
class Button;
class Control;
class Theme;

namespace VovezevOS {

constexpr const char* EMBLEM = "Data/Art/Retro/ui/os/emblem.png";
// Of the wallpaper: on the home screen, and behind every other page.
constexpr Colour WALL_HOME;
constexpr Colour WALL_PAGE{0.42f, 0.45f, 0.46f};

// On phones, where tiles stand up to the edges, without what lives in its margins.
Picture wallpaper();
// An app's picture by its id; none when nobody drew one.
Picture icon(std::string_view app);
// "Ясно"; empty for weather that has no word.
std::string_view weather_word(std::string_view kind);

// Only picture and caption are seen of a tile, and the picture answers the pointer.
void style_tile(Button& tile, Art& picture);
// One after the other they appear on the screen.
void deal_tiles(const std::vector<std::pair<Control*, Control*>>& tiles);

// What pages wear besides the game's own theme: a short caption alone in its line makes no wide button.
std::shared_ptr<Theme> page_theme();
// A button of a page that shall fill its line however wide that is; others stand in its middle.
void keep_wide(Button& button);

}
