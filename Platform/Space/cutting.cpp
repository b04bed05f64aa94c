/*
 * Cuts a mesh into chunks that can be drawn or passed over by themselves. Triangles that share
 * corners are joined into bodies and measured; if cells are wanted, large ones are then split
 * along the cell edges. Each triangle goes to the part that its chunk has of its body and, if the
 * body is closed, to one of six sides. The parts are sorted by chunk and thickness and become
 * pieces, whose triangles lie in one run, side after side. Faces only point to their corners, so
 * the mesh's parts and the `Splitter` must outlive the work on them.
 */
#include "Platform/Space/cutting.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <deque>
#include <numeric>
#include <tuple>
#include <unordered_map>

using namespace space_parts;

namespace {

// Metres.
constexpr float CELL = 16;
// The camera is never inside a body so narrow.
constexpr float NARROW = 1.5f;
// Lamps shine on such bodies about evenly.
constexpr float SMALL = 2;

using Three = std::array<Vertex3, 3>;

struct Face {
    const Vertex3* corners = nullptr;
    // Twice its area, along the way that it looks.
    std::array<float, 3> way = {};
    int part = 0;
    // First the number of a corner's place; `measure` replaces it with the number of the body,
    // which is an index into its result.
    int place = 0;
};

// Halves go away from zero, so that both signs are treated alike: 2.5 becomes 3, -2.5 becomes -3.
int rounded(float real) {
    return static_cast<int>(real + (real < 0 ? -0.5f : 0.5f));
}

float length(float x, float y, float z) {
    return std::sqrt(x * x + y * y + z * z);
}

std::array<float, 3> across(const Vertex3* t) {
    const float ax = t[2].x - t[0].x, ay = t[2].y - t[0].y, az = t[2].z - t[0].z;
    // The order of the two edges decides where a face looks: the corners (0,0,0), (1,0,0), (0,0,1)
    // give (0,1,0), upward, with length 1 for an area of 0.5.
    const float bx = t[1].x - t[0].x, by = t[1].y - t[0].y, bz = t[1].z - t[0].z;
    return {ay * bz - az * by, az * bx - ax * bz, ax * by - ay * bx};
}

// Which triangles hang together: those that share a corner's place.
class Bodies {
public:
    // A power of two, so that a mask can replace the remainder, and larger than the number of
    // corners, so that a search always meets a free slot.
    explicit Bodies(size_t corners) : _slots(std::bit_ceil(corners + 16), -1) {
        _places.reserve(corners / 2);
        _above.reserve(corners / 2);
    }

    int place(const Vertex3& corner) {
        // Millimetres.
        const std::array<int, 3> at{rounded(corner.x * 1000), rounded(corner.y * 1000), rounded(corner.z * 1000)};
        // Compared by whole millimetres: x = 1.0001 and x = 1.0004 are one place. A taken slot
        // sends the search on to the next.
        size_t slot = _hash(at) & (_slots.size() - 1);
        while (_slots[slot] >= 0 && _places[static_cast<size_t>(_slots[slot])] != at)
            slot = (slot + 1) & (_slots.size() - 1);
        if (_slots[slot] < 0) {
            _slots[slot] = static_cast<int>(_places.size());
            _places.push_back(at);
            _above.push_back(_slots[slot]);
        }
        return _slots[slot];
    }
    // Climbs to the place that stands for the whole body. On the way each visited place is hung
    // one step higher, which keeps later climbs short.
    int body(int place) {
        while (_above[static_cast<size_t>(place)] != place) {
            int& above = _above[static_cast<size_t>(place)];
            above = _above[static_cast<size_t>(above)];
            place = above;
        }
        return place;
    }
    void join(int a, int b) { _above[static_cast<size_t>(body(a))] = body(b); }
    size_t size() const { return _places.size(); }

private:
    static size_t _hash(const std::array<int, 3>& at) {
        uint64_t hash = static_cast<uint32_t>(at[0]) * 0x9e3779b97f4a7c15u;
        hash = (hash ^ static_cast<uint32_t>(at[1])) * 0xbf58476d1ce4e5b9u;
        hash = (hash ^ static_cast<uint32_t>(at[2])) * 0x94d049bb133111ebu;
        // The mask keeps only low bits, so the high ones are folded into them.
        return hash ^ hash >> 32;
    }

