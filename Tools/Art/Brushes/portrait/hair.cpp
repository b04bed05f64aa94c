#include "Platform/Core/random.h"
#include "Tools/Art/Brushes/portrait/bust.h"

namespace {

constexpr Spot3 SKULL = {0, 3.6f, -1.2f};

// Hair lies on the head, not within it.
Spot3 pushed_out(Spot3 at, float wide, float off) {
    const Spot3 radii = {7.5f * wide + off, 8.3f + off, 9.4f + off};
    const Spot3 own = at - SKULL;
    const float share = length({own.x / radii.x, own.y / radii.y, own.z / radii.z});
    return share < 1 ? SKULL + own * (1 / std::max(share, 0.05f)) : at;
}

// Above this height hair grows, by how far forward a place lies.
float hairline(Spot3 at, float wide, float high) {
    if (at.z < -4)
        return -7.5f;
    if (at.z < 1.2f)
        return -7.5f + (at.z + 4) / 5.2f * 7;
    const float temple = std::abs(at.x) > 4.6f * wide ? 0.9f : 0;
    return -0.5f + (std::min(at.z, 5.2f) - 1.2f) / 4 * (high + 0.5f) + temple;
}

}

void Bust::_grow(const Growth& growth, const Colour& colour) {
    Random random(static_cast<uint64_t>(growth.count) + 7);
    const auto any = [&random](double from, double to) { return static_cast<float>(random.real(from, to)); };
    // Several tones, so that locks tell from each other.
    std::array<uint16_t, 4> tones;
    for (size_t i = 0; i < tones.size(); i++) {
        const float light = 0.94f + 0.11f * static_cast<float>(i);
        _solids.of(Stuff{.colour = {std::min(1.0f, colour.r * light), std::min(1.0f, colour.g * light),
                                    std::min(1.0f, colour.b * light)},
                         .shine = 0.2f,
                         .tender = 0.7f});
        tones[i] = static_cast<uint16_t>(_solids.stuffs.size() - 1);
    }
    std::vector<std::pair<Spot3, Spot3>> roots;
    for (size_t i = _first_skin; i < _last_skin; i++) {
        const uint32_t corner = _solids.triangles[i].corners[0];
        if (growth.grows(_solids.own[corner]))
            roots.emplace_back(_solids.own[corner], _head.inward(_solids.facing[corner] + _head.place));
    }
    if (roots.empty())
        return;
    constexpr int STEPS = 6;
    for (int i = 0; i < growth.count; i++) {
        const auto& [root, faces] = roots[static_cast<size_t>(any(0, static_cast<double>(roots.size()) - 0.01))];
        std::array<Spot3, STEPS + 1> points;
        points[0] = root;
        const float step = growth.length * any(0.7, 1.05) / STEPS, off = any(0.25, 0.9);
        for (int k = 0; k < STEPS; k++) {
            const float share = static_cast<float>(k) / STEPS;
            const Spot3 next =
                points[static_cast<size_t>(k)] + unit(growth.way(points[static_cast<size_t>(k)], faces, share)) * step;
            Spot3& end = points[static_cast<size_t>(k) + 1];
            end = pushed_out(next, _wide, off * (0.6f + 0.4f * share));
            if (growth.frames && end.z > 1.5f && end.y < 4.6f)
                end.x = std::copysign(std::max(std::abs(end.x), 6.5f * _wide + 0.3f * off), end.x);
        }
        // Half of its light is the head's.
        // What hangs below is lit like what hangs beside.
        Spot3 from_head = points[3] - SKULL;
        from_head.y = std::max(from_head.y, from_head.y * 0.12f);
        const Spot3 out =
            unit(unit(from_head) + faces * 0.5f + Spot3{any(-0.25, 0.25), any(-0.25, 0.25), any(-0.1, 0.3)});
        _solids.of_known(tones[static_cast<size_t>(any(0, 3.99))]);
        _solids.strip(points, growth.thick * any(0.75, 1.2), out, 0.3f);
    }
}

bool Bust::_grows_hair(Spot3 at, float wide, float high) {
    return at.y > hairline(at, wide, high) + 0.7f * (cloud({at.x * 1.4f, at.z, 0}, 41) - 0.5f);
}

