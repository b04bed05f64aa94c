#include "Systems/Retro/Place/retro_roofs.h"

#include "Platform/Core/meanwhile.h"

namespace {

constexpr double HIGHEST = 3.8, THICK = 0.05;
constexpr Colour UNDERSIDE{0.4f, 0.4f, 0.43f}, NORTHERN{0.84f, 0.87f, 0.95f};

}

retro_roofs::Ridge retro_roofs::gable(RetroMeshBatch& batch, const Rect& ground, double eave, double pitch, double over,
                                      const Finish& roof, const Finish& gable) {
    const bool along_x = ground.width >= ground.height;
    const double half = (along_x ? ground.height : ground.width) / 2,
                 length = std::max(ground.width, ground.height) / 2;
    const double rise = std::min(half * pitch, HIGHEST), slope = rise / half, top = eave + rise,
                 drip = eave - over * slope;
    const Point middle = ground.center(), way = along_x ? Point{1, 0} : Point{0, 1},
                side = along_x ? Point{0, 1} : Point{1, 0};
    for (const double to : {1.0, -1.0}) {
        // Seen from outside, the left end of this slope's ridge.
        const Point out = side * to, right_way{out.y, -out.x};
        const Point left = middle - right_way * (length + over), right = middle + right_way * (length + over);
        const Point low = out * (half + over);
        const auto slab = [&](double down) {
            return RetroMeshBatch::Corners{raised(left, top - down), raised(right, top - down),
                                           raised(right + low, drip - down), raised(left + low, drip - down)};
        };
        if (!batch.charred) {
            const Colour light = out.y < 0 || out.x > 0 ? NORTHERN : Colour{};
            const Meanwhile own(batch.shade, {light, light});
            batch.quad3(roof, slab(0), {2.5, 2.5});
            const auto [a, b, c, d] = slab(THICK);
            batch.shade = {UNDERSIDE, UNDERSIDE};
            batch.quad3(gable, {b, a, d, c}, {2.5, 2.5});
        }
        const Point end = middle + way * (length * to), edge = Point{way.y, -way.x} * to * half;
        batch.gable(gable, raised(end - edge, eave), raised(end + edge, eave), raised(end, top), {3, 3});
    }
    return {middle - way * length, middle + way * length, top, side};
}

void retro_roofs::pyramid(RetroMeshBatch& batch, const Rect& base, double low, double rise, const Finish& finish) {
    const Point corners[] = {
        base.place(), {base.x, base.bottom()}, {base.right(), base.bottom()}, {base.right(), base.y}};
    for (size_t i = 0; i < 4; i++)
        batch.gable(finish, raised(corners[i], low), raised(corners[(i + 1) % 4], low),
                    raised(base.center(), low + rise), {2, 2});
}
