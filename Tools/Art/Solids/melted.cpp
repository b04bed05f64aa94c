// Soft solids become triangles: where their skin passes through a fine grid, each cell gets a corner.
#include "Tools/Art/Solids/solids.h"

namespace {

// Cells along one side of what is looked at, or left out, as a whole.
constexpr int BLOCK = 6;
// Stands for a grid point not measured. It is positive, so it would read as outside even deep
// within a solid; the later passes look only at blocks whose points have all been measured.
constexpr float UNKNOWN = 1e9f;
// Marks a cell that has no corner, since the skin misses it or its block was left out.
constexpr uint32_t NONE = ~0u;

struct Cell {
    int x, y, z;
};

// Distances at the points of a grid, negative inside, and one place for a corner per cell. Only
// blocks near the skin are measured, so the work follows the surface rather than the volume. It
// keeps a reference to the solids, which must outlive it.
class Grid {
public:
    Grid(const std::vector<Bounded>& solids, float fine) : _solids(solids), _fine(fine) {
        Spot3 low = {1e9f, 1e9f, 1e9f}, high = low * -1;
        for (const Bounded& own : solids) {
            // Only solids that join can widen the grid; the others still count when distances are
            // measured.
            if (own.solid->does != Solid::Does::joins)
                continue;
            for (const auto& [middle, radius] : own.spheres) {
                low = {std::min(low.x, middle.x - radius), std::min(low.y, middle.y - radius),
                       std::min(low.z, middle.z - radius)};
                high = {std::max(high.x, middle.x + radius), std::max(high.y, middle.y + radius),
                        std::max(high.z, middle.z + radius)};
            }
        }
        // Two cells of room on the low side keep the spheres away from index 0, where cells have
        // no lower neighbours.
        _low = low - Spot3{fine, fine, fine} * 2;
        // Rounding down and adding 2 leaves room on the high side too: a size of 30 with `fine` 1
        // gives 7 blocks, so 42 cells for the 30 and the 2 in front.
        const auto blocks = [fine](float size) { return static_cast<int>(size / fine / BLOCK) + 2; };
        _blocks = {blocks(high.x - low.x), blocks(high.y - low.y), blocks(high.z - low.z)};
        // Points, not cells: one more than the cells along each side, so that the last cell has
        // its far points.
        _across = {_blocks.x * BLOCK + 1, _blocks.y * BLOCK + 1, _blocks.z * BLOCK + 1};
        const auto count =
            static_cast<size_t>(_across.x) * static_cast<size_t>(_across.y) * static_cast<size_t>(_across.z);
        _away.assign(count, UNKNOWN);
        _corners.assign(count, NONE);
        for (int z = 0; z < _blocks.z; z++)
            for (int y = 0; y < _blocks.y; y++)
                for (int x = 0; x < _blocks.x; x++)
                    _measure({x * BLOCK, y * BLOCK, z * BLOCK});
    }

    size_t index(int x, int y, int z) const {
        return (static_cast<size_t>(z) * static_cast<size_t>(_across.y) + static_cast<size_t>(y)) *
                   static_cast<size_t>(_across.x) +
               static_cast<size_t>(x);
    }
    float away(int x, int y, int z) const { return _away[index(x, y, z)]; }
    uint32_t& corner(int x, int y, int z) { return _corners[index(x, y, z)]; }
    Spot3 spot(float x, float y, float z) const { return _low + Spot3{x, y, z} * _fine; }

    // Blocks through which the skin may pass, and what lies near each.
    struct Block {
        Cell from;
        std::vector<Bounded> near;
    };
    const std::vector<Block>& blocks() const { return _near_skin; }

private:
    void _measure(Cell from) {
        constexpr float HALF = BLOCK / 2.0f;
        // Half a block's diagonal, its 1.74 just above the root of 3: with `fine` 0.5 this is 3 *
        // 0.5 * 1.74 = 2.61.
        const float reach = HALF * _fine * 1.74f;
        const Spot3 middle = spot(static_cast<float>(from.x) + HALF, static_cast<float>(from.y) + HALF,
                                  static_cast<float>(from.z) + HALF);
        std::vector<Bounded> near;
        for (const Bounded& own : _solids)
            if (own.reaches(middle, reach + own.solid->melts + _fine))
                near.push_back(own);
        // Far from the skin on either side, the whole block is skipped. The factor 1.7 keeps
        // blocks somewhat beyond the half diagonal as well.
        if (near.empty() || std::abs(Skin(near, middle).distance) > reach * 1.7f)
            return;
        for (int z = from.z; z <= from.z + BLOCK; z++)
            for (int y = from.y; y <= from.y + BLOCK; y++)
                for (int x = from.x; x <= from.x + BLOCK; x++)
                    if (float& own = _away[index(x, y, z)]; own == UNKNOWN)
                        own = Skin(near, spot(static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)))
                                  .distance;
        _near_skin.push_back({from, std::move(near)});
    }

    const std::vector<Bounded>& _solids;
    float _fine;
    Spot3 _low;
    Cell _blocks = {}, _across = {};
    std::vector<float> _away;
    std::vector<uint32_t> _corners;
    std::vector<Block> _near_skin;
};

