/*
 * Hears finger events before the controls do and turns them into scrolling. `hear_first` moves a
 * press beside a small button onto that button, then sends the events of one tracked finger to
 * `_press`, `_drag` and `_release`; returning true keeps an event from the controls. A drag moves
 * the lists and measures their speed, and a quick release leaves the lists to `update`, which
 * rolls them on until they are slow or stuck. Events that are handed out again come back through
 * `hear_first`, so `_aimed` and `_passing_on` mark them.
 */
#include "Systems/UI/mobile_input.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "Platform/Core/clock.h"
#include "Platform/Device/phone.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/range.h"
#include "Platform/Scene/tree.h"

namespace {

constexpr const char* NAME = "MobileInput";
// A finger that moves less has tapped.
constexpr double TAP = 10;
// Seconds between two measurements of the speed, and how old the last one may be for a swing.
constexpr double LEAST_STEP = 0.008;
constexpr double MOST_STEP = 0.1;
constexpr double FRESH = 0.12;
// Units a second: what begins a swing, what it has at most, and what ends it.
constexpr double SWING = 120;
constexpr double MOST_SPEED = 3200;
constexpr double LEAST_SPEED = 18;
// The speed falls by exp(-5.8 t), whatever the frame rate: from the highest 3200 it reaches 18
// after ln(3200 / 18) / 5.8, about 0.9 seconds.
constexpr double BRAKE = 5.8;
constexpr double LONGEST_FRAME = 0.05;
// In inches: the width of a fingertip, and the smallest screen that is held in both hands.
constexpr double FINGERTIP = 7 / 25.4;
constexpr double LEAST_SCREEN = 6;

// All that a press there reaches, from the inside out.
std::vector<Control*> reached(Point place) {
    std::vector<Control*> found;
    for (Control* control : WindowSurface::current()->under(place))
        // A layer hands nothing on to the page that it belongs to.
        for (; control; control = dynamic_cast<Layer*>(control) ? nullptr : control->above<Control>())
            found.push_back(control);
    return found;
}

// More than one unit must be left to scroll in that direction. A list with the guard mark counts
// for down even when it all fits, so that a drag on it is taken from the buttons.
bool scrolls(const Scroll& list, bool down) {
    return (down ? list.most_offset().y : list.most_offset().x) > 1 ||
           (down && list.mark(mobile_input::SWIPE_GUARD).boolean());
}

bool keeps_fingers(const Control* control) {
    return control->enabled() &&
           std::ranges::any_of(std::array{mobile_input::SLIDERS, mobile_input::MAPS, mobile_input::HOLDS},
                               [control](const char* group) { return control->in_group(group); });
}

Button* button_of(Control* control) {
    auto* own = dynamic_cast<Button*>(control);
    return own || !control ? own : control->above<Button>();
}

bool is_slider(const Control* control) {
    const auto* slider = dynamic_cast<const Slider*>(control);
    return slider && slider->enabled() && !slider->down();
}

// Held weakly, since a list may be freed while the finger is still down or the list is rolling.
std::vector<Weak<Scroll>> lists_among(const std::vector<Control*>& controls) {
    std::vector<Weak<Scroll>> found;
    for (Control* control : controls)
        if (auto* list = dynamic_cast<Scroll*>(control); list && (scrolls(*list, true) || scrolls(*list, false)))
            found.push_back(list);
    return found;
}

}

mobile_input::mobile_input() {
    set_name(NAME);
    join_group(HEARS_FIRST);
}

mobile_input* mobile_input::current() {
    return tree().root().child<mobile_input>(NAME);
}

void mobile_input::enter() {
    WindowSurface::current()->aim = &meant;
    // Cutting first keeps a single connection when the node enters the tree again.
    tree().noticed.cut(this);
    tree().noticed.connect(this, [this](Notice notice) {
        if (notice == Notice::paused)
            stop_inertia();
        if (notice == Notice::back && phone())
            phone()->to_background();
    });
}

double mobile_input::fingertip() {
    const Window& window = WindowSurface::current()->window();
    const Screen screen = window.screen();
    // A screen of less than 6 inches counts as one of 6, which keeps the fingertip smaller there:
    // 2400 by 1080 dots at 480 an inch are taken as 2632 / 6 = 439 an inch, so a fingertip is 121
    // dots, then divided into units.
    return FINGERTIP * std::min(screen.dots_per_inch, screen.size.length() / LEAST_SCREEN) / window.pixel();
}

Rect mobile_input::seen_area(const Control& control) {
    Rect area = control.window_area();
    // The climb ends at a layer, so whatever the layer belongs to cuts nothing off.
    for (const Control* above = control.above<Control>(); above && !dynamic_cast<const Layer*>(above);
         above = above->above<Control>())
        if (above->clips())
            area = area.cut(above->window_area());
    return area;
}

