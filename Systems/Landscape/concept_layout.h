// concept_layout.h
// What the device's pages are built of, so that all share sizes, gaps and letters. Each adds a piece at the end of its
// parent and returns what the page goes on with; `clear()` of the parent takes them away again.
#pragma once
#include <functional>
#include <string>

#include "Platform/Core/value.h"
#include "Systems/Landscape/presentation_icon.h"
#include "Systems/UI/scroll_hint.h"
#include "Systems/UI/ui_theme.h"

class ConfirmWindow;

namespace concept_layout {

// A plate that shares the room with its siblings by their ratios; returns the column on it.
Column* panel(Control& parent, double ratio = 1);
// Takes all the room there is.
Scroll* scroll(Control& parent);
// The same with a `scroll_hint`; `fill` is the colour behind it.
Scroll* hinted_scroll(Control& parent, const Colour& fill = scroll_hint::FILL);
soft_label* text(Control& parent, std::string caption, int points = 20, const Colour& color = FieldTheme::TEXT);
// A line between or below plates, in line with what stands on them.
soft_label* note(Control& parent, std::string caption, int points = 18, const Colour& color = FieldTheme::MUTED);
// A line that takes no room while it has nothing to say.
void say(soft_label& line, std::string text);
soft_button* button(Control& parent, std::string caption, std::function<void()> callback);
// Makes a button as small as that, in the middle of its row.
void compact(Button& button, double width = 340, double height = 70);

// Over the page, until it is answered.
ConfirmWindow* question(Control& page, std::string title, std::string text, std::string yes, std::string no);

// An item in its well, for the caller to place.
Held<presentation_icon> icon(const Value& item, Size dimensions);
// Replaces all that stands in the parent with an item's name, its picture of that height, and all there is to know
// about it, line by line.
void item_details(Control& parent, const Value& item, double height = 210);

}
