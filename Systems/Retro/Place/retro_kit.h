// retro_kit.h
// What all builders of a 3D place work with, and what they leave for each other.
//
//     class RetroSheds : RetroBuilder {
//         using RetroBuilder::RetroBuilder;
//         void add(RetroMeshBatch& batch, const Rect& ground) {
//             batch.box(ground, 0, 2.2, RetroMeshBatch::sides(RetroAssets::surface("planks"), {2, 2}));
//             _kit.solid(ground, 2.2, "wood");
//         }
//     };
//
// Whoever draws lots takes a generator seeded with a text made of the place's ids, and draws in a fixed order: so the
// same room gives the same place on every device. What one builder alone knows stands in its own class.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/random.h"
#include "Platform/Picture/font.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/model.h"
#include "Systems/Retro/Place/retro_mesh_batch.h"
#include "Systems/Retro/Place/retro_place.h"

class RetroAloft;
class RetroBounds;
class RetroFences;
class RetroHouses;
class RetroInterior;
class RetroLandmarks;
class RetroObjectProps;
class RetroOpenings;
class RetroOutposts;
class RetroSettlement;
class RetroShadows;
class RetroSigns;
class RetroTerrain;
class RetroTown;
class RetroTrees;
class RetroVehicles;
class RetroYards;
class retro_burn;

class RetroKit {
public:
    explicit RetroKit(RetroPlace& its_place);
    ~RetroKit();

    RetroPlace& place;

    // --- Solid bodies.
    // What it is made of tells how hits on it sound; "hull" lets shots pass.
    void solid(const Rect& ground, double height, std::string_view made_of);
    // Solids aren't made while it is set: what is built then is only seen.
    bool visual_only = false;

    // --- What is seen.
    // The finish of a set of pictures: "urban", "concrete", "wall". None where no set has that part.
    Finish set_material(std::string_view environment, std::string_view surface, std::string_view part,
                        const Colour& tint = {}) const;
    // The same of a facade's set: "izba_log", "wall". Where that picture is missing, whatever stands in for it.
    Finish facade(std::string_view set, std::string_view part, const Finish& otherwise, const Colour& tint = {}) const;
    // In winter four roofs in five lie under snow; only then lots are drawn.
    Finish snow_roof(const Finish& roof, Random& random) const;
    // Boards, sills, balconies and all else that is too small to be seen from afar: a mesh beside the buildings'.
    RetroMeshBatch trims;
    // Nothing for an empty mesh.
    Model* mesh(Mesh shown, Point3 at = {});
    // Sprites and the like, which sky and weather tint: `lighting` does so from their colour at day.
    Finish track(const Finish& sprite);
    struct Tracked {
        Finish finish;
        Colour day;
    };
    std::vector<Tracked> tracked;
    static const Font& sign_font();
    // Six colours for houses, white twice.
    static const std::vector<Colour>& paint();

    // --- What is known about the place.
    static bool rural(std::string_view environment);
    // Whether somebody lives or works in a room.
    static bool lived_in(const Value& room);
    // Storeys of a building, by the rooms behind its door.
    int floors(std::string_view building) const;
    // From a rectangle to a point, both in scene pixels; 0 inside.
    static double px_distance(const Value& rect, Point point);
    // `build`: the kind of nature ("field", "forest", "ruins"...), and whether fire went through.
    std::string biome = "field";
    bool burned_place = false;
    // `terrain`: raised ground.
    std::vector<Polygon> terrain_polygons;
    // All builders: lines along which grass grows tall, since nobody mows there. `scatter` sows it.
    struct Verge {
        Point from = {}, to = {};
        // To both sides of a fence, to the right of a wall.
        bool both = true;
    };
    std::vector<Verge> verges;
    // `yards`: where people step out, nothing grows.
    std::vector<Point> doorsteps;
    void grow_around(const Rect& walls);
    // `build`, from `bounds`: kept free of plants and props.
    std::vector<Rect> gate_lanes;
    // `build`: only outdoors.
    Sun* sun = nullptr;
    retro_burn* fires = nullptr;

    // --- Chance, the same on every device.
    static Random draws(std::string_view key);
    // Places in such keys: whole millimetres, or whole scene pixels.
    static std::string key(Point metres);
    static std::string key(const Value& pixels);

    // --- Time.
    // For long work, at every item: waits for the next frame once this one has worked for 5 ms.
    Task<> slice();
    // At the end of a stage: always waits.
    Task<> frame();
    void begin_slice();
    // Reads a large picture beside the frame: whoever loads it next finds it ready.
    Task<> read(std::string path);

    // --- The builders that are done once the place stands; the others belong to the place.
    const std::unique_ptr<RetroTerrain> terrain;
    const std::unique_ptr<RetroObjectProps> object_props;
    const std::unique_ptr<RetroSettlement> settlement;
    const std::unique_ptr<RetroHouses> houses;
    const std::unique_ptr<RetroTown> town;
    const std::unique_ptr<RetroOpenings> openings;
    const std::unique_ptr<RetroVehicles> vehicles;
    const std::unique_ptr<RetroYards> yards;
    const std::unique_ptr<RetroSigns> signs;
    const std::unique_ptr<RetroLandmarks> landmarks;
    const std::unique_ptr<RetroOutposts> outposts;
    const std::unique_ptr<RetroTrees> trees;
    const std::unique_ptr<RetroFences> fences;
    const std::unique_ptr<RetroBounds> bounds;
    const std::unique_ptr<RetroShadows> shadows;
    const std::unique_ptr<RetroAloft> aloft;
    const std::unique_ptr<RetroInterior> interior;

private:
    // When the present slice began.
    double _slice_began = 0;
    std::vector<Picture> _read;
};

// What every builder begins with.
class RetroBuilder {
public:
    explicit RetroBuilder(RetroKit& kit) : _kit(kit), _place(kit.place) {}
    RetroBuilder(const RetroBuilder&) = delete;
    RetroBuilder& operator=(const RetroBuilder&) = delete;

protected:
    RetroKit& _kit;
    RetroPlace& _place;
};
