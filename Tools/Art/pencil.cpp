/*
 * Draws shapes by asking, for the middle of each pixel in a rectangle, whether the shape covers
 * it. `fill` does the walking and clips to the picture; lines, polygons and ovals each bring their
 * own test, built on `distance`, `inside` or plain arithmetic. The pixels are set outright,
 * without soft edges; only `mix` and `shade` blend with what is there.
 */
#include "Tools/Art/pencil.h"

namespace {

template <class Covers>
void fill(Image& picture, const Rect& around, Pixel pixel, Covers covers) {
    const int left = std::max(0, static_cast<int>(around.x)), top = std::max(0, static_cast<int>(around.y));
    const int right = std::min(picture.width() - 1, static_cast<int>(around.right()));
    const int bottom = std::min(picture.height() - 1, static_cast<int>(around.bottom()));
    for (int y = top; y <= bottom; y++)
        for (int x = left; x <= right; x++)
            if (covers(Point{x + 0.5, y + 0.5}))
                picture.set(x, y, pixel);
}

// Needs at least one point, since it starts from the first.
Rect around(const std::vector<Point>& points) {
    Point least = points[0], most = points[0];
    for (const Point point : points) {
        least = {std::min(least.x, point.x), std::min(least.y, point.y)};
        most = {std::max(most.x, point.x), std::max(most.y, point.y)};
    }
    return {least, most - least};
}

}

void pencil::line(Image& picture, Point from, Point to, double width, Pixel pixel) {
    fill(picture, around({from, to}).grown(width), pixel,
         [&](Point at) { return distance(at, from, to) <= width / 2; });
}

void pencil::path(Image& picture, const std::vector<Point>& points, double width, Pixel pixel) {
    for (size_t i = 1; i < points.size(); i++)
        line(picture, points[i - 1], points[i], width, pixel);
}

void pencil::polygon(Image& picture, const std::vector<Point>& corners, Pixel pixel) {
    if (!corners.empty())
        fill(picture, around(corners), pixel, [&](Point at) { return inside(corners, at); });
}

void pencil::oval(Image& picture, Point middle, double across, double down, Pixel pixel) {
    fill(picture, {middle.x - across, middle.y - down, across * 2, down * 2}, pixel, [&](Point at) {
        // Scales the oval to a circle of radius 1, so `across` and `down` are radii: with 6 and 3,
        // a point 3 to the right and 2 below gives 0.25 + 0.44 and is covered.
        return Point{(at.x - middle.x) / across, (at.y - middle.y) / down}.square() <= 1;
    });
}

void pencil::rim(Image& picture, Pixel pixel) {
    // Neighbours are looked up in this copy; in the picture itself, rim pixels just set would
    // count as drawn and the rim would spread.
    const Image bare = picture;
    for (int y = 0; y < picture.height(); y++)
        for (int x = 0; x < picture.width(); x++)
            for (int near = 0; near < 9 && picture.at(x, y).a == 0; near++)
                if (bare.at(x + near % 3 - 1, y + near / 3 - 1).a > 0)
                    picture.set(x, y, pixel);
}

void pencil::mix(Image& picture, int x, int y, const Colour& with, double share) {
    picture.set(x, y, pixel(colour(picture.at(x, y)).mixed(with, static_cast<float>(share))));
}

void pencil::shade(Image& picture, Area area, const Colour& with, double share) {
    for (int y = area.y; y < area.y + area.height; y++)
        for (int x = area.x; x < area.x + area.width; x++)
            mix(picture, x, y, with, share);
}

double pencil::distance(Point point, Point from, Point to) {
    const Point way = to - from;
    // Clamping keeps the nearest point between the ends, which makes line ends round. When both
    // ends coincide, the small divisor avoids 0 / 0 and the distance to `from` remains.
    const double share = std::clamp((point - from).dot(way) / std::max(1e-9, way.square()), 0.0, 1.0);
    return point.distance(from + way * share);
}

bool pencil::inside(const std::vector<Point>& corners, Point point) {
    bool within = false;
    // Starts with the edge from the last corner to the first, so the outline need not repeat its
    // first corner.
    for (size_t i = 0, before = corners.size() - 1; i < corners.size(); before = i++) {
        const Point a = corners[i], b = corners[before];
        // Counts the edges to the right of the point; an odd number means inside. The first test
        // also rules out level edges, so the division never meets 0.
        if ((a.y > point.y) != (b.y > point.y) && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x)
            within = !within;
    }
    return within;
}
