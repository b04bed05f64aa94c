#include "Platform/Canvas/canvas.h"

#include <epoxy/gl.h>

#include "Platform/Canvas/state.h"
#include "Platform/Device/window.h"

namespace {

// Pages and textures are given to others only when no drawing is under way that may still read them.
int open_drawings = 0;

constexpr Bounds EVERYWHERE{-32768, -32768, 32767, 32767};

Rect rect(const Bounds& b) {
    return Area{b.left, b.top, b.right - b.left, b.bottom - b.top};
}

Bounds bounds(const Rect& pixels) {
    const auto whole = [](double edge) { return static_cast<int>(std::clamp(snapped(edge), -32768.0, 32767.0)); };
    return {whole(pixels.x), whole(pixels.y), whole(pixels.right()), whole(pixels.bottom())};
}

}

// Always halves upward, so that neighbours meet wherever they lie. What is a little less than half was half before it
// was added up.
double canvas_parts::snapped(double pixels) {
    constexpr double ROUNDING = 1e-6;
    return std::floor(pixels + 0.5 + ROUNDING);
}

Bounds Bounds::cut(const Bounds& other) const {
    return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
            std::min(bottom, other.bottom)};
}

Canvas::Canvas() : _state(std::make_unique<State>()) {}
Canvas::~Canvas() = default;

void Canvas::State::begin(const Ground& onto, const Fit& placed) {
    open_drawings++;
    surface = onto;
    fit = placed;
    whole.clear();
    kept.clear();
    now = {};
    now.pixels = {fit.pixel, 0, 0, fit.pixel, fit.start.x, fit.start.y};
    now.clip = open();
}

Bounds Canvas::State::open() const {
    return bounds({fit.start, fit.size * fit.pixel}).cut({0, 0, surface.width, surface.height});
}

bool Canvas::begin(Window& window, const Colour& background) {
    if (!window.prepare())
        return false;
    const int width = static_cast<int>(window.pixels().x), height = static_cast<int>(window.pixels().y);
    if (window.is_unseen()) {
        if (!_state->unseen)
            _state->unseen = std::make_unique<Target>(width, height);
        _state->unseen->resize(width, height);
    }
    _state->begin({window.is_unseen() ? _state->unseen.get() : nullptr, width, height}, window.fit());
    _state->background = background;
    _state->clears = true;
    // Bars beside the canvas stay black.
    if (!(window.fit().start == Point{})) {
        _state->background = {0, 0, 0, 1};
        rect({{}, size()}, background);
    }
    return true;
}

bool Canvas::begin(Target& target, const Colour& background, Size units) {
    if (!begin_over(target, units))
        return false;
    _state->background = background;
    _state->clears = true;
    return true;
}

bool Canvas::begin_over(Target& target, Size units) {
    if (!target.bind())
        return false;
    const Size pixels{static_cast<double>(target.width()), static_cast<double>(target.height())};
    const double pixel = units.x > 0 ? pixels.x / units.x : 1;
    _state->begin({&target, target.width(), target.height()}, {pixels / pixel, pixel, {}});
    _state->clears = false;
    return true;
}

void Canvas::finish() {
    const Ground& surface = _state->surface;
    if (surface.target) {
        surface.target->bind();
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(0, 0, surface.width, surface.height);
    }
    if (_state->clears) {
        const Colour& c = _state->background;
        glDisable(GL_SCISSOR_TEST);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    _state->whole.close();
    _state->painted = paint(_state->whole, surface);
    if (--open_drawings == 0)
        end_picture_frame();
}

Image Canvas::image(Window& window) const {
    if (window.is_unseen())
        return _state->unseen ? _state->unseen->image() : Image();
    const int width = static_cast<int>(window.pixels().x), height = static_cast<int>(window.pixels().y);
    Image image(width, height);
    if (!window.prepare())
        return image;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels());
    return image.upside_down();
}

Size Canvas::size() const {
    return _state->fit.size;
}

double Canvas::pixel() const {
    return _state->scale();
}

const Transform& Canvas::transform() const {
    return _state->now.units;
}

Rect Canvas::visible() const {
    return _state->now.pixels.undone().around(::rect(_state->now.clip));
}

Canvas::Scope::Scope(Canvas& canvas) : _canvas(canvas) {
    canvas._state->kept.push_back(canvas._state->now);
}

Canvas::Scope::~Scope() {
    _canvas._state->now = std::move(_canvas._state->kept.back());
    _canvas._state->kept.pop_back();
}

void Canvas::apply(const Transform& transform) {
    _state->now.units = _state->now.units * transform;
    _state->now.pixels = _state->now.pixels * transform;
}

void Canvas::clip(const Rect& area) {
    _state->now.clip = _state->now.clip.cut(bounds(_state->now.pixels.around(area)));
}

void Canvas::unclip() {
    _state->now.clip = _state->open();
}

void Canvas::tint(const Colour& factor) {
    _state->now.tint = _state->now.tint * factor;
}

void Canvas::saturate(float factor) {
    _state->now.saturation *= factor;
}