// Where the skin passes through a cell, and how it faces there. False when it doesn't.
bool passes(const Grid& grid, Cell cell, Spot3& spot, Spot3& faces) {
    float away[8];
    int inside = 0;
    for (int i = 0; i < 8; i++) {
        // The bits of `i` choose the point: 1 is x, 2 is y, 4 is z. So 5 is the point at (1, 0,
        // 1).
        away[i] = grid.away(cell.x + (i & 1), cell.y + (i >> 1 & 1), cell.z + (i >> 2));
        inside += away[i] < 0;
    }
    if (inside == 0 || inside == 8)
        return false;
    Spot3 sum;
    float count = 0;
    for (int i = 0; i < 8; i++)
        for (const int way : {1, 2, 4}) {
            // With the bit set already, `other` is `i` itself; so each of the twelve edges is
            // looked at once, from its lower end.
            const int other = i | way;
            if (other == i || (away[i] < 0) == (away[other] < 0))
                continue;
            // Where the distance would be zero if it changed evenly: from -1 to 3 that is -1 / -4
            // = 0.25 of the way. The signs differ, so the divisor is never zero.
            const float share = away[i] / (away[i] - away[other]);
            Spot3 own = {static_cast<float>(i & 1), static_cast<float>(i >> 1 & 1), static_cast<float>(i >> 2)};
            (way == 1 ? own.x : way == 2 ? own.y : own.z) = share;
            sum = sum + own;
            count++;
        }
    // Points on both sides mean at least one crossed edge, so `count` is not zero here.
    sum = sum * (1 / count);
    spot = grid.spot(static_cast<float>(cell.x) + sum.x, static_cast<float>(cell.y) + sum.y,
                     static_cast<float>(cell.z) + sum.z);
    // How much the distance grows along each axis, summed over the four edges that run that way.
    // It grows outwards, so this points out of the solid.
    faces = unit({away[1] - away[0] + away[3] - away[2] + away[5] - away[4] + away[7] - away[6],
                  away[2] - away[0] + away[3] - away[1] + away[6] - away[4] + away[7] - away[5],
                  away[4] - away[0] + away[5] - away[1] + away[6] - away[2] + away[7] - away[3]});
    return true;
}

}

// Works in two passes: the first gives each crossed cell a corner and a material, the second joins
// corners into triangles. `_stuff` is changed on the way and not put back.
void Solids::melted(const Model& model, float fine) {
    std::vector<Bounded> solids(model.solids().begin(), model.solids().end());
    Grid grid(solids, fine);
    std::vector<uint16_t> stuff_of;
    // `of` sets `_stuff`, which is then read; the list keeps the order of the model's materials,
    // so a material's number is its index.
    for (const std::string& name : model.materials())
        stuff_of.push_back((of(name), _stuff));
    std::vector<uint16_t> stuff_at;
    // `stuff_at` runs parallel to the corners added from here on: nothing else may add corners
    // during the first pass, or `a - first` finds the wrong stuff.
    const size_t first = at.size();
    for (const Grid::Block& block : grid.blocks())
        for (int i = 0; i < BLOCK * BLOCK * BLOCK; i++) {
            // Counts x fastest: `i` = 45 is 3, 1, 1 within the block, as 3 + 6 + 36 = 45.
            const Cell cell = {block.from.x + i % BLOCK, block.from.y + i / BLOCK % BLOCK,
                               block.from.z + i / BLOCK / BLOCK};
            Spot3 spot, faces;
            if (!passes(grid, cell, spot, faces))
                continue;
            grid.corner(cell.x, cell.y, cell.z) = _corner(spot, faces);
            // Asked slightly beneath the skin, a fifth of a cell inwards, where the solid itself
            // lies. A negative material becomes the first one.
            const int material = Skin(block.near, spot - faces * (fine * 0.2f)).material;
            stuff_at.push_back(stuff_of[static_cast<size_t>(std::max(0, material))]);
        }
    // Around each edge of the grid that goes through the skin lie four corners.
    const auto around = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d, bool is_turned) {
        if (a == NONE || b == NONE || c == NONE || d == NONE)
            return;
        // Swapping the second and fourth corner reverses the way round, so triangles face alike
        // whether the edge leaves the solid or enters it.
        if (is_turned)
            std::swap(b, d);
        // Each half takes the stuff of one of its own corners, so materials meet along the edges
        // of triangles.
        _stuff = stuff_at[a - first];
        _triangle(a, b, c);
        _stuff = stuff_at[c - first];
        _triangle(a, c, d);
    };
    for (const Grid::Block& block : grid.blocks())
        for (int i = 0; i < BLOCK * BLOCK * BLOCK; i++) {
            const int x = block.from.x + i % BLOCK, y = block.from.y + i / BLOCK % BLOCK,
                      z = block.from.z + i / BLOCK / BLOCK;
            if (x == 0 || y == 0 || z == 0)
                continue;
            const uint32_t own = grid.corner(x, y, z);
            const bool within = grid.away(x, y, z) < 0;
            // A change of sign from this point to the next one along x means the skin cuts that
            // edge; the four cells around it differ in y and z only. The other two axes follow the
            // same pattern.
            if ((grid.away(x + 1, y, z) < 0) != within)
                around(own, grid.corner(x, y - 1, z), grid.corner(x, y - 1, z - 1), grid.corner(x, y, z - 1), within);
            if ((grid.away(x, y + 1, z) < 0) != within)
                around(own, grid.corner(x, y, z - 1), grid.corner(x - 1, y, z - 1), grid.corner(x - 1, y, z), within);
            if ((grid.away(x, y, z + 1) < 0) != within)
                around(own, grid.corner(x - 1, y, z), grid.corner(x - 1, y - 1, z), grid.corner(x, y - 1, z), within);
        }
}