    std::vector<int> _slots;
    std::vector<std::array<int, 3>> _places;
    std::vector<int> _above;
};

struct Body {
    // Inside out at first, so that the first corner taken in sets both ends.
    std::array<float, 3> least = {1e30f, 1e30f, 1e30f};
    std::array<float, 3> most = {-1e30f, -1e30f, -1e30f};
    float area = 0;
    // Areas with the ways they look: a closed surface looks everywhere alike.
    std::array<float, 3> sum = {};
    // The area of what looks up, as seen from above; `is_closed` compares it with the ground that
    // the body covers.
    float upward = 0;

    void take_in(const Vertex3& c) {
        const std::array<float, 3> at{c.x, c.y, c.z};
        for (size_t axis = 0; axis < 3; axis++) {
            least[axis] = std::min(least[axis], at[axis]);
            most[axis] = std::max(most[axis], at[axis]);
        }
    }
    float size(size_t axis) const { return most[axis] - least[axis]; }
    // Half of a body's surface is its two sides as seen from any way; along its length that leaves how wide it is.
    float thickness() const { return area / 2 / std::max(length(size(0), size(1), size(2)), 1e-6f); }
    // Nobody sees its inside. On the ground it needs no lower side, and slats are too thin for it to matter.
    bool is_closed() const {
        // A cube of 1 m has an area of 6 and so a slack of 0.12. Its ways cancel out and its top
        // covers the ground, so it is closed. Without its lower side the sum is 1 upward, and it
        // counts only if it starts below 0.05 m or is narrower than 0.25 m.
        const float slack = area * 0.02f, narrow = std::min(size(0), size(2));
        const bool stands = sum[1] > 0 && (least[1] < 0.05f || narrow < 0.25f);
        return narrow < NARROW && upward > 0.4f * size(0) * size(2) && std::abs(sum[0]) < slack &&
               std::abs(sum[2]) < slack && (std::abs(sum[1]) < slack || stands);
    }
};

Vertex3 between(const Vertex3& a, const Vertex3& b, float share) {
    Vertex3 c = a;
    const auto mixed = [share](float from, float to) { return from + (to - from) * share; };
    for (float Vertex3::*part :
         {&Vertex3::x, &Vertex3::y, &Vertex3::z, &Vertex3::nx, &Vertex3::ny, &Vertex3::nz, &Vertex3::u, &Vertex3::v})
        c.*part = mixed(a.*part, b.*part);
    c.colour = 0;
    // Byte by byte, since mixing the whole number would carry from one channel into the next.
    for (unsigned byte = 0; byte < 32; byte += 8)
        c.colour |= static_cast<uint32_t>(rounded(
                        mixed(static_cast<float>(a.colour >> byte & 255), static_cast<float>(b.colour >> byte & 255))))
                    << byte;
    return c;
}

// A triangle much larger than a cell, the ground above all, is cut along the edges of the cells: each piece has lamps
// of its own.
class Splitter {
public:
    // First along x, then what came of it along z. Small faces pass through unchanged; cut ones
    // point into `_made`.
    std::vector<Face> pieces(const std::vector<Face>& faces) {
        std::vector<Face> across, all;
        across.reserve(faces.size());
        all.reserve(faces.size());
        for (const Face& face : faces)
            _split(face, &Vertex3::x, across);
        for (const Face& face : across)
            _split(face, &Vertex3::z, all);
        return all;
    }

private:
    void _split(const Face& whole, float Vertex3::*axis, std::vector<Face>& pieces) {
        const Vertex3* t = whole.corners;
        const auto [low, high] = std::minmax({t[0].*axis, t[1].*axis, t[2].*axis});
        // Up to 32 m wide it stays whole; cutting it would cost more triangles than it gains in
        // cells.
        if (high - low <= 2 * CELL) {
            pieces.push_back(whole);
            return;
        }
        std::vector<Vertex3> rest(t, t + 3);
        // The first cell edge beyond the lowest corner: low = -20 starts at -16, and low = 16 at
        // 32. Each round cuts off what lies before the edge, until nothing is left behind it.
        for (float edge = std::floor(low / CELL + 1) * CELL; !rest.empty(); edge += CELL) {
            std::vector<Vertex3> before, after;
            for (size_t i = 0; i < rest.size(); i++) {
                const Vertex3 &a = rest[i], &b = rest[(i + 1) % rest.size()];
                (a.*axis <= edge ? before : after).push_back(a);
                if ((a.*axis <= edge) == (b.*axis <= edge))
                    continue;
                Vertex3 crossing = between(a, b, (edge - a.*axis) / (b.*axis - a.*axis));
                // Set exactly, as rounding in `between` could leave it beside the edge.
                crossing.*axis = edge;
                before.push_back(crossing);
                after.push_back(crossing);
            }
            // What is cut from a triangle by straight edges has no dents, so a fan from its first
            // corner fills it. The pieces keep the body of the whole.
            for (size_t i = 2; i < before.size(); i++) {
                _made.push_back({before[0], before[i - 1], before[i]});
                pieces.push_back({_made.back().data(), across(_made.back().data()), whole.part, whole.place});
            }
            rest = std::move(after);
        }
    }

