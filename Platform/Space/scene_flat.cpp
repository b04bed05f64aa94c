// Flat things that are put together anew in every frame: sprites, sheets, particles.
#include <algorithm>
#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Picture/source.h"
#include "Platform/Space/finish_state.h"
#include "Platform/Space/scene.h"
#include "Platform/Space/sprite.h"

using namespace space_parts;

namespace {

// Where a picture lies in the world: its upper left corner, and the ways of one pixel to the right and down.
struct Plate {
    Triple corner, right, down;

    Plate(const Sprite& sprite, const Frame& frame) {
        const auto metres = static_cast<float>(sprite.pixel);
        const Size size = sprite.picture.size();
        right = frame.x * metres;
        down = frame.y * -metres;
        // Has to come after `right` and `down`, which the call reads. A picture of 40 by 60 pixels
        // with its middle at 0.5 and 1 starts 20 pixels to the left of the frame's origin and 60
        // above it.
        corner = frame.origin - (*this)({size.x * sprite.middle.x, size.y * sprite.middle.y});
    }
    // From the corner.
    Triple operator()(Point pixels) const {
        return right * static_cast<float>(pixels.x) + down * static_cast<float>(pixels.y);
    }
};

// `_pick` and `_sample_flat` both start from this look and put in a shader of the sprite's own in
// the same way, so that what is made ready while loading is what is drawn later.
Kind kind_of(const Sprite& sprite) {
    Kind kind;
    kind.shading.lit = false;
    kind.shading.fogged = sprite.fogged;
    kind.shading.cut = sprite.cover == Cover::cut;
    kind.shading.by_corner = true;
    kind.cover = sprite.cover;
    kind.over_all = sprite.over_all;
    kind.priority = sprite.priority;
    kind.texture = ON_PAGES;
    return kind;
}

// Where a part of a picture stands on the canvas's pages.
Pages::Spot spot_of(Picture::Source& source, const Area& part, int halvings) {
    // A picture that stands on the pages as a whole lends its spot, and the part is found within
    // it: a spot at 100, 50 and a part at 16, 0 give 116, 50. Smaller copies, and pictures without
    // such a spot, are asked for part by part.
    Pages::Spot spot = halvings == 0 ? source.spot() : Pages::Spot();
    if (!spot.exists())
        return source.smaller(part, halvings);
    spot.area = {spot.area.x + part.x, spot.area.y + part.y, part.width, part.height};
    return spot;
}

}

