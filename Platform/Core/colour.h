// colour.h
// Colours as they stand in files: sRGB, straight alpha, 0 to 1. Factors of a draw may exceed 1.
#pragma once
#include <string>
#include <string_view>

struct Colour {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    constexpr bool operator==(const Colour&) const = default;
    constexpr Colour operator*(const Colour& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Colour with_alpha(float alpha) const { return {r, g, b, alpha}; }
    // What shines with this colour: light adds up in values of which files hold the square roots.
    constexpr Colour light(double energy) const {
        const auto by = static_cast<float>(energy);
        return {r * r * by, g * g * by, b * b * by, a};
    }
    constexpr float luminance() const { return 0.2126f * r + 0.7152f * g + 0.0722f * b; }
    Colour mixed(const Colour& other, float share) const;
    Colour lightened(float share) const { return mixed({1, 1, 1, a}, share); }
    Colour darkened(float share) const { return mixed({0, 0, 0, a}, share); }
    // Toward its own grey (the plain mean): 1 keeps it, 0 is grey.
    Colour saturated(float share) const;

    // "#rrggbb", "rrggbb", or with two more digits for alpha.
    static Colour from_hex(std::string_view hex, const Colour& otherwise);
    static Colour from_hex(std::string_view hex) { return from_hex(hex, Colour()); }
    // Without "#"; alpha only where it isn't full.
    std::string hex() const;
};

constexpr Colour rgb(unsigned hex, float alpha = 1) {
    return {static_cast<float>(hex >> 16 & 255) / 255, static_cast<float>(hex >> 8 & 255) / 255,
            static_cast<float>(hex & 255) / 255, alpha};
}
