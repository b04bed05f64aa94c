// What walls, roofs and floors are made of, lit from the upper left and repeated without a seam.
//   size     [width, height] (128, 128)
//   layers   [{…}, …], the later over the earlier where they lie:
//     of       "logs", "boards", "planks" (boards that lie), "bricks", "panels", "sheets" (riveted), "waves" (of slate
//     or tin), "tiles",
//              "plaster"
//     in       materials: each piece takes one of them
//     piece    [width, height] in pixels; rows of bricks, panels and tiles are moved by half a piece
//     varies   how much pieces differ in tone (0.12)
//     joint    how dark it is between them (0.5)
//     left     share of the layer that is still there (1): the rest has come off, in patches of `patch` pixels (24)
//   worn     [streaks of rain, stains, cracks, moss at the joints], 0 to 1 each
//   snow     share of it that snow covers
//   light    lighter or darker as a whole
//   seed     another one of the same kind
#include <algorithm>
#include <cmath>

#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"

namespace {

// What a layer has at one pixel.
struct Grain {
    double light = 0.5;
    // Of the piece there, and whether it is the gap beside it.
    uint32_t piece = 0;
    bool gap = false;
};

class Wall {
public:
    Wall(const Value& row, Materials& materials)
        : _row(row),
          _materials(materials),
          _width(static_cast<int>(row["size"][0].whole(128))),
          _height(static_cast<int>(row["size"][1].whole(128))),
          _seed(static_cast<uint32_t>(row["seed"].whole(1))),
          _light(static_cast<size_t>(_width * _height), 0.5),
          _ramps(_light.size()),
          _gaps(_light.size()) {}

    Image made() {
        uint32_t number = _seed * 100;
        for (const Value& layer : _row["layers"].items())
            _lay(layer, number += 7);
        if (!_ramps[0])
            throw Fault("a wall needs a layer that covers it");
        _wear();
        Image picture(_width, _height);
        const double light = _row["light"].real();
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++)
                picture.set(x, y, _ramps[_index(x, y)]->tone(_light[_index(x, y)] + light));
        return picture;
    }

private:
    size_t _index(int x, int y) const {
        return static_cast<size_t>((y % _height + _height) % _height * _width + (x % _width + _width) % _width);
    }
    // Patches about so large that end where the picture does.
    Patches _patches(double across, double down, uint32_t seed) const {
        const int columns = std::max(1, static_cast<int>(std::lround(_width / across))),
                  rows = std::max(1, static_cast<int>(std::lround(_height / down)));
        return {static_cast<double>(_width) / columns, static_cast<double>(_height) / rows, columns, rows, seed};
    }

    // A piece with a light upper left edge and a dark lower right one.
    static double edges(double x, double y, double width, double height) {
        double light = 0;
        if (x < 1.2 || y < 1.2)
            light += 0.16;
        if (x > width - 2.2 || y > height - 2.2)
            light -= 0.14;
        return light;
    }

    // How much lighter it is there for a row of rivets beside both edges that lie across.
    static double _rivet(double across, double along, double wide) {
        constexpr double INSET = 4, APART = 8;
        const double from_edge = std::min(across, wide - 1 - across), place = along - std::floor(along / APART) * APART;
        if (std::abs(from_edge - INSET) >= 1 || place >= 2)
            return 0;
        return from_edge < INSET && place < 1 ? 0.3 : -0.18;
    }

    Grain _grain(const std::string& of, int x, int y, double wide, double high, double joint, uint32_t seed) const {
        const double rows = std::floor(y / high), down = y - rows * high;
        Grain grain;
        if (of == "logs") {
            // Round, with bark lines along them and a chink of moss between.
            const double round = down / high * 2 - 1, bow = std::sqrt(std::max(0.0, 1 - round * round));
            grain.piece = static_cast<uint32_t>(rows);
            const double bend = _patches(32, 3, seed + 1).at(x, y) - 0.5;
            grain.light = 0.16 + 0.42 * bow - 0.22 * round + bend * 0.34;
            grain.gap = down < 1 || down >= high - 1;
            if (_patches(22, 2, seed + 2).at(x, y) > 0.86)
                grain.light -= 0.25;
        } else if (of == "boards" || of == "planks") {
            const bool lies = of == "planks";
            const double across = lies ? down : x - std::floor(x / wide) * wide, thick = lies ? high : wide;
            grain.piece = static_cast<uint32_t>(lies ? rows : std::floor(x / wide));
            const double along =
                lies ? _patches(26, 2, seed + grain.piece).at(x, y) : _patches(2, 26, seed + grain.piece).at(x, y);
            grain.light = 0.5 + (along - 0.5) * 0.5 + edges(across, 5, thick, 10);
            grain.gap = across >= thick - 1;
        } else if (of == "waves") {
            const double across = x / wide - std::floor(x / wide);
            grain.piece = static_cast<uint32_t>(std::floor(x / (wide * 6))) + static_cast<uint32_t>(rows) * 31;
            grain.light =
                0.5 + 0.3 * std::cos(across * 6.283 + 0.9) - (down < 2 ? 0.3 : 0) + (down > high - 3 ? 0.1 : 0);
            grain.gap = down < 1;
        } else if (of == "plaster") {
            grain.light = 0.5 + (_patches(40, 40, seed + 1).at(x, y) - 0.5) * 0.24 +
                          (_patches(7, 7, seed + 2).at(x, y) - 0.5) * 0.12;
        } else if (of == "bricks" || of == "panels" || of == "sheets" || of == "tiles") {
            const double moved = x + (static_cast<int64_t>(rows) % 2 != 0 ? wide / 2 : 0);
            const double column = std::floor(moved / wide), across = moved - column * wide;
            const auto last = std::max<int64_t>(1, std::lround(_width / wide));
            grain.piece = static_cast<uint32_t>(static_cast<int64_t>(column) % last) + static_cast<uint32_t>(rows) * 53;
            grain.light = 0.5 + edges(across, down, wide, high) + (_patches(5, 4, seed + 1).at(x, y) - 0.5) * 0.16;
            if (of == "sheets")
                grain.light += _rivet(across, down, wide) + _rivet(down, across, high);
            if (of == "tiles")
                grain.light += 0.22 - 0.4 * down / high;
            grain.gap = across >= wide - 1 || down >= high - 1;
        } else {
            throw Fault("nothing is known of walls of \"" + of + "\"");
        }
        if (grain.gap)
            grain.light = 0.5 - joint;
        return grain;
    }