void Scene::_pick(const Sprite& sprite, Frame frame) {
    const std::shared_ptr<Picture::Source>& source = sprite.picture.source();
    // What is drawn into has no place on the pages.
    if (!source || source->multiplied)
        return;
    if (sprite.facing != Facing::fixed)
        frame = _eye.faced(frame, sprite.facing);
    const Rect area = sprite.picture.area();
    const Plate plate(sprite, frame);
    // From the corner to the middle. As its length is half the diagonal, a box that reaches that
    // far on each axis holds the picture whichever way it is turned.
    const Triple half = plate(area.size() / 2);
    const float size = half.length();
    const Block block{plate.corner + half, {size, size, size}};
    const float depth = _eye.depth(block.middle);
    // What is drawn over all else skips the look at the screen, but still has to be in view and
    // not too small.
    if (!_eye.sees(block) || size < depth * _eye.half_pixel() || (!sprite.over_all && _screen.hides(block)))
        return;

    Batch like;
    like.kind = kind_of(sprite);
    like.distance = depth;
    if (sprite.finish && !sprite.finish.look().shader.empty()) {
        like.kind.own = _known(sprite.finish).kind.own;
        like.kind.shading.own = true;
    }
    // Seen from afar, every other pixel would be left out at random: smaller copies are drawn instead.
    const float pixels = plate.right.length() / std::max(depth, _eye.near) / (2 * _eye.half_pixel());
    // `pixels` is how many of the screen's pixels one of the picture's covers: 1 or more gives 0
    // halvings, 0.25 gives 2. The floor of 0.001 keeps the logarithm finite.
    const int halvings = std::clamp(static_cast<int>(std::lround(-std::log2(std::max(pixels, 1e-3f)))), 0, 8);
    // Pages hold no larger pictures: those come in tiles.
    constexpr int TILE = Pages::LARGEST;
    const auto width = static_cast<int>(area.width), height = static_cast<int>(area.height);
    for (int y = 0; y < height; y += TILE)
        for (int x = 0; x < width; x += TILE) {
            // Counts from the corner of the shown area, while `part` counts from that of the whole
            // picture. The last tile of a row or column takes what is left.
            const Area tile{x, y, std::min(TILE, width - x), std::min(TILE, height - y)};
            const Area part{tile.x + static_cast<int>(area.x), tile.y + static_cast<int>(area.y), tile.width,
                            tile.height};
            const Pages::Spot spot = spot_of(*source, part, halvings);
            if (!spot.exists())
                continue;
            std::array<Triple, 4> corners;
            // Clockwise from the upper left, as `_add_tile` wants them. Mirroring swaps the places
            // but not the texture: in a picture 100 wide, a tile from 0 to 60 goes from 100 to 40.
            for (size_t i = 0; i < 4; i++) {
                const double across = tile.x + (i == 1 || i == 2 ? tile.width : 0);
                corners[i] = plate.corner + plate({sprite.mirrored ? width - across : across,
                                                   static_cast<double>(tile.y + (i > 1 ? tile.height : 0))});
            }
            _add_tile(like, spot, sprite.tint, corners, packed_normal({frame.z.x, frame.z.y, frame.z.z}));
        }
}

// Brings a picture to the pages, with the smaller copies that are seen from some metres away. The first drawing of
// thirty figures would take three frames' time.
void Scene::_bring(const Sprite& sprite) {
    constexpr int HALVINGS = 3;
    const std::shared_ptr<Picture::Source>& source = sprite.picture.source();
    const Rect area = sprite.picture.area();
    if (!source || source->multiplied || std::max(area.width, area.height) > Pages::LARGEST)
        return;
    const Area part{static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.width),
                    static_cast<int>(area.height)};
    // The spots are thrown away here: it is the asking that brings the copies.
    for (int halvings = 0; halvings <= HALVINGS; halvings++)
        spot_of(*source, part, halvings);
}

bool Scene::_bring_sprites(double until) {
    // Starts at the first sprite in each call. The clock is read after the work, so a call gets
    // through at least one even when it begins late, and may say true after the last one.
    return std::ranges::any_of(_sprites, [&](const auto& shown) {
        _bring(*shown.first);
        return Clock::now() > until;
    });
}

// Shots, blasts and rain come later than the place: all forms of flat things are made ready with it.
bool Scene::_sample_flat() {
    static const Finish white({.lit = false});
    for (const bool on_pages : {true, false})
        for (const bool fogged : {true, false})
            for (const Cover cover : {Cover::cut, Cover::blended, Cover::added}) {
                Kind kind = _known(white).kind;
                kind.cover = cover;
                // Replaces the whole shading, so the twelve forms differ just in these ways. Those
                // on the pages light by corner, as `kind_of` has it.
                kind.shading = {.lit = false, .fogged = fogged, .cut = cover == Cover::cut, .by_corner = on_pages};
                if (on_pages)
                    kind.texture = ON_PAGES;
                if (_sample(kind))
                    return true;
            }
    for (const auto& [sprite, frame] : _sprites)
        if (sprite->finish && !sprite->finish.look().shader.empty()) {
            Kind kind = kind_of(*sprite);
            kind.own = _known(sprite->finish).kind.own;
            kind.shading.own = true;
            if (_sample(kind))
                return true;
        }
    return false;
}

