// retro_yards.h
// What stands at doors and in yards: steps and canopies, decks, wells, woodpiles, benches, open garden gates; and what
// leads down into cellars.
#pragma once
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroYards : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // --- At doors.
    void porch_step(const DoorFace& face, const Finish& deck);
    // With a canopy that high: on posts, with a small gable on posts, or a slab between two short walls.
    enum class Canopy { posts, gable, portal };
    void porch(RetroMeshBatch& batch, const DoorFace& face, const Finish& deck, const Finish& cover, double height,
               Canopy form = Canopy::posts);
    void bench_and_urn(const DoorFace& face, Random& random);
    // Around a house: with a railing, and an entry before the door.
    void porch_deck(RetroMeshBatch& batch, const Rect& ground, const Value& item);

    // --- In yards.
    void well(RetroMeshBatch& batch, const Rect& ground);
    void water_tank(const Rect& ground);
    // "tractor", "barrels" or "rock".
    void sprite_props(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, Random& random);
    // "cart", "woodpile", "crates", "stump", "bollard" or "cellar", which may have steel doors: the look "bulkhead".
    void low_prop(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, std::string_view look = {});
    void bench(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face);
    void stump_bench(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face);
    void wicket(RetroMeshBatch& batch, const Rect& ground, const Value& item);

    // --- In rooms. Points are those of the doors, on the ground.
    void floor_hatch(RetroMeshBatch& batch, const Rect& shell, Point door, bool steel = false);
    void cellar_ladder(RetroMeshBatch& batch, Point door, double height, bool steel = false);
    bool leads_underground(const Value& door) const;
    static bool wooden_cellar(std::string_view environment) { return environment == "underground_residential"; }
    // Around the last hatch: no rug lies there.
    Rect hatch;

private:
    void _portal(RetroMeshBatch& batch, const DoorFace& face, const Finish& deck, double height);
    std::pair<DoorFace, bool> _deck_front(const Rect& ground, const Value& item) const;
    std::vector<std::pair<double, double>> _houses_along(Point start, Point way, double along) const;
    void _cart(RetroMeshBatch& batch, const Rect& ground, const Finish& planks);
    void _bulkhead(RetroMeshBatch& batch, const Rect& ground);
    void _upright(std::string_view picture, Point at, double height);
    Finish _logs() const;
    Finish _concrete() const;
    Finish _steel(const Colour& tint) const;
};
