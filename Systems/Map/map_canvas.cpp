/*
 * Keeps the view of the world map and turns touches, profiles and passing time into changes of it.
 * A new zoom or size goes through _measure, which sets the scale, and then _move, which holds the
 * pan within that scale and marks the ground as old; a drag needs only _move. Drawing renews the
 * ground picture when it is old or its pixel size differs, and lays the markers over it. update
 * carries the fade, the world time and the player's glide forward and asks for a drawing only when
 * there is a reason.
 */
#include "Systems/Map/map_canvas.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/campaign_model.h"
#include "Data/Models/points.h"
#include "Data/Models/world_clock.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Interface/surface.h"
#include "Systems/Map/coordinate_grid.h"
#include "Systems/Map/sector_borders.h"
#include "Systems/Retro/Place/retro_roads.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/mobile_input.h"

namespace {

constexpr double FIRST_ZOOM = 2.1, NOTCH = 1.15;
// The way that a finger may tremble before the map follows it.
constexpr double TREMBLE = 8;
// FADE is a share per second, so the grid is whole after 1 / 2.5 = 0.4 seconds. GLIDE is the rate
// of an exponential approach: after 0.1 seconds 1 - e^-1.8, about 83 percent of the way, is done.
constexpr double FADE = 2.5, GLIDE = 18, ARRIVED = 0.000001;
// Seconds between drawings while nothing moves; a burning camp needs the shorter one for its
// flicker.
constexpr double CALM = 0.25, FLICKERING = 0.1;
constexpr const char *ZOOMS = "map_zoom", *WORLD = "world";

// The sheet lies on a table: what is seen of it beyond the world.
constexpr Colour TABLE = rgb(0x2b2119);
void draw_table(Canvas& canvas, const map_view& view) {
    constexpr double PLANK = 118, PAPER = 12;
    const Rect world(view.to_screen(view.lower), (view.upper - view.lower) * view.extent), all({}, view.size);
    // No wood shows when the world covers the whole canvas.
    if (world.holds(all))
        return;
    for (int plank = 0; plank * PLANK < view.size.x; plank++) {
        const Rect board{plank * PLANK, 0, PLANK, view.size.y};
        // The factor runs 0, 3, 2, 1 and starts over, so neighbouring boards differ in shade.
        canvas.rect(board, TABLE.lightened(0.03f * static_cast<float>(plank * 7 % 4)));
        for (int grain = 1; grain < 6; grain++)
            canvas.line({board.x + grain * 19 + plank * 5 % 9, 0}, {board.x + grain * 19 + plank * 3 % 7, view.size.y},
                        TABLE.darkened(0.18f), 1.5);
        canvas.line(board.place(), {board.x, board.bottom()}, rgb(0x120d09), 3);
    }
    canvas.box(world.grown(PAPER), {.fill = rgb(0xb39c72), .shadow = rgb(0, 0.7f), .shadow_size = 22});
}

}

map_canvas::map_canvas() {
    set_name("MapCanvas");
    set_clips(true);
    set_least(180, 320);
    set_stretch(1, 1);
    set_cursor(Cursor::move);
    set_pointer(Pointer::takes);
    join_group(mobile_input::MAPS);
    runtime_settings::hear(this, runtime_settings::About::text, &map_canvas::refresh_preferences);
    // The scale and the least zoom divide by the span of these bounds, so they must be known
    // before anything is measured.
    _view.lower = world_geometry::lower();
    _view.upper = world_geometry::bounds();
}

void map_canvas::assemble() {
    _layers = add<world_layers>();
    _layers->arrived.connect(this, [this] { redraw_ground(); });
    _settings = add<late_settings>();
    slider = add<map_zoom>();
    slider->maximum = MAXIMUM_ZOOM;
    slider->anchor({{1, 0, 1, 0}, {-50, 10, -50 + map_zoom::SIZE.x, 10 + map_zoom::SIZE.y}});
    slider->value_changed.connect(this, [this](double value) { set_zoom(value); });
    clock = add<day_clock>();
    clock->anchor({{1, 0, 1, 0}, {-172, 10, -172 + day_clock::SIDE, 10 + day_clock::SIDE}});
    // Taken as it is stored; _measure clamps it once the canvas has a size. set_zoom would also
    // write the setting back.
    _zoom = _stored_zoom();
    // Handed over as a separate value: update_profile moves the field out before it assigns the
    // newer one, so a reference to the field itself could arrive empty. The null left behind also
    // skips the comparison of ages.
    if (!profile.is_null())
        update_profile(std::exchange(profile, {}));
    set_updating(true);
}

double map_canvas::_stored_zoom() const {
    const Value stored = runtime_settings::setting(WORLD, {}, ZOOMS);
    return stored.is_number() ? stored.real() : FIRST_ZOOM;
}

void map_canvas::refresh_preferences() {
    redraw_ground();
}

void map_canvas::redraw_ground() {
    _ground_is_old = true;
    redraw();
}

// The profile --------------------------------------------------------------------------------------------------------

