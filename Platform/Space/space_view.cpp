/*
 * Draws a 3D world into a picture of coarse pixels and lays that picture over the control or the
 * whole window. The covered area and the width of a coarse pixel give the picture's size, and the
 * target, the camera's projection and the 2D surface above all go by that size, so they must be
 * asked in the same state. A frame runs from draw to render, which collects the world into a scene
 * shared by all views, draws it and paints the 2D surface on top. Loading screens send the same
 * scene into a tiny target instead, in short slices over many calls.
 */
#include "Platform/Space/space_view.h"

#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/renderer.h"
#include "Platform/Space/scene.h"

namespace {

// Without a window the answer is 1, so that _unit has something to divide by.
double window_pixel() {
    const WindowSurface* window = WindowSurface::current();
    return window ? window->pixel() : 1;
}

}

SpaceView* ViewSurface::_view() const {
    return static_cast<SpaceView*>(parent());
}

double ViewSurface::pixel() const {
    return _view()->coarseness();
}

// A place is first widened from coarse pixels to window units, then moved to the corner of the
// covered area. window_place goes out through this and ray comes back through its inverse.
Transform ViewSurface::surface_to_window() const {
    const double unit = _view()->_unit();
    return Transform::shift(_view()->_covered().place()) * Transform::scale(unit, unit);
}

// It looks after the view, whatever those who derive from the view do.
ViewSurface::ViewSurface() {
    set_updating(true);
}

void ViewSurface::assemble() {
    tree().layout.connect(this, [this] {
        if (in_tree())
            lay_out(_view()->picture_size());
    });
}

void ViewSurface::enter() {
    tree().ask_for_layout(this);
}

// Things don't tell when their fields change, so a new drawing is asked for in every update unless
// the view is still.
void ViewSurface::update(double) {
    if (!_view()->still())
        redraw();
}

SpaceView::SpaceView() {
    _world = add<Thing>();
    _above = add<ViewSurface>();
}

SpaceView::~SpaceView() = default;

// A camera that is closing already counts as none, so callers must be ready for null even after
// set_camera.
Camera* SpaceView::camera() const {
    return _camera && !_camera->closing() ? _camera.get() : nullptr;
}

void SpaceView::set_camera(Camera* camera) {
    _camera = camera;
    redraw();
}

void SpaceView::set_environment(std::shared_ptr<Environment> environment) {
    _environment = std::move(environment);
    redraw();
}

void SpaceView::set_coarseness(int window_pixels) {
    // With 0 the unit would be 0, and picture_size divides by it.
    window_pixels = std::max(window_pixels, 1);
    if (window_pixels == _coarseness)
        return;
    _coarseness = window_pixels;
    relayout();
}

void SpaceView::set_covers_window(bool covers) {
    if (covers == _covers_window)
        return;
    _covers_window = covers;
    relayout();
}

void SpaceView::set_still(bool still) {
    if (still == _still)
        return;
    _still = still;
    redraw();
}

// Places -------------------------------------------------------------------------------------------------------------

Rect SpaceView::_covered() const {
    WindowSurface* window = WindowSurface::current();
    return _covers_window && window ? Rect{{}, window->window().size()} : window_area();
}

// With 3 window pixels to a coarse one and 2 window pixels to a unit, a coarse pixel is 1.5 units
// wide.
double SpaceView::_unit() const {
    return _coarseness / window_pixel();
}

Size SpaceView::picture_size() const {
    // 100 units at 3 units a pixel are 33.3, which becomes 34. The small amount taken off keeps a
    // rounding error just above a whole number from adding a pixel.
    const Size pixels = _covered().size() / _unit();
    // The last one may stand out a little.
    return {std::max(1.0, std::ceil(pixels.x - 1e-6)), std::max(1.0, std::ceil(pixels.y - 1e-6))};
}

Point SpaceView::project(Point3 place) const {
    const Camera* eye = camera();
    return eye ? eye->project(place, picture_size()) : Point();
}

Point SpaceView::window_place(Point3 place) const {
    return _above->surface_to_window()(project(place));
}

Camera::Ray SpaceView::ray(Point window_place) const {
    const Camera* eye = camera();
    return eye ? eye->ray(_above->surface_to_window().undone()(window_place), picture_size()) : Camera::Ray();
}

// Pictures -----------------------------------------------------------------------------------------------------------

