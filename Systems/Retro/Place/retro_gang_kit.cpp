/*
 * Fits a named model to a rectangle of floor by scaling, turning and shifting its mesh.
 */
#include "Systems/Retro/Place/retro_gang_kit.h"

#include <cmath>

#include "Systems/Retro/Place/retro_assets.h"

namespace {

// The axis nearest to the way; on a diagonal that to the north or south.
Point nearest_axis(Point way) {
    // No way at all, where the point is the ground's own centre, gives south.
    if (std::abs(way.y) >= std::abs(way.x))
        return {0, way.y < 0 ? -1.0 : 1.0};
    return {way.x < 0 ? -1.0 : 1.0, 0};
}

}

Finish retro_gang_kit::material(std::string_view model) {
    const char* picture = model.starts_with("hq_") ? "hq_kit" : model.starts_with("arena_") ? "arena_kit" : "lands_kit";
    return RetroAssets::cutout(RetroAssets::model_picture_path(picture), {0.3f, 0.25f, 0.2f});
}

bool retro_gang_kit::put(RetroMeshBatch& batch, std::string_view model, const Rect& ground, const Stand& stand) {
    const Mesh shape = RetroAssets::model(model);
    if (shape.empty())
        return false;
    const Point front = stand.toward ? nearest_axis(*stand.toward - ground.center()) : Point{0, 1};
    // Sizes are taken before the turn: on ground 3 by 1, a model facing east is made 1 wide and 3
    // deep, and the quarter turn brings it back to 3 by 1.
    const Size own = front.x == 0 ? Size{ground.width, ground.height} : Size{ground.height, ground.width};
    // Read from the right: scale, turn, then shift.
    batch.mesh(stand.skin ? stand.skin : material(model), shape,
               Transform3::shift(raised(ground.center(), stand.bottom)) * Transform3::turn(turn_to_face(front)) *
                   Transform3::scale({own.x, stand.stretch, own.y}));
    return true;
}
