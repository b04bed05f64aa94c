#include "Platform/Core/random.h"
#include "Tools/Art/Brushes/portrait/bust.h"
#include "Tools/Art/Solids/prints.h"

namespace {

bool is_inside(const std::vector<Point>& outline, Point at) {
    bool inside = false;
    for (size_t i = 0, k = outline.size() - 1; i < outline.size(); k = i++)
        if ((outline[i].y > at.y) != (outline[k].y > at.y) &&
            at.x < (outline[k].x - outline[i].x) * (at.y - outline[i].y) / (outline[k].y - outline[i].y) + outline[i].x)
            inside = !inside;
    return inside;
}

std::vector<Point> mirrored(std::vector<Point> outline) {
    for (Point& own : outline)
        own.x = -own.x;
    return outline;
}

}

// How far the breast stands out there.
float Bust::_breast(float x, float y) const {
    for (size_t i = 0; i + 1 < _trunk.size(); i++) {
        const Ring &a = _trunk[i], &b = _trunk[i + 1];
        if (y > b.at.y || y < a.at.y)
            continue;
        const float share = (y - a.at.y) / (b.at.y - a.at.y);
        const float wide = a.wide + (b.wide - a.wide) * share, deep = a.deep + (b.deep - a.deep) * share;
        const float out = std::min(0.97f, std::abs(x) / wide);
        return a.at.z + (b.at.z - a.at.z) * share + deep * std::sqrt(1 - out * out);
    }
    return _trunk.back().at.z;
}

// An outline drawn from the front, laid on the breast.
void Bust::_lay(std::vector<Point> outline, float thick, std::string_view material) {
    Stuff own = _solids.stuff(material);
    own.print = prints::all({own.print, prints::worn()});
    own.shine *= 0.6f;
    _solids.of(own);
    constexpr double CELL = 0.32;
    Point low = outline[0], high = outline[0];
    for (const Point at : outline) {
        low = {std::min(low.x, at.x), std::min(low.y, at.y)};
        high = {std::max(high.x, at.x), std::max(high.y, at.y)};
    }
    const auto spot = [&](Point at) {
        const auto x = static_cast<float>(at.x), y = static_cast<float>(at.y);
        // Edges bend down to what lies beneath.
        double edge = 9;
        for (size_t i = 0; i < outline.size(); i++) {
            const Point from = outline[i], way = outline[(i + 1) % outline.size()] - from;
            const double share = std::clamp((at - from).dot(way) / std::max(way.dot(way), 1e-6), 0.0, 1.0);
            edge = std::min(edge, (at - from - way * share).length());
        }
        const float up = is_inside(outline, at) ? std::min(1.0f, static_cast<float>(edge) / 0.5f) : 0;
        return Spot3{
            x, y,
            _breast(x, y) + thick * (0.25f + 0.75f * std::sqrt(up)) + 0.25f * ridges({x * 0.2f, y * 0.12f, 0}, 5)};
    };
    const size_t first = _solids.at.size();
    for (double y = low.y - CELL; y < high.y + CELL; y += CELL)
        for (double x = low.x - CELL; x < high.x + CELL; x += CELL)
            if (is_inside(outline, {x + CELL / 2, y + CELL / 2}))
                _solids.sheet(spot({x, y}), spot({x + CELL, y}), spot({x + CELL, y + CELL}), spot({x, y + CELL}));
    // What is printed on it goes on from piece to piece.
    for (size_t i = first; i < _solids.at.size(); i++)
        _solids.own[i] = _solids.stand().inward(_solids.at[i]);
}