// Probes eight directions on four rings, up to half a fingertip away, and returns the nearest
// point of an enabled button found there. Without one the place comes back unchanged, which `_aim`
// reads as nothing to correct.
Point mobile_input::meant(Point place) {
    WindowSurface* root = WindowSurface::current();
    const std::vector<Control*> hit = root->under(place);
    // Whoever touches a slider wants to pull it.
    if (hit.empty() || dynamic_cast<const Slider*>(hit.front()))
        return place;
    // A row that is pressed itself may hold smaller buttons.
    const Button* row = button_of(hit.front());
    // A plate, a page or the field lies beneath what stands on it; something small beside it has its own meaning.
    const Control* ground = hit.front();
    // Climbs past controls that let presses through; a button counts only if its center lies
    // within the ground found here.
    while (ground->pointer() == Pointer::passes && !dynamic_cast<const Layer*>(ground) && ground->above<Control>())
        ground = ground->above<Control>();
    const double reach = fingertip() / 2;
    Point nearest = place;
    // More than a candidate in reach can be away: with a reach of 30 that is about 42 at the
    // diagonal, against 60 here.
    double least = 2 * reach;
    constexpr int DIRECTIONS = 8;
    for (const double part : {0.25, 0.5, 0.75, 1.0})
        for (int i = 0; i < DIRECTIONS; i++) {
            const std::vector<Control*> there =
                root->under(place + Point{part * reach, 0}.turned(i * std::numbers::pi / 4));
            const Button* button = there.empty() ? nullptr : button_of(there.front());
            // The pressed button itself is no candidate, and while one is pressed only buttons
            // inside it are.
            if (!button || !button->enabled() || button == row || (row && !button->within(row)))
                continue;
            const Rect area = seen_area(*button);
            const Point center = area.center(), away = place - center;
            // The closest point that is still one unit inside the button. For a button 40 wide
            // around 100 and a finger at 130, 30 is clamped to 19, so the press lands at 119.
            const Point edge = center + Point{std::clamp(away.x, 1 - area.width / 2, area.width / 2 - 1),
                                              std::clamp(away.y, 1 - area.height / 2, area.height / 2 - 1)};
            // A button smaller than a fingertip is reached as if it were one fingertip wide around
            // its center; a larger one gains nothing on that axis.
            const bool in_reach = std::abs(away.x) <= std::max(reach, area.width / 2) &&
                                  std::abs(away.y) <= std::max(reach, area.height / 2);
            if (in_reach && ground->window_area().holds(center) && place.distance(edge) < least) {
                nearest = edge;
                least = place.distance(edge);
            }
        }
    return nearest;
}

// True when the event was handed out again, at the place that is meant.
bool mobile_input::_aim(const Event& event) {
    // Only the press measures the offset. It stays with the finger until release or cancel, so
    // that the moves and the release are shifted alike and a drag shows no jump.
    if (event.kind == Event::Kind::press)
        if (const Point off = meant(event.place) - event.place; off != Point{})
            _beside[event.finger] = off;
    const auto beside = _beside.find(event.finger);
    if (beside == _beside.end())
        return false;
    Event aimed = event;
    aimed.place += beside->second;
    if (event.kind == Event::Kind::release || event.kind == Event::Kind::cancel)
        _beside.erase(beside);
    // `hand_out` leads back into `hear_first`; without the flag the event would be aimed again and
    // again.
    _aimed = true;
    WindowSurface::current()->hand_out(aimed);
    _aimed = false;
    return true;
}

bool mobile_input::hear_first(const Event& event) {
    // A press from `_pass_on` has to get through to the controls here, or it would be held back
    // once more.
    if (_passing_on || event.finger == MOUSE)
        return false;
    if (!_aimed && _aim(event))
        return true;
    // While one finger is tracked, a second one is left to the controls.
    if (event.kind == Event::Kind::press)
        return !_finger && _press(event);
    if (event.finger != _finger)
        return false;
    if (event.kind == Event::Kind::move)
        return _drag(event);
    if (event.kind == Event::Kind::release)
        return _release(event);
    // Any other kind, such as a cancel, ends the tracking without a swing, and the controls still
    // hear of it.
    _forget();
    return false;
}

bool mobile_input::_press(const Event& event) {
    // Copied before `stop_inertia` empties it, for the check below asks whether this touch stopped
    // one of these lists.
    const Lists coasting = _coasting;
    stop_inertia();
    const std::vector<Control*> controls = reached(event.place);
    const Lists lists = lists_among(controls);
    if (lists.empty() || std::ranges::any_of(controls, keeps_fingers))
        return false;
    _finger = event.finger;
    _lists = lists;
    _origin = _last = event.place;
    _speed = _unmeasured = 0;
    _measured = Clock::now();
    // A touch that stops a list means nothing else.
    if (std::ranges::find_first_of(lists, coasting) != lists.end())
        return true;
    // The slider doesn't hear of this press yet. `_begin_drag` passes it on for a sideways move
    // and drops it for a downward one; `_release` passes it on after a tap.
    if (std::ranges::any_of(controls, is_slider))
        _held_back = event;
    return _held_back.has_value();
}