void Bust::_hair() {
    const std::string_view cut = _row["cut"].view(), hat = _row["hat"][0].view();
    if (_has("gas_mask") || hat == "hood" || hat == "kerchief" || hat == "toque")
        return;
    _solids.stand(_head);
    const Colour colour = _solids.stuff(_row["hair"].text("brown_hair")).colour;
    // Under a hat only what hangs out of it.
    const float top = hat.empty()                                                    ? 100.0f
                      : hat == "beret"                                               ? 8.4f
                      : hat == "fedora" || hat == "nurse_cap" || hat == "sailor_cap" ? 5.4f
                                                                                     : 3.6f;
    const auto grows = [=, high = _forehead(), wide = _wide](Spot3 at) {
        return _grows_hair(at, wide, high) && at.y < top;
    };
    const float wide = _wide;
    const bool is_bald = cut == "bald";
    if (is_bald) {
        _grow({1100, 2.6f, 0.24f, [=](Spot3 at) { return grows(at) && at.y < 4.6f && at.z < 2; },
               [](Spot3, Spot3 faces, float) {
                   return faces * 0.3f + Spot3{0, -0.7f, -0.7f};
               }},
              colour);
        return;
    }
    if (cut == "bob") {
        // As if cut along a bowl, straight over the brows. It is matt: what shines looks like a helmet.
        const Print streaks = [](Spot3 at, Touch& touch) {
            const float around = std::atan2(at.x, at.z + 1.4f) * 9;
            touch.light += 0.42f * (cloud({around * 2.6f, at.y * 0.12f, 0}, 31) - 0.6f);
        };
        _solids.of(Stuff{.colour = colour.darkened(0.4f), .print = streaks, .tender = 0.75f});
        const size_t first = _solids.triangles.size();
        const float side = 8.4f * wide, above = hat.empty() ? 100.0f : 6.6f;
        _solids.ball({0, 2.6f, -1.3f}, {side, 10.6f, 11.1f}, 110);
        _solids.carve(first, [=](Spot3 at) { return at.y > above || at.y < 4; });
        const size_t sides = _solids.triangles.size(), first_corner = _solids.at.size();
        const Ring falls[] = {
            {{0, 4.2f, -1.3f}, side, 11}, {{0, -2, -1.5f}, side + 0.3f, 9.4f}, {{0, -9.4f, -1.7f}, side - 0.1f, 8.6f}};
        _solids.tube(falls, {}, 110, 0.5f);
        // Streaks go on where it hangs.
        for (size_t i = first_corner; i < _solids.at.size(); i++)
            _solids.own[i] = _solids.stand().inward(_solids.at[i]);
        _solids.carve(sides,
                      [=](Spot3 at) { return at.y < -9 + 0.3f * std::sin(at.x * 5) || at.z > 3.3f - 0.14f * at.y; });
        return;
    }
    // What lies close to the skin.
    _grow({2600, 1.8f, 0.3f, grows,
           [](Spot3, Spot3 faces, float) {
               return faces * 0.15f + Spot3{0, -0.4f, -0.9f};
           }},
          colour.darkened(0.15f));
    if (cut == "bun" || cut == "braid") {
        const Spot3 knot = cut == "bun" ? Spot3{0, 11.4f, -8} : Spot3{0, 0, -10};
        _grow({4200, 11, 0.2f, grows,
               [knot](Spot3 at, Spot3 faces, float share) { return unit(knot - at) + faces * (0.25f * (1 - share)); }},
              colour);
        _solids.of(Stuff{.colour = colour, .shine = 0.25f});
        if (cut == "bun") {
            const size_t first = _solids.at.size();
            _solids.ball({0, 12, -7.4f}, {4, 3.6f, 4}, 26);
            _solids.bend(first, [](Spot3 at) { return at * (1 + 0.012f * std::sin(at.x * 3 + at.y * 2.4f)); });
        } else {
            const Ring braid[] = {{{5, -6, -5}, 2.4f},
                                  {{8.6f, -13, -1}, 2.3f},
                                  {{9.4f, -22, 4.5f}, 2},
                                  {{9, -30, 7}, 1.5f},
                                  {{9, -34, 7.5f}, 0.8f}};
            _solids.tube(braid, {.high = 0.26f, .apart = 2.6f}, 20, 0.5f);
        }
        return;
    }
    if (cut == "crew") {
        _grow({4200, 1.5f, 0.17f, grows,
               [](Spot3, Spot3 faces, float) {
                   return faces * 0.9f + Spot3{0, 0.1f, 0.3f};
               }},
              colour);
        return;
    }
    if (cut == "tousled") {
        _grow({4000, 4.6f, 0.22f, grows,
               [](Spot3 at, Spot3 faces, float share) {
                   return faces * (0.8f - share) + Spot3{0.5f * std::sin(at.x * 0.7f + at.z), -0.25f - 0.5f * share,
                                                         0.45f * std::cos(at.x * 0.6f)};
               }},
              colour);
        return;
    }
    const float hangs = cut == "long" ? 24 : 0;
    if (hangs > 0) {
        // From the parting down both sides; the face stays free.
        _grow({5200, hangs, 0.22f, grows,
               [](Spot3 at, Spot3 faces, float share) {
                   const float side = at.x > 1.4f ? 1.0f : -1.0f;
                   const float free = at.y > 0 && at.z > 4 ? 1.0f : 0;
                   return faces * (0.3f * (1 - share)) +
                          Spot3{side * (0.8f * free + 0.05f), -1, free > 0 ? -0.35f : -0.12f};
               },
               true},
              colour);
        return;
    }
    // Parted at the side, as his mother liked it.
    _grow({4600, 5.4f, 0.2f, grows,
           [](Spot3 at, Spot3 faces, float share) {
               const float side = at.x > 3.2f ? 1.0f : -1.0f;
               const float above = at.y > 6 ? 1.0f : 0;
               return faces * (0.35f * (1 - share)) + Spot3{side * above * 0.9f, -0.5f - 0.3f * (1 - above), -0.65f};
           }},
          colour);
}

