/*
 * Makes the functions that change how a surface looks at a place. Each gets the place and a
 * `Touch`, adds to its light or replaces its colour, and keeps nothing between calls, so the same
 * place looks the same every time. `named` builds them from table rows and `all` from other
 * prints. Where several work together their light adds up, but the last one to set a colour wins.
 * Most of the irregularity comes from `cloud`, where different seeds give unrelated patterns.
 */
#include "Tools/Art/Solids/prints.h"

#include "Platform/Core/format.h"
#include "Tools/Art/noise.h"

namespace {

constexpr std::string_view WOODS[] = {"wood", "pale_wood", "dark_wood"};

float number(const Value& list, int index, float otherwise) {
    return static_cast<float>(list[index].real(otherwise));
}

}

// Gives an empty print for other materials, so callers must test it before the call.
Print prints::usual(std::string_view material) {
    return std::ranges::find(WOODS, material) != std::end(WOODS) ? wood() : nullptr;
}

// ["wood", axis], ["pieces", wide, high, joint, depth, shift], ["spots", colour, size, share], ["knitted", wide],
// ["flowers", apart]; or a list of several.
Print prints::named(const Value& print) {
    if (print.is_null())
        return nullptr;
    // A list whose first entry is a list holds several prints; each is built by this same method,
    // so lists may be nested.
    if (print[0].is_list()) {
        std::vector<Print> parts;
        for (const Value& part : print.items())
            parts.push_back(named(part));
        // The parts are copied into the function, which therefore doesn't need the table any more.
        return [parts](Spot3 own, Touch& touch) {
            for (const Print& part : parts)
                part(own, touch);
        };
    }
    const std::string_view name = print[0].view();
    if (name == "wood")
        return wood(static_cast<int>(print[1].whole()));
    // These fallbacks count for rows, not the ones in the header: a row without numbers has a
    // joint of 0.8, a direct call 0.4.
    if (name == "pieces")
        return pieces(number(print, 1, 24), number(print, 2, 8), number(print, 3, 0.8f), number(print, 4, 0.3f),
                      number(print, 5, 0.5f));
    if (name == "spots")
        return spots(Colour::from_hex(print[1].text()), number(print, 2, 10), number(print, 3, 0.3f));
    if (name == "worn")
        return worn();
    if (name == "flowers")
        return flowers(number(print, 1, 5));
    if (name == "knitted")
        return knitted(number(print, 1, 1));
    throw Fault(worded("there is no print \"%s\"", name));
}

Print prints::wood(int along) {
    return [along](Spot3 own, Touch& touch) {
        // Swaps the chosen axis into x, so that what follows need only know wood along x. The
        // place is a copy; the next print gets it unswapped.
        if (along == 1)
            std::swap(own.x, own.y);
        else if (along == 2)
            std::swap(own.x, own.z);
        // Changes slowly along x and quickly across: one step of the noise is 12.5 long but 2
        // wide. The wave bends the rings by up to 3.
        const float wave = cloud({own.x * 0.08f, own.y * 0.5f, own.z * 0.5f}, 5) * 3;
        const float rings = (own.y + own.z * 0.7f) * 1.1f + wave;
        touch.light +=
            0.16f * (cloud({own.x * 0.1f, rings * 1.6f, 0}, 6) - 0.5f) - 0.08f * ridges({own.x * 0.05f, rings, 0}, 8);
    };
}

Print prints::pieces(float wide, float high, float joint, float depth, float shift) {
    return [=](Spot3 own, Touch& touch) {
        // Each row is shifted by `shift` more than the one below. With 24 by 8 and 0.5, the place
        // (5, 10) is in row 1, x becomes 17, and it lies 17 and 2 within column 0. `floor` keeps
        // this right below zero: y = -1 is 7 up in row -1.
        const float row = std::floor(own.y / high), x = own.x + row * shift * wide, column = std::floor(x / wide);
        const float in_x = x - column * wide, in_y = own.y - row * high;
        touch.light += (static_cast<float>(speck(static_cast<int>(column), static_cast<int>(row), 4)) - 0.5f) * depth;
        // The joint takes the left and lower edge of a piece. A lighter strip as wide follows it
        // on the left and another ends the piece at the top. `z` plays no part.
        if (in_x < joint || in_y < joint)
            touch.light -= depth;
        else if (in_y > high - joint || in_x < 2 * joint)
            touch.light += depth * 0.3f;
    };
}

