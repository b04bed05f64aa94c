#include "Platform/Interface/tooltips.h"

#include <algorithm>

#include "Platform/Core/text.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/panel.h"

namespace {

constexpr int NUMBER = 128;
constexpr double DELAY = 0.5;
constexpr double STILL = 5;
constexpr double AWAY = 12;
constexpr double WIDEST = 520;

}

std::string tooltip_for(const Control* control, Point place) {
    for (; control; control = control->above<Control>()) {
        const std::string words = control->tooltip_at(control->to_window().undone()(place));
        if (const std::string_view said = text::trim(words); !said.empty())
            return std::string(said);
        // A layer borrows no words from the page that it belongs to.
        if (control->pointer() == Pointer::takes || dynamic_cast<const Layer*>(control))
            break;
    }
    return {};
}

Tooltips::Tooltips() : Layer(NUMBER) {
    set_pointer(Pointer::ignores);
    set_updating(true);
}

void Tooltips::assemble() {
    _panel = add<Panel>();
    _panel->set_kind("Tooltip");
    _panel->set_pointer(Pointer::ignores);
    _panel->set_visible(false);
    _label = _panel->add<Label>();
}

void Tooltips::update(double seconds) {
    const WindowSurface* window = WindowSurface::current();
    const Point mouse = window->mouse();
    const bool looks = window->hovered() && !window->pressed();
    const std::string text = looks ? tooltip_for(window->hovered(), mouse) : "";
    if (text.empty() || text != _text || (!_panel->visible() && mouse.distance(_anchor) > STILL)) {
        _panel->set_visible(false);
        _text = text;
        _anchor = mouse;
        _rested = 0;
        return;
    }
    _rested += seconds;
    if (_rested >= DELAY && !_panel->visible())
        _show(text, mouse);
}

void Tooltips::_show(const std::string& text, Point place) {
    _label->set_wrapped(false);
    _label->set_text(text);
    _panel->set_visible(true);
    const double width = std::min(_panel->width_needed(), WIDEST);
    _label->set_wrapped(width == WIDEST);
    const Size needed{width, _panel->height_needed(width)};
    // Below the mouse, or above it at the lower edge.
    const double top = place.y + AWAY + needed.y > size().y ? place.y - AWAY - needed.y : place.y + AWAY;
    const double left = std::min(place.x + AWAY, size().x - needed.x);
    _panel->put({{std::max(0.0, left), std::max(0.0, top)}, needed});
}
