// Hands out what the player does, and draws the window when a frame is due.
#include <algorithm>
#include <optional>

#include "Platform/Core/clock.h"
#include "Platform/Device/keys.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/popup.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"

namespace {

WindowSurface* standing = nullptr;

// Whoever clicks everything twice means the same thing by both clicks: what has come in its place meanwhile isn't
// pressed.
struct Click {
    Weak<Control> control;
    Weak<Control> list;
    std::string kind, name, caption;
    Point place;
    double time = 0;
    // When others have followed that weren't meant; 0 for none.
    double followed = 0;
};
std::optional<Click> last_click;

// The press of a second click, as long as nothing tells that it is meant: whoever holds it or moves away has begun
// something new, to walk, to scroll or to shoot.
struct Doubted {
    Event press;
    // Who holds it still then, or moves farther, means it.
    double until = 0, near = 0;
};
std::optional<Doubted> doubted;

Event meant_after_all() {
    last_click.reset();
    return std::exchange(doubted, {})->press;
}

void forget_doubted() {
    doubted.reset();
    if (last_click && last_click->followed > 0)
        last_click->followed = Clock::now();
}

std::string caption_of(const Control* control) {
    const auto* button = dynamic_cast<const Button*>(control);
    return button ? button->text() : "";
}

Control* top_at(Point place) {
    const std::vector<Control*> there = standing->under(place);
    return there.empty() ? nullptr : there.front();
}

// What a press there reaches: a finger may mean what lies beside it.
Control* meant_at(Point place, int finger) {
    return top_at(finger != MOUSE && standing->aim ? standing->aim(place) : place);
}

// A caught mouse points at nothing.
bool is_on_button(const Control* control) {
    return !standing->window().has_captured_mouse() &&
           (dynamic_cast<const Button*>(control) || control->above<Button>());
}

// Nothing is there to be pressed, not even later.
bool is_free(Point place) {
    const Control* top = top_at(place);
    return !top || top->enabled();
}

bool is_second_click(const Event& event) {
    // Seconds, and a part of the window's diagonal: no button's neighbour lies nearer.
    constexpr double SOON = 0.4, NEAR = 0.03;
    // Whoever taps on has to see first what the button says that has come there, and to stop tapping.
    constexpr double SEEN = 1;
    const std::optional<Click> first = std::exchange(last_click, {});
    if (!first)
        return false;
    const double until =
        first->followed > 0 ? std::max(first->time + SEEN, first->followed + SOON) : first->time + SOON;
    if (Clock::now() > until || event.place.distance(first->place) > NEAR * standing->size().length())
        return false;
    const auto is_meant = [&first](const Control* now) {
        const auto holds = [now](const Weak<Control>& whole) { return whole && now->within(whole.get()); };
        if (!now || holds(first->control))
            return true;
        // It may have been made anew; and in a list the next row may have moved up, and is meant if it says the same.
        return now->kind() == first->kind && ((holds(first->list) && caption_of(now) == first->caption) ||
                                              (!first->name.empty() && now->name() == first->name));
    };
    const Control* now = meant_at(event.place, event.finger);
    if (is_meant(meant_at(first->place, event.finger)) || is_meant(now))
        return false;
    if (is_on_button(now)) {
        last_click = first;
        last_click->followed = Clock::now();
    }
    return true;
}

int layer_of(const Node* node) {
    for (; node; node = node->parent())
        if (const auto* layer = dynamic_cast<const Layer*>(node))
            return layer->number();
    return 0;
}

Control* next_above(Control* control) {
    // What a layer lets pass goes to the layers beneath, not to the layer's parents.
    return dynamic_cast<Layer*>(control) ? nullptr : control->above<Control>();
}

// What Tab goes through, without what stands on layers.
void list_stops(Node& node, std::vector<Control*>& found) {
    for (Node* child : node.children()) {
        if (!child->visible_in_tree() || dynamic_cast<Layer*>(child))
            continue;
        if (auto* control = dynamic_cast<Control*>(child); control && control->focusable() && control->enabled())
            found.push_back(control);
        list_stops(*child, found);
    }
}

Touch touch_of(const Event& event, const Control& control) {
    const Transform back = control.to_window().undone();
    Touch touch{event.finger, event.button, back(event.place), back(event.place) - back(event.place - event.way), true};
    touch.over = control.inside().holds(touch.place);
    return touch;
}

}