Target& SpaceView::_fitting_target() {
    const auto width = static_cast<int>(picture_size().x), height = static_cast<int>(picture_size().y);
    if (!_target)
        _target = std::make_unique<Target>(width, height, true);
    _target->resize(width, height);
    return *_target;
}

// Keeps the room that its lists took, for all views. Never destroyed: it may hold pictures.
space_parts::Scene& SpaceView::_collected() const {
    // One scene serves every view and is begun anew by each call, so a caller must be done with it
    // before the next call.
    static auto* scene = new space_parts::Scene;
    static const Environment dark;
    const Camera* eye = camera();
    scene->begin(eye ? space_parts::Eye(*eye, picture_size()) : space_parts::Eye(),
                 _environment ? *_environment : dark);
    if (eye)
        scene->collect(*_world, _world->transform());
    return *scene;
}

// When the target can't be bound, the last picture and its cost stay as they were.
bool SpaceView::render() {
    if (!_fitting_target().bind())
        return false;
    const double start = Clock::now();
    space_parts::Scene& scene = _collected();
    scene.finish();
    const double picked = Clock::now();
    space_parts::Rendered rendered;
    space_parts::render(scene, *_target, rendered);
    // Picking covers collecting and finishing the scene. The 2D surface is painted after the clock
    // is read and isn't counted.
    _cost = {(picked - start) * 1000, (Clock::now() - picked) * 1000, rendered.triangles, rendered.calls};
    if (!_above->children().empty()) {
        Canvas canvas;
        canvas.begin_over(*_target);
        _above->paint(canvas);
        canvas.finish();
    }
    _drawn = true;
    return true;
}

void SpaceView::draw(Canvas& canvas) {
    // A still view draws too until it has its first picture.
    if ((!_still || !_drawn) && !render())
        return;
    const Rect covered = _covered();
    // Measured by the picture, not by the covered area: 34 pixels of 3 units take 102 units, and
    // squeezing them into 100 would make them uneven.
    const Rect shown{covered.place(),
                     Size{static_cast<double>(_target->width()), static_cast<double>(_target->height())} * _unit()};
    if (_covers_window)
        canvas.unclip();
    // The canvas works in the control's own units, so the window's rectangle is taken back into
    // them.
    canvas.picture(_target->picture(), to_window().undone().around(shown), {.hard = true, .replaces = true});
}

const Picture& SpaceView::picture() const {
    static const Picture none;
    return _drawn ? _target->picture() : none;
}

Picture SpaceView::snapshot() const {
    return _drawn ? Picture(_target->image()) : Picture();
}

Image SpaceView::image() {
    return render() ? _target->image() : Image();
}

bool SpaceView::prepare() {
    // The memory for the picture itself takes a step of its own.
    if (!_target)
        return _fitting_target().bind();
    // Drawing into 8 by 8 pixels gets ready what a drawing needs, costs few pixels and leaves the
    // view's own picture alone.
    static auto* specks = new Target(8, 8, true);
    if (!specks->bind())
        return false;
    constexpr double WORK = 0.01;
    // The time is looked at between steps only, so one long step can run past these 10
    // milliseconds.
    const double until = Clock::now() + WORK;
    space_parts::Rendered rendered;
    // Each round collects the world anew, since the shared scene holds only one sample at a time.
    // When nothing is left to sample, the second stage follows in the same call.
    for (bool goes_on = true; goes_on;) {
        space_parts::Scene& scene = _collected();
        goes_on = scene.finish_sample(until);
        _prepared = goes_on ? scene.sampled() : 1;
        if (scene.has_trial())
            space_parts::render(scene, *specks, rendered);
        if (goes_on && (scene.waits() || Clock::now() >= until))
            return true;
    }
    // What belongs to one thing alone takes its time at the first drawing, too: some calls in each step.
    constexpr size_t CALLS = 6;
    // Runs at least once, even when the time is used up, so every call gets further. With 14 calls
    // the steps begin at 0, 6 and 12; then _tried is 18 and the work is done.
    do {
        space_parts::Scene& scene = _collected();
        scene.finish();
        space_parts::render(scene, *specks, rendered, {_tried, CALLS});
        _tried += CALLS;
        if (_tried >= scene.solid().size() + scene.veils().size()) {
            _tried = 0;
            // Whoever goes back and forth between a few finds all as it was.
            space_parts::forget_shaders(3);
            return false;
        }
    } while (Clock::now() < until);
    // Some calls are still to be tried, though prepared() already says 1.
    return true;
}
