#include "Platform/Picture/image.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <memory>

#include "Platform/Core/number.h"
#include "Platform/Files/packaged.h"

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

uint8_t byte(double value) {
    return static_cast<uint8_t>(std::clamp(value, 0.0, 255.0) + 0.5);
}

// Pixels across and down that no graphics card may be able to draw.
constexpr uint32_t TOO_LARGE = 8192;

uint32_t number_at(std::string_view bytes, size_t at, int count, bool high_first) {
    uint32_t number = 0;
    for (int i = 0; i < count; i++)
        number |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[at + static_cast<size_t>(i)]))
                  << 8 * (high_first ? count - 1 - i : i);
    return number;
}

// Whether its chunks lead to the end: the library waits for ever for the rest of one that breaks off.
bool is_whole_png(std::string_view bytes) {
    constexpr size_t HEAD = 8, FRAME = 12, SIZES = 16;
    if (bytes.size() < SIZES + 8 || number_at(bytes, SIZES, 4, true) > TOO_LARGE ||
        number_at(bytes, SIZES + 4, 4, true) > TOO_LARGE)
        return false;
    for (size_t at = HEAD; at + FRAME <= bytes.size(); at += FRAME + number_at(bytes, at, 4, true))
        if (bytes.substr(at + 4, 4) == "IEND")
            return true;
    return false;
}

// Of the three kinds, each tells its size elsewhere.
bool is_drawable_webp(std::string_view bytes) {
    if (bytes.size() < 30)
        return false;
    const std::string_view kind = bytes.substr(12, 4);
    uint32_t width, height;
    if (kind == "VP8X") {
        width = number_at(bytes, 24, 3, false) + 1;
        height = number_at(bytes, 27, 3, false) + 1;
    } else if (kind == "VP8L") {
        const uint32_t bits = number_at(bytes, 21, 4, false);
        width = (bits & 0x3fff) + 1;
        height = (bits >> 14 & 0x3fff) + 1;
    } else {
        width = number_at(bytes, 26, 2, false) & 0x3fff;
        height = number_at(bytes, 28, 2, false) & 0x3fff;
    }
    return width <= TOO_LARGE && height <= TOO_LARGE;
}

// The size that a drawing gives itself in its first tag, in `width` and `height`, or else by the last two numbers of
// its `viewBox`. Empty when it doesn't, or wants too much.
Area size_of_svg(std::string_view bytes) {
    const size_t begin = std::min(bytes.find("<svg"), bytes.size());
    std::string tag(bytes.substr(begin, bytes.find('>', begin) - begin));
    std::ranges::replace_if(
        tag, [](char c) { return c == '\n' || c == '\r' || c == '\t'; }, ' ');
    const auto numbers = [&tag](const char* name) {
        std::array<double, 4> read{};
        if (const size_t at = tag.find(name); at != tag.npos)
            std::sscanf(tag.c_str() + at + std::strlen(name) + 1, "%lf%*[ ,]%lf%*[ ,]%lf%*[ ,]%lf", &read[0], &read[1],
                        &read[2], &read[3]);
        return read;
    };
    const auto box = numbers(" viewBox=");
    const auto size = [](double given, double otherwise) {
        const double pixels = std::ceil(given > 0 ? given : otherwise);
        return pixels > 0 && pixels <= TOO_LARGE ? static_cast<int>(pixels) : 0;
    };
    return {0, 0, size(numbers(" width=")[0], box[2]), size(numbers(" height=")[0], box[3])};
}

// The library knows many more kinds, and some of them believe any bytes.
SDL_Surface* decode(std::string_view bytes, Area wanted) {
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!stream)
        return nullptr;
    SDL_Surface* surface = nullptr;
    if (bytes.starts_with("\x89PNG") && is_whole_png(bytes))
        surface = IMG_LoadPNG_RW(stream);
    else if (bytes.starts_with("RIFF") && is_drawable_webp(bytes))
        surface = IMG_LoadWEBP_RW(stream);
    else if (bytes.starts_with("<") && bytes.find("</svg>") != std::string_view::npos) {
        const Area size = wanted.empty() ? size_of_svg(bytes) : wanted;
        if (!size.empty())
            surface = IMG_LoadSizedSVG_RW(stream, size.width, size.height);
    }
    SDL_RWclose(stream);
    return surface;
}

// Where a part of one image lands in another, cut at the edges of both.
struct Overlap {
    Area from;
    int x;
    int y;
};

Overlap overlap(const Image& from, Area part, const Image& onto, int x, int y) {
    const int left = std::max({part.x, 0, part.x - x});
    const int top = std::max({part.y, 0, part.y - y});
    const int right = std::min({part.x + part.width, from.width(), part.x + onto.width() - x});
    const int bottom = std::min({part.y + part.height, from.height(), part.y + onto.height() - y});
    return {{left, top, right - left, bottom - top}, x + left - part.x, y + top - part.y};
}