WindowSurface::WindowSurface(std::unique_ptr<Window> window) : _window(std::move(window)) {
    standing = this;
    last_click.reset();
    doubted.reset();
}

WindowSurface::~WindowSurface() {
    if (standing == this)
        standing = nullptr;
}

WindowSurface* WindowSurface::current() {
    return standing;
}

void WindowSurface::enter() {
    tree().input.only(this, [this] { _hear(); });
    tree().layout.connect(this, [this] {
        lay_out(_window->size());
        tell_now();
    });
    tree().drawing.only(this, [this] { _draw(); });
    tree().ask_for_layout(this);
}

// Input --------------------------------------------------------------------------------------------------------------

void WindowSurface::_hear() {
    for (const Event& event : _window->take_events())
        hand_out(event);
    if (doubted && Clock::now() > doubted->until)
        hand_out(meant_after_all());
    _end_lost_presses();
    // What is only disabled for a while keeps the focus, and gets no keys.
    if (_focused && !_focused->visible_in_tree())
        focus(nullptr);
    // The field may be gone altogether.
    if (_window->takes_text() && !types_text())
        _window->end_text();
    // What moved under a resting mouse is hovered too.
    if (_mouse.x >= 0 && std::exchange(_hovered_changes, picture_changes()) != picture_changes())
        _hover(_mouse);
}

void WindowSurface::_end_lost_presses() {
    std::vector<int> lost;
    for (const auto& [finger, press] : _presses)
        if (press.holder && !(press.holder->visible_in_tree() && press.holder->enabled()))
            lost.push_back(finger);
    for (const int finger : lost)
        _end(finger, false, _presses[finger].place);
}

void WindowSurface::hand_out(const Event& event) {
    using Kind = Event::Kind;
    if (event.kind == Kind::press && is_second_click(event)) {
        // Some fingers are slow to leave a button that they tap, and roll on it.
        const bool taps = is_on_button(meant_at(event.place, event.finger));
        doubted = {event, Clock::now() + (taps ? 0.6 : 0.2), taps ? 24.0 : 10.0};
        return;
    }
    if (doubted && event.finger == doubted->press.finger) {
        if (event.kind == Kind::move && event.place.distance(doubted->press.place) > doubted->near)
            hand_out(meant_after_all());
        else if (event.kind == Kind::release || event.kind == Kind::cancel)
            forget_doubted();
    }
    if (event.finger == MOUSE && (event.kind == Kind::move || event.kind == Kind::press))
        _mouse = event.place;
    const bool ends = _ends_press(event);
    if (event.kind == Kind::back) {
        // Windows close with it like with Escape.
        if (!_ask(event, true) && !_ask(event, false))
            _notice(event);
    } else if (event.kind >= Kind::resized) {
        _notice(event);
    } else if (_ask(event, true)) {
        // Whoever kept the end of a press to itself took the press with it.
        if (ends)
            _end(event.finger, false, event.place);
    } else if (!_hand_to_controls(event) && !_ask(event, false) && event.kind == Kind::key_down &&
               event.key == keys::TAB && !_focused) {
        // Nobody else wants the key: the keyboard takes hold of the page.
        move_focus(event.shift);
    }
    if (ends)
        _presses.erase(event.finger);
}

bool WindowSurface::_ask(const Event& event, bool first) {
    const Nodes members = tree().group(first ? HEARS_FIRST : HEARS_LAST);
    std::vector<Node*> order(members.begin(), members.end());
    std::reverse(order.begin(), order.end());
    if (order.size() > 1)
        std::stable_sort(order.begin(), order.end(), [](Node* a, Node* b) { return layer_of(a) > layer_of(b); });
    for (Node* node : order) {
        if (!node->running())
            continue;
        auto* before = first ? dynamic_cast<HearsFirst*>(node) : nullptr;
        auto* after = first ? nullptr : dynamic_cast<HearsLast*>(node);
        if ((before && before->hear_first(event)) || (after && after->hear_last(event)))
            return true;
    }
    return false;
}

