// retro_signs.h
// Whatever is written in a place: shop signs, road plates on posts, stop signs, plaques.
#pragma once
#include <string>
#include <string_view>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroSigns : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Metres in one pixel of the letters, so that a text fits into an area; within what is readable.
    static double fitting(std::string_view text, double width, double height);
    // A panel whose picture keeps its form, repeated along it.
    static void board(RetroMeshBatch& batch, const Finish& finish, Point left, Point right, double low, double high);
    // Lines of at most so many letters; longer words stand alone.
    static std::string wrap_words(std::string_view text, size_t limit = 12);

    // A blue plate on posts that faces a way, its lower edge that high.
    void road_plate(RetroMeshBatch& batch, Point at, Point facing, std::string_view text, double low = 1.2);
    // Bare letters. Rooms have no light for them: there they show their colour.
    void label(Point3 at, Point facing, std::string_view text, const Colour& colour, double scale, bool lit = true);
    void stop_sign(RetroMeshBatch& batch, const Value& item);
    // Over a door, on a blue or a red board.
    void shop_sign(RetroMeshBatch& batch, const DoorFace& face, double low, std::string_view title, bool red);
    // The same within a room, around a point of its wall.
    void room_sign(RetroMeshBatch& batch, Point at, Point n, double low, std::string_view title, bool red);
    // How far and which way something lies, for whoever stands before the sign: "→ 120 М"; empty without a `pointer`.
    std::string pointer_line(const Value& item, Point at, const DoorFace& face) const;
};
