#include "Tools/Art/Solids/look.h"

#include <array>

#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"

namespace {

constexpr float RADIANS = 3.14159265f / 180;
constexpr uint32_t NONE = ~0u;
// What lies nearer to the eye isn't seen.
constexpr float NEAREST = 1;
const Colour DARK = rgb(0x100f12);
const Colour BRIGHT = rgb(0xfff3d8);

Colour sum(const Colour& a, const Colour& b, float share) {
    return {a.r + b.r * share, a.g + b.g * share, a.b + b.b * share};
}

// One of the points of a picture that is finer than the wanted one.
struct Point3 {
    // Grows toward the eye, evenly across the picture.
    float near = -1e30f;
    uint32_t triangle = NONE;
};

struct Corner {
    float x, y, near;
};

// Which triangle is nearest at each point.
class Points {
public:
    Points(const Solids& solids, const Sight& sight, int fine)
        : width(sight.width * fine),
          height(sight.height * fine),
          all(static_cast<size_t>(width) * static_cast<size_t>(height)),
          corners(solids.at.size()) {
        const float scale = static_cast<float>(fine);
        for (size_t i = 0; i < corners.size(); i++) {
            const Spot3 own = sight.eye.inward(solids.at[i]);
            const float by = sight.lens > 0 ? sight.lens / std::max(-own.z, 1e-3f) : sight.scale;
            corners[i] = {(sight.middle_x + own.x * by) * scale, (sight.middle_y - own.y * by) * scale,
                          sight.lens <= 0    ? own.z
                          : own.z < -NEAREST ? -1 / own.z
                                             : -1};
        }
        for (uint32_t i = 0; i < solids.triangles.size(); i++)
            _fill(solids.triangles[i], i, sight.lens > 0);
    }

    const int width, height;
    std::vector<Point3> all;
    std::vector<Corner> corners;

private:
    void _fill(const Solids::Triangle& triangle, uint32_t number, bool has_lens) {
        const Corner &a = corners[triangle.corners[0]], &b = corners[triangle.corners[1]],
                     &c = corners[triangle.corners[2]];
        if (has_lens && std::min({a.near, b.near, c.near}) < 0)
            return;
        const auto limit = [](float low, int most) {
            return std::clamp(static_cast<int>(std::ceil(low - 0.5f)), 0, most);
        };
        const int left = limit(std::min({a.x, b.x, c.x}), width), right = limit(std::max({a.x, b.x, c.x}), width);
        const int top = limit(std::min({a.y, b.y, c.y}), height), bottom = limit(std::max({a.y, b.y, c.y}), height);
        const float size = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (std::abs(size) < 1e-9f)
            return;
        const float by = 1 / size;
        // Shares of b and c change evenly along a row.
        const float b_step = (c.y - a.y) * by, c_step = -(b.y - a.y) * by;
        for (int y = top; y < bottom; y++) {
            const float px = static_cast<float>(left) + 0.5f - a.x, py = static_cast<float>(y) + 0.5f - a.y;
            float of_b = (px * (c.y - a.y) - py * (c.x - a.x)) * by;
            float of_c = (py * (b.x - a.x) - px * (b.y - a.y)) * by;
            Point3* point = &all[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(left)];
            for (int x = left; x < right; x++, point++, of_b += b_step, of_c += c_step) {
                if (of_b < 0 || of_c < 0 || of_b + of_c > 1)
                    continue;
                const float near = a.near + (b.near - a.near) * of_b + (c.near - a.near) * of_c;
                if (near > point->near)
                    *point = {near, number};
            }
        }
    }
};

// A spot of a surface.
struct Spot {
    Spot3 at, faces, own;
    Touch touch;
    const Stuff* stuff;
};

class Lighting {
public:
    Lighting(const Solids& solids, const Light& light) : _solids(solids), _light(light), _rays(_triangles(solids)) {
        _from = unit(light.from);
    }

