// Shapes of one colour: rectangles, lines, discs, polygons. Upright edges lie on whole pixels; all others are smoothed
// by a rim of half a pixel on both sides, in which they fade.
#include <algorithm>

#include "Platform/Canvas/state.h"
#include "Platform/Core/number.h"
#include "Platform/Core/polygon.h"

namespace {

constexpr double FADE = 0.5;

// Enough for a circle to look round: an eighth of a pixel off at most.
int steps_around(double radius) {
    const double step = std::acos(std::clamp(1 - 0.125 / std::max(radius, 0.25), -1.0, 1.0));
    return std::clamp(static_cast<int>(std::ceil(PI / step)), 8, 256);
}

Point left_of(Point way) {
    return {-way.y, way.x};
}

// The way on which a corner between two edges moves when both move by 1 along their normals.
Point outward(Point before, Point after) {
    const Point sum = before + after;
    const double square = sum.square();
    const Point way = square < 1e-6 ? before : sum * (2 / square);
    return way.length() > 2 ? way.direction() * 2 : way;
}

std::vector<Point> without_doubles(std::span<const Point> points, bool closed) {
    std::vector<Point> kept;
    for (const Point& p : points)
        if (kept.empty() || (p - kept.back()).square() > 1e-6)
            kept.push_back(p);
    while (closed && kept.size() > 1 && (kept.front() - kept.back()).square() <= 1e-6)
        kept.pop_back();
    return kept;
}

}

Rect Canvas::State::covered(const Rect& area) const {
    const Rect exact = now.pixels.around(area);
    const double left = snapped(exact.x), top = snapped(exact.y);
    double width = snapped(exact.right()) - left, height = snapped(exact.bottom()) - top;
    if (area.width > 0)
        width = std::max(width, 1.0);
    if (area.height > 0)
        height = std::max(height, 1.0);
    return {left, top, width, height};
}

Vertex Canvas::State::corner(const Colour& colour, uint16_t flags) const {
    Vertex vertex;
    vertex.tint = packed(colour * now.tint);
    vertex.clip = {static_cast<int16_t>(now.clip.left), static_cast<int16_t>(now.clip.top),
                   static_cast<int16_t>(now.clip.right), static_cast<int16_t>(now.clip.bottom)};
    vertex.flags = static_cast<uint16_t>(flags | (now.blend == Blend::add ? Vertex::ADDED : 0));
    vertex.final_saturation = packed(now.saturation);
    return vertex;
}

void Canvas::State::add_paint(Paint paint) {
    paint.multiplies = now.blend == Blend::multiply;
    paint.material = drawing->add_material(now.material);
    drawing->start(paint);
}

Vertex Canvas::State::ink(const Colour& colour) {
    const Pages::Spot& white = Pages::all().white();
    add_paint({});
    Vertex vertex = corner(colour, Vertex::HARD);
    const Area& area = white.area;
    vertex.page = static_cast<uint16_t>(white.page);
    vertex.part = {static_cast<uint16_t>(area.x), static_cast<uint16_t>(area.y),
                   static_cast<uint16_t>(area.x + area.width), static_cast<uint16_t>(area.y + area.height)};
    vertex.u = static_cast<float>(area.x + area.width / 2);
    vertex.v = static_cast<float>(area.y + area.height / 2);
    return vertex;
}

void Canvas::State::quad(const Vertex& basis, const std::array<Point, 4>& places, const Rect& spots) {
    const double across[] = {spots.x, spots.right(), spots.right(), spots.x};
    const double down[] = {spots.y, spots.y, spots.bottom(), spots.bottom()};
    Vertex vertex = basis;
    uint32_t first = 0;
    for (size_t i = 0; i < 4; i++) {
        vertex.x = static_cast<float>(places[i].x);
        vertex.y = static_cast<float>(places[i].y);
        vertex.u = static_cast<float>(across[i]);
        vertex.v = static_cast<float>(down[i]);
        const uint32_t added = drawing->add(vertex);
        if (i == 0)
            first = added;
    }
    drawing->quad(first, first + 1, first + 2, first + 3);
}

namespace {

Rect spots(const Vertex& vertex) {
    return Area{vertex.part[0], vertex.part[1], vertex.part[2] - vertex.part[0], vertex.part[3] - vertex.part[1]};
}

}