Print prints::spots(const Colour& colour, float size, float share) {
    return [=](Spot3 own, Touch& touch) {
        // `share` is a threshold for noise between 0 and 1, whose middle values are the most
        // common; small shares therefore cover less than their number says.
        if (cloud(own * (1 / size), 11) * 0.7f + cloud(own * (2.3f / size), 12) * 0.3f < share)
            touch.colour = colour;
    };
}

Print prints::knitted(float wide) {
    return [wide](Spot3 own, Touch& touch) {
        // One wave per `wide`. The second factor stays between 0.6 and 1, so stitches get weaker
        // along y but never vanish.
        touch.light += 0.09f * std::cos(own.x * 6.2832f / wide) * (0.8f + 0.2f * std::cos(own.y * 6.2832f / wide));
    };
}

Print prints::flowers(float apart) {
    return [apart](Spot3 own, Touch& touch) {
        // Flat things, with z = 0, use x itself. Others use the angle around y times 9, as if the
        // radius were 9: once around is about 56.5, whatever the real size.
        const float around = own.z == 0 ? own.x : std::atan2(own.x, own.z) * 9, row = std::floor(own.y / apart),
                    x = around / apart + 0.5f * row, column = std::floor(x);
        const float dx = x - column - 0.5f, dy = own.y / apart - row - 0.5f, away = std::hypot(dx, dy);
        // Five petals between 0.14 and 0.34 of `apart`, turned a little from row to row. Being
        // below 0.5, they stay within their own cell.
        const float petals = 0.24f + 0.1f * std::cos(5 * std::atan2(dy, dx) + row);
        if (away < 0.1f)
            touch.colour = rgb(0xd8a83c);
        else if (away < petals)
            touch.colour = rgb(0xe6ddc6);
    };
}

Print prints::worn() {
    return [](Spot3 own, Touch& touch) {
        touch.light -= 0.22f * soft_step(0.5f, 0.8f, cloud(own * 0.09f, 21) * 0.7f + cloud(own * 0.25f, 22) * 0.3f);
    };
}

Print prints::all(std::initializer_list<Print> prints) {
    // Copies the prints, since the list's own storage ends with the call. Empty ones, as `usual`
    // may give, are skipped.
    return [parts = std::vector<Print>(prints)](Spot3 own, Touch& touch) {
        for (const Print& part : parts)
            if (part)
                part(own, touch);
    };
}

// Smooth noise from 0 up to 1: a chance value at each whole place, blended between the eight
// around `at`. Coordinates must fit into 32 bits.
float cloud(Spot3 at, unsigned seed) {
    // Rounds down, not towards zero: -0.25 lies in cell -1 at 0.75, so the pattern runs on evenly
    // through zero.
    const float fx = std::floor(at.x), fy = std::floor(at.y), fz = std::floor(at.z);
    const auto x = static_cast<int32_t>(fx), y = static_cast<int32_t>(fy), z = static_cast<int32_t>(fz);
    const auto chance = [&](int dx, int dy, int dz) {
        uint32_t mixed = static_cast<uint32_t>(x + dx) * 0x9E3779B1u ^ static_cast<uint32_t>(y + dy) * 0x85EBCA77u ^
                         static_cast<uint32_t>(z + dz) * 0x27D4EB2Fu ^ seed * 0xC2B2AE3Du;
        mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
        // Keeps 24 bits, which a float holds exactly, and divides by 2 to the 24th; the result
        // stays below 1.
        return static_cast<float>((mixed ^ mixed >> 13) >> 8) / 16777216.0f;
    };
    // Flat at both ends, so no creases show where cells meet: 0.25 becomes about 0.156, 0.5 stays.
    const auto soft = [](float share) { return share * share * (3 - 2 * share); };
    const float sx = soft(at.x - fx), sy = soft(at.y - fy), sz = soft(at.z - fz);
    const auto along = [&](int dy, int dz) { return chance(0, dy, dz) * (1 - sx) + chance(1, dy, dz) * sx; };
    return (along(0, 0) * (1 - sy) + along(1, 0) * sy) * (1 - sz) + (along(0, 1) * (1 - sy) + along(1, 1) * sy) * sz;
}
