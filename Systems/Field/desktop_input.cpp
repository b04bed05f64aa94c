#include "Systems/Field/desktop_input.h"

#include <array>

#include "Platform/Interface/button.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/view.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Settings/key_bindings.h"

namespace {

constexpr std::array SLOTS = {"primary_weapon", "secondary_weapon", "melee", "grenade", "medicine"};
constexpr int DIALOGS = 10;

// Something lies over the page that keeps the mouse from it. A duel's field lies in a window itself.
bool is_covered(const Control& page) {
    const Layer* its = page.above<Layer>();
    const int least = its ? its->number() : DIALOGS;
    for (Layer* layer : WindowSurface::current()->layers())
        if (layer != its && layer->number() >= least && layer->visible_in_tree() && layer->pointer() == Pointer::takes)
            return true;
    return false;
}

}

void desktop_input::assemble() {
    join_group(HEARS_FIRST);
    tree().noticed.connect(this, [this](Notice notice) {
        if (notice == Notice::focus_lost || notice == Notice::paused)
            _focused = false;
        else if (notice == Notice::focus_gained || notice == Notice::resumed)
            _focused = true;
        refresh();
    });
    apply_bindings();
}

void desktop_input::leave() {
    clear();
    _capture(false);
}

void desktop_input::apply_bindings() {
    _bindings = key_bindings::read();
    clear();
}

std::string desktop_input::caption(std::string_view action) const {
    return key_bindings::caption(static_cast<int>(_bindings[action].whole()));
}

bool desktop_input::_holds(std::string_view action) const {
    return _held.contains(static_cast<int>(_bindings[action].whole()));
}

Point desktop_input::movement() const {
    const auto held = [this](const char* action) { return _holds(action) ? 1.0 : 0.0; };
    return {held("right") - held("left"), held("down") - held("up")};
}

void desktop_input::update_controls() {
    refresh();
    if (_engaged)
        _screen.set_running(_holds("run"));
}

void desktop_input::refresh() {
    const bool engaged = _focused && _screen.visible_in_tree() && !is_covered(_screen) && !_screen.is_held_up();
    if (_engaged && !engaged)
        clear();
    _engaged = engaged;
    _capture(engaged && !_screen.needs_mouse() && _screen.retro && _screen.retro->active());
}

void desktop_input::_capture(bool captured) {
    if (captured == _captured)
        return;
    _captured = captured;
    WindowSurface::current()->window().capture_mouse(captured);
}

void desktop_input::clear() {
    _held.clear();
    _screen.let_go_of_controls();
    // Keys run while they are held; a phone's button stays as it was left.
    _screen.set_running(false);
}

bool desktop_input::_may_act() const {
    return _screen.visible_in_tree() && _focused && !is_covered(_screen) && !WindowSurface::current()->types_text();
}

// With a free mouse the buttons of the page can be pressed.
bool desktop_input::_is_for_a_button(const Event& event) const {
    if (_captured || event.kind != Event::Kind::press)
        return false;
    const std::vector<Control*> under = WindowSurface::current()->under(event.place);
    return !under.empty() && (dynamic_cast<Button*>(under.front()) || under.front()->above<Button>());
}

bool desktop_input::hear_first(const Event& event) {
    const int code = key_bindings::event_code(event);
    if (code == 0)
        return false;
    if (event.kind == Event::Kind::release || event.kind == Event::Kind::key_up) {
        if (_held.erase(code))
            _release(code, event.place);
        return false;
    }
    if (event.repeated)
        return _held.contains(code);
    if (!_may_act() || _is_for_a_button(event))
        return false;
    if (code == _bindings["interact"].whole() && _screen.is_searching()) {
        _screen.interact_now();
        return true;
    }
    refresh();
    const bool known = std::ranges::any_of(key_bindings::ACTIONS, [&](const key_bindings::Action& action) {
        return _bindings[action.id].whole() == code;
    });
    if (!_engaged || !known || code == _bindings["character"].whole() || code == _bindings["map"].whole())
        return false;
    _held.insert(code);
    _press(code);
    return true;
}

void desktop_input::_press(int code) {
    const auto is = [&](const char* action) { return _bindings[action].whole() == code; };
    if (is("fire"))
        _screen.pull_trigger();
    else if (is("aim"))
        _screen.aim_held = true;
    else if (is("interact")) {
        if (!_screen.hold_tower(true))
            _screen.interact_now();
    } else if (is("reload"))
        _screen.reload();
    else if (is("ride"))
        _screen.ride();
    else if (is("fire_mode"))
        _screen.toggle_fire_mode();
    else if (is("device"))
        _screen.hold_device(true);
    for (const char* slot : SLOTS)
        if (is(slot))
            return _screen.choose_quick(slot);
}

void desktop_input::_release(int code, Point place) {
    if (code == _bindings["fire"].whole())
        _screen.release_trigger(place, !_engaged);
    else if (code == _bindings["aim"].whole())
        _screen.aim_held = false;
    else if (code == _bindings["interact"].whole())
        _screen.hold_tower(false);
    else if (code == _bindings["device"].whole())
        _screen.hold_device(false);
}