Pixel laid_over(Pixel below, Pixel above) {
    if (above.a == 0)
        return below;
    if (above.a == 255 || below.a == 0)
        return above;
    const unsigned top = above.a * 255u, rest = below.a * (255u - above.a), alpha = top + rest;
    const auto mixed = [&](unsigned a, unsigned b) {
        return static_cast<uint8_t>((a * top + b * rest + alpha / 2) / alpha);
    };
    return {mixed(above.r, below.r), mixed(above.g, below.g), mixed(above.b, below.b),
            static_cast<uint8_t>((alpha + 127) / 255)};
}

// What the old pixels of a row or column give to each new one: their share falls off evenly with the distance.
struct Shares {
    int first;
    std::vector<float> weights;
};

std::vector<Shares> shares(int before, int after) {
    const double step = static_cast<double>(before) / after, reach = std::max(1.0, step);
    std::vector<Shares> all(static_cast<size_t>(after));
    for (int i = 0; i < after; i++) {
        Shares& own = all[static_cast<size_t>(i)];
        const double middle = (i + 0.5) * step;
        own.first = std::max(0, static_cast<int>(middle - reach));
        const int last = std::min(before - 1, static_cast<int>(middle + reach));
        double sum = 0;
        for (int k = own.first; k <= last; k++) {
            const double weight = std::max(0.0, 1 - std::abs(k + 0.5 - middle) / reach);
            own.weights.push_back(static_cast<float>(weight));
            sum += weight;
        }
        for (float& weight : own.weights)
            weight /= static_cast<float>(sum);
    }
    return all;
}

// Colours weighted by alpha, so that transparent pixels lend no colour to their neighbours.
struct Weighted {
    float r = 0, g = 0, b = 0, a = 0;

    void add(const Weighted& other, float share) {
        r += other.r * share;
        g += other.g * share;
        b += other.b * share;
        a += other.a * share;
    }
};

Weighted weighted(Pixel p) {
    const float a = p.a / 255.0f;
    return {p.r * a, p.g * a, p.b * a, static_cast<float>(p.a)};
}

Pixel plain(const Weighted& w) {
    const double a = w.a / 255.0;
    return a > 0 ? Pixel{byte(w.r / a), byte(w.g / a), byte(w.b / a), byte(w.a)} : Pixel{};
}

struct Sum {
    int r = 0, g = 0, b = 0, count = 0;

    void add(Pixel p) {
        if (p.a == 0)
            return;
        r += p.r;
        g += p.g;
        b += p.b;
        count++;
    }
};

bool has_holes(const Image& image) {
    const size_t count = static_cast<size_t>(image.width()) * static_cast<size_t>(image.height());
    for (size_t i = 0; i < count; i++)
        if (image.pixels()[i].a == 0)
            return true;
    return false;
}

}

Pixel pixel(const Colour& colour) {
    return {byte(colour.r * 255), byte(colour.g * 255), byte(colour.b * 255), byte(colour.a * 255)};
}

Colour colour(Pixel pixel) {
    return {pixel.r / 255.0f, pixel.g / 255.0f, pixel.b / 255.0f, pixel.a / 255.0f};
}

Image::Image(int width, int height, Pixel filled) {
    if (width <= 0 || height <= 0)
        return;
    _width = width;
    _height = height;
    _pixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height), filled);
}

Image Image::load(std::string_view path, Area wanted) {
    const bool has_ending = path.find('.', path.rfind('/') + 1) != std::string_view::npos;
    const auto bytes = packaged::read(has_ending ? std::string(path) : std::string(path) + ".png");
    return bytes ? read(*bytes, wanted) : Image();
}

Image Image::read(std::string_view bytes, Area wanted) {
    const Surface decoded(decode(bytes, wanted), SDL_FreeSurface);
    if (!decoded)
        return {};
    const Surface plain(SDL_ConvertSurfaceFormat(decoded.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!plain)
        return {};
    Image image(plain->w, plain->h);
    for (int y = 0; y < image._height; y++) {
        const auto* row = reinterpret_cast<const Pixel*>(static_cast<const uint8_t*>(plain->pixels) + y * plain->pitch);
        std::copy_n(row, image._width, &image._pixels[image._index(0, y)]);
    }
    return image;
}

std::string Image::png() const {
    std::string bytes;
    SDL_RWops* stream = SDL_AllocRW();
    if (!stream || empty())
        return bytes;
    stream->hidden.unknown.data1 = &bytes;
    stream->write = [](SDL_RWops* to, const void* data, size_t size, size_t count) {
        static_cast<std::string*>(to->hidden.unknown.data1)->append(static_cast<const char*>(data), size * count);
        return count;
    };
    stream->seek = [](SDL_RWops*, Sint64, int) -> Sint64 { return -1; };
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<Pixel*>(_pixels.data()), _width, _height, 32,
                                                             _width * 4, SDL_PIXELFORMAT_RGBA32),
                          SDL_FreeSurface);
    if (!surface || IMG_SavePNG_RW(surface.get(), stream, 0) != 0)
        bytes.clear();
    SDL_FreeRW(stream);
    return bytes;
}

