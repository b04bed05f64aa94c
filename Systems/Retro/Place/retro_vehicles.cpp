#include "Systems/Retro/Place/retro_vehicles.h"

#include "Platform/Core/hash.h"
#include "Systems/Retro/Place/retro_assets.h"

namespace {

struct Kind {
    std::string_view picture;
    double length, width, body;
};
constexpr Kind CAR{"car_side", 4.4, 1.9, 0.55}, COACH{"coach_side", 14, 3.1, 0.85}, WAGON{"wagon_side", 14, 3.1, 0.85},
    TANKER{"tanker_side", 9.5, 2.5, 0.75}, LOG_TRUCK{"logtruck_side", 16, 2.5, 0.75},
    TRUCK{"truck_side", 9.5, 2.5, 0.75};

// Each place has its own three of them.
constexpr std::string_view CAR_PAINTS[] = {"car_side", "car_cream", "car_green", "car_red", "car_grey", "car_yellow"};
constexpr size_t PAINTS_IN_PLACE = 3;

}

bool RetroVehicles::model(RetroMeshBatch& batch, std::string_view name, const Finish& skin, const Rect& ground,
                          double largest) {
    const Mesh shape = RetroAssets::model(name);
    if (shape.empty())
        return false;
    const bool along_x = ground.width >= ground.height;
    const Point3 size = shape.box().size();
    const double scale = std::min(
        {largest, std::max(ground.width, ground.height) / size.x, std::min(ground.width, ground.height) / size.z});
    const bool turned = text_hash(_place.map_id + RetroKit::key(ground.place())) % 2 != 0;
    batch.mesh(skin, shape,
               Transform3::shift(raised(ground.center())) *
                   Transform3::turn((along_x ? 0 : -M_PI / 2) + (turned ? M_PI : 0)) * Transform3::scale(scale));
    return true;
}

void RetroVehicles::vehicle(RetroMeshBatch& batch, const Rect& ground, std::string_view picture, double width,
                            double height, double body, std::string_view paint) {
    const bool along_x = ground.width >= ground.height;
    const double length = std::max(ground.width, ground.height);
    const Size size = along_x ? Size{length, width} : Size{width, length};
    const Rect own(ground.center() - size / 2, size);
    const Finish side =
        RetroAssets::cutout(RetroAssets::sprite_path(paint.empty() ? picture : paint), {0.4f, 0.22f, 0.12f});
    _kit.solid(own, height * body, "metal");
    if (model(batch, picture, side, own))
        return;
    // The picture's left end is the same end of the vehicle on both sides.
    RetroMeshBatch::Sides sides;
    constexpr Rect MIRRORED{1, 0, -1, 1};
    const Point a = own.place(), b{own.right(), own.y}, c{own.right(), own.bottom()}, d{own.x, own.bottom()};
    if (along_x) {
        batch.panel(side, d, c, 0, height);
        batch.panel(side, b, a, 0, height, MIRRORED);
    } else {
        batch.panel(side, a, d, 0, height);
        batch.panel(side, c, b, 0, height, MIRRORED);
    }
    const Finish ends = RetroAssets::color({0.3f, 0.18f, 0.11f});
    const RetroMeshBatch::Face end{ends, {1, 1}};
    (along_x ? sides.west : sides.north) = end;
    (along_x ? sides.east : sides.south) = end;
    sides.top = {RetroAssets::surface("crate", {0.5f, 0.5f, 0.5f}), {2, 2}};
    batch.box(own.grown(-0.05), 0.25, height * body, sides);
}

void RetroVehicles::parked(RetroMeshBatch& batch, const Rect& ground, Random& random) {
    const bool along_x = ground.width >= ground.height;
    const double length = std::max(ground.width, ground.height), depth = std::min(ground.width, ground.height);
    Kind kind = CAR;
    if (length > 20)
        kind = random.real() < 0.4 ? COACH : WAGON;
    else if (length > 6)
        kind = _place.map_id.find("fuel") != std::string::npos                           ? TANKER
               : _place.room["environment"].view() == "forest" || _kit.biome == "forest" ? LOG_TRUCK
                                                                                         : TRUCK;
    if (!RetroAssets::sprite(kind.picture))
        kind = CAR;
    const Picture picture = RetroAssets::sprite(kind.picture);
    const double aspect = picture ? picture.size().x / picture.size().y : 3;
    const auto count = std::max<int64_t>(1, std::llround(0.92 * length / kind.length));
    const double own_length = std::min(kind.length, 0.92 * length / static_cast<double>(count));
    const int rows = std::clamp(static_cast<int>(depth / (kind.width + 1.2)), 1, 3);
    for (int row = 0; row < rows; row++)
        for (int64_t i = 0; i < count; i++) {
            const double along = (static_cast<double>(i) + 0.5) * length / static_cast<double>(count) - length / 2,
                         across = (row + 0.5) * depth / rows - depth / 2;
            const Point at = ground.center() + (along_x ? Point{along, across} : Point{across, along});
            const Size size = along_x ? Size{own_length, kind.width} : Size{kind.width, own_length};
            const size_t paint = text_hash(_place.map_id) + text_hash(RetroKit::key(at)) % PAINTS_IN_PLACE;
            vehicle(batch, {at - size / 2, size}, kind.picture, kind.width, own_length / aspect, kind.body,
                    kind.picture == CAR.picture ? CAR_PAINTS[paint % std::size(CAR_PAINTS)] : "");
        }
}
