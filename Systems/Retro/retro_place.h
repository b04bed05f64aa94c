// retro_place.h
// One room as a 3D place: ground, buildings, trees, figures, light, and the solid world to walk in.
//
//     auto* place = view->world().add<RetroPlace>();
//     place->setup(geometry::scenes(), "razdolye", "yard");
//     co_await place->build();
//     view->set_environment(place->environment);
//     player->place = place->arrival("").place;
//
// The same room gives the same place on every device: whoever draws lots takes a generator seeded with a text made of
// the place's ids, and draws in a fixed order.
//
// Scene points are pixels, `mpp` metres each: x runs east, scene y is z and runs south, the ground lies at height 0.
// The place itself is the kit that all its builders work with; what they know for themselves stands in their own
// classes, which it holds.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/polygon.h"
#include "Platform/Core/random.h"
#include "Platform/Picture/font.h"
#include "Platform/Scene/task.h"
#include "Platform/Space/environment.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/model.h"
#include "Platform/Space/solids.h"
#include "Systems/Retro/retro_mesh_batch.h"
#include "Systems/Retro/retro_weather.h"

class RetroActor;
class RetroBounds;
class RetroFences;
class RetroGround;
class RetroInterior;
class RetroLandmarks;
class RetroLighting;
class RetroObjectProps;
class RetroOutdoors;
class RetroPopulation;
class RetroScatter;
class RetroSettlement;
class RetroTerrain;
class RetroTrees;
class RetroUtilities;

// Something of the place that the player can use.
struct Interactable {
    Point3 place = {};
    std::string kind = {};
    std::string name = {};
    // The room behind a door, and the scene point where one arrives there.
    std::string to = {};
    std::string id = {};
    Value arrival = {};
};

struct ArrivalSpot {
    Point3 place = {};
    double yaw = 0;
};

// A barrier drawn at the place's edge.
struct PerimeterPiece {
    Point from = {}, to = {};
    double height = 0;
    std::string surface = {};
};

class RetroPlace : public Thing {
public:
    RetroPlace();

    // A room of the scenes with its template beneath it; its own keys win as a whole.
    static Value resolve(const Value& scenes, std::string_view map, std::string_view room);

    // Who and where; builds nothing yet. The room must exist.
    void setup(const Value& all, std::string_view map, std::string_view id);
    // Once, in the tree. Goes on over many frames, and ends with the place.
    Running<> build();
    // What is being built, and how much of all is done, 0 to 1.
    Signal<std::string, double> progress;
    // Where someone stands who comes from another room, or at a scene point.
    ArrivalSpot arrival(std::string_view from, const Value& arrival_point = {}) const;
    bool duel_pit() const;

    // --- What `setup` finds out.
    Value scenes;
    std::string map_id, room_id;
    Value room;
    double mpp = 0.03125;
    std::string title;
    bool outdoor = true;
    std::string season = "autumn";
    SectorPalette palette;

    // Whether the room's enemies stand in it; the live field brings its own. To be set before `build`.
    bool spawn_patrols = true;

    // --- What the builders leave for each other and for the field.
    std::string ambient_sound;
    std::shared_ptr<Environment> environment;
    std::vector<Interactable> interactables;
    std::vector<Weak<RetroActor>> actors;
    std::vector<std::string> missing_sprites;
    bool burned_place = false;
    // The kind of nature: "field", "forest", "ruins"...
    std::string biome = "field";
    std::vector<Polygon> water_polygons, terrain_polygons;
    // Kept free of plants and props.
    std::vector<Rect> gate_lanes;
    std::vector<PerimeterPiece> perimeter;
    // Panes, a little grown.
    std::vector<Box3> windows;
    Rect inner_shell;
    double inner_height = 0;
    std::string wall_surface = "plaster", floor_surface = "concrete";
    Sun* sun = nullptr;

    // --- The kit.
    Point3 m(const Value& point) const;
    Rect rect(const Value& pixels) const;
    // From a rectangle to a point, both in scene pixels; 0 inside.
    static double px_distance(const Value& rect, Point point);
    // The finish of a set of pictures: "urban", "concrete", "wall". None where no set has that part.
    Finish set_material(std::string_view environment, std::string_view surface, std::string_view part,
                        const Colour& tint = {}) const;
    // All that blocks the way, and figures on their own layer.
    Solids solids;
    // What the next solids are made of. Whoever makes solids sets it first; "hull" lets shots pass.
    std::string surface = "hull";
    // While it is set, solids aren't made: what is built is only seen.
    bool visual_only = false;
    void solid(const Rect& ground, double height);
    // Nothing for an empty mesh.
    Model* mesh(Mesh shown, Point3 at = {});
    // Storeys of a building, by the rooms behind its door.
    int floors(std::string_view building) const;
    static const Font& sign_font();
    // Sprites and the like, which sky and weather tint: `lighting` does so from their colour at day.
    Finish track(const Finish& sprite);
    struct Tracked {
        Finish finish;
        Colour day;
    };
    std::vector<Tracked> tracked;

    // For long work, at every item: waits for the next frame once this one has worked for 8 ms.
    Task<> slice();
    // At the end of a stage: always waits.
    Task<> frame();

    // Draws for one thing, the same on every device.
    static Random draws(std::string_view key);
    // Places in such keys: whole millimetres, or whole scene pixels.
    static std::string key(Point metres);
    static std::string key(const Value& pixels);
    static bool rural(std::string_view environment);
    // Six colours for houses, white twice.
    static const std::vector<Colour>& paint();

    // --- The builders, in the order in which they work.
    const std::unique_ptr<RetroGround> ground;
    const std::unique_ptr<RetroTerrain> terrain;
    const std::unique_ptr<RetroObjectProps> object_props;
    const std::unique_ptr<RetroSettlement> settlement;
    const std::unique_ptr<RetroLandmarks> landmarks;
    const std::unique_ptr<RetroUtilities> utilities;
    const std::unique_ptr<RetroTrees> trees;
    const std::unique_ptr<RetroScatter> scatter;
    const std::unique_ptr<RetroFences> fences;
    const std::unique_ptr<RetroBounds> bounds;
    const std::unique_ptr<RetroLighting> lighting;
    const std::unique_ptr<RetroOutdoors> outdoors;
    const std::unique_ptr<RetroInterior> interior;
    const std::unique_ptr<RetroPopulation> population;

protected:
    ~RetroPlace() override;

private:
    Task<> _build();
    Task<> _build_outdoor();

    // When the present slice began.
    double _slice_began = 0;
};