void Image::fill(Area area, Pixel pixel) {
    const int left = std::max(area.x, 0), right = std::min(area.x + area.width, _width);
    const int top = std::max(area.y, 0), bottom = std::min(area.y + area.height, _height);
    for (int y = top; y < bottom && left < right; y++)
        std::fill_n(&_pixels[_index(left, y)], right - left, pixel);
}

void Image::copy(const Image& from, Area part, int x, int y) {
    const Overlap o = overlap(from, part, *this, x, y);
    for (int row = 0; row < o.from.height && o.from.width > 0; row++)
        std::copy_n(&from._pixels[from._index(o.from.x, o.from.y + row)], o.from.width,
                    &_pixels[_index(o.x, o.y + row)]);
}

void Image::blend(const Image& from, Area part, int x, int y) {
    const Overlap o = overlap(from, part, *this, x, y);
    for (int row = 0; row < o.from.height && o.from.width > 0; row++) {
        const Pixel* above = &from._pixels[from._index(o.from.x, o.from.y + row)];
        Pixel* below = &_pixels[_index(o.x, o.y + row)];
        for (int i = 0; i < o.from.width; i++)
            below[i] = laid_over(below[i], above[i]);
    }
}

Image Image::part(Area area) const {
    const Overlap o = overlap(*this, area, *this, 0, 0);
    Image image(o.from.width, o.from.height);
    image.copy(*this, o.from, 0, 0);
    return image;
}

Image Image::mirrored() const {
    Image image = *this;
    for (int y = 0; y < _height; y++)
        std::reverse(&image._pixels[_index(0, y)], &image._pixels[_index(0, y)] + _width);
    return image;
}

Image Image::upside_down() const {
    Image image(_width, _height);
    for (int y = 0; y < _height; y++)
        image.copy(*this, {0, y, _width, 1}, 0, _height - 1 - y);
    return image;
}

Image Image::turned(int quarters) const {
    const int turns = static_cast<int>(modulo(quarters, 4));
    if (turns == 0)
        return *this;
    if (turns == 2)
        return mirrored().upside_down();
    Image image(_height, _width);
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++)
            turns == 1 ? image.set(_height - 1 - y, x, at(x, y)) : image.set(y, _width - 1 - x, at(x, y));
    return image;
}

Image Image::resized_hard(int width, int height) const {
    if (width == _width && height == _height)
        return *this;
    Image image(empty() ? 0 : width, height);
    for (int y = 0; y < image._height; y++)
        for (int x = 0; x < image._width; x++)
            image.set(x, y, at((2 * x + 1) * _width / (2 * width), (2 * y + 1) * _height / (2 * height)));
    return image;
}

Image Image::resized(int width, int height) const {
    Image image(empty() ? 0 : width, height);
    if (image.empty())
        return image;
    const std::vector<Shares> across = shares(_width, width), down = shares(_height, height);
    std::vector<Weighted> rows(static_cast<size_t>(width) * static_cast<size_t>(_height));
    for (int y = 0; y < _height; y++)
        for (size_t x = 0; x < across.size(); x++)
            for (size_t k = 0; k < across[x].weights.size(); k++)
                rows[static_cast<size_t>(y) * across.size() + x].add(weighted(_pixels[_index(across[x].first, y) + k]),
                                                                     across[x].weights[k]);
    for (size_t y = 0; y < down.size(); y++)
        for (size_t x = 0; x < across.size(); x++) {
            Weighted sum;
            for (size_t k = 0; k < down[y].weights.size(); k++)
                sum.add(rows[(static_cast<size_t>(down[y].first) + k) * across.size() + x], down[y].weights[k]);
            image._pixels[y * across.size() + x] = plain(sum);
        }
    return image;
}

void Image::saturate(float share) {
    for (Pixel& p : _pixels) {
        const float grey = (p.r + p.g + p.b) / 3.0f;
        p = {byte(grey + (p.r - grey) * share), byte(grey + (p.g - grey) * share), byte(grey + (p.b - grey) * share),
             p.a};
    }
}

