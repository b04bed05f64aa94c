// Pictures: whole ones and parts, stretched, repeated, as frames and as filters.
#include <algorithm>

#include "Platform/Canvas/state.h"
#include "Platform/Core/polygon.h"

namespace {

// One picture as it is drawn: where it is read is chosen once, then pieces of it are put down.
class Pieces {
public:
    // `shrunk`: surface pixels for one of the picture.
    Pieces(Canvas::State& state, const Picture& picture, const Look& look, double shrunk)
        : _state(state), _look(look), _read(picture.area()) {
        Picture::Source& source = *picture.source();
        const Size size = _read.size();
        Paint paint;
        Pages::Spot spot;
        // At half its size or less, smoothing would skip pixels.
        const int halvings = look.hard || shrunk <= 0 ? 0 : static_cast<int>(std::floor(-std::log2(shrunk)));
        if (halvings > 0)
            spot = source.smaller(_whole(_read), std::min(halvings, 12));
        if (spot.exists()) {
            _read = spot.area;
            _scale = {_read.width / size.x, _read.height / size.y};
        } else if (spot = source.spot(); spot.exists()) {
            _read = _read.moved(Rect(spot.area).place());
        } else {
            paint.own = picture.source();
            paint.with_smaller = halvings > 0;
        }
        paint.smooth = !look.hard || source.multiplied;
        paint.replaces = look.replaces;
        state.add_paint(paint);
        if (state.is_recording())
            state.drawing->hold(picture.source());
        const int flags = (look.hard ? Vertex::HARD : 0) | (source.multiplied ? Vertex::MULTIPLIED : 0);
        _basis = state.corner(look.tint, static_cast<uint16_t>(flags));
        _basis.saturation = packed(look.saturation);
        _basis.page = static_cast<uint16_t>(std::max(spot.page, 0));
        // Nothing beyond is read, also where it is smoothed.
        const Area part = _whole(_read);
        _basis.part = {static_cast<uint16_t>(part.x), static_cast<uint16_t>(part.y),
                       static_cast<uint16_t>(part.x + part.width), static_cast<uint16_t>(part.y + part.height)};
    }

    // A place in the part that is drawn, as one in the texture.
    Point spot(Point place) const { return _read.place() + Point{place.x * _scale.x, place.y * _scale.y}; }

    void put(const Rect& piece, const Rect& area) {
        const Point start = spot(piece.place());
        const Rect spots{start, spot({piece.right(), piece.bottom()}) - start};
        if (!_state.upright()) {
            std::array<Point, 4> places = corners(area);
            for (Point& place : places)
                place = _state.now.pixels(place);
            return _state.quad(_basis, places, _flipped(spots, _look.mirrored, _look.upside_down));
        }
        const Rect covered = _state.covered(area);
        if (!_state.now.clip.misses(covered))
            _state.quad(_basis, corners(covered),
                        _flipped(spots, _look.mirrored != (_state.now.pixels.a < 0),
                                 _look.upside_down != (_state.now.pixels.d < 0)));
    }

    const Vertex& basis() const { return _basis; }

private:
    static Area _whole(const Rect& r) {
        const int left = static_cast<int>(std::floor(r.x)), top = static_cast<int>(std::floor(r.y));
        return {left, top, static_cast<int>(std::ceil(r.right())) - left,
                static_cast<int>(std::ceil(r.bottom())) - top};
    }
    static Rect _flipped(const Rect& r, bool across, bool down) {
        return {across ? r.right() : r.x, down ? r.bottom() : r.y, across ? -r.width : r.width,
                down ? -r.height : r.height};
    }

    Canvas::State& _state;
    const Look& _look;
    // Where the part lies in its texture, and how much smaller it is there.
    Rect _read;
    Point _scale{1, 1};
    Vertex _basis;
};

// A way along one axis, in the picture and on the surface.
struct Span {
    double from = 0;
    double length = 0;
    double place = 0;
    double size = 0;
};

// A stretch of the picture repeated at its own scale, the last one cut.
std::vector<Span> repeated(const Span& span, double scale) {
    std::vector<Span> all;
    const double step = span.length * scale;
    for (double done = 0; step > 0 && done < span.size - 1e-6; done += step) {
        const double size = std::min(step, span.size - done);
        all.push_back({span.from, size / scale, span.place + done, size});
    }
    return all;
}

// The margins and the middle between them.
std::vector<std::vector<Span>> spans(double length, double before, double after, double place, double size,
                                     double scale, double room, bool tiled) {
    const double first = before * scale * room, last = after * scale * room;
    const Span middle{before, length - before - after, place + first, size - first - last};
    return {{{0, before, place, first}},
            tiled ? repeated(middle, scale) : std::vector<Span>{middle},
            {{length - after, after, place + size - last, last}}};
}

}

