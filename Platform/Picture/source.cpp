#include "Platform/Picture/source.h"

#include <epoxy/gl.h>

#include <cmath>
#include <utility>

#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Device/window.h"

namespace {

// Deleted in a drawn frame: a picture may go when there is no graphics context any more. Never destroyed, for the
// same reason.
std::vector<unsigned>& dead_textures() {
    static auto* textures = new std::vector<unsigned>;
    return *textures;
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

// Smoothed edges mix the colour of transparent pixels in. So each of them takes that of the drawn pixels beside it,
// and the rest, which only smaller copies reach, that of its row or column.
Image with_colour_behind(Image image) {
    const Image before = image;
    const int width = image.width(), height = image.height();
    std::vector<bool> coloured(static_cast<size_t>(width) * static_cast<size_t>(height));
    const auto index = [&](int x, int y) {
        return static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x);
    };
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            Sum sum;
            if (before.pixels()[index(x, y)].a > 0) {
                coloured[index(x, y)] = true;
                continue;
            }
            for (int dy = -1; dy <= 1; dy++)
                for (int dx = -1; dx <= 1; dx++)
                    sum.add(before.at(x + dx, y + dy));
            if (sum.count == 0)
                continue;
            const auto mean = [&](int total) { return static_cast<uint8_t>(total / sum.count); };
            image.pixels()[index(x, y)] = {mean(sum.r), mean(sum.g), mean(sum.b), 0};
            coloured[index(x, y)] = true;
        }
    const auto spread = [&](int x, int y, int from_x, int from_y) {
        if (coloured[index(x, y)] || from_x < 0 || from_y < 0 || from_x >= width || from_y >= height ||
            !coloured[index(from_x, from_y)])
            return;
        image.pixels()[index(x, y)] = image.pixels()[index(from_x, from_y)];
        image.pixels()[index(x, y)].a = 0;
        coloured[index(x, y)] = true;
    };
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            spread(x, y, x - 1, y);
            spread(x, y, x, y - 1);
        }
    for (int y = height - 1; y >= 0; y--)
        for (int x = width - 1; x >= 0; x--) {
            spread(x, y, x + 1, y);
            spread(x, y, x, y + 1);
        }
    return image;
}

bool has_holes(const Image& image) {
    const size_t count = static_cast<size_t>(image.width()) * static_cast<size_t>(image.height());
    for (size_t i = 0; i < count; i++)
        if (image.pixels()[i].a == 0)
            return true;
    return false;
}

unsigned make_texture(const Image& image) {
    int largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    if (image.width() > largest || image.height() > largest) {
        tell(format("a picture of %d x %d is too large for this graphics card", image.width(), image.height()));
        return 0;
    }
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, image.width(), image.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 image.pixels());
    return texture;
}

void make_smaller_copies(int width, int height) {
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, static_cast<int>(std::log2(std::max(width, height))));
    glGenerateMipmap(GL_TEXTURE_2D);
}

}

Picture::Source::Source(Image image)
    : width(image.width()), height(image.height()), exists(true), _waiting(std::move(image)) {}

Picture::Source::~Source() {
    Pages::all().give_back(_spot);
    if (_texture)
        dead_textures().push_back(_texture);
}

const Spot& Picture::Source::spot() {
    const bool fits = width <= Pages::LARGEST && height <= Pages::LARGEST && !multiplied;
    if (_spot.exists() || !fits || !Window::has_graphics())
        return _spot;
    const Image pixels = image();
    _spot = Pages::all().take(width, height);
    _spot.area.width = width;
    _spot.area.height = height;
    Pages::all().write(_spot, (has_holes(pixels) ? with_colour_behind(pixels) : pixels).pixels());
    _waiting = {};
    return _spot;
}

unsigned Picture::Source::texture(bool with_smaller) {
    if (!Window::has_graphics())
        return 0;
    if (!_texture) {
        const Image pixels = image();
        _texture = make_texture(has_holes(pixels) ? with_colour_behind(pixels) : pixels);
        _waiting = {};
    }
    if (with_smaller && !_has_smaller && _texture && !multiplied) {
        glBindTexture(GL_TEXTURE_2D, _texture);
        make_smaller_copies(width, height);
        _has_smaller = true;
    }
    return _texture;
}

void Picture::Source::update(const Image& image) {
    path.clear();
    exists = true;
    const bool had_texture = _texture != 0;
    if (image.width() != width || image.height() != height) {
        Pages::all().give_back(std::exchange(_spot, {}));
        if (_texture)
            dead_textures().push_back(std::exchange(_texture, 0));
        _has_smaller = false;
        width = image.width();
        height = image.height();
    }
    if (!_spot.exists() && !_texture) {
        _waiting = image;
        return;
    }
    _waiting = {};
    const Image pixels = has_holes(image) ? with_colour_behind(image) : image;
    if (_spot.exists())
        Pages::all().write(_spot, pixels.pixels());
    if (!had_texture)
        return;
    glBindTexture(GL_TEXTURE_2D, _texture);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.pixels());
    if (_has_smaller)
        make_smaller_copies(width, height);
}

Image Picture::Source::image() const {
    if (!_waiting.empty())
        return _waiting;
    if (!path.empty())
        return Image::load(path, wanted);
    if (!Window::has_graphics() || (!_texture && !_spot.exists()))
        return Image(width, height);
    Image image(width, height);
    int before = 0;
    unsigned reading = 0;
    glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &reading);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, reading);
    if (_texture)
        glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture, 0);
    else
        glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, Pages::all().texture(), 0, _spot.page);
    const int x = _texture ? 0 : _spot.area.x, y = _texture ? 0 : _spot.area.y;
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<unsigned>(before));
    glDeleteFramebuffers(1, &reading);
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
