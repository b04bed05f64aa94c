// retro_settlement.cpp
#include "Systems/Retro/retro_settlement.h"

#include <algorithm>

#include "Systems/Retro/retro_assets.h"
#include "Systems/Retro/retro_trees.h"

namespace {

// Until each kind has a builder of its own: a plain body of about its size.
struct Form {
    std::string_view kind;
    double height;
    std::string_view wall;
    std::string_view surface;
    // A saddle roof, by its steepness.
    double roof = 0;
};
constexpr Form FORMS[] = {
    {"house", 2.8, "plaster", "hull", 0.5},      {"building", 3.4, "brick_wall", "hull", 0.4},
    {"guard_post", 3.2, "plaster", "hull", 0.3}, {"burned_house", 2.2, "plaster", "hull"},
    {"shed", 2.2, "crate", "wood", 0.4},         {"warehouse", 4.5, "plaster", "hull", 0.35},
    {"kiosk", 2.8, "plaster", "hull"},           {"garage", 2.8, "brick_wall", "brick"},
    {"block", 15, "plaster", "concrete"},        {"water_tower", 12, "brick_wall", "hull"},
    {"chimney", 24, "brick_wall", "brick"},      {"fence", 1.5, "crate", "wood"},
    {"woodpile", 1.1, "crate", "wood"},          {"crates", 1.3, "crate", "wood"},
    {"fbs", 1.2, "plaster", "concrete"},         {"other", 1.4, "plaster", "hull"},
};

const Form& form_of(std::string_view kind) {
    const auto* found = std::ranges::find(FORMS, kind, &Form::kind);
    return found == std::end(FORMS) ? FORMS[std::size(FORMS) - 1] : *found;
}

// The ridge runs along the longer side.
void add_roof(RetroMeshBatch& batch, const Rect& ground, double eave, double steepness, const Finish& wall) {
    const Finish slate = RetroAssets::surface("roof", {0.75f, 0.75f, 0.75f});
    const bool along_x = ground.width >= ground.height;
    const double half = std::min(ground.width, ground.height) / 2, ridge = eave + half * steepness;
    const Point middle = ground.center(), way = along_x ? Point{1, 0} : Point{0, 1}, out{-way.y, way.x};
    const double length = std::max(ground.width, ground.height) / 2;
    constexpr double OVER = 0.35;
    for (const double side : {1.0, -1.0}) {
        const Point left = middle - way * (side * (length + OVER)), right = middle + way * (side * (length + OVER));
        const Point low = out * (side * (half + OVER));
        const double drip = eave - OVER * steepness;
        batch.quad3(slate,
                    {raised(left, ridge), raised(right, ridge), raised(right + low, drip), raised(left + low, drip)},
                    {2, 2});
        const Point end = middle + way * (side * length), edge = out * half;
        batch.gable(wall, raised(end + edge * side, eave), raised(end - edge * side, eave), raised(end, ridge), {2, 2});
    }
}

}

void RetroSettlement::plan(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    const std::string kind = item["kind"].text();
    if (kind == "grove") {
        _place.trees->grove(ground, {.count = static_cast<int>(item["tree_count"].whole(-1)),
                                     .height = item["tree_height"].real(-1),
                                     .apple = item["apple"].boolean(),
                                     .trees = item["trees"]});
        if (!item["trees"].empty())
            return;
    }
    const Form& form = form_of(kind);
    _place.surface = kind == "grove" ? "" : form.surface;
    _place.solid(ground, kind == "grove" ? 3 : form.height);
    if (kind == "grove" || !item["solid"].boolean(true))
        return;
    const Finish wall = RetroAssets::surface(form.wall, {0.8f, 0.8f, 0.78f});
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(wall, {2, 2});
    if (form.roof == 0)
        sides.top = {wall, {2, 2}};
    batch.box(ground, 0, form.height, sides);
    if (form.roof > 0)
        add_roof(batch, ground, form.height, form.roof, wall);
}
