// retro_fences.h
// Fences, marks on the ground, and the look of burned places.
#pragma once
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"

class RetroFences : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // The last stage: all that stands at the place's edge.
    Task<> build();

    // Of a style: "planks", "picket", "concrete", "barbed" or "net". Solid boards, or a picture with gaps where the
    // style has one; the same seed gives the same look.
    Finish material(std::string_view style) const;
    Finish screen(std::string_view style, uint32_t seed = 0);
    // A picture of the edge's fences by its name, or what stands in for it: "concrete", "planks" or nothing.
    Finish picture(std::string_view name, std::string_view otherwise = {});
    // Pictures of fences keep their form at any height.
    static bool has_form(const Finish& fence);
    static Size tile(const Finish& fence, double height);

    // Around a rectangle or on some of its sides, but not across the `skipped` ones or through buildings, and not on
    // the place's own edge.
    void ring(RetroMeshBatch& batch, const Rect& ground, double height, const Finish& fence, bool skip_bounds,
              const std::vector<Rect>& skipped = {},
              const std::vector<Side>& sides = {Side::north, Side::east, Side::south, Side::west});
    void plot(RetroMeshBatch& batch, const Rect& ground, const Value& item, Random& random);
    void fence(RetroMeshBatch& batch, const Rect& ground, const Value& item, Random& random);
    // "garden", "hay", "scorch" or "crater": one walks over them.
    void ground_mark(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, Random& random);

    // What a finish becomes in a burned place, none for roofs; and in its rooms.
    Finish charred(const Finish& finish);
    Finish sooty(const Finish& finish);
    // Grey with the dust of years.
    Finish dusty(const Finish& finish);
    void smoulder(const Rect& ground);

private:
    static void _snow(RetroMeshBatch& batch, Point a, Point b, double height);
    Finish _darkened(const Finish& finish, const Colour& by);

    // With the plain one, so that nobody else gets its address.
    struct Darkened {
        Finish plain = {}, dark = {};
    };
    std::unordered_map<const Finish::State*, Darkened> _dark;
};
