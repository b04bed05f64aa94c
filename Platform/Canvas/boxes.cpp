// Boxes: rounded rectangles with a border and a soft shadow. They are laid out upright and in pixels, and turned
// afterwards where the transform turns.
#include <algorithm>

#include "Platform/Canvas/state.h"
#include "Platform/Core/number.h"

namespace {

// How far a corner is round along both axes.
struct Round {
    double x = 0;
    double y = 0;
};

struct Shape {
    Rect area = {};
    std::array<Round, 4> rounds = {};
    // For each corner; shapes with as many can be joined by a band.
    int steps = 0;
};

// Clockwise from the upper left corner.
Rims rims(const Shape& shape) {
    const Rect& r = shape.area;
    const Point corners[] = {r.place(), {r.right(), r.y}, {r.right(), r.bottom()}, {r.x, r.bottom()}};
    const Point inward[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    Rims rims;
    for (size_t i = 0; i < 4; i++) {
        const Round& round = shape.rounds[i];
        const bool is_sharp = round.x <= 0 || round.y <= 0;
        const Point center = corners[i] + Point{inward[i].x * round.x, inward[i].y * round.y};
        for (int k = 0; k <= shape.steps; k++) {
            const double share = shape.steps > 0 ? static_cast<double>(k) / shape.steps : 0.5;
            const Point way = Point{-1, 0}.turned((static_cast<double>(i) + share) * PI / 2);
            rims.push_back(is_sharp ? Rim{corners[i], -inward[i]}
                                    : Rim{center + Point{way.x * round.x, way.y * round.y}, way});
        }
    }
    return rims;
}

// Rounded corners stay around the same middle.
Shape inset(const Shape& shape, const Sides& by) {
    const Rect& r = shape.area;
    Shape inner = shape;
    inner.area = {r.x + by.left, r.y + by.top, std::max(0.0, r.width - by.left - by.right),
                  std::max(0.0, r.height - by.top - by.bottom)};
    const Round less[] = {{by.left, by.top}, {by.right, by.top}, {by.right, by.bottom}, {by.left, by.bottom}};
    for (size_t i = 0; i < 4; i++)
        inner.rounds[i] = {std::max(0.0, shape.rounds[i].x - less[i].x), std::max(0.0, shape.rounds[i].y - less[i].y)};
    return inner;
}

// All corners become round, as those of a shadow do while it widens.
Shape widened(const Shape& shape, double by) {
    Shape wide = shape;
    wide.area = shape.area.grown(by);
    for (Round& round : wide.rounds)
        round = {round.x + by, round.y + by};
    return wide;
}

int steps_of_corner(double radius) {
    return radius < 0.5 ? 0 : std::clamp(static_cast<int>(std::ceil(2 * std::sqrt(radius))), 2, 24);
}

class BoxDrawing {
public:
    BoxDrawing(Canvas::State& state, const Rect& area, const Box& box)
        : _state(state), _box(box), _scale(state.scale()), _upright(state.upright()) {
        if (!_upright)
            _out = state.now.pixels * Transform::scale(1 / _scale, 1 / _scale);
        _shape.area = _upright ? state.covered(area) : Rect(area.place() * _scale, area.size() * _scale);
        const double most = std::min(_shape.area.width, _shape.area.height) / 2;
        const Corners& r = box.radius;
        const double radii[] = {r.top_left, r.top_right, r.bottom_right, r.bottom_left};
        for (size_t i = 0; i < 4; i++) {
            const double radius = std::min(radii[i] * _scale, most);
            _shape.rounds[i] = {radius, radius};
            _shape.steps = std::max(_shape.steps, steps_of_corner(radius));
        }
        const Sides& w = box.border_width;
        if (box.border.a > 0)
            _border = {_pixels(w.left), _pixels(w.top), _pixels(w.right), _pixels(w.bottom)};
    }

    bool is_hidden() const {
        const Point& moved = _box.shadow_offset;
        const double reach = (_box.shadow_size + std::abs(moved.x) + std::abs(moved.y)) * _scale + 1;
        return _state.now.clip.misses(_out.around(_shape.area).grown(reach));
    }

    void shadow() const {
        const bool is_moved = !(_box.shadow_offset == Point{});
        if (_box.shadow.a <= 0 || (_box.shadow_size <= 0 && !is_moved))
            return;
        Shape shade = _shape;
        shade.area = shade.area.moved(_box.shadow_offset * _scale);
        const double size = _box.shadow_size * _scale;
        if (size < 1)
            return _state.fill(_turned(rims(shade)), _box.shadow);
        shade.steps = std::max(shade.steps, steps_of_corner(size));
        const int bands = std::clamp(static_cast<int>(size / 2), 3, 10);
        const auto ring = [&](int band) { return _turned(rims(widened(shade, size * band / bands))); };
        const auto colour = [&](int band) {
            const float left = 1 - static_cast<float>(band) / static_cast<float>(bands);
            return _box.shadow.with_alpha(_box.shadow.a * left * left);
        };
        for (int band = 0; band < bands; band++)
            _state.fade(ring(band + 1), ring(band), colour(band + 1), colour(band));
        if (is_moved || _box.fill.a < 1)
            _state.spread(ring(0), _box.shadow);
    }

    void fill() const {
        if (_box.fill.a <= 0)
            return;
        // Below a solid border a round fill goes on a little, so that nothing shines through between them.
        const double under = _is_square() || _box.border.a < 1 ? 0 : 0.5;
        const auto less = [&](double width) { return std::max(0.0, width - under); };
        const Shape inner =
            inset(_shape, {less(_border.left), less(_border.top), less(_border.right), less(_border.bottom)});
        if (inner.area.empty())
            return;
        if (_is_square())
            _state.flat(inner.area, _box.fill);
        else
            _state.fill(_turned(rims(inner)), _box.fill);
    }

    void border() const {
        if (_border == Sides())
            return;
        if (_is_square())
            _state.frame(_shape.area, _border, _box.border);
        else
            _state.band(_turned(rims(_shape)), _turned(rims(inset(_shape, _border))), _box.border);
    }

private:
    double _pixels(double width) const { return width > 0 ? std::max(1.0, snapped(width * _scale)) : 0; }
    bool _is_square() const { return _upright && _shape.steps == 0; }
    Rims _turned(Rims all) const {
        for (Rim& rim : all) {
            const Point end = _out(rim.place + rim.outward);
            rim.place = _out(rim.place);
            rim.outward = end - rim.place;
        }
        return all;
    }

    Canvas::State& _state;
    const Box& _box;
    double _scale;
    bool _upright;
    Transform _out;
    Shape _shape;
    Sides _border;
};

}

void Canvas::box(const Rect& area, const Box& box) {
    if (area.empty())
        return;
    const BoxDrawing drawing(*_state, area, box);
    if (drawing.is_hidden())
        return;
    drawing.shadow();
    drawing.fill();
    drawing.border();
}
