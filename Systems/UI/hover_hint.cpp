/*
 * Shows the tooltip of the control under the mouse once the mouse has rested for half a second.
 * Each update asks for the text under the mouse and either starts the wait anew or adds to it;
 * when the wait is long enough, _show measures the panel and places it. A pressed or captured
 * mouse gives an empty text, which hides the panel like leaving the control does.
 */
#include "Systems/UI/hover_hint.h"

#include "Platform/Device/system_services.h"
#include "Platform/Interface/tooltips.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Over everything, the player's picture settings too.
constexpr int NUMBER = 128;
constexpr double DELAY = 0.5;
// So far a resting mouse may drift.
constexpr double STILL = 5;
constexpr double AWAY = 10;
constexpr double WIDEST_TEXT = 520;
constexpr double MARGIN = 4;

}

hover_hint::hover_hint() : Layer(NUMBER) {
    set_name("HoverHint");
    set_pointer(Pointer::ignores);
    set_updating(!system_services::is_phone());
    _panel = add<Panel>();
    _panel->set_kind("Tooltip");
    _panel->set_pointer(Pointer::ignores);
    _panel->set_visible(false);
    _label = _panel->add(FieldTheme::label("", 21));
}

void hover_hint::update(double seconds) {
    WindowSurface* root = WindowSurface::current();
    const Point mouse = root->mouse();
    const bool looks = root->hovered() && !root->pressed() && !root->window().has_captured_mouse();
    const std::string text = looks ? tooltip_for(root->hovered(), mouse) : "";
    // Drift counts only while the panel is hidden: once it is shown, the mouse may wander over the
    // same text without hiding it.
    if (text.empty() || text != _text || (!_panel->visible() && mouse.distance(_anchor) > STILL)) {
        _panel->set_visible(false);
        _text = text;
        _anchor = mouse;
        _rested = 0;
        return;
    }
    _rested += seconds;
    if (_rested >= DELAY - HAIR && !_panel->visible())
        _show(text, mouse);
}

void hover_hint::_show(const std::string& text, Point place) {
    _label->set_wrapped(false);
    _label->set_text(text);
    _panel->set_visible(true);
    // Measured unwrapped, the difference is the frame around the text. A text 700 wide gets the
    // frame plus 520 and is wrapped, so the height is asked for only at that width.
    const double frame = _panel->width_needed() - _label->width_needed();
    const double width = frame + std::min(_label->width_needed(), WIDEST_TEXT);
    _label->set_wrapped(true);
    const Size needed{width, _panel->height_needed(width)};
    // Below the mouse, or above it at the lower edge.
    const bool above = place.y + AWAY + needed.y > size().y - MARGIN;
    const Point corner{std::min(place.x + AWAY, size().x - needed.x - MARGIN),
                       above ? place.y - AWAY - needed.y : place.y + AWAY};
    // The left and top margins have the last word, so a hint too large for the layer runs over on
    // the right or below.
    _panel->put({{std::max(MARGIN, corner.x), std::max(MARGIN, corner.y)}, needed});
}