void Canvas::State::flat(const Rect& pixels, const Colour& colour) {
    if (now.clip.misses(pixels))
        return;
    const Vertex basis = ink(colour);
    quad(basis, corners(pixels), spots(basis));
}

void Canvas::State::fade(const Rims& outer, const Rims& inner, const Colour& outside, const Colour& inside) {
    Vertex far = ink(outside), near = ink(inside);
    const auto first = static_cast<uint32_t>(drawing->vertices.size());
    const auto count = static_cast<uint32_t>(outer.size());
    for (size_t i = 0; i < outer.size(); i++) {
        far.x = static_cast<float>(outer[i].place.x);
        far.y = static_cast<float>(outer[i].place.y);
        near.x = static_cast<float>(inner[i].place.x);
        near.y = static_cast<float>(inner[i].place.y);
        drawing->add(far);
        drawing->add(near);
    }
    for (uint32_t i = 0; i < count; i++) {
        const uint32_t a = first + 2 * i, b = first + 2 * ((i + 1) % count);
        drawing->quad(a, b, b + 1, a + 1);
    }
}

namespace {

Rims moved(const Rims& rims, double by) {
    Rims all = rims;
    for (Rim& rim : all)
        rim.place += rim.outward * by;
    return all;
}

}

void Canvas::State::spread(const Rims& rims, const Colour& colour) {
    Vertex vertex = ink(colour);
    const auto first = static_cast<uint32_t>(drawing->vertices.size());
    for (const Rim& rim : rims) {
        vertex.x = static_cast<float>(rim.place.x);
        vertex.y = static_cast<float>(rim.place.y);
        drawing->add(vertex);
    }
    for (uint32_t i = 2; i < rims.size(); i++)
        drawing->triangle(first, first + i - 1, first + i);
}

void Canvas::State::fill(const Rims& rims, const Colour& colour) {
    if (rims.size() < 3)
        return;
    const Rims inner = moved(rims, -FADE);
    fade(moved(rims, FADE), inner, colour.with_alpha(0), colour);
    spread(inner, colour);
}

void Canvas::State::band(const Rims& outer, const Rims& inner, const Colour& colour) {
    Rims rows[] = {outer, outer, inner, inner};
    for (size_t i = 0; i < outer.size(); i++) {
        // Where there is no width there is no edge to fade either.
        const double width = std::min(1.0, outer[i].place.distance(inner[i].place));
        const double offsets[] = {FADE * width, -FADE * width, FADE * width, -FADE * width};
        for (size_t row = 0; row < 4; row++)
            rows[row][i].place += rows[row][i].outward * offsets[row];
    }
    const Colour nothing = colour.with_alpha(0);
    fade(rows[0], rows[1], nothing, colour);
    fade(rows[1], rows[2], colour, colour);
    fade(rows[2], rows[3], colour, nothing);
}

void Canvas::State::frame(const Rect& pixels, const Sides& widths, const Colour& colour) {
    const Rect& r = pixels;
    const double top = std::min(widths.top, r.height), bottom = std::min(widths.bottom, r.height - top);
    const double left = std::min(widths.left, r.width), right = std::min(widths.right, r.width - left);
    const double between = r.height - top - bottom;
    const Rect sides[] = {{r.x, r.y, r.width, top},
                          {r.x, r.bottom() - bottom, r.width, bottom},
                          {r.x, r.y + top, left, between},
                          {r.right() - right, r.y + top, right, between}};
    for (const Rect& side : sides)
        if (!side.empty())
            flat(side, colour);
}

Rims Canvas::State::rims(std::span<const Point> points) const {
    const std::vector<Point> own = without_doubles(points, true);
    const size_t count = own.size();
    const double side = polygon::area(own) > 0 ? -1 : 1;
    Rims rims;
    for (size_t i = 0; i < count && count > 2; i++) {
        const Point before = left_of((own[i] - own[(i + count - 1) % count]).direction());
        const Point after = left_of((own[(i + 1) % count] - own[i]).direction());
        rims.push_back({own[i], outward(before, after) * side});
    }
    return rims;
}

namespace {

// A line as rows of four corners across it: outside, edge, edge, outside.
class Strip {
public:
    Strip(Collected& drawing, const Vertex& full, const Vertex& nothing, double width)
        : _drawing(drawing), _full(full), _nothing(nothing), _half(width / 2) {}

