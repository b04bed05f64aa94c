#include "Platform/Canvas/drawing.h"

#include <algorithm>

using namespace canvas_parts;

uint16_t canvas_parts::packed(float factor) {
    return static_cast<uint16_t>(std::clamp(factor * 4096 + 0.5f, 0.0f, 65535.0f));
}

std::array<uint16_t, 4> canvas_parts::packed(const Colour& factor) {
    return {packed(factor.r), packed(factor.g), packed(factor.b), packed(factor.a)};
}

void Collected::clear() {
    vertices.clear();
    indices.clear();
    pieces.clear();
    materials.clear();
    held.clear();
}

void Collected::close() {
    if (!pieces.empty())
        pieces.back().count = indices.size() - pieces.back().first;
}

void Collected::start(const Paint& paint) {
    close();
    if (!pieces.empty() && pieces.back().count == 0)
        pieces.pop_back();
    pieces.push_back({paint, indices.size(), 0});
}

int Collected::add_material(const Material& material) {
    if (!material)
        return -1;
    const auto place = std::find(materials.begin(), materials.end(), material) - materials.begin();
    if (place == std::ssize(materials))
        materials.push_back(material);
    return static_cast<int>(place);
}

void Collected::hold(std::shared_ptr<const void> thing) {
    if (std::find(held.begin(), held.end(), thing) == held.end())
        held.push_back(std::move(thing));
}

namespace {

// How far back a batch is looked for.
constexpr std::ptrdiff_t FARTHEST = 24;
// Beyond this many, what a batch covers is told more coarsely.
constexpr size_t MOST_BOXES = 511;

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

// Squares of the surface, 32 pixels wide, that something covers; the last ones stand for all beyond.
class Squares {
public:
    void add(const Box& box) {
        for (int row = _square(box.top); row <= _square(box.bottom); row++)
            _rows[static_cast<size_t>(row)] |= _columns(box);
    }
    bool touches(const Box& box) const {
        const uint64_t columns = _columns(box);
        for (int row = _square(box.top); row <= _square(box.bottom); row++)
            if (_rows[static_cast<size_t>(row)] & columns)
                return true;
        return false;
    }

private:
    static int _square(float place) { return std::clamp(static_cast<int>(place) / 32, 0, 63); }
    static uint64_t _columns(const Box& box) {
        const uint64_t up_to = ~uint64_t{0} >> (63 - _square(box.right));
        return up_to & ~uint64_t{0} << _square(box.left);
    }

    std::array<uint64_t, 64> _rows = {};
};

// A batch in the making: its pieces, and what each of them covers.
struct Growing {
    std::vector<const Piece*> pieces;
    std::vector<Box> boxes;
    Squares squares;

    void add(const Piece& piece, const Box& box) {
        pieces.push_back(&piece);
        squares.add(box);
        if (!boxes.empty() && boxes.back().holds(box))
            return;
        boxes.push_back(box);
        if (boxes.size() > MOST_BOXES)
            _join_neighbours();
    }
    bool overlaps(const Box& box) const {
        return squares.touches(box) && std::ranges::any_of(boxes, [&](const Box& b) { return b.overlaps(box); });
    }

private:
    void _join_neighbours() {
        for (size_t i = 0; i + 1 < boxes.size(); i += 2) {
            boxes[i / 2] = boxes[i];
            boxes[i / 2].take_in(boxes[i + 1]);
        }
        boxes.resize(boxes.size() / 2);
    }
};

Box covered(const Collected& drawing, const Piece& piece) {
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

// Alike for all corners of a piece.
bool saturates(const Collected& drawing, const Piece& piece) {
    const Vertex& any = drawing.vertices[drawing.indices[piece.first]];
    return any.saturation != 4096 || any.final_saturation != 4096;
}

// The earliest batch that a piece may join, so that later ones stay free for what lies above it; or none.
Growing* fitting(std::vector<Growing>& all, const Piece& piece, const Box& box) {
    const auto is_alike = [&](const Growing& one) { return one.pieces[0]->paint == piece.paint; };
    const auto start = std::ssize(all) > FARTHEST ? all.end() - FARTHEST : all.begin();
    const auto first = piece.paint.beneath.empty() ? std::find_if(start, all.end(), is_alike) : all.end();
    Growing* earliest = nullptr;
    for (auto one = all.end(); one > first;) {
        one--;
        if (is_alike(*one))
            earliest = &*one;
        if (one > first && one->overlaps(box))
            break;
    }
    return earliest;
}

}

Batches canvas_parts::gather(const Collected& drawing) {
    std::vector<Growing> growing;
    for (const Piece& piece : drawing.pieces) {
        if (piece.count == 0)
            continue;
        const Box box = covered(drawing, piece);
        if (box.left >= box.right || box.top >= box.bottom)
            continue;
        Growing* batch = fitting(growing, piece, box);
        (batch ? *batch : growing.emplace_back()).add(piece, box);
    }
    Batches batches;
    batches.indices.reserve(drawing.indices.size());
    for (const Growing& one : growing) {
        Batch batch{one.pieces[0]->paint, batches.indices.size()};
        for (const Piece* piece : one.pieces) {
            const auto start = drawing.indices.begin() + static_cast<std::ptrdiff_t>(piece->first);
            batches.indices.insert(batches.indices.end(), start, start + static_cast<std::ptrdiff_t>(piece->count));
            batch.saturates |= saturates(drawing, *piece);
        }
        batch.count = batches.indices.size() - batch.first;
        batches.all.push_back(std::move(batch));
    }
    return batches;
}
