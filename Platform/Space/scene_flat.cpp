// scene_flat.cpp
// Flat things that are put together anew in every frame: sprites, sheets, particles.
#include <algorithm>
#include <cmath>

#include "Platform/Picture/source.h"
#include "Platform/Space/finish_state.h"
#include "Platform/Space/scene.h"
#include "Platform/Space/sprite.h"

using namespace space_parts;

void Scene::_pick(const Sprite& sprite, Frame frame) {
    const std::shared_ptr<Picture::Source>& source = sprite.picture.source();
    if (!source || source->multiplied)
        return;
    if (sprite.facing != Facing::fixed)
        frame = _eye.faced(frame, sprite.facing);
    const Rect area = sprite.picture.area();
    const auto metres = static_cast<float>(sprite.pixel);
    const Triple right = frame.x * metres, down = frame.y * -metres;
    const Triple corner = frame.origin - right * static_cast<float>(area.width * sprite.middle.x) -
                          down * static_cast<float>(area.height * sprite.middle.y);
    const Triple half = (right * static_cast<float>(area.width) + down * static_cast<float>(area.height)) * 0.5f;
    const float size = half.length();
    const Block block{corner + half, {size, size, size}};
    const float depth = _eye.depth(block.middle);
    if (!_eye.sees(block) || size < depth * _eye.half_pixel() || (!sprite.over_all && _screen.hides(block)))
        return;

    // Seen from afar, every other pixel would be left out at random: smaller copies are drawn instead.
    const float pixels = right.length() / std::max(depth, _eye.near) / (2 * _eye.half_pixel());
    const int halvings = std::clamp(static_cast<int>(std::lround(-std::log2(std::max(pixels, 1e-3f)))), 0, 8);

    Batch like;
    like.kind.shading.lit = false;
    like.kind.shading.fogged = sprite.fogged;
    like.kind.shading.cut = sprite.cover == Cover::cut;
    like.kind.cover = sprite.cover;
    like.kind.over_all = sprite.over_all;
    like.kind.shading.by_corner = true;
    like.kind.texture = ON_PAGES;
    like.kind.priority = sprite.priority;
    like.distance = depth;
    if (sprite.finish && !sprite.finish.look().shader.empty()) {
        like.kind.own = _known(sprite.finish).kind.own;
        like.kind.shading.own = true;
    }
    const Pages::Spot& whole = halvings == 0 ? source->spot() : Pages::Spot{};
    constexpr int TILE = Pages::LARGEST;
    const auto normal = packed_normal({frame.z.x, frame.z.y, frame.z.z});
    // Pages hold no larger pictures: those come in tiles.
    for (int y = 0; y < area.height; y += TILE)
        for (int x = 0; x < area.width; x += TILE) {
            const Area tile{x, y, std::min(TILE, static_cast<int>(area.width) - x),
                            std::min(TILE, static_cast<int>(area.height) - y)};
            Area part = tile;
            part.x += static_cast<int>(area.x);
            part.y += static_cast<int>(area.y);
            Pages::Spot spot = whole;
            if (whole.exists())
                spot.area = {whole.area.x + part.x, whole.area.y + part.y, part.width, part.height};
            else
                spot = source->smaller(part, halvings);
            if (!spot.exists())
                continue;
            constexpr auto SIDE = static_cast<float>(Pages::SIDE);
            Row row;
            row.tint = {sprite.tint.r, sprite.tint.g, sprite.tint.b, sprite.tint.a};
            row.layers[0] = static_cast<float>(spot.page);
            row.part = {static_cast<float>(spot.area.x) / SIDE, static_cast<float>(spot.area.y) / SIDE,
                        static_cast<float>(spot.area.width) / SIDE, static_cast<float>(spot.area.height) / SIDE};
            const auto number = static_cast<uint32_t>(_rows.size());
            _rows.push_back(row);
            const auto start = static_cast<uint32_t>(_corners.size());
            for (const Point at : {Point{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
                const double across =
                    sprite.mirrored ? area.width - tile.x - at.x * tile.width : tile.x + at.x * tile.width;
                const Triple place = corner + right * static_cast<float>(across) +
                                     down * static_cast<float>(tile.y + at.y * tile.height);
                Corner& c = _corners.emplace_back(Corner{place.x, place.y, place.z, normal});
                const auto u = static_cast<float>(at.x), v = static_cast<float>(at.y);
                c.u = like.kind.own ? u : row.part[0] + u * row.part[2];
                c.v = like.kind.own ? v : row.part[1] + v * row.part[3];
                c.row = number;
            }
            std::vector<uint32_t>& indices = _batch(like).indices;
            indices.insert(indices.end(), {start, start + 1, start + 2, start, start + 2, start + 3});
        }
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
    like.distance = (sum * (1 / static_cast<float>(quads.size())) - _eye.place).length();
    Batch& batch = _batch(like);
    const auto row = static_cast<uint32_t>(_known(finish).row);
    for (const Quad& quad : quads) {
        const auto start = static_cast<uint32_t>(_corners.size());
        const auto add = [&](Triple place, float u, float v) {
            _corners.push_back({place.x, place.y, place.z, {}, u, v, quad.colour, row});
        };
        add(quad.middle - quad.right + quad.up, 0, 0);
        add(quad.middle + quad.right + quad.up, 1, 0);
        add(quad.middle + quad.right - quad.up, 1, 1);
        add(quad.middle - quad.right - quad.up, 0, 1);
        batch.indices.insert(batch.indices.end(), {start, start + 1, start + 2, start, start + 2, start + 3});
    }
}
