// retro_ground.h
// The ground of an outdoor place with its roads and water, what blocks the way there, and what lies where on it.
#pragma once
#include <optional>
#include <unordered_map>

#include "Platform/Picture/image.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroGround : public RetroBuilder {
public:
    // How far around a solid `near_solid` can tell.
    static constexpr double SOLID_REACH = 2;

    using RetroBuilder::RetroBuilder;

    void lay();
    // Rain fills the puddles, 0 to 1.
    void set_rain(double strength);
    // How dark shadows are, 0 to 1.
    void set_shade(double strength) { _finish.set("shade_amount", strength); }
    // A row of a finer picture that has the roads in its red; shadows lie in its green, the feet of walls in its blue.
    void lay_roads(Image& onto, int row) const;
    void set_mask(const Picture& mask) { _finish.set("mask", mask); }
    void add_water();
    // A blocked rectangle of a yard, in scene pixels, as whatever stands on it.
    void yard_solid(RetroMeshBatch& batch, const Value& pixels);

    // The road mask is a picture over the whole room. A room without one has neither roads nor plants.
    std::string mask_path() const;
    bool has_mask() const { return !_mask.empty(); }
    // 0 to 1.
    double road_at(Point at) const;
    bool in_water(Point at) const;
    // On a planned piece that one can walk over: beds, hay, scorched ground.
    bool planned_ground(Point at) const;
    // Margins up to `SOLID_REACH`.
    bool near_solid(Point at, double margin) const;
    // "concrete", "dirt" or "snow"; indoors, whatever the floor is.
    std::string ground_at(Point at) const;

private:
    // Rectangles by the 16 m squares that they, grown by a reach, touch.
    class Cells {
    public:
        Cells(const std::vector<Rect>& all, double reach);
        const std::vector<Rect>& near(Point at) const;

    private:
        std::unordered_map<int64_t, std::vector<Rect>> _cells;
    };

    // Nothing for a room without water. A sea alone is none: somebody fishes there, or the room names its water.
    std::optional<std::vector<Polygon>> _shores() const;
    std::vector<Polygon> _seas() const;

    Image _mask;
    Finish _finish;
    // Made when they are first asked for.
    mutable std::optional<Cells> _solids, _planned;
};
