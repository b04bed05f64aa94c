// text_scale.h
// The player's text size. Above 100 % every text that has the room for it grows: one of the theme's sizes by one tier,
// any other size by the percentage. A text never gets smaller than it was asked for, and never takes room from others.
//
// A control marked `text_category` with "description" or "quest", or standing below one, follows that setting too. A
// text marked "fixed" keeps its size: in cards that can't grow all have the same.
#pragma once
#include "Platform/Core/value.h"

class Control;

namespace text_scale {

constexpr std::string_view CATEGORY = "text_category";

// From now on all text follows the settings.
void install();
// After a change of the settings: all text is laid out anew.
void refresh_preferences();

// `text_scale`, `description_text_scale` and `quest_text_scale` in percent, within their bounds.
Value values();
// 1 for 100 %.
double factor(const Control* control = nullptr);
// The tier that a text of that tier has at a scale, and at the general one. On phones headings stay as they are.
int tier(int base, double scale);
int points(int base);

}