void Image::tint(const Colour& factor) {
    for (Pixel& p : _pixels)
        p = {byte(p.r * factor.r), byte(p.g * factor.g), byte(p.b * factor.b), byte(p.a * factor.a)};
}

void Image::divide_by_alpha() {
    for (Pixel& p : _pixels)
        if (p.a > 0 && p.a < 255)
            p = {byte(255.0 * p.r / p.a), byte(255.0 * p.g / p.a), byte(255.0 * p.b / p.a), p.a};
}

Area Image::drawn() const {
    int left = _width, top = _height, right = 0, bottom = 0;
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++)
            if (_pixels[_index(x, y)].a > 0) {
                left = std::min(left, x);
                right = std::max(right, x + 1);
                top = std::min(top, y);
                bottom = y + 1;
            }
    return right > left ? Area{left, top, right - left, bottom - top} : Area{};
}

Colour colour_at(const std::vector<Stop>& stops, double place) {
    const auto after = std::find_if(stops.begin(), stops.end(), [&](const Stop& s) { return s.place > place; });
    if (after == stops.begin() || after == stops.end())
        return stops.empty() ? Colour() : after == stops.end() ? stops.back().colour : after->colour;
    const Stop& before = after[-1];
    const double share = (place - before.place) / (after->place - before.place);
    return before.colour.mixed(after->colour, static_cast<float>(share));
}

Image radial_gradient(int width, int height, const std::vector<Stop>& stops) {
    Image image(stops.empty() ? 0 : width, height);
    for (int y = 0; y < image.height(); y++)
        for (int x = 0; x < image.width(); x++)
            image.set(x, y, pixel(colour_at(stops, std::hypot((2 * x + 1.0) / width - 1, (2 * y + 1.0) / height - 1))));
    return image;
}

namespace {

// What is known of each pixel while colours spread behind the transparent ones.
enum Behind : uint8_t { BARE, DRAWN, COLOURED };

// Beside drawn pixels it is their mean.
void colour_edges(Image& image, std::vector<uint8_t>& state) {
    const int width = image.width(), height = image.height();
    // Large pictures are empty for the most part: whether anything is drawn around a pixel is asked row by row.
    std::vector<uint8_t> around(static_cast<size_t>(width) + 2);
    for (int y = 0; y < height; y++) {
        uint8_t* const row = state.data() + static_cast<ptrdiff_t>(y) * width;
        const uint8_t *above = y > 0 ? row - width : row, *below = y + 1 < height ? row + width : row;
        for (int x = 0; x < width; x++)
            around[static_cast<size_t>(x) + 1] = (above[x] | row[x] | below[x]) & DRAWN;
        for (int x = 0; x < width; x++) {
            const uint8_t* beside = around.data() + x;
            if (row[x] != BARE || !(beside[0] | beside[1] | beside[2]))
                continue;
            Sum sum;
            for (int dy = -1; dy <= 1; dy++)
                for (int dx = -1; dx <= 1; dx++)
                    sum.add(image.at(x + dx, y + dy));
            const auto mean = [&](int total) { return static_cast<uint8_t>(total / sum.count); };
            image.set(x, y, {mean(sum.r), mean(sum.g), mean(sum.b), 0});
            row[x] = COLOURED;
        }
    }
}

}

// Smoothed edges mix the colour of transparent pixels in. So each of them takes that of the drawn pixels beside it,
// and the rest, which only smaller copies reach, that of its row or column.
Image with_colour_behind(Image image) {
    if (!has_holes(image))
        return image;
    const int width = image.width(), height = image.height(), count = width * height;
    Pixel* const pixels = image.pixels();
    std::vector<uint8_t> state(static_cast<size_t>(count));
    std::transform(pixels, pixels + count, state.begin(), [](Pixel p) { return p.a > 0 ? DRAWN : BARE; });
    colour_edges(image, state);
    // From there on to the right and down, then back: false where nothing has come yet.
    const auto takes_from = [&](int to, int from) {
        if (state[static_cast<size_t>(from)] == BARE)
            return false;
        pixels[to] = {pixels[from].r, pixels[from].g, pixels[from].b, 0};
        state[static_cast<size_t>(to)] = COLOURED;
        return true;
    };
    for (int at = 0; at < count; at++)
        if (state[static_cast<size_t>(at)] == BARE && !(at % width > 0 && takes_from(at, at - 1)) && at >= width)
            takes_from(at, at - width);
    for (int at = count - 1; at >= 0; at--)
        if (state[static_cast<size_t>(at)] == BARE && !((at + 1) % width > 0 && takes_from(at, at + 1)) &&
            at + width < count)
            takes_from(at, at + width);
    return image;
}
