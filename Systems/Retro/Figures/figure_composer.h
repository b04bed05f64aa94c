// figure_composer.h
// Puts a dressed person together from drawings of a body and of things, pixel by pixel. All drawings share one body:
// each says where its neck, hips, hands and soles are, and joints are laid on joints.
//
// It touches neither nodes nor the graphics card, so it may work beside the frames.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"
#include "Systems/Retro/Figures/wear_layers.h"

// Where the joints of a drawn body are, in its own pixels.
struct CellJoints {
    int w = 0, h = 0;
    int top = 0, neck = 0, hip = 0;
    int hx = 0, hipx = 0;
    int hx0 = 0, hx1 = 0;
    // Where its hand holds a weapon; -1 when it doesn't say.
    int rx = -1, ry = -1;
    // Columns and sole row of each foot.
    struct Foot {
        int x0, x1, y;
    };
    std::vector<Foot> feet = {};
    // How far the body has moved since it stood, for hands that were drawn standing.
    int hand_ox = 0, hand_oy = 0;
};

struct SpriteCell {
    Image image = {};
    CellJoints j = {};
    // Which way it looks: 1 to the right, -1 to the left, 0 neither.
    int facing = 0;
    std::string key = {};
    bool flipped = false;
};

class figure_composer {
public:
    figure_composer(Value table, wear_layers::LookParts parts) : _table(std::move(table)), _parts(std::move(parts)) {}

    // Cells in rows of five, and what the sheets of actors say about theirs.
    struct Sheet {
        Image picture = {};
        // The same, black but for the accents of the arena's sets; empty without any.
        Image accents = {};
        Value form = {};
    };
    // Standing and two steps, from before to behind.
    Sheet walk();
    // A blow and a wound, from before and beside; then the fall.
    Sheet action(bool head_of_set);
    // Standing, from the front.
    Image front();
    // Head and shoulders from near by. Everybody keeps his face, by his name. Empty where none are drawn.
    Image near_by(std::string_view name) const;

    // --- What it is made of, open to tests.
    SpriteCell cell(const std::string& key, bool action, int row, int column, int wanted = 0);
    static void paste(Image& canvas, const Image& from, Area part, Point spot, Point to, double scale = 1);
    static void bridge(Image& canvas, const Image& boot, int left, int top);
    static void drop_slivers(Image& image, int ankle);
    static void drop_specks(Image& canvas, int top, Area area);

private:
    struct FeetPiece {
        Image image = {};
        std::vector<CellJoints::Foot> boxes = {};
    };

    const Value& _source(std::string_view key) const { return _table["sources"][key]; }
    const Value& _bare(int view) const { return _source(_table["base"].view())["walk"][0][view]; }
    int _bare_facing(int view) const;
    // How much larger the wearer was drawn than the body on which things were.
    double _scale(const CellJoints& wearer, int view) const;

    // `moment`: a blow from before or from the side, or a wound.
    Image _compose(SpriteCell torso, SpriteCell legs, SpriteCell head, int view, int moment = -1);
    void _head(Image& canvas, const SpriteCell& torso, const SpriteCell& head, int view) const;
    void _overlay(Image& canvas, const char* part, const std::string& item, int view, const SpriteCell& torso,
                  Point anchor, bool on_hips = false, bool masked = false) const;
    void _backpack(Image& canvas, const SpriteCell& torso, int view) const;
    void _held(Image& canvas, const SpriteCell& torso, int view, int moment);
    double _behind(const SpriteCell& torso, const Value& piece, int view, Point corner, double scale);
    bool _own_hands(Image& canvas, const SpriteCell& torso, int view);
    void _dress(Image& piece, const std::string& torso, bool own_hands);
    Colour _cloth(const std::string& torso);
    void _take_icon(Image& piece) const;

    std::optional<FeetPiece> _feet_piece(int view) const;
    Area _lay_feet(Image& canvas, FeetPiece piece, const SpriteCell& lower, const SpriteCell& torso, Point from,
                   Point to, double scale, int view) const;

    const Value _table;
    const wear_layers::LookParts _parts;
    std::optional<Colour> _cloth_colour;
};