    Spot spot(uint32_t number, float of_b, float of_c) const {
        const Solids::Triangle& triangle = _solids.triangles[number];
        const auto& [a, b, c] = triangle.corners;
        const float of_a = 1 - of_b - of_c;
        const auto mixed = [&](const std::vector<Spot3>& all) { return all[a] * of_a + all[b] * of_b + all[c] * of_c; };
        const Stuff& stuff = _solids.stuffs[triangle.stuff];
        Spot made = {
            mixed(_solids.at), unit(mixed(_solids.facing)), mixed(_solids.own), {stuff.colour, 0, stuff.shine}, &stuff};
        if (stuff.print)
            stuff.print(made.own, made.touch);
        return made;
    }

    // `chance`: which of so many ways light is looked for.
    Colour at(const Spot& spot, Spot3 to_eye, int chance, int chances) const {
        Colour all = _straight(spot, to_eye, chance, chances);
        const float turn = 2.39996f * static_cast<float>(chance);
        const float out = std::sqrt((static_cast<float>(chance) + 0.5f) / static_cast<float>(chances));
        const Spot3 side = unit(cross(spot.faces, std::abs(spot.faces.y) < 0.9f ? Spot3{0, 1, 0} : Spot3{1, 0, 0}));
        const Spot3 other = cross(spot.faces, side);
        const Spot3 way = side * (out * std::cos(turn)) + other * (out * std::sin(turn)) +
                          spot.faces * std::sqrt(std::max(0.0f, 1 - out * out));
        float open = 1;
        if (_light.returned > 0) {
            Rays::Hit hit;
            if (_rays.meets(spot.at + spot.faces * 0.05f, way, 2000, hit)) {
                open = 0;
                // The middle of what was met stands for all of it.
                const Spot met = _met(hit, spot.at + way * hit.away, way);
                const Colour back =
                    sum(_straight(met, way * -1, chance, chances), _light.sky, 0.3f * (_light.above + _light.around));
                all = sum(all, back * met.touch.colour * met.touch.colour, _light.returned);
            }
        } else if (_light.corners > 0 && _rays.blocked(spot.at + spot.faces * 0.05f, way, _light.corners)) {
            open = spot.stuff->tender;
        }
        const float up = 0.5f + 0.5f * spot.faces.y;
        all = sum(all, _light.sky, _light.above * up * open + _light.around);
        const float dark = 1 - _light.feet * (1 - soft_step(0, 50, spot.at.y));
        return all * Colour{dark, dark, dark};
    }

private:
    static std::vector<Rays::Triangle> _triangles(const Solids& solids) {
        std::vector<Rays::Triangle> all;
        all.reserve(solids.triangles.size());
        for (uint32_t i = 0; i < solids.triangles.size(); i++) {
            const auto& [a, b, c] = solids.triangles[i].corners;
            // What shines stands in nobody's light.
            if (solids.stuffs[solids.triangles[i].stuff].glows <= 0)
                all.push_back({solids.at[a], solids.at[b] - solids.at[a], solids.at[c] - solids.at[a], i});
        }
        return all;
    }

    Spot _met(const Rays::Hit& hit, Spot3 at, Spot3 way) const {
        Spot met = spot(hit.number, 1 / 3.0f, 1 / 3.0f);
        met.at = at;
        if (met.faces.dot(way) > 0)
            met.faces = met.faces * -1;
        return met;
    }

    bool _hidden(const Spot& spot, Spot3 way, float far) const {
        return _rays.blocked(spot.at + spot.faces * 0.08f + way * 0.05f, way, far);
    }

    // From sun and lamps.
    Colour _straight(const Spot& spot, Spot3 to_eye, int chance, int chances) const {
        Colour all = {0, 0, 0};
        // Returned light fills shadows by itself.
        const float shadow = _light.returned > 0 ? 1 : _light.shadow * (1 - spot.stuff->tender);
        const auto add = [&](Spot3 way, float far, float strength, const Colour& colour) {
            const float slant = spot.faces.dot(way);
            if (slant <= 0 || strength <= 0)
                return;
            const float seen = _hidden(spot, way, far) ? 1 - shadow : 1;
            const float mirrored = std::max(0.0f, spot.faces.dot(unit(way + to_eye)));
            const float squared = mirrored * mirrored, high = squared * squared * squared * squared;
            const float gleam = spot.touch.shine * 1.1f * high * high * high * (seen < 1 ? 0 : 1);
            all = sum(all, colour, strength * (slant * seen + gleam));
        };
        add(_from, 2000, _light.direct, _light.colour);
        for (const Light::Lamp& lamp : _light.lamps) {
            const float turn = 2.39996f * static_cast<float>(chance),
                        out = lamp.size * std::sqrt((static_cast<float>(chance) + 0.5f) / static_cast<float>(chances));
            const Spot3 place = lamp.place + Spot3{out * std::cos(turn), out * std::sin(turn), 0};
            const Spot3 way = place - spot.at;
            const float away = length(way);
            add(way * (1 / away), away, lamp.strength * 10000 / std::max(400.0f, away * away), lamp.colour);
        }
        return all;
    }

