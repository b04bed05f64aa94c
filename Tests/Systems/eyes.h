// eyes.h
// What somebody sees who looks at the window, and what he would complain about.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Platform/Interface/control.h"

namespace eyes {

std::string caption_of(const Control& control);
// What is left of it after all that cuts it, in the window.
Rect seen_area(const Control& control);
// Each control that is seen, in the order in which they are drawn.
void each_seen(Node& node, const std::function<void(Control&)>& call);

// Words and whatever is pressed may neither lie over one another nor outside `window`. Of words the letters count.
std::vector<std::string> faults(Node& root, const Rect& window);
// Letters of which a part is hidden, where no list can be moved to show it.
std::vector<std::string> cut_letters(Node& root);
// Buttons that a fingertip, so wide, can't press without pressing another one. Those that stand right in a control
// named `spared` aren't asked.
std::vector<std::string> narrow_buttons(Node& root, double fingertip, std::string_view spared = {});

}
