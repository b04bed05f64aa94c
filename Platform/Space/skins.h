// skins.h
// Pictures of surfaces as the 3D view reads them: layers of few textures, so that a whole street takes few calls, each
// with smaller copies for being seen from afar.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <vector>

#include "Platform/Picture/picture.h"

namespace space_parts {

class Skins {
public:
    // A layer, all of which the picture fills.
    struct Spot {
        int texture = 0;
        int layer = 0;

        bool operator==(const Spot&) const = default;
    };

    // Of the present thread's graphics context.
    static Skins& all();

    // Follows pictures that are updated. White for none. What is read together lies in the same texture: the second
    // picture takes the size of the first.
    Spot spot(const Picture& picture, int texture = -1);
    unsigned texture(int index) const { return _textures[static_cast<size_t>(index)].number; }
    // One without pictures, for trying what reads it: see `form`.
    int empty_texture(uint32_t form);
    // Whether its width (1) and its height (2) are powers of two; pages are read in a way of their own.
    uint32_t form(int index) const;
    static constexpr uint32_t PAGES_FORM = 4;

private:
    // Picture, part, and the texture that was asked for.
    using Key = std::pair<const Picture::Source*, std::array<int, 5>>;
    struct Layer {
        std::weak_ptr<Picture::Source> source;
        int version = 0;
        Key key = {};
    };
    struct Texture {
        int width = 0;
        int height = 0;
        unsigned number = 0;
        size_t room = 0;
        std::vector<Layer> layers = {};
    };

    int _texture_for(int width, int height);
    int _free_layer(Texture& texture);
    static void _make(Texture& texture, size_t room);
    static void _fill(const Texture& texture, int layer, const Image& image);

    std::vector<Texture> _textures;
    std::map<Key, Spot> _known;
};

}