void Bust::_brows() {
    const float brow = _number("brow", 1), angry = _number("angry"), wide = _wide;
    _solids.stand(_head);
    Colour colour = _solids.stuff(_row["hair"].text("brown_hair")).colour;
    if (_row["cut"].view() != "bald" || colour.luminance() < 0.6f)
        colour = colour.darkened(0.25f);
    const auto line = [=](float x) {
        return 2.05f - 0.35f * angry + 0.35f * angry * (x - 1.6f) / 3 + 0.42f * std::sin((x - 1.3f) * 0.85f);
    };
    const float high = (_woman ? 0.26f : 0.5f) * (0.7f + 0.3f * brow);
    _grow({260, 1.1f + 0.5f * std::max(0.0f, brow - 1), _woman ? 0.13f : 0.2f,
           [=](Spot3 at) {
               const float x = std::abs(at.x) / wide;
               return at.z > 4 && x > 1.25f && x < 5.1f && std::abs(at.y - line(x)) < high;
           },
           [](Spot3 at, Spot3 faces, float) {
               return faces * 0.25f + Spot3{at.x > 0 ? 1.0f : -1.0f, 0.15f, -0.2f};
           }},
          colour);
}

void Bust::_beard() {
    const std::string_view beard = _row["beard"].view();
    if (beard.empty() || _has("gauze"))
        return;
    _solids.stand(_head);
    const float wide = _wide;
    Colour colour = _solids.stuff(_row["hair"].text("brown_hair")).colour;
    const auto on_lip = [=](Spot3 at) { return at.z > 5 && at.y < -4.7f && at.y > -6.2f && std::abs(at.x) < 3.3f; };
    const auto on_jaw = [=](Spot3 at) {
        const float x = std::abs(at.x) / wide;
        const bool is_mouth = x < 2.7f && at.y > -7.7f && at.z > 6;
        return at.y > -13 && at.z > -1 && !is_mouth &&
               at.y < (x > 4.6f ? -1.8f - (at.z < 2 ? 0.0f : (at.z - 2) * 0.8f) : -5.6f);
    };
    if (beard == "stubble") {
        colour = colour.mixed(_solids.stuff(_row["skin"].text("skin")).colour, 0.3f);
        _grow({900, 0.5f, 0.12f, [=](Spot3 at) { return on_jaw(at) || on_lip(at); },
               [](Spot3, Spot3 faces, float) {
                   return faces * 0.25f + Spot3{0, -1, 0};
               }},
              colour);
        return;
    }
    const bool is_walrus = beard == "walrus";
    _grow({is_walrus ? 1500 : 900, is_walrus ? 4.6f : 3, is_walrus ? 0.2f : 0.17f, on_lip,
           [=](Spot3 at, Spot3 faces, float share) {
               return faces * (0.75f - 0.9f * share) +
                      Spot3{(at.x > 0 ? 1.0f : -1.0f) * (is_walrus ? 0.9f : 1.1f), is_walrus ? -0.75f : -0.4f, 0};
           }},
          colour);
    if (beard == "goatee")
        _grow({500, 3.4f, 0.24f,
               [=](Spot3 at) { return at.z > 4 && std::abs(at.x) < 1.9f && at.y < -8.3f && at.y > -11.5f; },
               [](Spot3 at, Spot3 faces, float) {
                   return faces * 0.3f + Spot3{-0.25f * at.x, -1, 0};
               }},
              colour);
    if (beard == "full" || beard == "long")
        _grow({beard == "long" ? 5000 : 4000, beard == "long" ? 17.0f : 5.5f, 0.19f, on_jaw,
               [](Spot3 at, Spot3 faces, float share) {
                   return faces * (0.75f - 0.6f * share) +
                          Spot3{-0.1f * at.x * share + 0.16f * std::sin(at.y * 0.9f + at.x), -1, 0.1f};
               }},
              colour);
}
