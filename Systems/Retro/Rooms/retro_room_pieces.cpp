// Furniture that tells what a room is for: an oven, cages, safes, a saw bench.
#include <map>

#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Rooms/retro_furniture_unit.h"

namespace {

using retro_furniture::Cell, retro_furniture::Stuff, retro_furniture::Unit;
using Face = RetroMeshBatch::Face;

// Passes the colour on twice, as a finish and as a plain colour, so painted parts share one fabric
// name and differ only by colour.
Finish paint(const Colour& colour) {
    return retro_furniture::fabric("paint", RetroAssets::color(colour), colour);
}
Finish brown() {
    return paint({0.8f, 0.66f, 0.46f});
}
Finish red() {
    return paint({0.7f, 0.27f, 0.21f});
}
Finish rubber() {
    return paint({0.2f, 0.2f, 0.2f});
}
Finish gold() {
    return paint({0.84f, 0.68f, 0.38f});
}
Face whole(const Finish& finish) {
    return {finish, {1, 1}, RetroMeshBatch::WHOLE};
}
// Takes the bare name of the picture, without folder or ending. The view is made a string first
// because a string_view can't be joined with +.
Face hung(std::string_view picture) {
    return whole(RetroAssets::cutout("Data/Art/Retro/decor/" + std::string(picture) + ".png"));
}
Finish front(std::string_view name, const Finish& otherwise) {
    return retro_furniture::fabric(name, otherwise);
}

// In a part's rectangle the numbers run from 0 to 1 over the piece, with the back at 0 and the
// front, its south side, at 1. The two numbers after it are the lower and the upper height. What a
// form returns is the height of its body, which thin things such as flues may pass.
double fridge(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    unit.part({0.05, 0.05, 0.9, 0.85}, 0, 0.08, stuff.dark);
    unit.part({0, 0, 1, 0.92}, 0.08, 1.62, stuff.enamel);
    // The door starts at 0.92, where the body ends, and reaches 0.98, where the handle starts.
    // Whoever changes one depth must move the others with it.
    unit.part({0.02, 0.92, 0.96, 0.06}, 0.12, 1.6, stuff.enamel);
    unit.part({0.08, 0.98, 0.05, 0.04}, 0.95, 1.25, stuff.metal);
    return 1.62;
}

// A baker's, with its mouth at the height of his hands.
double oven(Unit& unit, const Stuff& stuff, std::string_view, Cell, double ceiling) {
    // Left out of the lighting, so that the glow keeps its colour in a dark room.
    const Finish mouth({.tint = {1, 0.5f, 0.16f}, .lit = false});
    unit.part({0, 0, 1, 0.94}, 0, 1.75, stuff.brick);
    unit.part({0.04, 0.04, 0.92, 0.86}, 1.75, 1.95, stuff.brick);
    unit.part({0.14, 0.94, 0.72, 0.08}, 0.86, 0.94, stuff.iron);
    // Starts a little inside the brick, whose front is at 0.94, and ends at 0.955. The glow then
    // ends at 0.962, so each layer stands just before the last and no two fronts share a plane.
    unit.part({0.2, 0.935, 0.6, 0.02}, 0.94, 1.42, stuff.dark, {{Side::south, {stuff.dark}}});
    unit.part({0.27, 0.95, 0.46, 0.012}, 0.96, 1.16, mouth);
    unit.part({0.25, 0.94, 0.5, 0.03}, 0.2, 0.62, stuff.iron);
    // The flue stops 0.02 short of the ceiling so that their faces don't meet in one plane. It
    // needs a ceiling above 1.97, or its top would lie under its foot.
    unit.part({0.3, 0.1, 0.4, 0.4}, 1.95, ceiling - 0.02, stuff.brick);
    return 1.95;
}

double sacks(Unit& unit, const Stuff&, std::string_view, Cell cell, double) {
    const Finish cloth = brown();
    // Three sacks on the floor, 0.58 high in even columns and 0.64 in odd ones, so that
    // neighbouring cells don't look the same.
    for (const Point at : {Point{0.28, 0.3}, {0.74, 0.34}, {0.5, 0.74}})
        unit.drum(at, 0.24, 0, 0.58 + 0.06 * (cell.column % 2), cloth, 0.15);
    // Starts at the lower of the two heights. On the taller sacks it sinks in by 0.06, where a
    // start at 0.64 would leave it floating over the lower ones.
    unit.drum({0.5, 0.4}, 0.22, 0.58, 1.02, cloth, 0.14);
    return 1;
}

double barrels(Unit& unit, const Stuff& stuff, std::string_view, Cell cell, double) {
    // The column picks the colour, so a barrel looks the same each time the room is built. The
    // hoops below are 0.01 wider than the barrel, or they would vanish in it.
    unit.drum({0.5, 0.5}, 0.29, 0, 0.88, cell.column % 2 != 0 ? stuff.painted : red());
    unit.drum({0.5, 0.5}, 0.3, 0.28, 0.32, stuff.iron);
    unit.drum({0.5, 0.5}, 0.3, 0.58, 0.62, stuff.iron);
    return 0.88;
}

double tyres(Unit& unit, const Stuff& stuff, std::string_view, Cell cell, double) {
    // An even column gets three tyres and an odd one four.
    const int count = 3 + cell.column % 2;
    for (int i = 0; i < count; i++) {
        // Each tyre is 0.21 high and the next starts 0.23 up, which leaves a dark line between
        // them. Every other one is pushed aside by 0.03 so that the pile looks loose.
        unit.drum({0.5 + 0.03 * (i % 2), 0.5}, 0.34, 0.23 * i, 0.23 * i + 0.21, rubber());
        // The hole is only a dark disc that stands 0.005 above the tyre. Set level with it, the
        // two tops would flicker.
        unit.drum({0.5 + 0.03 * (i % 2), 0.5}, 0.18, 0.23 * i + 0.2, 0.23 * i + 0.215, stuff.dark);
    }
    return 0.23 * count;
}

double guns(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    unit.part({0, 0, 1, 1}, 0, 0.55, stuff.packing);
    unit.part({0, 0, 1, 0.3}, 0.55, 2.1, stuff.dark_wood);
    // Two boards of the same height, 0.68, one above the other. Only the side toward the room gets
    // the picture; the edges stay plain wood.
    unit.part({0.03, 0.3, 0.94, 0.03}, 0.62, 1.3, stuff.dark_wood, {{Side::south, hung("rifles")}});
    unit.part({0.03, 0.3, 0.94, 0.03}, 1.36, 2.04, stuff.dark_wood, {{Side::south, hung("rifles")}});
    return 2.1;
}

double safe(Unit& unit, const Stuff& stuff, std::string_view, Cell cell, double) {
    // The door, the dial and the upper hinge all follow from this height. At 1.1 the door ends at
    // 1.02, the dial sits at 0.605 and the upper hinge starts at 0.8; at 1.55 these are 1.47,
    // 0.8525 and 1.25.
    const double high = cell.column % 2 != 0 ? 1.1 : 1.55;
    unit.part({0, 0, 1, 0.92}, 0, high, stuff.painted);
    unit.part({0.07, 0.92, 0.86, 0.05}, 0.1, high - 0.08, stuff.metal);
    unit.roll({0.5, 1}, 0.11, high * 0.55, 0.05, gold(), true);
    for (const double low : {0.22, high - 0.3})
        unit.part({0.02, 0.9, 0.08, 0.08}, low, low + 0.12, stuff.iron);
    return high;
}

double cage(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    constexpr double HIGH = 1.25;
    constexpr int BARS = 9;
    unit.part({0, 0, 1, 1}, 0, 0.12, stuff.wood);
    unit.part({0.06, 0.06, 0.88, 0.86}, 0.12, 0.18, brown());
    unit.drum({0.3, 0.7}, 0.11, 0.18, 0.24, stuff.enamel, 0.13);
    // The bars spread over 0.97 in eight steps, so the first stands at 0.01 and the last at 0.98.
    // With its width of 0.018 the last one ends at 0.998, still within the piece.
    for (int i = 0; i < BARS; i++)
        unit.part({0.01 + 0.97 * i / (BARS - 1), 0.97, 0.018, 0.018}, 0.12, HIGH, stuff.metal);
    // Neighbours share a wall.
    unit.part({0.98, 0.03, 0.02, 0.94}, 0.12, HIGH, stuff.wood);
    unit.part({0, 0, 1, 1}, HIGH, HIGH + 0.06, stuff.wood);
    return HIGH + 0.06;
}

double slots(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    // The look is taken out, changed and made into a new finish, so the one that front() hands out
    // isn't touched and stays lit for others.
    const Finish face = front("slot_machine", stuff.panel).copy();
    FinishLook look = face.look();
    look.lit = false;
    const Finish shining(look);
    unit.part({0.04, 0.1, 0.92, 0.85}, 0, 0.7, stuff.dark_wood);
    unit.part({0.04, 0.1, 0.92, 0.6}, 0.7, 1.75, red(), {{Side::south, whole(shining)}});
    // The lever reaches 0.02 past the right edge of the piece. Its knob is centred on the lever's
    // depth, 0.53, and starts at its upper end, 1.35.
    unit.part({0.98, 0.5, 0.04, 0.06}, 0.95, 1.35, stuff.metal);
    unit.drum({1, 0.53}, 0.045, 1.35, 1.44, red());
    return 1.75;
}

// A table for cards, with chips and a wheel.
double roulette(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    unit.part({0.2, 0.25, 0.12, 0.5}, 0, 0.7, stuff.dark_wood);
    unit.part({0.68, 0.25, 0.12, 0.5}, 0, 0.7, stuff.dark_wood);
    unit.part({0, 0, 1, 1}, 0.7, 0.82, stuff.dark_wood);
    // The cloth begins inside the table top, which ends at 0.82, so only 0.01 of it shows. The
    // wheel and the chips stand on its upper face at 0.83.
    unit.part({0.04, 0.07, 0.92, 0.86}, 0.8, 0.83, paint({0.2f, 0.56f, 0.36f}));
    unit.drum({0.2, 0.5}, 0.27, 0.83, 0.9, stuff.dark_wood);
    unit.drum({0.2, 0.5}, 0.06, 0.9, 0.97, gold(), 0.02);
    // Stacks of chips in three heights and three rows by i % 3: the third, at i = 2, stands at
    // 0.68, 0.54 and reaches 0.9.
    for (int i = 0; i < 5; i++)
        unit.drum({0.5 + 0.09 * i, 0.3 + 0.12 * (i % 3)}, 0.035, 0.83, 0.86 + 0.02 * (i % 3),
                  i % 2 != 0 ? red() : gold());
    return 0.97;
}

double television(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    // Starts at 0.1 because the legs below it are that high; the two numbers belong together.
    unit.part({0, 0, 1, 1}, 0.1, 0.6, stuff.skin);
    unit.legs(stuff.dark_wood, 0.1);
    unit.part({0.14, 0.15, 0.72, 0.7}, 0.6, 1.1, stuff.dark_wood);
    unit.part({0.18, 0.85, 0.48, 0.02}, 0.65, 1.05, paint({0.3f, 0.42f, 0.42f}));
    unit.part({0.72, 0.85, 0.06, 0.03}, 0.9, 0.97, stuff.metal);
    return 1.1;
}

double radio(Unit& unit, const Stuff& stuff, std::string_view, Cell cell, double) {
    unit.part({0, 0, 1, 0.94}, 0, 1.95, stuff.painted);
    // Three panels of 0.52 with gaps of 0.06: 0.18 to 0.7, 0.76 to 1.28 and 1.34 to 1.86, which
    // leaves a rim under the top at 1.95.
    for (int i = 0; i < 3; i++)
        unit.part({0.06, 0.94, 0.88, 0.02}, 0.18 + 0.58 * i, 0.7 + 0.58 * i, stuff.panel,
                  {{Side::south, whole(stuff.panel)}});
    // Only even columns carry the aerial. It isn't counted in the height returned.
    if (cell.column % 2 == 0)
        unit.drum({0.5, 0.4}, 0.015, 1.95, 2.6, stuff.metal);
    return 1.95;
}

double saw(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    for (const double u : {0.06, 0.5, 0.9})
        for (const double v : {0.12, 0.8})
            unit.part({u, v, 0.04, 0.08}, 0, 0.74, stuff.iron);
    unit.part({0, 0.08, 1, 0.84}, 0.74, 0.84, stuff.wood);
    unit.part({0.42, 0.3, 0.16, 0.4}, 0.2, 0.7, red());
    // The blade's middle is at 0.92 and its radius 0.42, so it cuts through the table and its top
    // is at 1.34, the height returned.
    unit.roll({0.5, 0.5}, 0.42, 0.92, 0.012, stuff.metal, true);
    // The log's middle is its radius, 0.17, above the table top at 0.84, so it just rests there. A
    // thicker log must be raised by as much.
    unit.roll({0.24, 0.62}, 0.17, 1.01, 1.7, RetroAssets::surface("props_bark"));
    unit.part({0.55, 0.62, 0.42, 0.2}, 0.84, 0.9, stuff.wood);
    return 1.34;
}

double planks(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    // Each layer takes 0.16: a batten of 0.03, a gap of 0.01, boards of 0.11 and another gap. The
    // sixth ends at 0.8 + 0.15 = 0.95, which is the height returned.
    for (int i = 0; i < 6; i++) {
        unit.part({0.04, 0.06, 0.92, 0.88}, 0.16 * i, 0.16 * i + 0.03, stuff.dark_wood);
        // Layers shift by 0, 0.01 or 0.02 to look stacked by hand. With a width of 0.97 the
        // furthest still ends at 0.99.
        unit.part({0.01 * (i % 3), 0.02, 0.97, 0.94}, 0.16 * i + 0.04, 0.16 * i + 0.15, stuff.wood);
    }
    return 0.95;
}

double folding_screen(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    for (int i = 0; i < 3; i++) {
        // The three leaves start at 0.02, 0.35 and 0.68, and the middle one stands further
        // forward, which makes the fold. The last post ends at 0.98.
        const double u = 0.02 + 0.33 * i, v = i % 2 != 0 ? 0.5 : 0.2;
        // Between its posts and behind their faces: equal places would flicker.
        unit.part({u + 0.02, v + 0.01, 0.26, 0.06}, 0.22, 1.68, stuff.enamel);
        unit.part({u, v, 0.02, 0.08}, 0, 1.75, stuff.metal);
        unit.part({u + 0.28, v, 0.02, 0.08}, 0, 1.75, stuff.metal);
    }
    return 1.75;
}

double heater(Unit& unit, const Stuff& stuff, std::string_view, Cell, double ceiling) {
    const Finish fire({.tint = {1, 0.46f, 0.14f}, .lit = false});
    unit.part({0.06, 0.1, 0.88, 0.82}, 0, 0.5, stuff.brick);
    // The boiler's middle is at 1.4 and its radius 0.95, so it sinks into the brick base and its
    // top is at 2.35, the height returned.
    unit.roll({0.5, 0.46}, 0.95, 1.4, 2.3, stuff.iron, true);
    unit.part({0.2, 0.9, 0.6, 0.05}, 0.55, 2.1, stuff.metal);
    unit.part({0.34, 0.95, 0.32, 0.02}, 0.75, 1.2, stuff.dark);
    unit.part({0.4, 0.972, 0.2, 0.006}, 0.82, 1.04, fire);
    for (const double u : {0.32, 0.64})
        unit.roll({u, 0.97}, 0.12, 1.7, 0.05, stuff.enamel, true);
    // Begins at 2.2, inside the boiler, since a flue that started at the crown's height would show
    // a gap where the round top falls away.
    unit.drum({0.5, 0.3}, 0.22, 2.2, ceiling, stuff.metal);
    unit.drum({0.12, 0.2}, 0.09, 0, ceiling, red());
    return 2.35;
}

// A drum with flanges that lies in two saddles, and a red wheel on its axle.
double pump(Unit& unit, const Stuff& stuff, std::string_view, Cell, double ceiling) {
    const Finish sheets = RetroAssets::surface("sheet_metal", {0.62f, 0.74f, 0.72f});
    unit.part({0.05, 0.1, 0.9, 0.8}, 0, 0.3, RetroAssets::surface("plaster"));
    // The lowest point of the drum is 0.85 - 0.45 = 0.4, a little above the base. The saddles
    // below reach up to 0.6 and so hold it on both sides.
    unit.roll({0.35, 0.5}, 0.45, 0.85, 1.2, sheets);
    for (const double u : {0.15, 0.35, 0.55})
        unit.roll({u, 0.5}, 0.49, 0.85, 0.07, stuff.iron);
    for (const double u : {0.22, 0.44})
        unit.part({u, 0.3, 0.05, 0.4}, 0.3, 0.6, stuff.iron);
    unit.roll({0.68, 0.5}, 0.07, 0.95, 0.9, stuff.metal);
    // The wheel comes down to 0.95 - 0.62 = 0.33 and clears the base at 0.3 by just 0.03, so a
    // larger one needs a higher axle.
    unit.roll({0.8, 0.5}, 0.62, 0.95, 0.14, red());
    unit.roll({0.8, 0.5}, 0.16, 0.95, 0.26, stuff.iron);
    unit.part({0.74, 0.44, 0.02, 0.12}, 0.3, 0.95, stuff.iron);
    unit.part({0.25, 0.3, 0.2, 0.4}, 1.25, 1.55, stuff.panel);
    unit.drum({0.15, 0.2}, 0.14, 0, ceiling, sheets);
    return 1.6;
}

double plant(Unit& unit, const Stuff&, std::string_view, Cell cell, double) {
    unit.drum({0.5, 0.5}, 0.14, 0, 0.3, paint({0.86f, 0.48f, 0.3f}), 0.19);
    const Face leaves =
        whole(RetroAssets::cutout(RetroAssets::sprite_path(cell.column % 2 != 0 ? "bush_4" : "bush_1")));
    const Face none;
    // Two sheets cross at right angles in the middle of the pot, so leaves show from the south and
    // from the east. The broad faces of a sheet lie only 0.001 apart; one has the picture and the
    // other gets an empty face.
    unit.part({0, 0.5, 1, 0.001}, 0.28, 1.32, leaves.finish,
              {{Side::south, leaves}, {Side::north, none}, {Side::west, none}, {Side::east, none}});
    unit.part({0.5, 0, 0.001, 1}, 0.28, 1.32, leaves.finish,
              {{Side::east, leaves}, {Side::north, none}, {Side::west, none}, {Side::south, none}});
    return 1.32;
}

// A long seat.
double pew(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    for (const double u : {0.05, 0.89})
        unit.part({u, 0.1, 0.06, 0.8}, 0, 0.42, stuff.dark_wood);
    unit.part({0, 0, 1, 1}, 0.42, 0.47, stuff.wood);
    // Leaves an open strip between the seat at 0.47 and the back rest at 0.56.
    unit.part({0, 0, 1, 0.08}, 0.56, 0.9, stuff.wood);
    return 0.9;
}

// Large pots on a range.
double kitchen(Unit& unit, const Stuff& stuff, std::string_view, Cell cell, double) {
    unit.part({0, 0, 1, 1}, 0, 0.86, stuff.enamel);
    unit.part({0.1, 1, 0.8, 0.02}, 0.15, 0.6, stuff.metal);
    unit.part({0, 0, 1, 1}, 0.86, 0.9, stuff.iron);
    unit.drum({0.32, 0.4}, 0.2, 0.9, 1.25, stuff.metal);
    // The second pot changes with the column, while the height returned stays that of the first.
    unit.drum({0.74, 0.6}, 0.15, 0.9, cell.column % 2 != 0 ? 1.3 : 1.12, red());
    return 1.25;
}

double showcase(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    const Finish velvet = paint({0.4f, 0.2f, 0.42f});
    unit.part({0, 0, 1, 1}, 0, 0.8, stuff.dark_wood);
    unit.part({0.05, 0.08, 0.9, 0.84}, 0.8, 0.84, velvet);
    // Two staggered rows of jewels. The first and the fourth are enamel and the others gold.
    for (int i = 0; i < 6; i++)
        unit.drum({0.14 + 0.145 * i, i % 2 != 0 ? 0.66 : 0.34}, 0.035, 0.84, 0.9, i % 3 != 0 ? gold() : stuff.enamel,
                  0.005);
    for (const double u : {0.0, 0.97})
        for (const double v : {0.0, 0.94})
            unit.part({u, v, 0.03, 0.06}, 0.8, 1.15, gold());
    return 1.15;
}

// Files and books from the floor to where nobody reaches, seen from both sides.
double bookcase(Unit& unit, const Stuff& stuff, std::string_view, Cell cell, double) {
    constexpr int LEVELS = 5;
    constexpr double APART = 0.46, STRIP = 33 / 192.0;
    // Where each strip of files starts in the picture, counted in 192nds of its height. A strip is
    // 33 of them high, so the first covers 2 to 35 and the last 154 to 187, and none runs into the
    // next.
    constexpr double ROWS[] = {2 / 192.0, 42 / 192.0, 79 / 192.0, 117 / 192.0, 154 / 192.0};
    const Finish files = retro_furniture::fabric("goods_office", stuff.goods);
    for (const double u : {0.0, 0.97})
        unit.part({u, 0, 0.03, 1}, 0, 0.08 + LEVELS * APART + 0.04, stuff.skin);
    // Goes one past the last row of files: six boards hold five rows, and the sixth round sets
    // only the top board.
    for (int level = 0; level <= LEVELS; level++) {
        const double at = 0.08 + level * APART;
        // The lowest board is thicker and goes down to the floor, from 0 to 0.12. The others are
        // 0.04 thick, such as 0.54 to 0.58 for the second.
        unit.part({0.03, 0, 0.94, 1}, at - (level > 0 ? 0 : 0.08), at + 0.04, stuff.skin);
        if (level == LEVELS)
            break;
        // Half the picture's width, from one of three starts, and one of five rows, so that cases
        // side by side differ. Column 1 at level 2 gets start 0 and the row at 154. The column
        // must not be negative, since the remainder would then point before the array.
        const Face strip{
            files, {1, 1}, {0.25 * ((cell.column + level) % 3), ROWS[(level + 2 * cell.column) % 5], 0.5, STRIP}};
        unit.part({0.03, 0.06, 0.94, 0.88}, at + 0.04, at + APART - 0.02, stuff.dark,
                  {{Side::south, strip}, {Side::north, strip}});
    }
    return 0.08 + LEVELS * APART + 0.04;
}

struct Named {
    retro_furniture::Form form;
    double wide;
};
// The keys are views of literals and so stay valid for the whole run. The table is filled at
// program start, so room_piece must not be called from the start-up code of another file.
const std::map<std::string_view, Named> PIECES = {
    {"fridge", {fridge, 0.7}},
    {"oven", {oven, 3}},
    {"sacks", {sacks, 1}},
    {"barrels", {barrels, 0.66}},
    {"tyres", {tyres, 0.75}},
    {"guns", {guns, 1.7}},
    {"safe", {safe, 0.85}},
    {"cage", {cage, 1.3}},
    {"slots", {slots, 0.75}},
    {"roulette", {roulette, 3}},
    {"television", {television, 2}},
    {"radio", {radio, 0.7}},
    {"saw", {saw, 4}},
    {"planks", {planks, 4}},
    {"folding screen", {folding_screen, 2}},
    {"heater", {heater, 3}},
    {"pump", {pump, 3}},
    {"plant", {plant, 0.9}},
    {"pew", {pew, 2.2}},
    {"kitchen", {kitchen, 0.9}},
    {"showcase", {showcase, 1.4}},
    {"bookcase", {bookcase, 1.1}},
};

}

