// retro_place.h
// One room as a 3D place, for whoever shows it: ground, buildings, trees, figures, light, and the solid world to walk
// in.
//
//     auto* place = view->world().add<RetroPlace>();
//     place->setup(geometry::scenes(), "razdolye", "yard");
//     co_await place->build();
//     view->set_environment(place->environment);
//     player->place = place->arrival("").place;
//
// The same room gives the same place on every device. What its builders work with stands in "retro_kit.h".
//
// Scene points are pixels, `mpp` metres each: x runs east, scene y is z and runs south, the ground lies at height 0.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/polygon.h"
#include "Platform/Scene/task.h"
#include "Platform/Space/environment.h"
#include "Platform/Space/solids.h"
#include "Platform/Space/thing.h"
#include "Systems/Retro/Place/retro_weather.h"

class RetroActor;
class RetroGround;
class RetroKit;
class RetroLighting;
class RetroMeshBatch;
class RetroOutdoors;
class RetroPopulation;
class RetroQuestMarks;
class RetroScatter;
class RetroUtilities;
class retro_shelter;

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
    // Makes the body of each enemy of the room. Without it none stands there, since the live field brings its own. To
    // be set before `build`.
    std::function<Held<RetroActor>()> make_inhabitant;
    // Once, in the tree. Goes on over many frames, and ends with the place.
    Running<> build();
    // What is being built, and how much of all is done, 0 to 1.
    Signal<std::string, double> progress;

    // Where someone stands who comes from another room, or at a scene point.
    ArrivalSpot arrival(std::string_view from, const Value& arrival_point = {}) const;
    bool duel_pit() const;
    Point3 m(const Value& point) const;
    Rect rect(const Value& pixels) const;

    // --- Who it is. `setup` writes all of it, nobody else any.
    Value scenes;
    std::string map_id, room_id;
    Value room;
    double mpp = 0.03125;
    std::string title;
    bool outdoor = true;
    std::string season = "autumn";
    SectorPalette palette;

    // --- What the field reads once the place is built, each with the one who writes it.
    // `build`, or `interior` in a room.
    std::string ambient_sound;
    std::shared_ptr<Environment> environment;
    // `build`.
    std::vector<Interactable> interactables;
    // `population`.
    std::vector<Weak<RetroActor>> actors;
    std::vector<std::string> missing_sprites;
    // `ground`.
    std::vector<Polygon> water_polygons;
    // `bounds`.
    std::vector<PerimeterPiece> perimeter;
    // `openings`: panes, a little grown.
    std::vector<Box3> windows;
    // `interior`.
    Rect inner_shell;
    double inner_height = 0;
    std::string wall_surface = "plaster", floor_surface = "concrete";
    // The player's own house, where it is this place. It follows the live profile; without a session, this one.
    retro_shelter* shelter = nullptr;
    Value shelter_profile;
    // Whose hall it is, where it is one: `gang` of the profile. To be set before `build`.
    Value gang;
    // All builders, through the kit: what blocks the way, and figures on their own layer.
    Solids solids;

    // --- What goes on living: the field asks and tells these all the time.
    const std::unique_ptr<RetroKit> kit;
    const std::unique_ptr<RetroGround> ground;
    const std::unique_ptr<RetroPopulation> population;
    const std::unique_ptr<RetroScatter> scatter;
    const std::unique_ptr<RetroUtilities> utilities;
    const std::unique_ptr<RetroQuestMarks> quest_marks;
    const std::unique_ptr<RetroLighting> lighting;
    const std::unique_ptr<RetroOutdoors> outdoors;

protected:
    ~RetroPlace() override;

private:
    Task<> _build();
    Task<> _build_outdoor();
    Task<> _lay_ground();
    Task<> _build_up();
    Task<> _build_pieces(RetroMeshBatch& batch);
    Task<> _fence_and_furnish();
    Task<> _light_up();
    void _list_interactables();
    std::optional<Point> _way_out(std::string_view from) const;
};