void Bust::_coat() {
    const Value& coat = _row["coat"];
    const std::string kind = coat[0].text("jacket");
    const std::string cloth = coat[1].text("khaki"), second = coat[2].text(cloth), buttons = coat[3].text("brass");
    const bool is_thick = kind == "quilted" || kind == "greatcoat" || kind == "leather_coat";
    const float fat = _number("fat"), thick = (is_thick ? 1.6f : kind == "striped" ? 0 : 0.7f);
    const float shoulders = (_woman ? 14.6f : 17.6f) + thick + 0.8f * fat + 1.2f * _number("jaw");
    // Shoulders turn their own way, half as far as the head.
    const Stand trunk =
        Stand()
            .moved({0, 6.1f, -0.5f})
            .turned(_number("body", -0.4 * _row["turn"].real(16)), 0, _number("lean", -0.5 * _row["tilt"].real()));
    _solids.stand(trunk);
    _trunk = {{{0, -58, -4}, shoulders + fat, 13 + 2 * std::max(0.0f, fat)},
              {{0, -40, -4}, shoulders + 0.4f, 13.6f + 1.6f * std::max(0.0f, fat)},
              {{0, -30, -4.4f}, shoulders, 12.6f + thick},
              {{0, -24, -5}, shoulders * 0.86f, 10.6f + thick},
              {{0, -20, -5}, shoulders * 0.6f, 8.6f + thick},
              {{0, -16.8f, -4.4f}, _woman ? 6.4f : 8, 7.4f}};
    // Rounder with each pass.
    for (int pass = 0; pass < 3; pass++) {
        std::vector<Ring> cut = {_trunk.front()};
        for (size_t i = 0; i + 1 < _trunk.size(); i++)
            for (const float share : {0.25f, 0.75f}) {
                const Ring &a = _trunk[i], &b = _trunk[i + 1];
                cut.push_back({between(a.at, b.at, share), a.wide + (b.wide - a.wide) * share,
                               a.deep + (b.deep - a.deep) * share});
            }
        cut.push_back(_trunk.back());
        _trunk = std::move(cut);
    }
    Stuff own = _solids.stuff(cloth);
    own.shine *= kind == "leather_coat" ? 1.5f : 0.4f;
    Print print = prints::worn();
    if (kind == "sweater")
        print = prints::all({print, prints::knitted(2.3f)});
    if (kind == "striped") {
        const Colour stripe = _solids.stuff(second).colour;
        print = prints::all({print, [stripe](Spot3 at, Touch& touch) {
                                 if (at.y - 4.4f * std::floor(at.y / 4.4f) < 1.7f)
                                     touch.colour = stripe;
                             }});
    }
    if (kind == "quilted")
        print = prints::all({print, [](Spot3 at, Touch& touch) {
                                 const float seam = at.x - 4.6f * std::floor(at.x / 4.6f);
                                 touch.light += seam < 0.5f ? -0.3f : 0.1f * std::sin((seam - 0.5f) / 4.1f * 3.14f);
                             }});
    own.print = print;
    _solids.of(own);
    _solids.tube(_trunk, {.high = is_thick ? 0.05f : 0.035f, .apart = 9}, 56, 1);
    for (const float side : {1.0f, -1.0f}) {
        const Ring arm[] = {{{side * (shoulders - 6), -27, -5}, 3.4f + thick},
                            {{side * (shoulders - 1.6f), -33, -4.6f}, 5.4f + thick},
                            {{side * (shoulders + 1), -42, -3}, 6 + thick},
                            {{side * (shoulders + 1.6f), -60, -1}, 5.8f + thick}};
        _solids.tube(arm, {.high = 0.1f, .apart = 6}, 30, 1);
    }

    const std::vector<Point> opening = {{0, -15.5}, {5.6, -16}, {3.4, -25}, {0, -34}, {-3.4, -25}, {-5.6, -16}};
    const std::vector<Point> lapel = {{5.4, -15.6}, {9.6, -19.5}, {9.4, -26}, {7.4, -27},
                                      {8, -29.6},   {0.6, -42},   {0.3, -35}, {3.6, -25.5}};
    const auto both = [&](const std::vector<Point>& outline, float high, std::string_view material) {
        _lay(outline, high, material);
        _lay(mirrored(outline), high, material);
    };
    const auto button = [&](float x, float y) {
        _solids.of(buttons);
        _solids.ball({x, y, _breast(x, y) + 1.1f}, {0.85f, 0.85f, 0.5f}, 12);
    };
    if (kind == "apron" || kind == "overall") {
        both({{7.4, -18.6}, {10.4, -20.4}, {9.8, -33}, {6.6, -33}}, 0.9f, second == cloth ? "leather" : second);
        _lay({{-11, -32}, {11, -32}, {13, -60}, {-13, -60}}, 1, second == cloth ? "leather" : second);
        button(8.2f, -34);
        button(-8.2f, -34);
    } else if (kind == "armour") {
        _lay({{-13, -24}, {-8, -21.5}, {-6, -25}, {6, -25}, {8, -21.5}, {13, -24}, {15, -60}, {-15, -60}}, 2.2f,
             second);
        for (const float x : {-9.0f, -1.5f, 6.0f})
            _lay({{x - 2.9, -36}, {x + 2.9, -36}, {x + 2.9, -47}, {x - 2.9, -47}}, 4.4f, "leather");
    } else if (kind == "sweater" || kind == "striped") {
        Stuff edge = _solids.stuff(kind == "striped" ? second : cloth);
        edge.print = prints::knitted(1.1f);
        _solids.of(edge);
        const Ring collar[] = {
            {{0, -19, -4.2f}, 8.8f, 8.8f}, {{0, -16, -3.6f}, 7.6f, 7.8f}, {{0, -13.4f, -3}, 7, 7.4f}};
        _solids.tube(collar, {.high = 0.03f, .apart = 3}, 36, 0.7f);
    } else if (kind == "greatcoat") {
        both({{0.2, -16}, {6.6, -14.4}, {9.6, -18.6}, {8.2, -23}, {1, -21}}, 1.4f, cloth);
        both({{4.6, -17.6}, {7.6, -17.2}, {8, -20.6}, {5, -21}}, 1.7f, second);
        both({{13, -21.2}, {18.6, -25}, {17.6, -27.6}, {11.8, -23.8}}, 1.2f, second);
        for (const float y : {-29.0f, -37.0f, -45.0f})
            for (const float x : {4.2f, -4.2f})
                button(x, y);
    } else {
        _lay(opening, 0.9f, second == "striped" ? "white_cloth" : second);
        if (second == "striped") {
            const Colour stripe = _solids.stuff("navy_cloth").colour;
            _solids.stuffs.back().print = [stripe](Spot3 at, Touch& touch) {
                if (at.y - 3.6f * std::floor(at.y / 3.6f) < 1.5f)
                    touch.colour = stripe;
            };
        }
        if (kind == "suit")
            _lay({{-1, -18.4}, {1, -18.4}, {1.5, -33}, {0, -35}, {-1.5, -33}}, 1.5f,
                 buttons == second ? "red_cloth" : buttons);
        both(lapel, kind == "jacket" || kind == "quilted" ? 1.9f : 1.6f, kind == "quilted" ? "fur" : cloth);
        both({{3, -14.6}, {7.6, -13.8}, {10, -19.6}, {5.6, -21}}, 2.1f,
             kind == "jacket" || kind == "quilted" ? second : cloth);
        if (kind == "stethoscope" || kind == "gown") {
            _solids.of("rubber");
            const auto on = [&](float x, float y) { return Spot3{x, y, _breast(x, y) + 1.7f}; };
            const Ring pipe[] = {{{6.8f, -14, -1}, 0.5f}, {on(7.6f, -20), 0.5f}, {on(6, -30), 0.5f},
                                 {on(2, -38), 0.5f},      {on(-4, -36), 0.5f},   {on(-7.4f, -24), 0.5f},
                                 {{-6.8f, -14, -1}, 0.5f}};
            if (kind == "stethoscope")
                _solids.tube(pipe, {}, 10, 0.8f);
        }
        for (const float y : {-43.0f, -49.0f})
            button(1.2f, y);
    }
    if (_has("fur_collar"))
        _fur_collar(_extra("fur_collar")[1].text("fur"));
}