void map_canvas::update_profile(const Value& newer) {
    // Only a strictly older profile is dropped; one with an equal stamp is applied again.
    if (!profile.is_null() && newer["travel"]["updated_at"].real() < profile["travel"]["updated_at"].real())
        return;
    const Value before = std::exchange(profile, newer);
    _time = std::max(_time, world_clock::observe(profile));
    _quest_markers = campaign_model::markers(profile, WORLD);
    _camp_burns = std::ranges::any_of(profile["workshop"]["camps"].items(),
                                      [](const Value& camp) { return camp["phase"].view() == "burning"; });
    const Value& travel = profile["travel"];
    // An empty _point marks the first profile. Then the mark jumps to its place and the view
    // centres on it; later profiles only give it a new goal to glide to.
    const bool is_first = !_point;
    _point = travel["position"].is_null() ? Point{0.5, 0.72} : to_point(travel["position"], {});
    if (is_first) {
        _shown_point = *_point;
        center_on_player();
    }
    // One refresh carries both lists, so the first difference ends the loop. The first profile
    // sets the fog without comparing.
    for (const char* seen : {"explored", "discovered_regions"})
        if (_layers && (is_first || travel[seen] != before["travel"][seen])) {
            _layers->set_fog(travel["explored"], travel["discovered_regions"]);
            redraw_ground();
            break;
        }
    redraw();
}

void map_canvas::update(double seconds) {
    if (!visible_in_tree())
        return;
    if (_fade < 1) {
        _fade = std::min(1.0, _fade + FADE * seconds);
        redraw_ground();
    }
    if (!_point)
        return;
    _layers->stream(_view, to_window().a * surface()->pixel());
    const double before = _time;
    // The time runs on by itself and the shared clock can only pull it forward: from 100 with a
    // frame of 0.02, a reading of 99.9 gives 100.02 and a reading of 101 gives 101.
    _time = std::max(_time + seconds, world_clock::current(profile["id"].text()));
    clock->set_time(_time);
    if (_layers->set_night(world_clock::darkness(_time)))
        redraw_ground();
    const Point way = *_point - _shown_point;
    // The exponential makes the glide independent of the frame rate: two steps of 0.05 seconds
    // cover as much as one of 0.1. The jump over the last tiny distance ends it, as the approach
    // alone would go on asking for drawings.
    _shown_point = way.length() < ARRIVED ? *_point : _shown_point + way * (1 - std::exp(-GLIDE * seconds));
    const double until = profile["adventure"]["death_marker"]["until"].real();
    _since_drawn += seconds;
    // The middle condition holds in the frame in which the time passes the marker's end, so the
    // cross vanishes without waiting for the calm interval.
    if (way != Point{} || (before < until && until <= _time) || _since_drawn >= (_camp_burns ? FLICKERING : CALM)) {
        _since_drawn = 0;
        redraw();
    }
}

// The view -----------------------------------------------------------------------------------------------------------

double map_canvas::minimum_zoom() const {
    const Point span = _view.upper - _view.lower;
    // The scale at which the tighter side fits, turned back into a zoom by undoing the sum in
    // _measure. A span of 1 by 1 on a canvas of 400 by 800 gives 400 * 1 / 800 = 0.5. The 1.0 and
    // 0.01 keep an unsized canvas from dividing by zero or yielding a zoom of zero.
    return std::max(0.01, std::min(_view.size.x / span.x, _view.size.y / span.y) * std::max(span.x, span.y) /
                              std::max({1.0, _view.size.x, _view.size.y}));
}

void map_canvas::_measure() {
    const Point span = _view.upper - _view.lower;
    // std::clamp requires its bounds in order, which the inner max ensures.
    _view.zoom = std::clamp(_zoom, minimum_zoom(), std::max(minimum_zoom(), MAXIMUM_ZOOM));
    _view.extent = std::max({1.0, _view.size.x, _view.size.y}) * _view.zoom / std::max(span.x, span.y);
}

void map_canvas::_move(Point pan) {
    // A world smaller than the room is centred; a larger one may not pull its edge inside. For
    // bounds 0 to 1 and a room of 400, an extent of 300 gives a pan of 50, and an extent of 1000
    // allows -600 to 0.
    const auto held = [this](double at, double lower, double upper, double room) {
        const double from = lower * _view.extent, to = upper * _view.extent;
        return to - from < room ? (room - (to - from)) / 2 - from : std::clamp(at, room - to, -from);
    };
    _view.pan = {held(pan.x, _view.lower.x, _view.upper.x, _view.size.x),
                 held(pan.y, _view.lower.y, _view.upper.y, _view.size.y)};
    redraw_ground();
}

void map_canvas::center_on_player() {
    _move(_view.size / 2 - _shown_point * _view.extent);
}

void map_canvas::set_zoom(double value, std::optional<Point> anchor) {
    if (!std::isfinite(value))
        return;
    // The map point under the anchor is read with the old scale, before _measure changes it, and
    // is then moved back under the same place.
    const Point place = anchor.value_or(_view.size / 2), point = _view.to_map(place);
    _zoom = value;
    _measure();
    // The clamped value replaces the wish, so turning on past a limit does not pile up.
    _zoom = _view.zoom;
    _move(place - point * _view.extent);
    slider->set_value(_zoom);
    _settings->change(WORLD, _zoom, ZOOMS);
}