bool WindowSurface::_hand_to_controls(const Event& event) {
    switch (event.kind) {
        case Event::Kind::press:
            return _press(event);
        case Event::Kind::move:
            _drag(event);
            return holder(event.finger);
        case Event::Kind::release:
        case Event::Kind::cancel: {
            const bool held = holder(event.finger), released = event.kind == Event::Kind::release;
            if (!_ends_press(event))
                return held;
            _end(event.finger, released, event.place);
            if (!held && released && event.finger != MOUSE && types_text() && is_free(event.place))
                focus(nullptr);
            return held;
        }
        case Event::Kind::wheel:
            return _turn_wheel(event);
        default:
            return _press_key(event);
    }
}

bool WindowSurface::_press_key(const Event& event) {
    if (!_focused || _focused->closing() || !_focused->enabled())
        return false;
    if (_focused->key(event))
        return true;
    if (event.kind != Event::Kind::key_down || event.control || event.alt)
        return false;
    // From button to button the arrows lead too.
    const bool arrows = !types_text();
    const bool back =
        event.key == keys::TAB ? event.shift : arrows && (event.key == keys::UP || event.key == keys::LEFT);
    const bool on = event.key == keys::TAB || (arrows && (event.key == keys::DOWN || event.key == keys::RIGHT));
    if (back || on)
        move_focus(back);
    return back || on;
}

bool WindowSurface::_press(const Event& event) {
    // A second button of the mouse joins the press that is under way.
    if (holder(event.finger))
        return true;
    _presses[event.finger] = {{}, event.button, event.place};
    const std::vector<Control*> there = under(event.place);
    const Control* top = there.empty() ? nullptr : there.front();
    const std::string kind = top ? top->kind() : "", name = top ? top->name() : "", caption = caption_of(top);
    for (Control* control : there) {
        for (; control; control = next_above(control)) {
            if (control->pointer() == Pointer::ignores)
                continue;
            // A disabled control is still in the way.
            if (!control->enabled())
                return true;
            if (control->press(touch_of(event, *control))) {
                last_click = {control, control->above<Scroll>(), kind, name, caption, event.place, Clock::now()};
                // It may have handed the finger on already.
                if (const auto press = _presses.find(event.finger); press != _presses.end() && !press->second.holder)
                    press->second.holder = control;
                return true;
            }
            if (control->pointer() == Pointer::takes)
                return _leave_field(event);
        }
    }
    _leave_field(event);
    return false;
}

// A click beside everything ends typing. Fingers may only be about to scroll: they end it when they lift.
bool WindowSurface::_leave_field(const Event& event) {
    if (event.finger == MOUSE && types_text())
        focus(nullptr);
    return true;
}

void WindowSurface::_drag(const Event& event) {
    const auto press = _presses.find(event.finger);
    if (press != _presses.end())
        press->second.place = event.place;
    if (Control* control = holder(event.finger)) {
        Touch touch = touch_of(event, *control);
        touch.button = press->second.button;
        control->drag(touch);
    } else if (event.finger == MOUSE) {
        _hover(event.place);
        if (Control* control = hovered(); control && !control->closing())
            control->point(touch_of(event, *control));
    }
}

// The mouse ends its press with the button that began it.
bool WindowSurface::_ends_press(const Event& event) const {
    const auto press = _presses.find(event.finger);
    return (event.kind == Event::Kind::release || event.kind == Event::Kind::cancel) && press != _presses.end() &&
           (event.finger != MOUSE || event.button == press->second.button);
}

void WindowSurface::_end(int finger, bool released, Point place) {
    const auto press = _presses.find(finger);
    if (press == _presses.end())
        return;
    Control* control = holder(finger);
    Event event;
    event.finger = finger;
    event.button = press->second.button;
    event.place = place;
    press->second.holder = nullptr;
    if (last_click)
        last_click->time = Clock::now();
    if (!control)
        return;
    const Touch touch = touch_of(event, *control);
    if (released && control->visible_in_tree() && control->enabled())
        control->release(touch);
    else
        control->cancel(touch);
}

Control* WindowSurface::holder(int finger) const {
    const auto press = _presses.find(finger);
    if (press == _presses.end() || !press->second.holder || press->second.holder->closing())
        return nullptr;
    return press->second.holder.get();
}

void WindowSurface::hand_over(int finger, Control* to) {
    const auto press = _presses.find(finger);
    if (press == _presses.end() || press->second.holder == to)
        return;
    // A drag is no click.
    last_click.reset();
    _end(finger, false, press->second.place);
    if (const auto still = _presses.find(finger); still != _presses.end())
        still->second.holder = to;
}

