// community_layout.h
// What the pages about other people share: arena, gangs, mail, chat and phone.
#pragma once
#include <string>
#include <string_view>

#include "Systems/UI/ui_theme.h"

class Progress;

namespace community_layout {

// A title with its icon, for the top of a plate; the row has room for more.
struct Heading {
    Row* row;
    soft_label* title;
};
Heading heading(Control& parent, std::string caption, std::string_view icon = {}, int points = 28);

// A picture that nobody may have drawn yet.
Picture load(const std::string& path);
// How far something has come.
Progress* progress(Control& parent, const Colour& fill = rgb(0x9fd08a));

// Another colour for a text that stands.
void tint(Control& text, const Colour& colour);
// "●  В сети" or "●  Не в сети", in their colours.
void show_presence(soft_label& text, bool online);

// When something was written, as this device counts days: "07.03.2026", with the time "07.03.2026  18:05". Empty for 0.
std::string date(double epoch, bool with_time = false);
// "14.11 22:13".
std::string short_date(double epoch);
// Hours and minutes alone.
std::string clock(double epoch);

}