    // A deque, because its elements stay where they are when more are added, and faces point into
    // them.
    std::deque<Three> _made;
};

std::vector<Face> faces_of(const std::vector<Mesh::Part>& parts) {
    size_t count = 0;
    for (const Mesh::Part& part : parts)
        count += part.triangles.size() / 3;
    std::vector<Face> faces;
    faces.reserve(count);
    // Corners are taken in threes, so each part must hold a multiple of three.
    for (size_t part = 0; part < parts.size(); part++)
        for (size_t i = 0; i < parts[part].triangles.size(); i += 3) {
            const Vertex3* corners = &parts[part].triangles[i];
            faces.push_back({corners, across(corners), static_cast<int>(part), 0});
        }
    return faces;
}

// The bodies that the faces belong to; each face learns its own.
std::vector<Body> measure(std::vector<Face>& faces) {
    Bodies joined(faces.size() * 3);
    std::array<int, 3> places{};
    const Vertex3* before = nullptr;
    for (Face& face : faces) {
        // The halves of a quad share two corners.
        const std::array<int, 3> known = places;
        for (size_t corner = 0; corner < 3; corner++) {
            const Vertex3& v = face.corners[corner];
            const auto is_known = [&](size_t i) {
                return before && before[i].x == v.x && before[i].y == v.y && before[i].z == v.z;
            };
            // A corner equal to the first or last of the triangle before takes over its number and
            // saves the search in the table.
            places[corner] = is_known(0) ? known[0] : is_known(2) ? known[2] : joined.place(v);
        }
        before = face.corners;
        joined.join(places[1], places[0]);
        joined.join(places[2], places[0]);
        face.place = places[0];
    }
    // One for each place, though only those that stand for a body are filled; the others stay
    // empty and no face refers to them.
    std::vector<Body> bodies(joined.size());
    for (Face& face : faces) {
        // Only now, after all joins, is the answer final, hence the second walk.
        face.place = joined.body(face.place);
        Body& body = bodies[static_cast<size_t>(face.place)];
        for (size_t corner = 0; corner < 3; corner++)
            body.take_in(face.corners[corner]);
        const std::array<float, 3>& way = face.way;
        body.area += length(way[0], way[1], way[2]) / 2;
        body.upward += std::max(way[1], 0.0f) / 2;
        for (size_t axis = 0; axis < 3; axis++)
            body.sum[axis] += way[axis] / 2;
    }
    return bodies;
}

// 0 for any way; then forward and back along each axis.
size_t side_of(const Face& face) {
    const std::array<float, 3>& way = face.way;
    // Lets through about two and a half degrees beside the axis. Sides 1 and 2 look along x and
    // back, 3 and 4 up and down, 5 and 6 along z and back.
    const float most = length(way[0], way[1], way[2]) * 0.999f;
    for (size_t axis = 0; axis < 3; axis++)
        if (std::abs(way[axis]) >= most)
            return 1 + axis * 2 + (way[axis] < 0 ? 1 : 0);
    return 0;
}

// What one chunk has of one body, in the making.
struct Part {
    uint64_t chunk = 0;
    int body = 0;
    bool closed = false;
    Body extent = {};
    std::array<uint32_t, 7> counts = {};
    std::array<float, 7> areas = {};
};

class Parts {
public:
    Parts(const std::vector<Body>& bodies, bool in_cells) : _bodies(bodies), _in_cells(in_cells) {}