// Around the neck and down both lapels.
void Bust::_fur_collar(std::string_view material) {
    constexpr int TUFTS = 5200;
    Random random(3);
    const auto any = [&random](double from, double to) { return static_cast<float>(random.real(from, to)); };
    const Colour colour = _solids.stuff(material).colour;
    std::array<uint16_t, 4> tones;
    for (size_t i = 0; i < tones.size(); i++) {
        const float light = 0.8f + 0.16f * static_cast<float>(i);
        _solids.of(Stuff{.colour = {colour.r * light, colour.g * light, colour.b * light}, .tender = 0.6f});
        tones[i] = static_cast<uint16_t>(_solids.stuffs.size() - 1);
    }
    for (int i = 0; i < TUFTS; i++) {
        const float side = i % 2 == 0 ? 1.0f : -1.0f, along = any(0, 1), across = any(-1, 1);
        // From behind the neck over the shoulder to the breast.
        const float back = std::max(0.0f, 1 - along * 3), down = std::max(0.0f, along - 0.3f) / 0.7f;
        const float x = (8.6f - 4.8f * back - 5.6f * down) + across * (2.6f - 0.6f * down),
                    y = -15.5f + 2.6f * back - 23 * down;
        const Spot3 root = {side * x, y + 0.6f * across, back > 0 ? -8 * back + 2 : _breast(x, y) + 1.2f};
        const Spot3 out = unit({side * (0.5f * across + 0.25f), 0.25f - 0.5f * down, 0.9f - 1.2f * back});
        const Spot3 falls = unit(out + Spot3{side * any(-0.3, 0.5), any(-0.9, 0.1), any(-0.2, 0.2)});
        const std::array<Spot3, 3> points = {root, root + out * 1.3f, root + out * 1.6f + falls * any(0.9, 1.9)};
        _solids.of_known(tones[static_cast<size_t>(any(0, 3.99))]);
        _solids.strip(points, any(0.3, 0.5), unit(out + Spot3{0, 0.3f, 0.2f}), 0.3f);
    }
}
