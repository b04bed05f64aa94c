#include "Systems/UI/safe_layout.h"

#include "Platform/Device/system_services.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"

namespace {

// What the shell leaves on the root of the tree: left, top, width, height, and what the keyboard takes from that.
constexpr std::string_view RECT = "safe_content_rect";

// The largest part of a rectangle beside a hole.
Rect beside(const Rect& whole, const Rect& hole) {
    if (!whole.overlaps(hole))
        return whole;
    const Rect parts[] = {
        {whole.x, whole.y, hole.x - whole.x, whole.height},
        {hole.right(), whole.y, whole.right() - hole.right(), whole.height},
        {whole.x, whole.y, whole.width, hole.y - whole.y},
        {whole.x, hole.bottom(), whole.width, whole.bottom() - hole.bottom()},
    };
    const auto room = [](const Rect& part) { return part.empty() ? 0 : part.width * part.height; };
    return *std::max_element(std::begin(parts), std::end(parts),
                             [room](const Rect& a, const Rect& b) { return room(a) < room(b); });
}

}

Rect safe_layout::usable_rect(Size logical, const Rect& window, const Rect& safe, const std::vector<Rect>& cutouts,
                              double keyboard) {
    if (window.empty())
        return {{}, logical};
    Rect usable = safe.overlaps(window) ? window.cut(safe) : window;
    for (const Rect& cutout : cutouts)
        usable = beside(usable, cutout);
    // Something is left above the highest keyboard.
    const double end = window.bottom() - std::clamp(keyboard, 0.0, window.height - 1);
    usable.height = std::max(1.0, std::min(usable.bottom(), end) - usable.y);
    const Point unit{logical.x / window.width, logical.y / window.height};
    return {(usable.x - window.x) * unit.x, (usable.y - window.y) * unit.y, usable.width * unit.x,
            usable.height * unit.y};
}

Rect safe_layout::rect() {
    const WindowSurface* root = WindowSurface::current();
    if (!root)
        return {};
    const Value& rect = root->mark(RECT);
    const Rect stored{rect[0].real(), rect[1].real(), rect[2].real(), rect[3].real()};
    return stored.empty() ? Rect{{}, const_cast<WindowSurface*>(root)->window().size()} : stored;
}

double safe_layout::under_keyboard() {
    const WindowSurface* root = WindowSurface::current();
    return root ? root->mark(RECT)[4].real() : 0;
}

void safe_layout::end_typing() {
    if (under_keyboard() > 0)
        WindowSurface::current()->focus(nullptr);
}

void safe_layout::refresh() {
    WindowSurface* root = WindowSurface::current();
    if (!root)
        return;
    Window& window = root->window();
    const Screen screen = window.screen();
    // Only phones have anything in the way, and there the window is the screen.
    const auto usable_over = [&](double keyboard) {
        return system_services::is_phone()
                   ? usable_rect(window.size(), {{}, window.pixels()}, screen.safe, screen.cutouts, keyboard)
                   : Rect{{}, window.size()};
    };
    const Rect usable = usable_over(screen.keyboard_height);
    // What is as large as the glass wants it changes with the pixels, too.
    if (usable == rect() && root->mark(RECT)[5].real() == window.pixel())
        return;
    const double covered = usable_over(0).bottom() - usable.bottom();
    root->set_mark(RECT, Value::list({usable.x, usable.y, usable.width, usable.height, covered, window.pixel()}));
    tree().for_group<Listener>(LISTENERS, [](Listener& listener) { listener.safe_layout_changed(); });
}

bool safe_layout::phone() {
    constexpr double LARGE_SCREEN = 8;
    constexpr double LARGE_WINDOW = 600;
    WindowSurface* root = WindowSurface::current();
    if (!root)
        return false;
    if (!system_services::is_phone())
        return root->window().pixels().y < LARGE_WINDOW;
    const Screen screen = root->window().screen();
    return screen.size.length() / std::max(1.0, screen.dots_per_inch) < LARGE_SCREEN;
}