    // The part that a face belongs to, and the side on which.
    std::pair<uint32_t, size_t> add(const Face& face, int group) {
        const Body& body = _bodies[static_cast<size_t>(face.place)];
        // Small bodies stay whole.
        const bool whole = body.size(0) < CELL && body.size(2) < CELL;
        const Vertex3* t = face.corners;
        const auto cell = [&](size_t axis, float Vertex3::*at) {
            // A small body goes by its own middle, so that all its faces get the same cell; a
            // larger one is divided by the middle of each face.
            const float middle =
                whole ? (body.least[axis] + body.most[axis]) / 2 : (t[0].*at + t[1].*at + t[2].*at) / 3;
            // Cell 512 begins at 0: a middle of -20 m falls into cell 510. The 1024 cells reach
            // 8192 m each way, and what lies beyond goes to the outermost.
            return _in_cells ? static_cast<uint64_t>(std::clamp(middle / CELL + 512, 0.0f, 1023.0f)) : 0;
        };
        const bool small = std::max({body.size(0), body.size(1), body.size(2)}) < SMALL;
        // Ten bits for x, ten for z, one for small bodies and the group above them. `add_chunk`
        // takes the last two apart again, so both must agree.
        const uint64_t chunk = static_cast<uint64_t>(group) << 21 | static_cast<uint64_t>(small) << 20 |
                               cell(2, &Vertex3::z) << 10 | cell(0, &Vertex3::x);
        const uint32_t number = _find(chunk, face.place);
        Part& part = all[number];
        // Bodies that aren't closed keep all faces on side 0, whichever way they look.
        const size_t side = part.closed ? side_of(face) : 0;
        const std::array<float, 3>& way = face.way;
        for (size_t corner = 0; corner < 3; corner++)
            part.extent.take_in(t[corner]);
        part.counts[side]++;
        part.areas[side] += length(way[0], way[1], way[2]) / 2;
        return {number, side};
    }

    std::vector<Part> all;

private:
    uint32_t _find(uint64_t chunk, int body) {
        // Mostly that of the face before.
        if (!all.empty() && all[_last].chunk == chunk && all[_last].body == body)
            return _last;
        // Chunk above, body below, 32 bits each; with 21 bits taken by cell and size, this leaves
        // 11 for the group, so groups must stay below 2048.
        const auto [known, is_new] = _known.try_emplace(chunk << 32 | static_cast<uint32_t>(body), all.size());
        if (is_new) {
            Part& part = all.emplace_back();
            part.chunk = chunk;
            part.body = body;
            part.closed = _bodies[static_cast<size_t>(body)].is_closed();
        }
        return _last = known->second;
    }