bool mobile_input::_drag(const Event& event) {
    const Point way = _last - event.place;
    // Kept up to date before the drag begins too, so the first 10 units aren't made up for and the
    // list doesn't jump.
    _last = event.place;
    if (!_dragging && (event.place.distance(_origin) < TAP || !_begin_drag(event)))
        return _held_back.has_value();
    const double along = _down ? way.y : way.x, now = Clock::now();
    _unmeasured += along;
    // What came in one bunch is one movement.
    if (const double step = now - _measured; step >= LEAST_STEP) {
        // Moves 65 percent of the way to the newest measurement: 12 units in 0.016 seconds are 750
        // a second, which lifts 0 to 488 and, repeated, to 658. A step longer than 0.1 seconds
        // counts as 0.1.
        _speed += 0.65 * (_unmeasured / std::min(step, MOST_STEP) - _speed);
        _measured = now;
        _unmeasured = 0;
    }
    _scroll(_lists, along);
    return true;
}

bool mobile_input::_begin_drag(const Event& event) {
    WindowSurface* root = WindowSurface::current();
    const Point way = event.place - _origin;
    _down = std::abs(way.y) >= std::abs(way.x);
    // Sideways means the slider. `_held_back` is emptied here, so `_drag` returns false and this
    // move follows the press to the controls.
    if (_held_back && !_down) {
        _pass_on(*std::exchange(_held_back, {}));
        _forget();
        return false;
    }
    _held_back.reset();
    // With no list left that goes this way, the finger is given up and its later moves go to the
    // controls.
    std::erase_if(_lists, [this](const Weak<Scroll>& list) { return !list || !scrolls(*list, _down); });
    // Who has a list's bar goes on with it.
    if (_lists.empty() || dynamic_cast<Scroll*>(root->holder(event.finger))) {
        _forget();
        return false;
    }
    // Takes the finger from the control that holds it, so that the end of the drag presses
    // nothing.
    root->hand_over(event.finger, nullptr);
    _dragging = true;
    return true;
}

bool mobile_input::_release(const Event& event) {
    const bool dragged = _dragging;
    // Only a downward or upward drag swings, and a finger that rested for 0.12 seconds before it
    // left the glass leaves the list where it is.
    if (dragged && _down && Clock::now() - _measured < FRESH && std::abs(_speed) > SWING) {
        _speed = std::clamp(_speed, -MOST_SPEED, MOST_SPEED);
        _coasting = _lists;
        set_updating(true);
    }
    if (_held_back) {
        // A tap on a slider: the press arrives where the finger left, and the release follows it,
        // as `dragged` is false.
        _held_back->place = event.place;
        _pass_on(*std::exchange(_held_back, {}));
    }
    _forget();
    return dragged;
}

void mobile_input::_pass_on(const Event& press) {
    _passing_on = true;
    WindowSurface::current()->hand_out(press);
    _passing_on = false;
}

// Leaves `_speed` and `_coasting` alone, since `_release` calls this right after it has started a
// swing.
void mobile_input::_forget() {
    _finger.reset();
    _held_back.reset();
    _lists.clear();
    _dragging = false;
}

bool mobile_input::_scroll(const Lists& lists, double way) {
    // The fraction is carried over: 0.4 and then 0.3 make 0.7, which moves one unit and leaves
    // -0.3.
    _remainder += way;
    double left = std::round(_remainder);
    _remainder -= left;
    // Less than half a unit counts as moved, or a slow roll would end in the first frame that
    // rounds to nothing.
    bool moved = left == 0;
    for (const Weak<Scroll>& list : lists) {
        if (!list || left == 0)
            continue;
        const Point before = list->offset();
        list->set_offset(before + (_down ? Point{0, left} : Point{left, 0}));
        // Read back, since a list at its end moves less than asked: of 10 units an inner list may
        // take 4, and the next one gets 6.
        const Point gone = list->offset() - before;
        moved |= gone != Point{};
        left -= _down ? gone.y : gone.x;
    }
    return moved;
}

void mobile_input::stop_inertia() {
    _coasting.clear();
    _remainder = 0;
    set_updating(false);
}

// Runs only while `_coasting` holds something, which `back` relies on: `_release` fills it before
// it turns updating on, and `stop_inertia` ends both together.
void mobile_input::update(double seconds) {
    // It may be hidden, gone or covered by a window.
    const bool there = std::ranges::count(lists_among(reached(_origin)), _coasting.back());
    // After a stall the list goes on as if 0.05 seconds had passed, without a leap.
    const double time = std::min(seconds, LONGEST_FRAME);
    const bool moved = there && _scroll(_coasting, _speed * time);
    _speed *= std::exp(-BRAKE * time);
    if (!moved || std::abs(_speed) < LEAST_SPEED)
        stop_inertia();
}