    void row(Point place, Point across, bool seen) {
        const double offsets[] = {_half + FADE, _half - FADE, FADE - _half, -_half - FADE};
        uint32_t first = 0;
        for (size_t i = 0; i < 4; i++) {
            Vertex vertex = seen && (i == 1 || i == 2) ? _full : _nothing;
            const Point corner = place + across * offsets[i];
            vertex.x = static_cast<float>(corner.x);
            vertex.y = static_cast<float>(corner.y);
            const uint32_t added = _drawing.add(vertex);
            if (i == 0)
                first = added;
        }
        if (_has_last)
            for (uint32_t i = 0; i < 3; i++)
                _drawing.quad(_last + i, first + i, first + i + 1, _last + i + 1);
        _last = first;
        _has_last = true;
    }

private:
    Collected& _drawing;
    Vertex _full;
    Vertex _nothing;
    double _half;
    uint32_t _last = 0;
    bool _has_last = false;
};

}

void Canvas::State::stroke(std::span<const Point> points, double width, bool closed, const Colour& colour) {
    const std::vector<Point> own = without_doubles(points, closed);
    const size_t count = own.size();
    if (count < 2)
        return;
    Strip strip(*drawing, ink(colour), ink(colour.with_alpha(0)), std::max(width, 1.0));
    const size_t edges = closed ? count : count - 1;
    const auto way = [&](size_t edge) { return (own[(edge + 1) % count] - own[edge % count]).direction(); };
    // Both edges meet in one row; where they turn so sharply that it would reach far out, the corner is cut off.
    const auto join = [&](size_t before, size_t after) {
        const Point place = own[after % count], left = left_of(way(before)), right = left_of(way(after));
        if (left.dot(right) > -0.51)
            return strip.row(place, outward(left, right), true);
        strip.row(place, left, true);
        strip.row(place, right, true);
    };
    // Open ends fade along the line as its sides do across it.
    const auto end = [&](Point place, Point along, bool is_last) {
        strip.row(place - along * FADE, left_of(along), is_last);
        strip.row(place + along * FADE, left_of(along), !is_last);
    };
    if (closed)
        join(edges - 1, 0);
    else
        end(own[0], way(0), false);
    for (size_t i = 1; i < edges; i++)
        join(i - 1, i);
    if (closed)
        join(edges - 1, edges);
    else
        end(own[count - 1], way(edges - 1), true);
}

void Canvas::rect(const Rect& area, const Colour& colour) {
    State& s = *_state;
    if (area.empty())
        return;
    if (s.upright())
        return s.flat(s.covered(area), colour);
    std::array<Point, 4> places = corners(area);
    for (Point& place : places)
        place = s.now.pixels(place);
    if (!s.now.material)
        return s.fill(s.rims(places), colour);
    const Vertex basis = s.ink(colour);
    s.quad(basis, places, spots(basis));
}

void Canvas::outline(const Rect& area, const Colour& colour, double width) {
    State& s = *_state;
    if (area.empty() || width <= 0)
        return;
    if (!s.upright()) {
        const std::array<Point, 4> middle = corners(area.grown(-width / 2));
        return lines(middle, colour, width, true);
    }
    s.frame(s.covered(area), Sides(std::max(1.0, snapped(width * s.scale()))), colour);
}

void Canvas::gradient(const Rect& area, const Colour& a, const Colour& b, const Colour& c, const Colour& d) {
    State& s = *_state;
    const Rect covered = s.upright() ? s.covered(area) : s.now.pixels.around(area);
    if (area.empty() || s.now.clip.misses(covered))
        return;
    const std::array<Point, 4> places = corners(s.upright() ? covered : area);
    const Colour* colours[] = {&a, &b, &c, &d};
    // Two triangles alone would show their seam: a middle corner takes the mean of all.
    const Colour middle = a.mixed(b, 0.5f).mixed(c.mixed(d, 0.5f), 0.5f);
    Vertex vertex = s.ink(middle);
    const auto add = [&](Point place, const Colour& colour) {
        const Point pixels = s.upright() ? place : s.now.pixels(place);
        vertex.x = static_cast<float>(pixels.x);
        vertex.y = static_cast<float>(pixels.y);
        vertex.tint = packed(colour * s.now.tint);
        return s.drawing->add(vertex);
    };
    const uint32_t center = add((places[0] + places[2]) / 2, middle);
    for (size_t i = 0; i < 4; i++)
        add(places[i], *colours[i]);
    for (uint32_t i = 0; i < 4; i++)
        s.drawing->triangle(center, center + 1 + i, center + 1 + (i + 1) % 4);
}