void Canvas::picture(const Picture& picture, const Rect& area, const Look& look) {
    const Size size = picture.size();
    if (!picture.source() || area.empty() || size.x <= 0 || size.y <= 0)
        return;
    const double shrunk = std::min(area.width / size.x, area.height / size.y) * _state->scale();
    Pieces(*_state, picture, look, shrunk).put({{}, size}, area);
}

void Canvas::tiles(const Picture& picture, const Rect& area, double scale, const Look& look) {
    const Size size = picture.size();
    if (!picture.source() || area.empty() || size.x <= 0 || size.y <= 0 || scale <= 0)
        return;
    Pieces pieces(*_state, picture, look, scale * _state->scale());
    const std::vector<Span> across = repeated({0, size.x, area.x, area.width}, scale);
    for (const Span& down : repeated({0, size.y, area.y, area.height}, scale))
        for (const Span& one : across)
            pieces.put({one.from, down.from, one.length, down.length}, {one.place, down.place, one.size, down.size});
}

void Canvas::nine(const Picture& picture, const Rect& area, const Nine& nine, const Look& look) {
    const Size size = picture.size();
    if (!picture.source() || area.empty() || size.x <= 0 || size.y <= 0 || nine.scale <= 0)
        return;
    Pieces pieces(*_state, picture, look, nine.scale * _state->scale());
    const Sides& m = nine.margins;
    // Corners shrink, and keep their shape, where there is no room for two of them.
    const double room = std::min({1.0, area.width / std::max((m.left + m.right) * nine.scale, 1e-9),
                                  area.height / std::max((m.top + m.bottom) * nine.scale, 1e-9)});
    const auto columns = spans(size.x, m.left, m.right, area.x, area.width, nine.scale, room, nine.tiled_across);
    const auto rows = spans(size.y, m.top, m.bottom, area.y, area.height, nine.scale, room, nine.tiled_down);
    for (size_t row = 0; row < 3; row++)
        for (size_t column = 0; column < 3; column++) {
            if (row == 1 && column == 1 && !nine.centre)
                continue;
            for (const Span& down : rows[row])
                for (const Span& across : columns[column])
                    if (across.size > 0 && down.size > 0)
                        pieces.put({across.from, down.from, across.length, down.length},
                                   {across.place, down.place, across.size, down.size});
        }
}

void Canvas::polygon(std::span<const Point> points, const Picture& picture, std::span<const Point> places,
                     const Look& look) {
    if (!picture.source() || points.size() != places.size())
        return;
    Pieces pieces(*_state, picture, look, 1);
    Vertex vertex = pieces.basis();
    const Polygon shape(points.begin(), points.end());
    const auto first = static_cast<uint32_t>(_state->drawing->vertices.size());
    for (size_t i = 0; i < points.size(); i++) {
        const Point pixels = _state->now.pixels(points[i]), spot = pieces.spot(places[i]);
        vertex.x = static_cast<float>(pixels.x);
        vertex.y = static_cast<float>(pixels.y);
        vertex.u = static_cast<float>(spot.x);
        vertex.v = static_cast<float>(spot.y);
        _state->drawing->add(vertex);
    }
    for (const auto& [a, b, c] : polygon::triangles(shape))
        _state->drawing->triangle(first + static_cast<uint32_t>(a), first + static_cast<uint32_t>(b),
                                  first + static_cast<uint32_t>(c));
}

void Canvas::filter(const Material& material, const Rect& area) {
    State& s = *_state;
    if (s.is_recording())
        return;
    const Rect wanted = s.now.pixels.around(area);
    const Bounds& clip = s.now.clip;
    const Rect seen = wanted.cut(Area{clip.left, clip.top, clip.right - clip.left, clip.bottom - clip.top});
    if (seen.empty())
        return;
    const Scope scope(*this);
    s.now.material = material;
    const int left = static_cast<int>(std::floor(seen.x)), top = static_cast<int>(std::floor(seen.y));
    const Area beneath{left, top, static_cast<int>(std::ceil(seen.right())) - left,
                       static_cast<int>(std::ceil(seen.bottom())) - top};
    s.add_paint({.smooth = true, .beneath = beneath});
    Vertex basis = s.corner({}, Vertex::MULTIPLIED);
    basis.part = {static_cast<uint16_t>(beneath.x), static_cast<uint16_t>(beneath.y),
                  static_cast<uint16_t>(beneath.x + beneath.width), static_cast<uint16_t>(beneath.y + beneath.height)};
    s.quad(basis, corners(beneath), beneath);
}
