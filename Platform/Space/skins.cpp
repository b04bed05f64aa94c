#include "Platform/Space/skins.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <cmath>

#include "Platform/Picture/source.h"
#include "Platform/Space/kind.h"

using namespace space_parts;

namespace {

// Pictures whose sides divide it share a texture with all others of their form, enlarged pixel by pixel.
constexpr int COMMON = 128;
// A new texture has room for so many pixels, that of the common form for all that a place usually has: to grow takes a
// frame's time.
constexpr int FIRST_ROOM = 1 << 18, COMMON_ROOM = 128, MOST_AT_FIRST = 4;

int sizes_of(int width, int height) {
    return 1 + static_cast<int>(std::log2(std::max(width, height)));
}

// The share of pixels that are seen where a picture is cut by its alpha.
double seen(const Image& image, double factor) {
    const size_t count = static_cast<size_t>(image.width()) * static_cast<size_t>(image.height());
    const auto is_seen = [factor](const Pixel& p) { return p.a * factor >= 127.5; };
    return static_cast<double>(std::count_if(image.pixels(), image.pixels() + count, is_seen)) /
           static_cast<double>(count);
}

// Grass and wire would thin out with every halving, so as much of it stays as the large picture shows.
void keep_seen(Image& image, double wanted) {
    if (wanted <= 0 || wanted >= 1)
        return;
    double low = 0.25, high = 8;
    for (int round = 0; round < 8; round++)
        (seen(image, (low + high) / 2) < wanted ? low : high) = (low + high) / 2;
    const size_t count = static_cast<size_t>(image.width()) * static_cast<size_t>(image.height());
    for (size_t i = 0; i < count; i++)
        image.pixels()[i].a = static_cast<uint8_t>(std::min(255.0, image.pixels()[i].a * high));
}

}

Skins& Skins::all() {
    // Never destroyed: the graphics context may be gone when the program ends.
    thread_local auto* skins = new Skins;
    return *skins;
}

uint32_t Skins::form(int index) const {
    if (index == ON_PAGES)
        return PAGES_FORM;
    const Texture& texture = _textures[static_cast<size_t>(index)];
    const auto is_power = [](int side) { return std::has_single_bit(static_cast<uint32_t>(side)); };
    return is_power(texture.width) + 2 * is_power(texture.height);
}

int Skins::empty_texture(uint32_t form) {
    const int width = form & 1 ? 4 : 3, height = form & 2 ? 4 : 3;
    for (size_t i = 0; i < _textures.size(); i++)
        if (_textures[i].width == width && _textures[i].height == height)
            return static_cast<int>(i);
    _textures.push_back({width, height});
    _make(_textures.back(), 1);
    return static_cast<int>(_textures.size() - 1);
}

int Skins::_texture_for(int width, int height) {
    const bool is_common = width > 0 && height > 0 && COMMON % width == 0 && COMMON % height == 0;
    // Evenly: the smaller copies would lose more one way than the other.
    const int times = is_common ? COMMON / std::max(width, height) : 1;
    const int across = width * times, down = height * times;
    for (size_t i = 0; i < _textures.size(); i++)
        if (_textures[i].width == across && _textures[i].height == down)
            return static_cast<int>(i);
    _textures.push_back({across, down});
    return static_cast<int>(_textures.size() - 1);
}

int Skins::_free_layer(Texture& texture) {
    for (size_t i = 0; i < texture.layers.size(); i++)
        if (texture.layers[i].source.expired() && texture.layers[i].key.first) {
            _known.erase(texture.layers[i].key);
            return static_cast<int>(i);
        }
    texture.layers.emplace_back();
    if (texture.layers.size() > texture.room) {
        const int at_first = texture.width == COMMON && texture.height == COMMON
                                 ? COMMON_ROOM
                                 : std::clamp(FIRST_ROOM / (texture.width * texture.height), 1, MOST_AT_FIRST);
        _make(texture, std::max(static_cast<size_t>(at_first), 2 * texture.room));
    }
    return static_cast<int>(texture.layers.size() - 1);
}

// What it held before stays.
void Skins::_make(Texture& texture, size_t room) {
    const unsigned before = texture.number;
    glGenTextures(1, &texture.number);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture.number);
    const int sizes = sizes_of(texture.width, texture.height);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAX_LEVEL, sizes - 1);
    for (int size = 0; size < sizes; size++)
        glTexImage3D(GL_TEXTURE_2D_ARRAY, size, GL_RGBA8, std::max(texture.width >> size, 1),
                     std::max(texture.height >> size, 1), static_cast<int>(room), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     nullptr);
    if (before)
        copy_layers(before, texture.number, {texture.width, texture.height, static_cast<int>(texture.room), sizes});
    glDeleteTextures(1, &before);
    texture.room = room;
}

void Skins::_fill(const Texture& texture, int layer, const Image& image) {
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture.number);
    Image present = image.resized_hard(texture.width, texture.height);
    const double wanted = seen(present, 1);
    for (int size = 0; size < sizes_of(texture.width, texture.height); size++) {
        if (size > 0) {
            present = halved(present);
            keep_seen(present, wanted);
        }
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, size, 0, 0, layer, present.width(), present.height(), 1, GL_RGBA,
                        GL_UNSIGNED_BYTE, present.pixels());
    }
}

Skins::Spot Skins::spot(const Picture& picture, int wanted) {
    static const Picture white(Image(1, 1, {255, 255, 255, 255}));
    if (!picture.source())
        return spot(white, wanted);
    const Rect part = picture.area();
    const Key key{picture.source().get(),
                  {static_cast<int>(part.x), static_cast<int>(part.y), static_cast<int>(part.width),
                   static_cast<int>(part.height), wanted}};
    const auto known = _known.find(key);
    if (known != _known.end()) {
        Layer& layer =
            _textures[static_cast<size_t>(known->second.texture)].layers[static_cast<size_t>(known->second.layer)];
        // Another picture may have come to lie where a freed one was.
        if (!layer.source.expired() && layer.version == picture.source()->version)
            return known->second;
        layer.source.reset();
    }
    const Image image = picture.image();
    if (image.empty())
        return spot(white, wanted);
    const int index = wanted >= 0 ? wanted : _texture_for(image.width(), image.height());
    Texture& texture = _textures[static_cast<size_t>(index)];
    const int layer = _free_layer(texture);
    texture.layers[static_cast<size_t>(layer)] = {picture.source(), picture.source()->version, key};
    _fill(texture, layer, image);
    return _known[key] = {index, layer};
}
