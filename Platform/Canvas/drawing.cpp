#include "Platform/Canvas/drawing.h"

#include <algorithm>

uint16_t packed(float factor) {
    return static_cast<uint16_t>(std::clamp(factor * 4096 + 0.5f, 0.0f, 65535.0f));
}

std::array<uint16_t, 4> packed(const Colour& factor) {
    return {packed(factor.r), packed(factor.g), packed(factor.b), packed(factor.a)};
}

void Drawing::clear() {
    vertices.clear();
    indices.clear();
    pieces.clear();
    materials.clear();
    held.clear();
}

void Drawing::close() {
    if (!pieces.empty())
        pieces.back().count = indices.size() - pieces.back().first;
}

void Drawing::start(const Paint& paint, bool smooth) {
    close();
    if (!pieces.empty() && pieces.back().count == 0)
        pieces.pop_back();
    pieces.push_back({paint, smooth, indices.size(), 0});
}

int Drawing::add_material(const Material& material) {
    if (!material)
        return -1;
    const auto place = std::find(materials.begin(), materials.end(), material) - materials.begin();
    if (place == std::ssize(materials))
        materials.push_back(material);
    return static_cast<int>(place);
}

void Drawing::hold(std::shared_ptr<const void> thing) {
    if (std::find(held.begin(), held.end(), thing) == held.end())
        held.push_back(std::move(thing));
}

namespace {

// How far back a batch is looked for.
constexpr size_t FARTHEST = 24;

struct Box {
    float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;

    bool overlaps(const Box& o) const { return left < o.right && o.left < right && top < o.bottom && o.top < bottom; }
    bool holds(const Box& o) const { return left <= o.left && top <= o.top && right >= o.right && bottom >= o.bottom; }
    void take_in(const Box& o) {
        left = std::min(left, o.left);
        top = std::min(top, o.top);
        right = std::max(right, o.right);
        bottom = std::max(bottom, o.bottom);
    }
};

// A batch in the making: its pieces, and what each of them covers.
struct Growing {
    std::vector<const Piece*> pieces;
    std::vector<Box> boxes;
    Box around;

    void add(const Piece& piece, const Box& box) {
        pieces.push_back(&piece);
        around.take_in(box);
        if (boxes.empty() || !boxes.back().holds(box))
            boxes.push_back(box);
    }
    bool overlaps(const Box& box) const {
        return around.overlaps(box) && std::ranges::any_of(boxes, [&](const Box& b) { return b.overlaps(box); });
    }
};

Box covered(const Drawing& drawing, const Piece& piece) {
    Box box;
    for (size_t i = piece.first; i < piece.first + piece.count; i++) {
        const Vertex& v = drawing.vertices[drawing.indices[i]];
        box.take_in({v.x, v.y, v.x, v.y});
    }
    const Vertex& any = drawing.vertices[drawing.indices[piece.first]];
    return {std::max(box.left, static_cast<float>(any.clip[0])), std::max(box.top, static_cast<float>(any.clip[1])),
            std::min(box.right, static_cast<float>(any.clip[2])),
            std::min(box.bottom, static_cast<float>(any.clip[3]))};
}

// The batch that a piece may join, or none.
Growing* fitting(std::vector<Growing>& all, const Piece& piece, const Box& box) {
    const size_t stop = all.size() > FARTHEST ? all.size() - FARTHEST : 0;
    for (size_t i = all.size(); i > stop; i--) {
        Growing& one = all[i - 1];
        if (one.pieces[0]->paint == piece.paint && piece.paint.beneath.empty())
            return &one;
        if (one.overlaps(box))
            return nullptr;
    }
    return nullptr;
}

}

Batches gather(const Drawing& drawing) {
    std::vector<Growing> growing;
    for (const Piece& piece : drawing.pieces) {
        if (piece.count == 0)
            continue;
        const Box box = covered(drawing, piece);
        Growing* batch = fitting(growing, piece, box);
        (batch ? *batch : growing.emplace_back()).add(piece, box);
    }
    Batches batches;
    batches.indices.reserve(drawing.indices.size());
    for (const Growing& one : growing) {
        Batch batch{one.pieces[0]->paint, false, batches.indices.size(), 0};
        for (const Piece* piece : one.pieces) {
            const auto start = drawing.indices.begin() + static_cast<std::ptrdiff_t>(piece->first);
            batches.indices.insert(batches.indices.end(), start, start + static_cast<std::ptrdiff_t>(piece->count));
            batch.smooth |= piece->smooth;
        }
        batch.count = batches.indices.size() - batch.first;
        batches.all.push_back(std::move(batch));
    }
    return batches;
}
