// online_layout.h
// What the windows about other people are made of.
#pragma once
#include <functional>
#include <string>

#include "Systems/UI/safe_frame.h"
#include "Systems/UI/ui_theme.h"

class Layer;

namespace online_layout {

// The window itself, in the middle of the safe area: at most so large, with a height of 0 as high as its content.
// Returns the column on it.
Column* window(Layer& layer, Size most = {1400, 840});
// A large button for an answer.
void action(Button& button, double width = 240);
// Such a button answers the question that stood there when a finger came down on it: another may have taken its place
// before it is lifted, and to that one nothing was said. `question` tells the present one's `id`.
void answers(Button& button, std::function<Value()> question, std::function<void()> answer);
// How wide the steps of a number are in a window, so that a finger finds them; 0 leaves it to the field.
double step_width();
// How worn or full a thing is, in a line; empty for what is neither.
std::string state(const Value& thing);
// A small icon of a thing whose count and damage are told beside it.
void plain(Control& icon);
// A plate that shares the room with its siblings; returns the column on it.
Column* plate(Control& parent);

}
