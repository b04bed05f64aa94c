// image.h
// A picture on the processor: 8 bits a channel, straight alpha, the bytes as the file has them.
//
// Every operation is cut at the edges, and an empty image stands for a missing or damaged file.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"

struct Pixel {
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;
    uint8_t a = 0;

    constexpr bool operator==(const Pixel&) const = default;
};

Pixel pixel(const Colour& colour);
Colour colour(Pixel pixel);

// Whole pixels.
struct Area {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    constexpr bool operator==(const Area&) const = default;
    constexpr bool empty() const { return width <= 0 || height <= 0; }
    constexpr operator Rect() const {
        return {static_cast<double>(x), static_cast<double>(y), static_cast<double>(width),
                static_cast<double>(height)};
    }
};

class Image {
public:
    Image() = default;
    Image(int width, int height, Pixel filled = {});

    // PNG, WebP or SVG by its packaged path; without an ending, ".png" is meant. Drawings are made at their own size,
    // or at the wanted one.
    static Image load(std::string_view path, Area wanted = {});
    static Image read(std::string_view bytes, Area wanted = {});
    std::string png() const;

    int width() const { return _width; }
    int height() const { return _height; }
    bool empty() const { return _pixels.empty(); }
    Area area() const { return {0, 0, _width, _height}; }
    bool operator==(const Image&) const = default;

    // Transparent outside.
    Pixel at(int x, int y) const { return _inside(x, y) ? _pixels[_index(x, y)] : Pixel{}; }
    void set(int x, int y, Pixel pixel) {
        if (_inside(x, y))
            _pixels[_index(x, y)] = pixel;
    }
    // One row after the other.
    const Pixel* pixels() const { return _pixels.data(); }
    Pixel* pixels() { return _pixels.data(); }

    void fill(Pixel pixel) { fill(area(), pixel); }
    void fill(Area area, Pixel pixel);
    void clear(Area area) { fill(area, {}); }
    // Replaces pixels, alpha included.
    void copy(const Image& from, int x, int y) { copy(from, from.area(), x, y); }
    void copy(const Image& from, Area part, int x, int y);
    // Lays the other over this one by its alpha.
    void blend(const Image& from, int x, int y) { blend(from, from.area(), x, y); }
    void blend(const Image& from, Area part, int x, int y);

    Image part(Area area) const;
    Image mirrored() const;
    Image upside_down() const;
    // Clockwise; negative the other way.
    Image turned(int quarters) const;
    // The nearest pixel, or an even mean of all that fall on the new one.
    Image resized_hard(int width, int height) const;
    Image resized(int width, int height) const;

    // Toward the plain mean of red, green and blue: 1 keeps, 0 is grey.
    void saturate(float share);
    void tint(const Colour& factor);
    // Takes back that colours were multiplied by alpha, as in what was drawn off the screen.
    void divide_by_alpha();
    // The least area around all pixels with any alpha.
    Area drawn() const;

private:
    bool _inside(int x, int y) const { return x >= 0 && y >= 0 && x < _width && y < _height; }
    size_t _index(int x, int y) const {
        return static_cast<size_t>(y) * static_cast<size_t>(_width) + static_cast<size_t>(x);
    }

    int _width = 0;
    int _height = 0;
    std::vector<Pixel> _pixels;
};

struct Stop {
    double place = 0;
    Colour colour = {};
};
// Mixed between the stops around a place; the first and the last go on beyond.
Colour colour_at(const std::vector<Stop>& stops, double place);
// An oval from the middle (place 0) to the edges (1); the corners take the last stop.
Image radial_gradient(int width, int height, const std::vector<Stop>& stops);

// Gives transparent pixels the colour of their neighbours, since smoothed edges mix it in. It takes a while: whoever
// reads a picture beside the frame does it there, too (`Picture::keep`).
Image with_colour_behind(Image image);
