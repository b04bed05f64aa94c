#include "Systems/UI/safe_area.h"

#include <cmath>

#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"

safe_area::safe_area() {
    set_name("SafeArea");
    fill_parent();
    join_group(safe_layout::LISTENERS);
}

void safe_area::safe_layout_changed() {
    const Rect usable = safe_layout::rect();
    const Size whole = WindowSurface::current()->window().size();
    const auto margin = [](double covered) { return std::ceil(covered) + RIM; };
    set_margins(
        {margin(usable.x), margin(usable.y), margin(whole.x - usable.right()), margin(whole.y - usable.bottom())});
    run(&safe_area::_reveal_focused_field, this);
}

// A phone's keyboard has come up over it, perhaps.
Task<> safe_area::_reveal_focused_field() {
    co_await frames(2);
    Control* focused = WindowSurface::current()->focused();
    for (auto* list = focused ? focused->above<Scroll>() : nullptr; list; list = list->above<Scroll>())
        list->show(focused);
}