    const Solids& _solids;
    const Light& _light;
    const Rays _rays;
    Spot3 _from;
};

// Looks at all points of one pixel and keeps what fills most of it.
class Pixels {
public:
    Pixels(const Solids& solids, const Sight& sight, const Light& light, int fine)
        : _solids(solids),
          _sight(sight),
          _lighting(solids, light),
          _points(solids, sight, fine),
          _fine(fine),
          _has_lamps(!light.lamps.empty()) {}

    Dot dot(int x, int y) const {
        std::array<uint32_t, 64> triangles;
        const int count = _fine * _fine;
        int filled = 0;
        for (int i = 0; i < count; i++) {
            triangles[static_cast<size_t>(i)] = _point(x, y, i).triangle;
            filled += triangles[static_cast<size_t>(i)] != NONE;
        }
        const uint16_t winner = _winner(triangles, count, filled);
        if (winner == Dot::NOTHING)
            return {};
        Dot made = {.stuff = winner};
        Colour light = {0, 0, 0};
        float more = 0;
        // Prints may show several colours within one pixel.
        std::array<std::pair<Colour, int>, 4> colours = {};
        int seen = 0;
        // Where one thing fills the pixel, half of the points tell enough.
        const auto is_winner = [&](uint32_t number) {
            return number != NONE && _solids.triangles[number].stuff == winner;
        };
        const bool is_whole = std::all_of(triangles.begin(), triangles.begin() + count, is_winner);
        for (int i = 0; i < count; i += is_whole ? 2 : 1) {
            const uint32_t number = triangles[static_cast<size_t>(i)];
            if (!is_winner(number))
                continue;
            const Spot spot = _spot(x, y, i, number);
            const Spot3 to_eye = _sight.lens > 0 ? unit(_sight.eye.place - spot.at) : _sight.eye.axes[2];
            Spot turned = spot;
            // What is seen from behind is thin; else it only bends away a little early.
            if (const float slant = spot.faces.dot(to_eye); slant < 0)
                turned.faces = slant < -0.4f ? spot.faces * -1 : unit(spot.faces - to_eye * (1.05f * slant));
            if (spot.stuff->glows <= 0)
                light = sum(light, _lighting.at(turned, to_eye, i, count), 1);
            more += spot.touch.light;
            for (auto& [colour, times] : colours)
                if (times == 0 || colour == spot.touch.colour) {
                    colour = spot.touch.colour;
                    times++;
                    break;
                }
            if (seen++ == 0) {
                made.away = -_sight.eye.inward(spot.at).z;
                made.own = spot.own;
            }
        }
        made.colour = std::ranges::max_element(colours, {}, &std::pair<Colour, int>::second)->first;
        const float share = 1 / static_cast<float>(seen);
        _take(made, light * Colour{share, share, share}, more * share, _solids.stuffs[winner]);
        if (const float grain = _solids.stuffs[winner].grain; grain > 0)
            made.light *= 1 + grain * 0.5f * (static_cast<float>(speck(x, y, 3)) - 0.5f);
        return made;
    }

private:
    const Point3& _point(int x, int y, int i) const {
        const int px = x * _fine + i % _fine, py = y * _fine + i / _fine;
        return _points.all[static_cast<size_t>(py) * static_cast<size_t>(_points.width) + static_cast<size_t>(px)];
    }