    void _lay(const Value& layer, uint32_t seed) {
        std::vector<const Ramp*> ramps;
        for (const Value& name : layer["in"].items())
            ramps.push_back(&ramp(name.text(), _materials));
        if (ramps.empty())
            throw Fault("a layer needs materials");
        const std::string of = layer["of"].text();
        const double wide = layer["piece"][0].real(_width), high = layer["piece"][1].real(_height);
        const double varies = layer["varies"].real(0.12), joint = layer["joint"].real(0.5),
                     left = layer["left"].real(1), patch = layer["patch"].real(24);
        const Patches holes = _patches(patch, patch, seed + 3), fine = _patches(5, 5, seed + 4);
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++) {
                const double stays = holes.at(x, y) * 0.75 + fine.at(x, y) * 0.25 - (1 - left);
                const size_t index = _index(x, y);
                if (left < 1 && stays < 0) {
                    // The edge of what is left throws a shadow.
                    if (stays > -0.035)
                        _light[index] -= 0.2;
                    continue;
                }
                const Grain grain = _grain(of, x, y, wide, high, joint, seed);
                const double own = speck(static_cast<int>(grain.piece), 1, seed + 5);
                _ramps[index] = ramps[static_cast<size_t>(own * 997) % ramps.size()];
                _light[index] =
                    grain.light + (grain.gap ? 0 : (own - 0.5) * 2 * varies) + (speck(x, y, seed + 6) - 0.5) * 0.08;
                _gaps[index] = grain.gap;
            }
    }

    void _wear() {
        const Value& worn = _row["worn"];
        const double rain = worn[0].real(), stains = worn[1].real(), cracks = worn[2].real(), moss = worn[3].real();
        const Patches streaks = _patches(3, 70, _seed + 61), dirt = _patches(34, 34, _seed + 62),
                      green = _patches(20, 12, _seed + 63);
        const Ramp& lichen = ramp("#5d6a3e", _materials);
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++) {
                const size_t index = _index(x, y);
                _light[index] -= rain * std::max(0.0, streaks.at(x, y) - 0.55) * 0.9;
                _light[index] -= stains * std::max(0.0, dirt.at(x, y) - 0.5) * 0.7;
                const bool joint = _gaps[index] || _gaps[_index(x, y + 1)];
                if (moss > 0 && green.at(x, y) + (joint ? 0.25 : 0) > 1.15 - moss * 0.6 && speck(x, y, _seed) > 0.3) {
                    _ramps[index] = &lichen;
                    _light[index] = std::max(_light[index], 0.3);
                }
            }
        const double snow = _row["snow"].real();
        const Patches drifts = _patches(26, 18, _seed + 64), grains = _patches(4, 4, _seed + 65);
        for (size_t i = 0; snow > 0 && i < _light.size(); i++) {
            const int x = static_cast<int>(i) % _width, y = static_cast<int>(i) / _width;
            const double deep = drifts.at(x, y) * 0.7 + grains.at(x, y) * 0.3 - (1 - snow);
            if (deep < 0)
                continue;
            _ramps[i] = &ramp("snow", _materials);
            _light[i] = deep < 0.04 ? 0.45 : 0.7 + (_light[i] - 0.5) * 0.25;
        }
        Random random(_seed + 9);
        for (int i = 0; i < static_cast<int>(cracks * 8); i++) {
            Point at{random.real(0, _width), random.real(0, _height)};
            double angle = random.real(0.6, 2.5);
            for (double along = random.real(12, 60); along > 0; along -= 0.8) {
                angle += random.real(-0.45, 0.45);
                at += Point{std::cos(angle), std::sin(angle)} * 0.8;
                _light[_index(static_cast<int>(at.x), static_cast<int>(at.y))] = 0.12;
                _light[_index(static_cast<int>(at.x) + 1, static_cast<int>(at.y))] += 0.06;
            }
        }
    }

    const Value& _row;
    Materials& _materials;
    int _width, _height;
    uint32_t _seed;
    std::vector<double> _light;
    std::vector<const Ramp*> _ramps;
    std::vector<uint8_t> _gaps;
};

Image paint_wall(const Value& row, Materials& materials) {
    return Wall(row, materials).made();
}

const Brush wall("wall", paint_wall);

}