bool WindowSurface::_turn_wheel(const Event& event) {
    for (Control* control : under(event.place)) {
        for (; control; control = next_above(control)) {
            // A list turns under whatever stands in it, plates and buttons too.
            if (control->enabled() && control->wheel(touch_of(event, *control), event.notches))
                return true;
        }
    }
    return false;
}

void WindowSurface::_hover(Point place) {
    std::vector<Weak<Control>> now;
    if (const std::vector<Control*> found = under(place); !found.empty())
        for (Control* control = found.front(); control; control = next_above(control)) {
            now.push_back(control);
            if (control->pointer() == Pointer::takes)
                break;
        }
    const std::vector<Weak<Control>> before = std::exchange(_hovered, now);
    for (const Weak<Control>& control : before)
        if (control && !control->closing() && std::find(now.begin(), now.end(), control) == now.end())
            control->_hover(false);
    for (const Weak<Control>& control : now)
        if (control && !control->closing() && std::find(before.begin(), before.end(), control) == before.end())
            control->_hover(true);
    const auto shaped = std::find_if(now.begin(), now.end(), [](const Weak<Control>& control) {
        return control && control->cursor() != Cursor::arrow;
    });
    _window->set_cursor(shaped == now.end() ? Cursor::arrow : (*shaped)->cursor());
}

void WindowSurface::focus(Control* control) {
    if (_focused == control)
        return;
    const Weak<Control> old = std::exchange(_focused, control);
    if (old && !old->closing())
        old->focus_changed(false);
    if (_focused && _focused == control) {
        control->focus_changed(true);
        for (Control* above = next_above(control); above; above = next_above(above))
            if (auto* scroll = dynamic_cast<Scroll*>(above))
                scroll->show(control);
    }
    focus_moved.emit();
}

void WindowSurface::move_focus(bool back) {
    Control* whole = _focused.get();
    while (whole && !whole->_stands_alone())
        whole = whole->above<Control>();
    for (Layer* layer : layers())
        if (!_focused && dynamic_cast<Popup*>(layer) && layer->visible_in_tree())
            whole = layer;
    std::vector<Control*> stops;
    list_stops(whole ? *whole : *this, stops);
    if (stops.empty())
        return;
    const auto present = std::find(stops.begin(), stops.end(), _focused.get());
    const size_t count = stops.size(), index = static_cast<size_t>(present - stops.begin());
    if (present == stops.end())
        return focus(back ? stops.back() : stops.front());
    focus(stops[(index + (back ? count - 1 : 1)) % count]);
}

void WindowSurface::_notice(const Event& event) {
    using Kind = Event::Kind;
    static constexpr std::pair<Kind, Notice> NOTICES[] = {
        {Kind::focus_gained, Notice::focus_gained},
        {Kind::focus_lost, Notice::focus_lost},
        {Kind::paused, Notice::paused},
        {Kind::resumed, Notice::resumed},
        {Kind::back, Notice::back},
        {Kind::close, Notice::close},
    };
    if (event.kind == Kind::resized) {
        window_resized.emit();
        tree().ask_for_layout(this);
        redraw();
    }
    for (const auto& [kind, notice] : NOTICES)
        if (event.kind == kind)
            tree().noticed.emit(notice);
}

// Drawing ------------------------------------------------------------------------------------------------------------

void WindowSurface::_draw() {
    // Tests ask for a picture when they want one.
    if (_window->is_unseen())
        return;
    const double length = 1 / (_frame_cap > 0 ? _frame_cap : std::max(30.0, _window->screen().refresh_rate));
    if (_seen_changes == picture_changes() && !_canvas.moves()) {
        _window->wait(length);
        return;
    }
    _draw_now();
    _window->show();
    // The screen itself holds the program back, unless fewer frames are wanted than it shows.
    const double now = Clock::now();
    if (_frame_cap > 0 && _next_frame > now)
        _window->wait(_next_frame - now);
    _next_frame = std::max(now, _next_frame) + length;
}

void WindowSurface::_draw_now() {
    _seen_changes = picture_changes();
    if (!_canvas.begin(*_window))
        return;
    paint(_canvas);
    _canvas.finish();
    _drawn++;
}

Image WindowSurface::image() {
    _draw_now();
    return _canvas.image(*_window);
}