void Canvas::line(Point from, Point to, const Colour& colour, double width) {
    State& s = *_state;
    const Point a = s.now.pixels(from), b = s.now.pixels(to);
    const double thick = std::max(1.0, width * s.scale());
    if (a.x != b.x && a.y != b.y) {
        const std::array<Point, 2> ends{a, b};
        return s.stroke(ends, thick, false, colour);
    }
    // An upright one covers whole pixels.
    const double whole = snapped(thick);
    const double left = snapped(std::min(a.x, b.x)), top = snapped(std::min(a.y, b.y));
    if (a.y == b.y)
        return s.flat({left, snapped(a.y - whole / 2), std::max(1.0, snapped(std::max(a.x, b.x)) - left), whole},
                      colour);
    s.flat({snapped(a.x - whole / 2), top, whole, std::max(1.0, snapped(std::max(a.y, b.y)) - top)}, colour);
}

void Canvas::lines(std::span<const Point> points, const Colour& colour, double width, bool closed) {
    std::vector<Point> pixels(points.begin(), points.end());
    for (Point& place : pixels)
        place = _state->now.pixels(place);
    _state->stroke(pixels, width * _state->scale(), closed, colour);
}

void Canvas::segments(std::span<const Point> pairs, const Colour& colour, double width) {
    for (size_t i = 1; i < pairs.size(); i += 2)
        line(pairs[i - 1], pairs[i], colour, width);
}

void Canvas::arc(Point center, double radius, double from, double to, const Colour& colour, double width) {
    const double share = std::min(1.0, std::abs(to - from) / TAU);
    const int steps = std::max(2, static_cast<int>(std::ceil(steps_around(radius * _state->scale()) * share)));
    std::vector<Point> points;
    for (int i = 0; i <= steps; i++)
        points.push_back(center + Point{radius, 0}.turned(mix(from, to, static_cast<double>(i) / steps)));
    lines(points, colour, width, share >= 1);
}

void Canvas::ring(Point center, double radius, const Colour& colour, double width) {
    arc(center, radius, 0, TAU, colour, width);
}

void Canvas::disc(Point center, double radius, const Colour& colour) {
    State& s = *_state;
    const int steps = steps_around(radius * s.scale());
    std::vector<Point> points;
    for (int i = 0; i < steps; i++)
        points.push_back(s.now.pixels(center + Point{radius, 0}.turned(TAU * i / steps)));
    s.fill(s.rims(points), colour);
}

void Canvas::polygon(std::span<const Point> points, const Colour& colour) {
    polygon(points, std::vector<Colour>(points.size(), colour));
}

void Canvas::polygon(std::span<const Point> points, std::span<const Colour> colours) {
    State& s = *_state;
    Polygon pixels;
    std::vector<Colour> own;
    for (size_t i = 0; i < std::min(points.size(), colours.size()); i++) {
        const Point place = s.now.pixels(points[i]);
        if (!pixels.empty() && (place - pixels.back()).square() <= 1e-6)
            continue;
        pixels.push_back(place);
        own.push_back(colours[i]);
    }
    const Rims rims = s.rims(pixels);
    if (rims.size() < 3)
        return;
    Vertex vertex = s.ink(own[0]);
    const auto first = static_cast<uint32_t>(s.drawing->vertices.size());
    for (size_t i = 0; i < rims.size(); i++)
        for (const double out : {-FADE, FADE}) {
            const Point place = rims[i].place + rims[i].outward * out;
            vertex.x = static_cast<float>(place.x);
            vertex.y = static_cast<float>(place.y);
            vertex.tint = packed((out > 0 ? own[i].with_alpha(0) : own[i]) * s.now.tint);
            s.drawing->add(vertex);
        }
    const auto inner = [&](int i) { return first + 2 * static_cast<uint32_t>(i); };
    pixels.resize(rims.size());
    for (const auto& [a, b, c] : polygon::triangles(pixels))
        s.drawing->triangle(inner(a), inner(b), inner(c));
    const int count = static_cast<int>(rims.size());
    for (int i = 0; i < count; i++)
        s.drawing->quad(inner(i), inner((i + 1) % count), inner((i + 1) % count) + 1, inner(i) + 1);
}
