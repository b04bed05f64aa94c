#include "Platform/Picture/source.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <utility>

#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Device/window.h"

namespace {

// Deleted in a drawn frame: a picture may go when there is no graphics context any more. Never destroyed, for the
// same reason.
std::vector<unsigned>& dead_textures() {
    thread_local auto* textures = new std::vector<unsigned>;
    return *textures;
}

// The bound texture; its smaller copies may be left out.
void fill(const Image& image, const std::vector<Image>& smaller) {
    int size = 0;
    const auto add = [&size](const Image& one) {
        glTexImage2D(GL_TEXTURE_2D, size++, GL_RGBA8, one.width(), one.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     one.pixels());
    };
    add(image);
    std::for_each(smaller.begin(), smaller.end(), add);
}

// Drivers without a card compile a shader for each new form of picture that they shall halve: 60 ms.
std::vector<Image> smaller_copies(const Image& image) {
    std::vector<Image> copies;
    for (const Image* last = &image; last->width() > 1 || last->height() > 1; last = &copies.back())
        copies.push_back(halved(*last));
    return copies;
}

unsigned make_texture(const Image& image, const std::vector<Image>& smaller = {}) {
    int largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    if (image.width() > largest || image.height() > largest) {
        tell(worded("a picture of %d x %d is too large for this graphics card", image.width(), image.height()));
        return 0;
    }
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, static_cast<int>(smaller.size()));
    fill(image, smaller);
    return texture;
}

// From the framebuffer of one texture, while another stays bound for reading.
void read_pixels(unsigned texture, int page, const Area& area, Image& image) {
    int before = 0;
    unsigned frame = 0;
    glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
    if (page < 0)
        glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    else
        glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, 0, page);
    glReadPixels(area.x, area.y, area.width, area.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<unsigned>(before));
    glDeleteFramebuffers(1, &frame);
}

// Between which two of `from` pixels the middle of each of `to` lies, and how near to the second, in 256ths.
struct Between {
    int first, second, share;
};
std::vector<Between> between(int from, int to) {
    std::vector<Between> all;
    for (int i = 0; i < to; i++) {
        const int at = (2 * i + 1) * 128 * from / to - 128, first = std::max(at, 0) / 256;
        all.push_back({first, std::min(first + 1, from - 1), std::max(at, 0) % 256});
    }
    return all;
}

// Half as large, rounded up, so that nothing at the edge is lost. Not left to the graphics card: drivers without one
// compile a shader for each new form of picture that they shall halve.
Image mixed_half(const Image& image) {
    const std::vector<Between> across = between(image.width(), (image.width() + 1) / 2),
                               down = between(image.height(), (image.height() + 1) / 2);
    Image half(static_cast<int>(across.size()), static_cast<int>(down.size()));
    Pixel* to = half.pixels();
    for (const Between& y : down) {
        const Pixel *upper = image.pixels() + y.first * image.width(),
                    *lower = image.pixels() + y.second * image.width();
        for (const Between& x : across) {
            const auto mixed = [&](uint8_t Pixel::*part) {
                const int above = upper[x.first].*part * (256 - x.share) + upper[x.second].*part * x.share,
                          below = lower[x.first].*part * (256 - x.share) + lower[x.second].*part * x.share;
                return static_cast<uint8_t>((above * (256 - y.share) + below * y.share + (1 << 15)) >> 16);
            };
            *to++ = {mixed(&Pixel::r), mixed(&Pixel::g), mixed(&Pixel::b), mixed(&Pixel::a)};
        }
    }
    return half;
}

}

Image halved(const Image& image) {
    Image half(std::max(image.width() / 2, 1), std::max(image.height() / 2, 1));
    const int right = std::min(image.width() - 1, 1), down = image.height() > 1 ? image.width() : 0;
    for (int y = 0; y < half.height(); y++)
        for (int x = 0; x < half.width(); x++) {
            const Pixel* first = image.pixels() + 2 * y * image.width() + 2 * x;
            const std::array<Pixel, 4> four = {first[0], first[right], first[down], first[down + right]};
            const int alpha = four[0].a + four[1].a + four[2].a + four[3].a;
            // Where all is transparent, the colour behind stays.
            const bool even = alpha == 0 || alpha == 4 * 255;
            const auto mean = [&](uint8_t Pixel::*part) {
                int sum = 0;
                for (const Pixel& p : four)
                    sum += p.*part * (even ? 1 : p.a);
                const int parts = even ? 4 : alpha;
                return static_cast<uint8_t>((sum + parts / 2) / parts);
            };
            half.pixels()[y * half.width() + x] = {mean(&Pixel::r), mean(&Pixel::g), mean(&Pixel::b),
                                                   static_cast<uint8_t>((alpha + 2) / 4)};
        }
    return half;
}

std::vector<Image> with_smaller(Image image) {
    if (image.empty())
        return {};
    // Not by a list of one, which would copy it.
    std::vector<Image> sizes;
    sizes.push_back(with_colour_behind(std::move(image)));
    std::vector<Image> smaller = smaller_copies(sizes[0]);
    std::move(smaller.begin(), smaller.end(), std::back_inserter(sizes));
    return sizes;
}

std::vector<Image> read_with_smaller(const std::string& path) {
    return with_smaller(Image::load(path));
}

Picture::Source::Source(Image image)
    : width(image.width()), height(image.height()), exists(true), _waiting(std::move(image)) {}