// The label must match a key exactly, as in "folding screen" with its space. An unknown one gives
// a default RoomPiece, not an error.
retro_furniture::RoomPiece retro_furniture::room_piece(std::string_view label) {
    const auto known = PIECES.find(label);
    return known == PIECES.end() ? RoomPiece() : RoomPiece{known->second.form, known->second.wide};
}

// On counters --------------------------------------------------------------------------------------------------------

namespace {

// Small round things around a spot.
class Tray {
public:
    Tray(RetroMeshBatch& batch, Point at, double height) : _batch(batch), _at(at), _height(height) {}

    // Heights count from the tray's own. A cylinder is placed by its middle, hence the half sum: a
    // lid from 0.17 to 0.19 on a counter of 0.9 has its middle at 1.08. A negative top means
    // straight sides, and 0 gives a point. The underside is left out because it stands on
    // something.
    void round(Point off, double radius, double low, double high, const Finish& finish, double top = -1) {
        _batch.mesh(finish,
                    shapes::cylinder({.bottom = radius,
                                      .top = top < 0 ? radius : top,
                                      .height = high - low,
                                      .sides = 7,
                                      .lower_end = false}),
                    Transform3::shift(raised(_at + off, _height + (low + high) / 2)));
    }
    // Scales a ball of radius 1 first and shifts it afterwards; the other way round, the shift
    // would be scaled too. The middle lies at 0.8 of its half height, so the lowest fifth of that
    // sinks into the counter and it looks as if it rests there.
    void ball(Point off, Point3 half, const Finish& finish) {
        _batch.mesh(finish, shapes::sphere(1, 8, 5),
                    Transform3::shift(raised(_at + off, _height + half.y * 0.8)) * Transform3::scale(half));
    }
    // The offset names the middle of the box, not its corner.
    void box(Point off, Size size, double low, double high, const Finish& finish) {
        retro_furniture::box(_batch, {_at + off - size / 2, size}, _height + low, _height + high, finish);
    }

private:
    // Only borrowed: the batch must outlive the tray.
    RetroMeshBatch& _batch;
    Point _at;
    double _height;
};

void scales(Tray& tray) {
    tray.box({}, {0.3, 0.24}, 0, 0.1, paint({0.55f, 0.68f, 0.7f}));
    tray.box({0, -0.02}, {0.06, 0.05}, 0.1, 0.34, paint({0.55f, 0.68f, 0.7f}));
    // The left pan hangs 0.03 lower than the right one, as if something lay in it.
    tray.round({-0.11, 0}, 0.12, 0.17, 0.2, gold(), 0.14);
    tray.round({0.11, 0}, 0.12, 0.2, 0.23, gold(), 0.14);
}

void loaves(Tray& tray) {
    const Finish crust = paint({0.74f, 0.53f, 0.32f});
    // Two rows, 0.14 apart, which clears the loaves' depth of 0.13. Within a row they are 0.2
    // apart but 0.22 long, so they press into each other a little.
    for (int i = 0; i < 5; i++)
        tray.ball({-0.2 + 0.1 * i, 0.14 * (i % 2) - 0.07}, {0.11, 0.055, 0.065}, crust);
}

void jars(Tray& tray) {
    const Finish pickles = paint({0.5f, 0.56f, 0.33f}), jam = paint({0.6f, 0.25f, 0.21f});
    for (int i = 0; i < 4; i++) {
        tray.round({-0.2 + 0.13 * i, 0.05 * (i % 2)}, 0.05, 0, 0.17, i % 2 != 0 ? jam : pickles);
        tray.round({-0.2 + 0.13 * i, 0.05 * (i % 2)}, 0.052, 0.17, 0.19, gold());
    }
}

void mugs(Tray& tray) {
    const Finish clay = paint({0.9f, 0.86f, 0.76f}), tea = paint({0.36f, 0.2f, 0.11f});
    for (int i = 0; i < 5; i++) {
        const Point at{-0.22 + 0.11 * i, 0.12 * (i % 2) - 0.06};
        tray.round(at, 0.04, 0, 0.1, clay, 0.045);
        // The mug is a closed cylinder, so the tea is a thin disc on top of it, narrower than the
        // mug to leave a rim of clay.
        tray.round(at, 0.036, 0.1, 0.102, tea);
        tray.box(at + Point{0.055, 0}, {0.024, 0.014}, 0.03, 0.08, clay);
    }
}

void bottles(Tray& tray) {
    // This brown is a local finish and hides the function of the same name.
    const Finish green = paint({0.3f, 0.42f, 0.33f}), brown = paint({0.45f, 0.31f, 0.21f});
    for (int i = 0; i < 4; i++) {
        const Finish& own = i % 2 != 0 ? brown : green;
        tray.round({-0.18 + 0.12 * i, 0.08 * (i % 2)}, 0.038, 0, 0.19, own, 0.034);
        tray.round({-0.18 + 0.12 * i, 0.08 * (i % 2)}, 0.014, 0.19, 0.3, own);
    }
}

void jewels(Tray& tray) {
    tray.box({}, {0.5, 0.3}, 0, 0.05, paint({0.38f, 0.25f, 0.4f}));
    const Finish ruby = red();
    for (int i = 0; i < 6; i++)
        tray.round({-0.2 + 0.08 * i, 0.07 * (i % 2) - 0.035}, 0.022, 0.05, 0.085, i % 3 != 0 ? gold() : ruby, 0.004);
}

void ammo(Tray& tray) {
    const Finish olive = paint({0.42f, 0.48f, 0.32f});
    tray.box({-0.12, 0}, {0.26, 0.18}, 0, 0.14, olive);
    tray.box({0.14, 0.04}, {0.2, 0.14}, 0, 0.09, olive);
    // The cartridges stand on the smaller box, whose top is at 0.09; their places from 0.08 to
    // 0.185 keep them within it.
    for (int i = 0; i < 4; i++)
        tray.round({0.08 + 0.035 * i, 0.03}, 0.012, 0.09, 0.15, gold(), 0.004);
}

void lamp(Tray& tray) {
    tray.round({}, 0.08, 0, 0.02, gold());
    tray.round({}, 0.012, 0.02, 0.34, gold());
    // The shade begins at 0.3, below the end of the stem at 0.34, and so hides it.
    tray.round({}, 0.13, 0.3, 0.42, paint({0.27f, 0.44f, 0.36f}), 0.05);
}

const std::map<std::string_view, void (*)(Tray&)> SET_OUT = {
    {"scales", scales},   {"loaves", loaves}, {"jars", jars}, {"mugs", mugs},
    {"bottles", bottles}, {"jewels", jewels}, {"ammo", ammo}, {"lamp", lamp}};

}

// A name that isn't in the table sets out nothing. The tray lives only for this call, so the
// functions in the table must not keep it.
void retro_furniture::set_out(RetroMeshBatch& batch, std::string_view things, Point at, double height) {
    const auto known = SET_OUT.find(things);
    if (known == SET_OUT.end())
        return;
    Tray tray(batch, at, height);
    known->second(tray);
}