void map_canvas::arrange() {
    Control::arrange();
    if (size() != _view.size)
        _resize();
}

void map_canvas::_resize() {
    const bool is_first = _view.size.x <= 0 || _view.size.y <= 0;
    // Keeps the same map point in the middle. Before the first size the old scale means nothing,
    // so the player's point is used.
    const Point middle = is_first ? _shown_point : (_view.size / 2 - _view.pan) / _view.extent;
    _view.size = size();
    _measure();
    _move(_view.size / 2 - middle * _view.extent);
    slider->set_minimum(minimum_zoom());
    // Only the view's zoom is clamped here. _zoom keeps the wish, which a later size with a lower
    // minimum can fulfil.
    slider->set_value(_view.zoom);
}

// Mouse and fingers --------------------------------------------------------------------------------------------------

bool map_canvas::wheel(const Touch& touch, Point notches) {
    if (notches.y != 0)
        set_zoom(_view.zoom * std::pow(NOTCH, notches.y), touch.place);
    return true;
}

bool map_canvas::press(const Touch& touch) {
    if (touch.is_mouse() && touch.button != LEFT_BUTTON)
        return false;
    // The first finger starts a new gesture; fingers that join later must not reset it.
    if (_fingers.empty()) {
        _pinched = false;
        _last = _pressed_at = touch.place;
        _dragged = 0;
    }
    _fingers.emplace_back(touch.finger, touch.place);
    _begin_pinch();
    return true;
}

void map_canvas::drag(const Touch& touch) {
    const auto finger = std::ranges::find(_fingers, touch.finger, &std::pair<int, Point>::first);
    if (finger == _fingers.end())
        return;
    finger->second = touch.place;
    if (_fingers.size() > 1) {
        _pinch();
        return;
    }
    // After a pinch the finger that is left holds the map still.
    if (_pinched)
        return;
    // The farthest distance counts, not the present one, so a map that has begun to follow keeps
    // following when the finger comes back.
    _dragged = std::max(_dragged, touch.place.distance(_pressed_at));
    if (_dragged >= TREMBLE)
        _move(_view.pan + touch.place - _last);
    // Kept up to date during the tremble as well, so the map does not leap by those first 8 units.
    _last = touch.place;
}

// Sets the base for the next step from the two oldest fingers. It runs anew whenever a finger
// comes or goes, so a change of fingers causes no jump.
void map_canvas::_begin_pinch() {
    if (_fingers.size() < 2)
        return;
    const Point a = _fingers[0].second, b = _fingers[1].second;
    _pinched = true;
    _pinch_width = a.distance(b);
    _pinch_center = (a + b) / 2;
}

void map_canvas::_pinch() {
    // The old width and centre must be saved before _begin_pinch overwrites them. Fingers going
    // from 100 to 150 apart turn a zoom of 2 into 3 about the old centre, and then the map moves
    // along with the centre.
    const double width = _pinch_width;
    const Point center = _pinch_center;
    _begin_pinch();
    // Fingers almost on one spot would give a huge ratio or a division by zero.
    if (width <= 1)
        return;
    set_zoom(_view.zoom * _pinch_width / width, center);
    _move(_view.pan + _pinch_center - center);
}

void map_canvas::_lift(const Touch& touch) {
    std::erase_if(_fingers, [&](const auto& finger) { return finger.first == touch.finger; });
    _begin_pinch();
}

// Drawing ------------------------------------------------------------------------------------------------------------

void map_canvas::_draw_ground(Canvas& canvas) {
    const double pixel = canvas.pixel();
    const int width = static_cast<int>(std::lround(_view.size.x * pixel));
    const int height = static_cast<int>(std::lround(_view.size.y * pixel));
    // The size is compared too, as the pixel density can change while the view stays the same.
    if (!_ground_is_old && width == _ground.width() && height == _ground.height())
        return;
    _ground.resize(width, height);
    if (!_ground_canvas.begin(_ground, TABLE, _view.size))
        return;
    // Painted from the bottom up: each layer lies over the ones before it.
    draw_table(_ground_canvas, _view);
    _layers->draw(_ground_canvas, _view);
    coordinate_grid::draw(_ground_canvas, _view, _fade);
    sector_borders::draw(_ground_canvas, _view);
    retro_roads::draw(_ground_canvas, WORLD, _view.size, [this](Point point) { return map_to_screen(point); });
    _ground_canvas.finish();
    _ground_is_old = false;
}

void map_canvas::draw(Canvas& canvas) {
    if (_view.size.x < 1 || _view.size.y < 1)
        return;
    _draw_ground(canvas);
    const Canvas::Scope scope(canvas);
    canvas.clip(inside());
    canvas.picture(_ground.picture(), inside(), {.replaces = true});
    _draw_markers(canvas);
}