Picture::Source::Source(std::vector<Image> sizes) : Source(std::move(sizes.front())) {
    coloured = true;
    sizes.erase(sizes.begin());
    _smaller_waiting = std::move(sizes);
}

Picture::Source::~Source() {
    Pages::all().give_back(_spot);
    _forget_smaller();
    if (_texture)
        dead_textures().push_back(_texture);
}

Image Picture::Source::_taken() {
    return _waiting.empty() ? image() : std::exchange(_waiting, {});
}

Image Picture::Source::_ready(Image image) const {
    return coloured ? std::move(image) : with_colour_behind(std::move(image));
}

void Picture::Source::_forget_pixels() {
    _waiting = {};
    _smaller_waiting.clear();
    // Those of the file aren't.
    coloured = false;
}

void Picture::Source::_forget_smaller() {
    for (const auto& [part, spot] : _smaller)
        Pages::all().give_back(spot);
    _smaller.clear();
}

const Pages::Spot& Picture::Source::spot() {
    const bool fits = width <= Pages::LARGEST && height <= Pages::LARGEST && !multiplied;
    if (_spot.exists() || !fits || !Window::has_graphics())
        return _spot;
    const Image pixels = _ready(_taken());
    _spot = Pages::all().take(width, height);
    Pages::all().write(_spot, pixels.pixels());
    _forget_pixels();
    return _spot;
}

Pages::Spot Picture::Source::smaller(const Area& part, int halvings) {
    int across = part.width, down = part.height;
    for (int i = 0; i < halvings; i++) {
        across = (across + 1) / 2;
        down = (down + 1) / 2;
    }
    if (across > Pages::LARGEST || down > Pages::LARGEST || multiplied || !Window::has_graphics())
        return {};
    const auto [known, is_new] = _smaller.try_emplace({part.x, part.y, part.width, part.height, halvings});
    if (!is_new)
        return known->second;
    Image pixels = _pixels(part);
    for (int i = 0; i < halvings; i++)
        pixels = mixed_half(pixels);
    known->second = Pages::all().take(across, down);
    Pages::all().write(known->second, pixels.pixels());
    return known->second;
}

// As they are drawn. Whoever draws only parts leaves the whole where it is.
Image Picture::Source::_pixels(const Area& part) {
    if (_waiting.empty() && (_texture || _spot.exists())) {
        Image image(part.width, part.height);
        _texture ? read_pixels(_texture, -1, part, image)
                 : read_pixels(Pages::all().texture(), _spot.page,
                               {_spot.area.x + part.x, _spot.area.y + part.y, part.width, part.height}, image);
        return image;
    }
    if (!coloured || _waiting.empty())
        _waiting = _ready(_taken());
    coloured = true;
    _smaller_waiting.clear();
    return _waiting.part(part);
}

unsigned Picture::Source::texture(bool with_smaller) {
    if (!Window::has_graphics())
        return 0;
    with_smaller &= !multiplied;
    if (_texture && (_has_smaller || !with_smaller))
        return _texture;
    if (!coloured || _waiting.empty())
        _waiting = _ready(_taken());
    if (!with_smaller)
        _smaller_waiting.clear();
    else if (_smaller_waiting.empty())
        _smaller_waiting = smaller_copies(_waiting);
    const unsigned made = make_texture(_waiting, _smaller_waiting);
    if (_texture)
        dead_textures().push_back(_texture);
    _texture = made;
    _has_smaller = with_smaller;
    _forget_pixels();
    return _texture;
}

void Picture::Source::update(const Image& image) {
    path.clear();
    version++;
    exists = true;
    const bool had_texture = _texture != 0;
    _forget_smaller();
    if (image.width() != width || image.height() != height) {
        Pages::all().give_back(std::exchange(_spot, {}));
        if (_texture)
            dead_textures().push_back(std::exchange(_texture, 0));
        _has_smaller = false;
        width = image.width();
        height = image.height();
    }
    if (!_spot.exists() && !_texture) {
        _forget_pixels();
        _waiting = image;
        return;
    }
    _forget_pixels();
    const Image pixels = _ready(image);
    if (_spot.exists())
        Pages::all().write(_spot, pixels.pixels());
    if (!had_texture)
        return;
    glBindTexture(GL_TEXTURE_2D, _texture);
    if (_has_smaller)
        fill(pixels, smaller_copies(pixels));
    else
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.pixels());
}

Image Picture::Source::image() const {
    if (!_waiting.empty())
        return _waiting;
    // What stands in for a missing file lies on the card alone.
    if (Image loaded = path.empty() ? Image() : Image::load(path, wanted); !loaded.empty())
        return loaded;
    if (!Window::has_graphics() || (!_texture && !_spot.exists()))
        return Image(width, height);
    Image image(width, height);
    _texture ? read_pixels(_texture, -1, image.area(), image)
             : read_pixels(Pages::all().texture(), _spot.page, _spot.area, image);
    if (multiplied)
        image.divide_by_alpha();
    return image;
}

void Picture::Source::adopt(unsigned texture, int new_width, int new_height) {
    if (_texture)
        dead_textures().push_back(_texture);
    _texture = texture;
    width = new_width;
    height = new_height;
    exists = multiplied = true;
}

void end_picture_frame() {
    std::vector<unsigned>& dead = dead_textures();
    glDeleteTextures(static_cast<int>(dead.size()), dead.data());
    dead.clear();
    Pages::all().end_frame();
}