void Canvas::set_blend(Blend blend) {
    _state->now.blend = blend;
}

void Canvas::set_material(const Material& material) {
    _state->now.material = material;
}

bool Canvas::moves() const {
    return _state->painted.moves;
}

int Canvas::calls() const {
    return _state->painted.calls;
}

// Corners of a recording are in pixels, as seen from the place where it was made.
struct Recording::State {
    Collected drawing;
    Transform made_at;
};

Recording::Recording() = default;
Recording::~Recording() = default;
Recording::Recording(Recording&&) noexcept = default;
Recording& Recording::operator=(Recording&&) noexcept = default;

bool Recording::empty() const {
    return !_state || _state->drawing.indices.empty();
}

void Canvas::record(Recording& recording, const std::function<void()>& draw) {
    auto made = std::make_unique<Recording::State>();
    made->made_at = _state->now.pixels;
    made->made_at.e = made->made_at.f = 0;
    Collected* before = _state->drawing;
    {
        const Scope scope(*this);
        _state->now = {.units = {},
                       .pixels = made->made_at,
                       .clip = EVERYWHERE,
                       .tint = {},
                       .saturation = 1,
                       .blend = Blend::normal,
                       .material = {}};
        _state->drawing = &made->drawing;
        draw();
        _state->drawing = before;
    }
    made->drawing.close();
    recording._state = std::move(made);
}

bool Canvas::fits(const Recording& recording) const {
    if (!recording._state)
        return false;
    const Transform& a = recording._state->made_at;
    const Transform& b = _state->now.pixels;
    const auto alike = [](double one, double other) { return std::abs(one - other) < 1e-6; };
    return alike(a.a, b.a) && alike(a.b, b.b) && alike(a.c, b.c) && alike(a.d, b.d);
}

namespace {

// How corners of a recording become corners of the surface.
struct Replay {
    Transform moved;
    bool only_shifted;
    Bounds clip;
    Colour tint;
    float saturation;

    Bounds moved_clip(const std::array<int16_t, 4>& own) const {
        const Bounds b{own[0], own[1], own[2], own[3]};
        if (b.left == EVERYWHERE.left && b.right == EVERYWHERE.right)
            return clip;
        if (!only_shifted)
            return bounds(moved.around(rect(b))).cut(clip);
        const int x = static_cast<int>(moved.e), y = static_cast<int>(moved.f);
        return Bounds{b.left + x, b.top + y, b.right + x, b.bottom + y}.cut(clip);
    }

    void recolour(Vertex& v) const {
        const float factors[] = {tint.r, tint.g, tint.b, tint.a};
        for (size_t i = 0; i < 4; i++)
            v.tint[i] = packed(static_cast<float>(v.tint[i]) / 4096 * factors[i]);
        v.final_saturation = packed(static_cast<float>(v.final_saturation) / 4096 * saturation);
    }

    void operator()(std::span<Vertex> vertices) const {
        const bool keeps_colours = tint == Colour() && saturation == 1;
        std::array<int16_t, 4> last = {}, last_moved = {};
        for (Vertex& v : vertices) {
            const Point place = moved({v.x, v.y});
            v.x = static_cast<float>(place.x);
            v.y = static_cast<float>(place.y);
            // Long runs of corners share their clip.
            if (v.clip != last || &v == vertices.data()) {
                last = v.clip;
                const Bounds own = moved_clip(v.clip);
                last_moved = {static_cast<int16_t>(own.left), static_cast<int16_t>(own.top),
                              static_cast<int16_t>(own.right), static_cast<int16_t>(own.bottom)};
            }
            v.clip = last_moved;
            if (!keeps_colours)
                recolour(v);
        }
    }
};

}

void Canvas::replay(const Recording& recording) {
    if (recording.empty())
        return;
    const Collected& from = recording._state->drawing;
    Collected& onto = *_state->drawing;
    const State::Present& now = _state->now;
    Replay replay{now.pixels * recording._state->made_at.undone(), fits(recording), now.clip, now.tint, now.saturation};
    // Letters stay sharp only on whole pixels.
    if (replay.only_shifted)
        replay.moved = Transform::shift({snapped(now.pixels.e), snapped(now.pixels.f)});
    const size_t start = onto.vertices.size();
    onto.vertices.insert(onto.vertices.end(), from.vertices.begin(), from.vertices.end());
    replay(std::span(onto.vertices).subspan(start));
    for (const Piece& piece : from.pieces) {
        Paint paint = piece.paint;
        if (paint.material >= 0)
            paint.material = onto.add_material(from.materials[static_cast<size_t>(paint.material)]);
        onto.start(paint);
        const size_t first = onto.indices.size();
        onto.indices.resize(first + piece.count);
        for (size_t i = 0; i < piece.count; i++)
            onto.indices[first + i] = static_cast<uint32_t>(start) + from.indices[piece.first + i];
    }
    if (_state->is_recording())
        for (const auto& thing : from.held)
            onto.hold(thing);
}