    uint16_t _winner(const std::array<uint32_t, 64>& triangles, int count, int filled) const {
        uint16_t best = Dot::NOTHING;
        int most = 0;
        for (int i = 0; i < count; i++) {
            if (triangles[static_cast<size_t>(i)] == NONE)
                continue;
            const uint16_t own = _solids.triangles[triangles[static_cast<size_t>(i)]].stuff;
            if (own == best)
                continue;
            int votes = 0;
            for (int k = 0; k < count; k++)
                if (triangles[static_cast<size_t>(k)] != NONE &&
                    _solids.triangles[triangles[static_cast<size_t>(k)]].stuff == own)
                    votes++;
            if (_solids.stuffs[own].wins && votes * 4 >= count)
                return own;
            if (votes > most) {
                most = votes;
                best = own;
            }
        }
        return filled * 2 < count ? Dot::NOTHING : best;
    }

    Spot _spot(int x, int y, int i, uint32_t number) const {
        const auto& corners = _solids.triangles[number].corners;
        const Corner &a = _points.corners[corners[0]], &b = _points.corners[corners[1]],
                     &c = _points.corners[corners[2]];
        const float by = 1 / ((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x));
        const float px = static_cast<float>(x * _fine + i % _fine) + 0.5f - a.x,
                    py = static_cast<float>(y * _fine + i / _fine) + 0.5f - a.y;
        float of_b = (px * (c.y - a.y) - py * (c.x - a.x)) * by, of_c = (py * (b.x - a.x) - px * (b.y - a.y)) * by;
        if (_sight.lens > 0) {
            const float all = a.near * (1 - of_b - of_c) + b.near * of_b + c.near * of_c;
            of_b *= b.near / all;
            of_c *= c.near / all;
        }
        return _lighting.spot(number, of_b, of_c);
    }

    void _take(Dot& dot, const Colour& light, float more, const Stuff& stuff) const {
        if (stuff.glows > 0) {
            dot.light = stuff.glows;
            return;
        }
        const float bright = std::max(light.luminance(), 1e-4f);
        // As the eye takes it: much more light is little brighter.
        const auto eye = [this](float own) { return _has_lamps ? std::sqrt(1.25f * own / (1 + own / 4)) : own; };
        dot.light = std::max(0.0f, eye(bright) * (1 + more));
        // Few colours of light, so that few colours of things remain.
        const auto stepped = [&](float own) {
            const float share = _has_lamps ? std::sqrt(own / bright) : own / bright;
            return std::round(share * 24) / 24;
        };
        dot.hue = {stepped(light.r), stepped(light.g), stepped(light.b)};
    }

    const Solids& _solids;
    const Sight& _sight;
    const Lighting _lighting;
    const Points _points;
    const int _fine;
    const bool _has_lamps;
};

}

Sight seen_from(Spot3 eye, Spot3 at, int width, int height, float degrees) {
    const Spot3 back = unit(eye - at), right = unit(cross({0, 1, 0}, back));
    const auto wide = static_cast<float>(width);
    return {.eye = {eye, {right, cross(back, right), back}},
            .width = width,
            .height = height,
            .middle_x = wide / 2,
            .middle_y = static_cast<float>(height) / 2,
            .lens = wide / 2 / std::tan(degrees / 2 * RADIANS)};
}

Sight seen_flat(float turn, float above, float scale, int width, int height, float x, float y) {
    const float c = std::cos(-turn * RADIANS), s = std::sin(-turn * RADIANS);
    const float ca = std::cos(above * RADIANS), sa = std::sin(above * RADIANS);
    const Spot3 back = {s * ca, sa, c * ca}, right = {c, 0, -s};
    return {.eye = {{}, {right, cross(back, right), back}},
            .width = width,
            .height = height,
            .middle_x = x,
            .middle_y = y,
            .scale = scale};
}

Sight fitted(const Solids& solids, Sight sight) {
    float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;
    for (const Spot3 corner : solids.at) {
        const Spot3 own = sight.eye.inward(corner);
        const float by = sight.lens > 0 ? sight.lens / std::max(-own.z, NEAREST) : sight.scale;
        left = std::min(left, own.x * by);
        right = std::max(right, own.x * by);
        top = std::min(top, -own.y * by);
        bottom = std::max(bottom, -own.y * by);
    }
    sight.middle_x = 1 - std::floor(left);
    sight.middle_y = 1 - std::floor(top);
    sight.width = static_cast<int>(std::ceil(right) + sight.middle_x) + 1;
    sight.height = static_cast<int>(std::ceil(bottom) + sight.middle_y) + 1;
    return sight;
}