void Scene::_add_tile(const Batch& like, const Pages::Spot& spot, const Colour& tint,
                      const std::array<Triple, 4>& corners, const std::array<int8_t, 4>& normal) {
    constexpr auto SIDE = static_cast<float>(Pages::SIDE);
    Row row;
    row.tint = {tint.r, tint.g, tint.b, tint.a};
    row.layers[0] = static_cast<float>(spot.page);
    // In shares of a page's side: if that were 1024, an area at 256 that is 128 wide would give
    // 0.25 and 0.125.
    row.part = {static_cast<float>(spot.area.x) / SIDE, static_cast<float>(spot.area.y) / SIDE,
                static_cast<float>(spot.area.width) / SIDE, static_cast<float>(spot.area.height) / SIDE};
    const auto number = static_cast<uint32_t>(_rows.size()), start = static_cast<uint32_t>(_corners.size());
    _rows.push_back(row);
    for (size_t i = 0; i < 4; i++) {
        const float u = i == 1 || i == 2 ? 1 : 0, v = i > 1 ? 1 : 0;
        Corner& corner = _corners.emplace_back(Corner{corners[i].x, corners[i].y, corners[i].z, normal});
        // A shader of its own counts within the part.
        corner.u = like.kind.own ? u : row.part[0] + u * row.part[2];
        corner.v = like.kind.own ? v : row.part[1] + v * row.part[3];
        corner.row = number;
    }
    std::vector<uint32_t>& indices = _batch(like).indices;
    indices.insert(indices.end(), {start, start + 1, start + 2, start, start + 2, start + 3});
}

void Scene::add(const Sheet& sheet, std::span<const Corner> corners) {
    if (corners.empty())
        return;
    static const Finish white({.lit = false});
    Batch like;
    like.kind = _known(white).kind;
    like.kind.shading.fogged = sheet.fogged;
    like.kind.cover = sheet.added ? Cover::added : Cover::blended;
    like.kind.lines = sheet.lines;
    like.kind.priority = sheet.priority;
    like.distance = (sheet.middle - _eye.place).length();
    Batch& batch = _batch(like);
    // A copy, since the row that the maker left in it is replaced by that of the white finish.
    // Corners aren't shared: each gets an index of its own, in the order given.
    for (Corner corner : corners) {
        corner.row = static_cast<uint32_t>(_known(white).row);
        batch.indices.push_back(static_cast<uint32_t>(_corners.size()));
        _corners.push_back(corner);
    }
}

void Scene::add(const Finish& finish, std::span<const Quad> quads) {
    if (quads.empty())
        return;
    Batch like;
    like.kind = _known(finish).kind;
    Triple sum;
    for (const Quad& quad : quads)
        sum = sum + quad.middle;
    // One distance for the whole batch, from the mean of the middles: quads 4 and 8 metres
    // straight ahead are sorted as if at 6. Among themselves they keep the order in which they
    // were given. The return above also keeps this from a division by zero.
    like.distance = (sum * (1 / static_cast<float>(quads.size())) - _eye.place).length();
    Batch& batch = _batch(like);
    const auto row = static_cast<uint32_t>(_known(finish).row);
    for (const Quad& quad : quads) {
        const auto start = static_cast<uint32_t>(_corners.size());
        const auto add = [&](Triple place, float u, float v) {
            _corners.push_back({place.x, place.y, place.z, {}, u, v, quad.colour, row});
        };
        // `right` and `up` go from the middle to the edges, so a quad is twice as wide as `right`
        // is long.
        add(quad.middle - quad.right + quad.up, 0, 0);
        add(quad.middle + quad.right + quad.up, 1, 0);
        add(quad.middle + quad.right - quad.up, 1, 1);
        add(quad.middle - quad.right - quad.up, 0, 1);
        batch.indices.insert(batch.indices.end(), {start, start + 1, start + 2, start, start + 2, start + 3});
    }
}
