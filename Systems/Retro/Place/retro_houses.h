// retro_houses.h
// Village houses with their plots, sheds and beds. Every settlement has a character: mostly logs, or painted boards.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_openings.h"

class RetroHouses : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    enum Kind { LOGS, PAINTED, BRICK, LIME };
    struct Style {
        Kind kind = LOGS;
        size_t paint = 0;
        // Parts of the sets of pictures.
        std::string logs = {}, painted = {}, roofing = {};
    };
    // By the map and the owner's `id` alone, so that the rooms within find the same.
    Style style(const Value& owner) const;

    // The owner has `id`, `name`, `point` and `doors`, in scene pixels. With a sign it is a shop or the like. Returns
    // where its walls stand: further doors go there.
    Rect house(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random, DoorFace face,
               std::string_view sign = {});
    void shed(RetroMeshBatch& batch, const Rect& ground);

private:
    struct Character {
        std::array<double, 4> weights = {};
        std::array<std::string, 2> paints = {};
        std::string roofing = {};
    };
    // What one house is built of.
    struct Stuff {
        // Its doors come from the same set as its walls.
        std::string_view set, windows, made_of;
        Size tile = {};
        // One picture of the wall from the ground to the eave.
        bool fits_height = false;
        bool lime = false, of_wood = false;
        Finish wall = {}, boards = {};
    };
    Stuff _stuff(const Style& own, const Finish& plain, Random& random) const;
    Finish _roof(const Style& own, bool lime, bool abandoned, Random& random) const;
    std::vector<WallOpening> _walls(RetroMeshBatch& batch, const Rect& body, const RetroOpenings::Plan& plan,
                                    const Stuff& stuff, const Finish& plain);
    void _trim(const Rect& body, double eave, const std::vector<WallOpening>& holes, const Style& own,
               const Stuff& stuff, RetroOpenings::Dress& dress, Random& random);
    static void _chimney(RetroMeshBatch& batch, Point at, double low, double high);

    std::string _home_place(const Value& owner) const;
    static Character _character(std::string_view settlement);
    Rect _body_in(const Rect& plot, const DoorFace& face, Random& random, double along) const;
    void _lot(RetroMeshBatch& batch, const Rect& plot, const Rect& body, const DoorFace& face, Random& random);
    void _garden(RetroMeshBatch& batch, const Rect& house, const DoorFace& face, Random& random);
    void _bed(RetroMeshBatch& batch, const Rect& ground, bool green);
};
