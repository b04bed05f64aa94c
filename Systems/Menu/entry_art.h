// entry_art.h
// Pictures that greet the player: the start-up scene and the screens before the game share them. All are made of
// squares, for `pixel_art`.
#pragma once

namespace entry_art {

// The checkpoint at dusk, 16 : 9, to be cut at the edges.
constexpr const char* BACKDROP = "Data/Art/Entry/backdrop.png";
// The game's name on one line, and on two, 3 : 1.
constexpr const char* TITLE = "Data/Art/Entry/title.png";
constexpr const char* WORDMARK = "Data/Art/Entry/wordmark.png";
// Who made it.
constexpr const char* BRAND = "Data/Art/Entry/brand.png";
// Shapes at a fire, in two rows of two.
constexpr const char* LOADING = "Data/Art/Entry/loading.png";

}