    const std::vector<Body>& _bodies;
    const bool _in_cells;
    std::unordered_map<uint64_t, uint32_t> _known;
    uint32_t _last = 0;
};

Block block_of(const Body& extent) {
    const auto middle = [&](size_t axis) { return (extent.least[axis] + extent.most[axis]) / 2; };
    return {{middle(0), middle(1), middle(2)}, {extent.size(0) / 2, extent.size(1) / 2, extent.size(2) / 2}};
}

Piece piece_of(const Part& part, const Body& body) {
    Piece piece;
    piece.block = block_of(part.extent);
    piece.thickness = body.thickness();
    uint32_t end = 0;
    for (size_t side = 0; side < 7; side++)
        piece.ends[side] = end += part.counts[side];
    for (size_t side = 1; side < 7; side++) {
        // One that has rounded sides too would get slits.
        std::array<float, 3> size{body.size(0), body.size(1), body.size(2)};
        // Without the axis that the side looks along, the diagonal of the side itself remains, by
        // which its area is divided.
        size[(side - 1) / 2] = 0;
        const float thickness = part.areas[side] / std::max(length(size[0], size[1], size[2]), 1e-6f);
        const float share = part.counts[0] > 0 ? 1 : thickness / std::max(piece.thickness, 1e-6f);
        // The side's share of the body's thickness, 255 for all of it, rounded up so that it is
        // never understated. A cube of 1 m has a thickness of 1.73 and each side 0.71, a share of
        // 0.41, stored as 105.
        piece.sides[side - 1] = static_cast<uint8_t>(std::clamp(std::ceil(share * 255), 0.0f, 255.0f));
    }
    return piece;
}

// Roofs and walls of houses, but not the ground: nothing lies behind it.
bool is_wall(const Face& face, const Body& body) {
    const std::array<float, 3>& way = face.way;
    const float size = length(way[0], way[1], way[2]);
    // More than half a square metre in area, and tilted more than about 26 degrees from level;
    // flat roofs drop out along with the ground.
    return body.thickness() > 1.5f && size > 1 && std::abs(way[1]) < 0.9f * size;
}

Corner packed(const Vertex3& v, int part) {
    // From -1 to 1 becomes -127 to 127, the same reach on both sides.
    const auto byte = [](float real) { return static_cast<int8_t>(rounded(std::clamp(real, -1.0f, 1.0f) * 127)); };
    return {v.x, v.y, v.z, {byte(v.nx), byte(v.ny), byte(v.nz), 0}, v.u, v.v, v.colour, static_cast<uint32_t>(part)};
}

// Neighbouring triangles share most of their corners.
uint32_t add_corner(std::vector<Corner>& corners, size_t chunk_start, const Corner& corner) {
    // Looks back over six corners at most, which keeps the cost of each one fixed, and never into
    // the chunk before, since each chunk has a run of corners of its own.
    const size_t start = std::max(chunk_start, corners.size() > 6 ? corners.size() - 6 : 0);
    for (size_t i = corners.size(); i-- > start;)
        if (corners[i] == corner)
            return static_cast<uint32_t>(i);
    corners.push_back(corner);
    return static_cast<uint32_t>(corners.size() - 1);
}

// Chunk by chunk, in each the thickest bodies first.
std::vector<uint32_t> ordered(const std::vector<Part>& parts, const std::vector<Body>& bodies) {
    std::vector<uint32_t> order(parts.size());
    std::iota(order.begin(), order.end(), 0u);
    const auto rank = [&](uint32_t i) {
        // The part's number comes last, so that no two ranks are equal and the same mesh gives the
        // same order each time.
        return std::tuple(parts[i].chunk, -bodies[static_cast<size_t>(parts[i].body)].thickness(), i);
    };
    std::sort(order.begin(), order.end(), [&](uint32_t a, uint32_t b) { return rank(a) < rank(b); });
    return order;
}

// The part and the side of each face.
using Places = std::vector<std::pair<uint32_t, size_t>>;

// Lays out where each part's sides begin among all triangles, and puts every face into its place there.
std::vector<const Face*> sorted(const std::vector<Face>& faces, const Places& places, const std::vector<Part>& parts,
                                const std::vector<uint32_t>& order, std::vector<Piece>& pieces) {
    std::vector<std::array<uint32_t, 7>> starts(parts.size());
    uint32_t start = 0;
    for (size_t i = 0; i < order.size(); i++) {
        pieces[i].first = start;
        for (size_t side = 0; side < 7; side++) {
            // `pieces` follows the sorted order, but `starts` is indexed by the part's own number,
            // as `places` refers to that.
            starts[order[i]][side] = start;
            start += parts[order[i]].counts[side];
        }
    }
    std::vector<const Face*> all(faces.size());
    for (size_t i = 0; i < faces.size(); i++)
        all[starts[places[i].first][places[i].second]++] = &faces[i];
    return all;
}

// The pieces from `first` up to `last`, with the corners and walls of their faces.
void add_chunk(CutMesh& whole, uint64_t number, size_t first, size_t last, const std::vector<const Face*>& faces,
               const std::vector<Body>& bodies, bool has_walls) {
    Chunk chunk;
    Body extent;
    chunk.group = static_cast<int>(number >> 21);
    chunk.small = (number >> 20 & 1) != 0;
    chunk.first_piece = static_cast<uint32_t>(first);
    chunk.first_corner = static_cast<uint32_t>(whole.corners.size());
    chunk.first_wall = static_cast<uint32_t>(whole.walls.size());
    // Pieces of a chunk follow one another without gaps, so the end of the last one's last side
    // closes the run. All of these count triangles, not corners.
    const uint32_t end = whole.pieces[last - 1].first + whole.pieces[last - 1].ends[6];
    for (uint32_t i = whole.pieces[first].first; i < end; i++) {
        const Face& face = *faces[i];
        const Vertex3* t = face.corners;
        if (has_walls && is_wall(face, bodies[static_cast<size_t>(face.place)]))
            whole.walls.push_back({Triple(t[0].place()), Triple(t[1].place()), Triple(t[2].place())});
        for (size_t corner = 0; corner < 3; corner++) {
            extent.take_in(t[corner]);
            // The indices count from the start of the whole mesh's corners, not from the chunk's.
            whole.indices.push_back(add_corner(whole.corners, chunk.first_corner, packed(t[corner], face.part)));
        }
    }
    chunk.walls = static_cast<uint32_t>(whole.walls.size()) - chunk.first_wall;
    chunk.pieces = static_cast<uint32_t>(last - first);
    chunk.corners = static_cast<uint32_t>(whole.corners.size()) - chunk.first_corner;
    chunk.block = block_of(extent);
    whole.chunks.push_back(chunk);
}

}

