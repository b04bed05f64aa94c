// A view of the Sector: sky, what stands on the horizon, ground and a road, in few tones with hard steps.
//   size      [width, height]
//   sky       colours from top to horizon
//   horizon   how far down it lies, 0..1
//   clouds    share of the sky that they cover; cloud: their colour
//   sun       [x, y, radius, colour]: with a glow around it
//   ranges    [{…}, …] from far to near, as in skyline.h
//   ground    a skin as in surface.h, and near [colour, share]: what it darkens to at the lower edge
//   fog       [colour, share]: at the horizon
//   road      {"to": x at the horizon, "from": x at the lower edge, "bend": …, "half": half its width there, "tones":
//   […],
//             "line": dashes in its middle, or "ruts": colours, "poles": [beside, high, colour]}: all in pixels
//   grass     [high, colour]: blades before the viewer
#include <algorithm>
#include <array>
#include <cmath>

#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"
#include "Tools/Art/skyline.h"
#include "Tools/Art/surface.h"
#include "Tools/Art/tones.h"

using pencil::mix;

namespace {

void paint_sky(Image& picture, const Value& row, int horizon) {
    const Colour cloud = Colour::from_hex(row["cloud"].text());
    const double covered = row["clouds"].real();
    const Patches far = {46, 9, 12, 12, 3}, near = {15, 5, 40, 40, 4};
    const Value& sun = row["sun"];
    for (int y = 0; y < horizon; y++)
        for (int x = 0; x < picture.width(); x++) {
            const double down = static_cast<double>(y) / horizon;
            picture.set(x, y, pixel(between(row["sky"], dotted(down, x, y, 12))));
            if (sun.is_list()) {
                const double away = Point{x - sun[0].real(), y - sun[1].real()}.length() / sun[2].real(1);
                const Colour light = Colour::from_hex(sun[3].text());
                if (away < 1)
                    picture.set(x, y, pixel(light));
                else if (away < 6)
                    mix(picture, x, y, light, dotted((6 - away) / 5, x, y, 6) * 0.45);
            }
            const double thick = far.at(x, y) * 0.65 + near.at(x, y) * 0.35;
            if (thick > 1 - covered)
                mix(picture, x, y, cloud, dotted((thick - 1 + covered) * 3 + 0.2, x, y, 4) * 0.8);
        }
}

class Road {
public:
    Road(Image& picture, const Value& row, int horizon)
        : _picture(picture), _row(row), _horizon(horizon), _high(picture.height() - horizon) {}

    void paint() const {
        const Patches worn = {9, 3, 64, 64, 7}, fine = {3, 1, 64, 64, 9};
        const double half = _row["half"].real(100);
        for (int y = _horizon + 1; y < _picture.height(); y++) {
            const double deep = _deep(y), far = 40 / deep;
            for (int x = 0; x < _picture.width(); x++) {
                // From its middle to its edge, wherever it is.
                const double aside = (x + 0.5 - _middle(deep)) / (half * deep);
                const double rough = fine.at(aside * 60 + 200, far) - 0.5;
                if (std::abs(aside) + 0.16 * rough > 1)
                    continue;
                const double tone =
                    0.7 * worn.at(aside * 30 + 100, far) + 0.5 * fine.at(aside * 60 + 200, far * 3) - 0.1;
                _picture.set(x, y, pixel(between(_row["tones"], dotted(std::clamp(tone, 0.0, 0.99), x, y, 6))));
                if (_row.has("line") && std::abs(aside) < 0.025 && std::fmod(far, 24) < 13)
                    mix(_picture, x, y, Colour::from_hex(_row["line"].text()), 0.8);
                if (_row.has("ruts") && std::abs(std::abs(aside) - 0.45) < 0.12 + 0.08 * rough)
                    mix(_picture, x, y, Colour::from_hex(_row["ruts"].text()), 0.6);
            }
        }
        if (_row.has("poles"))
            _put_up_poles();
    }

private:
    // 0 at the horizon, 1 at the lower edge.
    double _deep(double y) const { return (y - _horizon) / _high; }
    double _middle(double deep) const {
        const double to = _row["to"].real(), from = _row["from"].real();
        return to + (from - to) * deep + _row["bend"].real() * std::sqrt(deep) * (1 - deep);
    }

