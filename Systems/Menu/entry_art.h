// entry_art.h
// Pictures that greet the player: the start-up scene and the login screen share them.
#pragma once

namespace entry_art {

// The Sector at dusk, to be cut at the edges (`Art::Fit::cover`).
constexpr const char* BACKDROP = "Data/Art/Entry/backdrop.png";
// The game's name as a sign, 3 : 1, and the same on one line.
constexpr const char* TITLE = "Data/Art/Entry/title.png";
constexpr const char* WORDMARK = "Data/Art/Entry/wordmark.png";

}
