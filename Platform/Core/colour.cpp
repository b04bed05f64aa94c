/*
 * Blends colours channel by channel and turns them into hexadecimal text and back. Saturation is a
 * blend that starts at the colour's own grey, so a share above 1 takes it further from grey.
 */
#include "Platform/Core/colour.h"

#include <algorithm>
#include <charconv>
#include <cmath>

Colour Colour::mixed(const Colour& other, float share) const {
    const auto between = [share](float from, float to) { return from + (to - from) * share; };
    return {between(r, other.r), between(g, other.g), between(b, other.b), between(a, other.a)};
}

Colour Colour::saturated(float share) const {
    const float grey = (r + g + b) / 3;
    return Colour{grey, grey, grey, a}.mixed(*this, share);
}

Colour Colour::from_hex(std::string_view hex, const Colour& otherwise) {
    if (hex.starts_with('#'))
        hex.remove_prefix(1);
    unsigned bits = 0;
    const auto [end, error] = std::from_chars(hex.data(), hex.data() + hex.size(), bits, 16);
    // Reading stops at the first character that isn't a digit, so it must have reached the end:
    // "12345g" gives `otherwise`.
    if ((hex.size() != 6 && hex.size() != 8) || error != std::errc() || end != hex.data() + hex.size())
        return otherwise;
    // Eight digits end in alpha: "ff000080" is red with 128 / 255.
    return hex.size() == 6 ? rgb(bits) : rgb(bits >> 8, static_cast<float>(bits & 255) / 255);
}

std::string Colour::hex() const {
    static constexpr char DIGITS[] = "0123456789abcdef";
    std::string text;
    const auto add = [&text](float part) {
        // Factors above 1 are cut to 255; 0.5 gives 127.5, rounded to 128, "80".
        const int byte = static_cast<int>(std::lround(std::clamp(part, 0.0f, 1.0f) * 255));
        text += DIGITS[byte >> 4];
        text += DIGITS[byte & 15];
    };
    add(r);
    add(g);
    add(b);
    if (a < 1)
        add(a);
    return text;
}