std::array<int8_t, 4> space_parts::packed_normal(Point3 normal) {
    // Goes the way of every corner, so that the result matches the normals in a cut mesh bit for
    // bit.
    return packed(Vertex3({}, normal, {}), 0).normal;
}

CutMesh space_parts::cut(const std::vector<Mesh::Part>& parts, std::span<const int> groups, bool in_cells) {
    std::vector<Face> faces = faces_of(parts);
    // Before the splitting, so that thickness and closedness are judged on uncut bodies; the
    // pieces inherit the body number written here.
    const std::vector<Body> bodies = measure(faces);
    Splitter splitter;
    if (in_cells)
        faces = splitter.pieces(faces);

    Parts found(bodies, in_cells);
    Places places;
    places.reserve(faces.size());
    // `groups` is read by part number, so it needs an entry for each part that has triangles.
    for (const Face& face : faces)
        places.push_back(found.add(face, groups[static_cast<size_t>(face.part)]));
    const std::vector<uint32_t> order = ordered(found.all, bodies);

    CutMesh whole;
    for (const uint32_t number : order)
        whole.pieces.push_back(piece_of(found.all[number], bodies[static_cast<size_t>(found.all[number].body)]));
    const std::vector<const Face*> all = sorted(faces, places, found.all, order, whole.pieces);
    whole.corners.reserve(faces.size() * 9 / 4);
    whole.indices.reserve(faces.size() * 3);
    // The order goes by chunk first, so each chunk is one unbroken run and is added once.
    for (size_t first = 0, last = 0; first < order.size(); first = last) {
        const uint64_t chunk = found.all[order[first]].chunk;
        while (last < order.size() && found.all[order[last]].chunk == chunk)
            last++;
        add_chunk(whole, chunk, first, last, all, bodies, in_cells);
    }
    return whole;
}
