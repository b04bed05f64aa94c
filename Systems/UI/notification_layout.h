// notification_layout.h
// The upper left corner, where toasts, achievements and the notice of a new level appear. What the field writes there
// itself gives way.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"

class Control;

namespace notification_layout {

// Who gives way joins the group, and is told when something covers more of the screen, or less.
constexpr const char* LISTENERS = "notification_corner_listeners";
class Listener {
public:
    virtual ~Listener() = default;
    virtual void notification_corner_changed() = 0;
};

// In the window's units, like all places here.
Rect area();
// What stands at the left edge and has to be seen, by name, and how far it reaches; 0 when it is gone. Notices stand
// beside it.
void cover_left(std::string_view name, double right);
// How far down the corner is covered at this moment; -1 when nothing is shown.
double corner_bottom();
void publish_corner(double bottom);

// Each `middle_plate` tells what it covers; and how far down they reach, without the one that asks; -1 when there is
// none.
void cover_middle(const Control& plate, const Rect& area);
double middle_bottom(const Control* asking = nullptr);

// A size in units, or more where that would cover fewer than `physical` pixels of the window.
double readable(double logical, double physical);
// The same for letters, as one of the theme's sizes.
int points(double logical, double physical);
// For a text under a heading of that size: it may grow with the player's setting, but not beyond the heading.
int points_below(int heading, double logical, double physical);

}