Colour lit(const Colour& colour, float light) {
    if (light > 1)
        return colour.mixed(BRIGHT, std::min(0.75f, (light - 1) * 0.7f));
    const Colour dim = {colour.r * light, colour.g * light, colour.b * light};
    return sum(dim, DARK, 0.7f * (1 - light));
}

Look::Look(const Solids& solids, const Sight& sight, const Light& light, int fine)
    : width(sight.width),
      height(sight.height),
      dots(static_cast<size_t>(sight.width) * static_cast<size_t>(sight.height)),
      _solids(solids) {
    const Pixels pixels(solids, sight, light, std::min(fine, 8));
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            dots[static_cast<size_t>(y * width + x)] = pixels.dot(x, y);
    _join_lone();
}

const Dot& Look::at(int x, int y) const {
    static const Dot none;
    return x < 0 || y < 0 || x >= width || y >= height ? none : dots[static_cast<size_t>(y * width + x)];
}

// A single pixel of something looks like dirt.
void Look::_join_lone() {
    const std::vector<Dot> before = dots;
    const auto old = [&](int x, int y) -> const Dot& { return before[static_cast<size_t>(y * width + x)]; };
    for (int y = 1; y + 1 < height; y++)
        for (int x = 1; x + 1 < width; x++) {
            Dot& own = dots[static_cast<size_t>(y * width + x)];
            const std::array<const Dot*, 4> sides = {&old(x - 1, y), &old(x + 1, y), &old(x, y - 1), &old(x, y + 1)};
            const auto is_like = [](const Dot& a, const Dot& b) { return a.stuff == b.stuff && a.colour == b.colour; };
            if (own.empty() || _solids.stuffs[own.stuff].wins ||
                std::ranges::any_of(sides, [&](const Dot* side) { return is_like(*side, own); }))
                continue;
            for (const Dot* side : sides)
                if (!side->empty() &&
                    std::ranges::count_if(sides, [&](const Dot* other) { return is_like(*other, *side); }) >= 2) {
                    own.stuff = side->stuff;
                    own.colour = side->colour;
                    break;
                }
        }
}

Image Look::picture(const Finish& finish) const {
    constexpr float DOTS[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    Image made(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const Dot& own = at(x, y);
            const std::array<const Dot*, 4> sides = {&at(x - 1, y), &at(x, y - 1), &at(x + 1, y), &at(x, y + 1)};
            if (own.empty()) {
                if (finish.outline && std::ranges::any_of(sides, [](const Dot* side) { return !side->empty(); }))
                    made.set(x, y, OUTLINE);
                continue;
            }
            float light = own.light;
            const bool shines = _solids.stuffs[own.stuff].glows > 0;
            if (!shines) {
                if (finish.lines > 0 && std::ranges::any_of(sides, [&](const Dot* side) {
                        return !side->empty() && own.away - side->away > finish.lines;
                    }))
                    light *= 0.62f;
                if (finish.rim < 1 && _solids.stuffs[own.stuff].tender <= 0 && (sides[2]->empty() || sides[3]->empty()))
                    light *= finish.rim;
                const float dot = (DOTS[y % 4][x % 4] + 0.5f) / 16 - 0.5f;
                light = std::round(light * finish.tones + dot * finish.dither) / finish.tones;
            }
            const Colour colour = lit(own.colour, light) * own.hue;
            made.set(x, y,
                     pixel({std::clamp(colour.r, 0.0f, 1.0f), std::clamp(colour.g, 0.0f, 1.0f),
                            std::clamp(colour.b, 0.0f, 1.0f), 1}));
        }
    return made;
}

Image picture(const Solids& solids, const Sight& sight, const Light& light, const Finish& finish, int fine) {
    return Look(solids, sight, light, fine).picture(finish);
}
