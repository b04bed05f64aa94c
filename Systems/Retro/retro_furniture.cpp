#include "Systems/Retro/retro_furniture.h"

#include "Systems/Retro/retro_assets.h"

namespace {

// Until each kind has a form of its own: a packed box as high as the kind.
struct Form {
    std::string_view kind;
    double height;
};
constexpr Form FORMS[] = {{"bed", 1.12},  {"sofa", 1.12},    {"table", 0.98},   {"cabinet", 2.19},
                          {"stove", 1.4}, {"counter", 1.32}, {"machine", 1.65}, {"shelves", 2.22}};

}

std::string retro_furniture::theme(const Value&) {
    return "home";
}

std::string retro_furniture::kind(std::string_view, std::string_view, int) {
    return "crate";
}

retro_furniture::Piece retro_furniture::build(RetroMeshBatch& batch, const Rect& ground, std::string_view kind,
                                              std::string_view style, double, std::string_view) {
    const auto* form = std::ranges::find(FORMS, kind, &Form::kind);
    const double height = form == std::end(FORMS) ? 0.9 : form->height;
    const Finish wood = RetroAssets::surface("crate");
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(wood, {1, 1});
    sides.top = {wood, {1, 1}};
    batch.box(ground, 0, height, sides);
    return {std::string(kind), std::string(style), ground, height, 1};
}