    // As far from each other as all their way through the picture; far ones first.
    void _put_up_poles() const {
        const Value& poles = _row["poles"];
        const Pixel ink = pixel(Colour::from_hex(poles[2].text()));
        std::array<Point, 2> ends;
        for (int i = 14; i > 0; i--) {
            const double deep = 1.25 / i, high = poles[1].real() * deep, thick = std::max(1.0, 5 * deep);
            const Point foot{_middle(std::min(deep, 1.0)) + poles[0].real() * deep, _horizon + _high * deep};
            const Point bar = foot - Point{0, high * 0.92}, arm{high * 0.13, 0};
            pencil::line(_picture, foot, foot - Point{0, high}, thick, ink);
            pencil::line(_picture, bar - arm, bar + arm, thick * 0.7, ink);
            const std::array<Point, 2> now = {bar - arm, bar + arm};
            for (size_t wire = 0; wire < now.size() && i < 14; wire++)
                _hang(ends[wire], now[wire], ink);
            ends = now;
        }
    }
    void _hang(Point from, Point to, Pixel ink) const {
        constexpr int PARTS = 12;
        Point before = from;
        for (int i = 1; i <= PARTS; i++) {
            const double share = static_cast<double>(i) / PARTS;
            const Point next = from + (to - from) * share + Point{0, (to - from).length() * 0.16 * share * (1 - share)};
            pencil::line(_picture, before, next, 1, ink);
            before = next;
        }
    }

    Image& _picture;
    const Value& _row;
    const int _horizon;
    const double _high;
};

void add_grass(Image& picture, const Value& row) {
    const Pixel ink = pixel(Colour::from_hex(row[1].text()));
    for (int x = 0; x < picture.width(); x++) {
        // More of it at the sides.
        const double aside = std::abs(2.0 * x / picture.width() - 1);
        const double high =
            row[0].real() * speck(x, 5) * (0.25 + aside * aside) * (0.5 + Patches{17, 9, 30, 4, 5}.at(x, 0));
        const Point foot{x + 0.5, static_cast<double>(picture.height())};
        pencil::line(picture, foot, foot + Point{(speck(x, 6) - 0.5) * high * 0.7, -high}, 1, ink);
    }
}

Image paint_landscape(const Value& row, Materials&) {
    const int width = static_cast<int>(row["size"][0].whole()), height = static_cast<int>(row["size"][1].whole());
    const int horizon = static_cast<int>(height * row["horizon"].real(0.6));
    Image picture(width, height);
    paint_sky(picture, row, horizon);
    uint32_t seed = static_cast<uint32_t>(row["seed"].whole()) * 100;
    for (const Value& range : row["ranges"].items())
        add_range(picture, range, horizon, seed += 10);
    picture.copy(surface(row["ground"], width, height - horizon), 0, horizon);
    if (row["road"].is_record())
        Road(picture, row["road"], horizon).paint();
    const Value &near = row["near"], &fog = row["fog"];
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            if (near.is_list() && y >= horizon)
                mix(picture, x, y, Colour::from_hex(near[0].text()),
                    dotted(static_cast<double>(y - horizon) / std::max(1, height - horizon), x, y, 8) * near[1].real());
            if (const double away = std::abs(y - horizon) / (height * 0.16); fog.is_list() && away < 1)
                mix(picture, x, y, Colour::from_hex(fog[0].text()), dotted(1 - away, x, y, 6) * fog[1].real());
        }
    if (row["grass"].is_list())
        add_grass(picture, row["grass"]);
    return picture;
}

const Brush landscape("landscape", paint_landscape);

}
