#include "Systems/Retro/Place/retro_openings.h"

#include "Platform/Core/hash.h"
#include "Systems/Retro/Place/retro_assets.h"

namespace {

uint32_t seed_of(Point at, double height) {
    return text_hash(RetroKit::key(at) + "," + std::to_string(std::lround(height * 1000))) & 0x7fffffff;
}

// Calls back with the number and the height of each storey whose windows fit.
template <class Found>
void for_storeys(const RetroOpenings::Plan& plan, bool by_door, Found found) {
    const int most = std::max(1, static_cast<int>(plan.height / plan.storey));
    for (int level = 0; level < std::min(plan.floors, most); level++) {
        const double sill = plan.first + level * plan.storey;
        if (sill + plan.size.y > plan.height - 0.3)
            return;
        if (level > 0 || !by_door)
            found(level, sill);
    }
}

}

void RetroOpenings::door(RetroMeshBatch& batch, const Rect& ground, Point at, const Finish& entrance, bool inside) {
    constexpr double FROM_CORNER = 0.65;
    const DoorFace face = retro_facade::door_face(ground, at);
    Point middle = face.c;
    double half = 1.1, high = 2.6, out = 0.08;
    if (inside) {
        const Rect free = ground.grown(-FROM_CORNER);
        const Point kept{std::clamp(at.x, free.x, std::max(free.x, free.right())),
                         std::clamp(at.y, free.y, std::max(free.y, free.bottom()))};
        middle = face.c + face.t * (kept - face.c).dot(face.t);
        half = 0.55;
        high = 2.1;
        out = -0.03;
    }
    const Finish shown =
        entrance ? entrance : RetroAssets::surface("entrance_door", RetroAssets::WHITE, {0.32f, 0.2f, 0.14f});
    const Point on = middle + face.n * out;
    batch.panel(shown, on - face.t * half, on + face.t * half, 0, high);
}

Point RetroOpenings::door_beside(const Rect& room, Point at, std::vector<Leaf>& leaves) {
    constexpr double FROM_CORNER = 0.65, APART = 1.2;
    const DoorFace face = retro_facade::door_face(room, at);
    const bool along_x = face.side == Side::south || face.side == Side::north;
    const double least = (along_x ? room.x : room.y) + FROM_CORNER,
                 most = std::max(least, (along_x ? room.right() : room.bottom()) - FROM_CORNER);
    const double start = std::clamp(along_x ? at.x : at.y, least, most);
    double moved = start;
    for (const Leaf& leaf : leaves) {
        if (leaf.side != face.side || std::abs(leaf.at - moved) >= APART)
            continue;
        const double way = moved >= leaf.at ? 1 : -1, next = leaf.at + way * APART;
        moved = next >= least && next <= most ? next : std::clamp(leaf.at - way * APART, least, most);
    }
    leaves.push_back({face.side, moved, moved != start});
    const Point on = along_x ? Point{moved, face.c.y} : Point{face.c.x, moved};
    return on - face.n * 0.01;
}

void RetroOpenings::pane(Point a, Point b, double low, double high) {
    Box3 glass;
    glass.take_in(raised(a, low));
    glass.take_in(raised(b, high));
    _place.windows.push_back(glass.grown(0.15));
}

std::vector<WallOpening> RetroOpenings::openings(const Rect& ground, const Plan& plan) {
    Plan own = plan;
    // Neighbours don't stand in one line.
    own.first += text_hash(RetroKit::key(ground.place())) % 5 * 0.013;
    std::vector<DoorFace> doors = {retro_facade::door_face(ground, plan.door)};
    for (const Point door : plan.extra_doors)
        doors.push_back(retro_facade::door_face(ground, door));
    std::vector<WallOpening> all;
    for (const Side side : SIDES) {
        const WallFace wall = retro_facade::face_of(ground, side);
        const int count = static_cast<int>(wall.length() / plan.spacing);
        for (int column = 0; column < count; column++) {
            const double u = (column + 0.5) * wall.length() / count, half = plan.size.x / 2;
            const Point c = wall.left + wall.along() * u;
            const bool by_door = std::ranges::any_of(doors, [&](const DoorFace& door) {
                return door.side == side && std::abs((door.c - c).dot(wall.along())) < plan.gate + half + 0.3;
            });
            for_storeys(own, by_door, [&](int level, double sill) {
                all.push_back({side, wall.left, wall.along(), wall.out, u - half, u + half, sill, sill + plan.size.y,
                               plan.depth, c, level, column});
            });
        }
    }
    return all;
}

Finish RetroOpenings::_glass(const Dress& dress, uint32_t seed) {
    if (!dress.kind.empty())
        if (const Finish known = _place.lighting->window_glass(dress.kind, seed, dress.look))
            return known;
    return dress.glass && seed % 4 == 0 ? _place.lighting->lit(dress.glass) : dress.glass;
}

void RetroOpenings::glaze(const std::vector<WallOpening>& openings, const Dress& dress) {
    if (openings.empty())
        return;
    // All windows of one building are of one make.
    const uint32_t pick = text_hash(RetroKit::key(openings[0].left)) % 2;
    for (const WallOpening& hole : openings) {
        uint32_t seed = seed_of(hole.c, hole.v0);
        seed = seed - seed % 2 + pick;
        retro_facade::opening(_kit.trims, hole, dress.reveal, _glass(dress, seed));
        const Point in = -hole.n * hole.depth;
        pane(hole.at(hole.u0) + in, hole.at(hole.u1) + in, hole.v0, hole.v1);
        retro_facade::dress(_kit.trims, hole, dress.style, dress.trim, seed / 7 % 100 < dress.shutters * 100);
    }
}

void RetroOpenings::windows_on(RetroMeshBatch& batch, const Rect& ground, const Plan& plan, const Dress& dress) {
    constexpr double OUT = 0.03;
    const DoorFace door = retro_facade::door_face(ground, plan.door);
    for (const Side side : SIDES) {
        const WallFace wall = retro_facade::face_of(ground, side);
        const int count = static_cast<int>(wall.length() / plan.spacing);
        for (int i = 0; i < count; i++) {
            const Point c = wall.left + wall.along() * ((i + 0.5) * wall.length() / count) + wall.out * OUT;
            const bool by_door = door.side == side && std::abs((door.c - c).dot(wall.along())) < plan.gate + 0.9;
            for_storeys(plan, by_door, [&](int, double sill) {
                const Finish glass = _glass(dress, seed_of(c, sill));
                if (!glass)
                    return;
                const Point half = wall.along() * (plan.size.x / 2);
                batch.panel(glass, c - half, c + half, sill, sill + plan.size.y);
                pane(c - half, c + half, sill, sill + plan.size.y);
            });
        }
    }
}
