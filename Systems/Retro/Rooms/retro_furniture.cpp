/*
 * Fills a rectangle of the floor with furniture made of boxes. build() splits the rectangle into a
 * grid of cells, picks the function that shapes the kind, and calls it once for each cell with a
 * Unit to draw in and one shared Stuff of finishes. The shapes are written in shares of the piece,
 * from 0 to 1, with the front at v = 1; Unit turns them into metres and to the side they face, and
 * passes them to box(), which adds them to the batch. kind() comes before that, turning a free
 * label into a name that build() knows. Heights are in metres from the floor, and the one a shape
 * returns ends up in the Piece.
 */
#include "Systems/Retro/Rooms/retro_furniture.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Rooms/retro_furniture_unit.h"

namespace {

using Words = std::vector<std::string_view>;
using Face = RetroMeshBatch::Face;
using retro_furniture::Cell, retro_furniture::Form, retro_furniture::Stuff, retro_furniture::Unit;

// The first row with a matching word wins, so the order decides for labels that fit two: "display
// table" becomes a counter, "sofa bed" a bed.
const std::pair<Words, std::string_view> KINDS[] = {
    {{"кроват", "bed", "койк"}, "bed"},
    {{"диван", "sofa"}, "sofa"},
    {{"печь", "печк", "stove", "котёл", "boiler"}, "stove"},
    {{"стеллаж", "shelves", "полки"}, "shelves"},
    {{"шкаф", "wardrobe", "cupboard", "locker", "cabinet", "сервант", "картотек", "files", "стенку", "буфет"},
     "cabinet"},
    {{"прилав", "витрин", "counter", "display"}, "counter"},
    {{"стол", "desk", "table", "верстак", "bench", "пульт", "трюмо"}, "table"},
    {{"ящик", "сундук", "crate", "chest", "тумбоч", "чемодан", "trunk", "boxes"}, "crate"},
    {{"двигател", "engine", "станок", "machine", "lathe", "фюзеляж", "plane", "барабан", "щит"}, "machine"},
};

// What a solid without a telling label turns into, in turn.
const std::map<std::string_view, std::array<std::string_view, 3>> USUAL = {
    {"home", {"bed", "stove", "cabinet"}},       {"clinic", {"bed", "cabinet", "table"}},
    {"barracks", {"bed", "bed", "cabinet"}},     {"office", {"table", "cabinet", "shelves"}},
    {"shop", {"shelves", "shelves", "counter"}}, {"workshop", {"shelves", "machine", "table"}},
};

// The floor that one piece takes, for counting how many fit.
const std::map<std::string_view, Size> FOOTPRINTS = {
    {"bed", {1.6, 2.6}},     {"sofa", {2.5, 1.2}},    {"table", {2.8, 1.7}}, {"cabinet", {1.5, 1.2}},
    {"shelves", {2.4, 1.1}}, {"counter", {3.2, 1.3}}, {"crate", {1.5, 1.5}}, {"machine", {2.8, 2.8}},
};
// Its own depth, at the back of the place it got.
const std::map<std::string_view, double> STANDING = {{"cabinet", 0.62}, {"shelves", 0.5}};
// Measures of a piece that keeps its true size however large its cell is, and the free floor
// between two of them.
struct Lying {
    Size size, aisle;
};
const std::map<std::string_view, Lying> LYING = {{"bed", {{1, 2.05}, {0.9, 0.5}}}, {"sofa", {{2, 0.9}, {0.6, 0.8}}}};

// Upper rows of the strips of goods, in a picture 192 pixels tall.
constexpr double GOODS_ROWS[] = {2, 42, 79, 117, 154};
// Pixels, divided by the picture's height where they are used. The last strip ends at 154 + 33 =
// 187, still within the 192.
constexpr double GOODS_TALL = 33, GOODS_PICTURE = 192;

Colour hex(std::string_view colour) {
    return Colour::from_hex(colour);
}

// Shared by beds and sofas. The head is at v = 0 with the higher board, the foot at v = 1; in
// barracks a second bunk on posts is added above.
double lying(Unit& unit, const Stuff& stuff, std::string_view style, bool has_back) {
    const double eu = unit.eu(), ev = unit.ev();
    unit.legs(stuff.frame, 0.44);
    // Drawn in by 4 mm on each side, so that its faces don't lie in one plane with those of the
    // boards at head and foot and flicker.
    unit.part({eu, ev, 1 - 2 * eu, 1 - 2 * ev}, 0.38, 0.5, stuff.frame);
    unit.part({0.035, 0.05, 0.93, 0.9}, 0.5, 0.69, stuff.pillow);
    unit.part({0.025, 0.4, 0.95, 0.555}, 0.6, 0.71, stuff.cover);
    unit.part({0.07, 0.08, 0.86, 0.23}, 0.69, 0.79, stuff.pillow);
    unit.part({0, 0, 1, 0.055}, 0.4, 1.05, stuff.frame);
    unit.part({0, 0.945, 1, 0.055}, 0.4, 0.86, stuff.frame);
    if (has_back)
        unit.part({1.5 * eu, 0.045, 1 - 3 * eu, 0.16}, 0.6, 1.12, stuff.cover);
    if (style != "barracks")
        return 1.12;
    // The posts stand 3 mm out from the piece and end 4 mm short of the boards' inner faces, again
    // to keep faces out of a common plane.
    for (const double u : {-0.75 * eu, 0.95})
        for (const double v : {-0.75 * ev, 0.945 + ev})
            unit.part({u, v, 0.05 + 0.75 * eu, 0.055 - 0.25 * ev}, 0, 1.94, stuff.metal);
    unit.part({eu, ev, 1 - 2 * eu, 1 - 2 * ev}, 1.48, 1.58, stuff.metal);
    unit.part({0.035, 0.05, 0.93, 0.9}, 1.58, 1.76, stuff.cover);
    unit.part({0.07, 0.08, 0.86, 0.23}, 1.76, 1.84, stuff.pillow);
    return 1.94;
}

// The unnamed arguments are unused, but the signature has to match Form for the function to go
// into FORMS.
double bed(Unit& unit, const Stuff& stuff, std::string_view style, Cell, double) {
    return lying(unit, stuff, style, false);
}

double sofa(Unit& unit, const Stuff& stuff, std::string_view style, Cell, double) {
    return lying(unit, stuff, style, true);
}

// The returned height includes what lies on the table: 0.98 and not the 0.86 of the top itself.
double table(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    unit.legs(stuff.frame, 0.76);
    unit.part({0, 0, 1, 1}, 0.76, 0.86, stuff.table_top);
    unit.part({0.13, 0.75, 0.3, 0.2}, 0.54, 0.75, stuff.wood);
    unit.part({0.45, 0.32, 0.21, 0.3}, 0.86, 0.94, stuff.plain);
    unit.part({0.46, 0.3, 0.19, 0.3}, 0.94, 0.98, stuff.cloth);
    return 0.98;
}

// Built in layers towards the front: the body ends at 0.975, the leaves at 0.995 and the handles
// at 1. The body's dark front shows through the gap between the leaves.
double cabinet(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    const double eu = unit.eu(), ev = unit.ev();
    unit.part({0.03, 0.03, 0.94, 0.92}, 0, 0.08, stuff.dark);
    unit.part({0, 0, 1, 0.975}, 0.08, 2.12, stuff.skin, {{Side::south, {stuff.dark}}});
    for (const int leaf : {0, 1}) {
        // Each leaf shows one half of the door picture. Flipping mirrors v but not u, so from the
        // front of a flipped cabinet the western leaf is on the right, and the halves must change
        // places.
        Unit::Others front;
        if (stuff.doors)
            front = {{Side::south, {stuff.doors, {1, 1}, {(leaf == 1) != unit.flipped() ? 0.5 : 0, 0, 0.5, 1}}}};
        // The leaves run from eu to 0.5 - 0.5 eu and from 0.5 + 0.5 eu to 1 - eu, which leaves 4
        // mm between them.
        unit.part({eu + leaf * (0.5 - 0.5 * eu), 0.975, 0.5 - 1.5 * eu, 0.02}, 0.12, 2.06, stuff.skin, front);
        // Handles are modelled just where no picture of doors is there to show them.
        if (!stuff.doors)
            unit.part({0.455 + 0.065 * leaf, 0.995, 0.025, 0.005}, 0.95, 1.2, stuff.metal);
    }
    unit.part({-eu, -ev, 1 + 2 * eu, 1 + ev}, 2.12, 2.19, stuff.skin);
    return 2.19;
}

// Boards lie at 0.12, 0.77, 1.42 and 2.07 m between four posts. Workshops get boxes on them, other
// styles a strip of the goods picture.
double shelves(Unit& unit, const Stuff& stuff, std::string_view style, Cell cell, double) {
    constexpr int LEVELS = 4;
    constexpr double APART = 0.65;
    const double eu = unit.eu(), ev = unit.ev();
    for (const double u : {0.0, 0.95})
        for (const double v : {0.0, 0.94})
            unit.part({u, v, 0.05, 0.06}, 0, 2.22, stuff.metal);
    for (int level = 0; level < LEVELS; level++) {
        const double at = 0.12 + APART * level, board = at + 0.07;
        unit.part({eu, ev, 1 - 2 * eu, 1 - 2 * ev}, at, board, stuff.frame);
        // The topmost board stays empty.
        if (level == LEVELS - 1)
            continue;
        if (style == "workshop") {
            // High and low boxes take turns, and the cell shifts the pattern so that neighbouring
            // shelves differ.
            for (int i = 0; i < 3; i++)
                unit.part({0.08 + 0.3 * i, 0.13, 0.23, 0.74}, board,
                          at + ((cell.column + cell.row + i) % 2 != 0 ? 0.42 : 0.32), stuff.packing);
            continue;
        }
        // Moves on by one strip with each level, column and row: column 1, row 0, level 2 gives
        // strip 3, which starts at 117 / 192 = 0.61 of the picture.
        const double row = GOODS_ROWS[(cell.column + cell.row + level) % std::ssize(GOODS_ROWS)];
        const Face strip{stuff.goods, {1, 1}, {0.03, row / GOODS_PICTURE, 0.94, GOODS_TALL / GOODS_PICTURE}};
        unit.part({0.065, 0.12, 0.87, 0.76}, board, at + 0.52, stuff.packing,
                  {{Side::south, strip}, {Side::north, strip}});
    }
    return 2.22;
}

double stove(Unit& unit, const Stuff& stuff, std::string_view, Cell, double ceiling) {
    unit.part({0, 0, 1, 0.98}, 0, 1.3, stuff.brick);
    unit.part({0.12, 0.98, 0.48, 0.015}, 0.3, 0.9, stuff.iron);
    unit.part({0.2, 0.995, 0.3, 0.005}, 0.38, 0.74, stuff.dark);
    unit.part({0.12, 0.15, 0.7, 0.65}, 1.3, 1.35, stuff.iron);
    unit.part({0.64, 0.07, 0.24, 0.24}, 1.3, ceiling - 0.05, stuff.brick);
    return ceiling - 0.05;
}

double counter(Unit& unit, const Stuff& stuff, std::string_view style, Cell cell, double) {
    // Rows of a picture 128 high. Both strips end at 124, but a shop's begins higher up, at 36
    // instead of 78.
    const Rect strip = style == "shop" ? Rect{0, 36 / 128.0, 1, 88 / 128.0} : Rect{0, 78 / 128.0, 1, 46 / 128.0};
    unit.part({0, 0, 1, 1}, 0.05, 0.98, stuff.wood, {{Side::south, {stuff.counter_front, {1, 1}, strip}}});
    unit.part({0, 0, 1, 1}, 0.98, 1.1, stuff.dark_wood);
    // The first cell alone carries the till or the files. The others return the same height,
    // because build() keeps that of the last cell.
    if (cell.column + cell.row > 0)
        return 1.32;
    // Where nothing is sold, files lie in place of the till.
    if (style == "shop" || style == "workshop") {
        unit.part({0.05, 0.08, 0.22, 0.35}, 1.1, 1.32, stuff.iron,
                  {{Side::south, {stuff.till, {1, 1}, RetroMeshBatch::WHOLE}}});
        // Its roll of paper, and the sum for the customer.
        unit.part({0.08, 0.13, 0.05, 0.12}, 1.32, 1.36, stuff.plain);
        unit.part({0.15, 0.1, 0.1, 0.08}, 1.32, 1.4, stuff.dark);
        return 1.32;
    }
    unit.part({0.05, 0.12, 0.14, 0.42}, 1.1, 1.19, stuff.plain);
    unit.part({0.055, 0.14, 0.13, 0.4}, 1.19, 1.25, stuff.cloth);
    unit.part({0.22, 0.2, 0.1, 0.36}, 1.1, 1.115, stuff.plain);
    return 1.32;
}

double machine(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    unit.part({0, 0, 1, 1}, 0, 0.35, stuff.iron);
    unit.part({0.08, 0.08, 0.84, 0.84}, 0.35, 1.29, stuff.panel);
    // A thin plate over the body, whose top would otherwise show the panel picture too: box()
    // gives the top the same finish as the walls.
    unit.part({0.08, 0.08, 0.84, 0.84}, 1.29, 1.3, stuff.painted);
    unit.part({0.15, 0.15, 0.35, 0.45}, 1.3, 1.65, stuff.painted);
    // The last fin ends at 0.8, inside the body's edge at 0.92.
    for (int fin = 0; fin < 5; fin++)
        unit.part({0.64, 0.1 + 0.16 * fin, 0.28, 0.06}, 1.3, 1.42, stuff.iron);
    return 1.65;
}

// Also the shape for a kind that has no entry in FORMS, which is why "crate" isn't listed there.
double crate(Unit& unit, const Stuff& stuff, std::string_view, Cell, double) {
    unit.part({0, 0, 1, 1}, 0, 0.78, stuff.packing);
    unit.part({0, 0, 1, 1}, 0.78, 0.88, stuff.frame);
    for (const double u : {0.12, 0.82})
        unit.part({u, unit.ev(), 0.06, 1 - 2 * unit.ev()}, 0.87, 0.9, stuff.metal);
    return 0.9;
}

const std::map<std::string_view, Form> FORMS = {
    {"bed", bed},         {"sofa", sofa},   {"table", table},     {"cabinet", cabinet},
    {"shelves", shelves}, {"stove", stove}, {"counter", counter}, {"machine", machine},
};

// How many fit: across and down.
std::pair<int, int> count_of(std::string_view kind, Size room, bool sideways) {
    // At least one piece stands even where the floor is too small for it, and at most MOST each
    // way.
    constexpr int MOST = 8;
    const auto within = [&](double count) { return std::clamp(static_cast<int>(count), 1, MOST); };
    // So many pieces need one aisle fewer, hence the aisle added to the room: for beds in 5 m, (5
    // + 0.9) / (1 + 0.9) is 3.1, so three, which take 3 + 1.8 = 4.8 m.
    if (const auto lies = LYING.find(kind); lies != LYING.end()) {
        const auto& [size, aisle] = lies->second;
        return {within((room.x + aisle.x) / (size.x + aisle.x)), within((room.y + aisle.y) / (size.y + aisle.y))};
    }
    const auto known = FOOTPRINTS.find(kind);
    if (known == FOOTPRINTS.end())
        return {1, 1};
    const Size one = sideways ? Size{known->second.y, known->second.x} : known->second;
    // Rounded up, so these pieces shrink to fill the floor rather than leave a gap: 3 m take two
    // tables of 1.5 m, not one of 2.8.
    int across = within(std::ceil(room.x / one.x)), down = within(std::ceil(room.y / one.y));
    // Cabinets and shelves stand one deep, however deep the floor is.
    if (STANDING.contains(kind))
        (sideways ? across : down) = 1;
    return {across, down};
}

// Where it stands in its cell: against the back, or in the middle of its head's end.
Rect stand_of(std::string_view kind, const Rect& cell, bool sideways, bool flipped) {
    // Unit puts the head at the southern end when flipped, so the piece has to touch that end of
    // the cell.
    if (const auto lies = LYING.find(kind); lies != LYING.end()) {
        const Size size{std::min(lies->second.size.x, cell.width), std::min(lies->second.size.y, cell.height)};
        return {cell.center().x - size.x / 2, flipped ? cell.bottom() - size.y : cell.y, size.x, size.y};
    }
    const auto known = STANDING.find(kind);
    if (known == STANDING.end())
        return cell;
    const double deep = std::min(known->second, sideways ? cell.width : cell.height);
    // Turned but not flipped, the front looks west, so the back goes to the cell's eastern edge;
    // flipped, it is the other way round.
    if (sideways)
        return {flipped ? cell.x : cell.right() - deep, cell.y, deep, cell.height};
    return {cell.x, flipped ? cell.bottom() - deep : cell.y, cell.width, deep};
}

}

// The order of the assignments matters, since later finishes stand on earlier ones: pillow on
// plain, cover on cloth, till on metal, panel on painted, and skin, frame and table_top on
// several.
retro_furniture::Stuff::Stuff(std::string_view style, std::string_view its_goods) {
    const auto is_any = [style](const Words& styles) { return std::ranges::find(styles, style) != styles.end(); };
    const bool home = is_any({"home", "shop"});
    wood = retro_furniture::wood();
    dark_wood = RetroAssets::surface("sets/izba_log_floor", hex("#9c8c7a"));
    packing = RetroAssets::surface("crate");
    metal = retro_furniture::fabric("metal", RetroAssets::surface("sets/kiosk_garage_wall2", hex("#aab0a8")));
    iron = retro_furniture::fabric("iron", RetroAssets::surface("sets/kiosk_garage_wall2", hex("#5c5e5a")));
    painted = retro_furniture::fabric("painted_metal", RetroAssets::surface("sets/kiosk_garage_wall", hex("#b9c7b4")));
    enamel = retro_furniture::fabric("enamel_white", RetroAssets::surface("sets/kiosk_garage_wall", hex("#e4e9e6")));
    const auto paint = [](const Colour& colour) {
        return retro_furniture::fabric("paint", RetroAssets::surface("plaster", colour), colour);
    };
    plain = paint(hex("#d1cbb8"));
    pillow = retro_furniture::fabric("mattress_ticking", plain);
    cloth = paint(hex(style == "barracks" ? "#547264" : "#9b8a71"));
    cover = retro_furniture::fabric(home || style == "office" ? "quilt_home" : "blanket_wool", cloth);
    dark = RetroAssets::color(hex("#262c29"));
    brick = retro_furniture::fabric("stove_brick", RetroAssets::surface("sets/brick_village_wall2", hex("#e8e2d6")));
    // Goods that are asked for by name go before the style: "bread" looks for "goods_bread", while
    // an empty name in a shop looks for "goods_shop".
    goods = retro_furniture::fabric("goods_" + std::string(its_goods.empty() ? style : its_goods),
                                    RetroAssets::surface("shop_shelves"));
    counter_front = RetroAssets::surface("shop_counter");
    till = retro_furniture::fabric("till", metal);
    frame = is_any({"clinic", "barracks", "workshop"}) ? metal : wood;
    skin = style == "clinic"     ? enamel
           : style == "workshop" ? metal
           : home                ? RetroAssets::surface("sets/izba_log_floor", {0.86f, 0.53f, 0.28f})
                                 : painted;
    // May stay empty: in a clinic, and in a home or shop whose picture is missing. cabinet() tests
    // for that and draws handles instead.
    if (home)
        doors = retro_furniture::fabric("cabinet_wood_front", {});
    else if (style != "clinic")
        doors = retro_furniture::fabric("cabinet_metal_front", RetroAssets::surface("sets/kiosk_garage_door"));
    table_top = style == "clinic" ? enamel : wood;
    panel = retro_furniture::fabric("machine_panel", painted);
}

bool retro_furniture::contains_any(std::string_view text, const Words& words) {
    return std::ranges::any_of(words, [text](std::string_view word) { return text::holds(text, word); });
}

// Tries the pieces of certain rooms first, then the words in KINDS, and at last the style's usual
// pieces, so a telling label wins over the style.
std::string retro_furniture::kind(std::string_view label, std::string_view style, int variation) {
    if (room_piece(label).form)
        return std::string(label);
    for (const auto& [words, known] : KINDS)
        if (contains_any(label, words))
            return std::string(known);
    const auto usual = USUAL.find(style);
    const auto& list = usual == USUAL.end() ? USUAL.at("home") : usual->second;
    // Keeps the index within 0 to 2 for negative variations too: -1 gives 2, where a plain
    // remainder would give -1.
    return std::string(list[static_cast<size_t>((variation % 3 + 3) % 3)]);
}

// The tint goes to the picture alone; what stands in comes back as it was passed and must bring
// its own colour.
Finish retro_furniture::fabric(std::string_view name, const Finish& otherwise, const Colour& tint) {
    const std::string picture = "furniture/" + std::string(name);
    return Picture::exists(RetroAssets::texture_path(picture)) ? RetroAssets::surface(picture, tint) : otherwise;
}

Finish retro_furniture::wood() {
    return RetroAssets::surface("sets/izba_log_floor", hex("#d7c9b6"));
}

void retro_furniture::box(RetroMeshBatch& batch, const Rect& ground, double low, double high, const Finish& finish,
                          const std::vector<std::pair<Side, Face>>& others) {
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, {1, 1});
    sides.top = {finish, {1, 1}};
    // Named faces are set last, so they replace the common finish on their side.
    for (const auto& [side, face] : others)
        sides.of(side) = face;
    batch.box(ground, low, high, sides);
}

retro_furniture::Piece retro_furniture::build(RetroMeshBatch& batch, const Rect& ground, std::string_view kind,
                                              std::string_view style, double ceiling, std::string_view front,
                                              std::string_view goods) {
    constexpr double APART = 0.025;
    const RoomPiece own = room_piece(kind);
    // These kinds turn by the shape of their floor, when it is deeper than wide. Room pieces turn
    // by `front` instead, and the rest keep to the north-south line.
    const bool can_turn = kind == "cabinet" || kind == "shelves" || kind == "counter" || kind == "stove";
    const bool sideways = own.form ? front == "east" || front == "west" : can_turn && ground.height > ground.width;
    const bool flipped = front == (sideways ? "east" : "north");
    auto [across, down] = count_of(kind, ground.size(), sideways);
    // Room pieces stand in a row along their front. One more is squeezed in if at most a fifth of
    // its width is missing: 2.9 m with pieces of 1 m give three.
    if (own.form)
        (sideways ? down : across) =
            std::max(1, static_cast<int>((sideways ? ground.height : ground.width) / own.wide + 0.2));
    const auto known = FORMS.find(kind);
    const Form form = own.form ? own.form : known == FORMS.end() ? crate : known->second;
    const Stuff stuff(style, goods);
    const Size size{ground.width / across, ground.height / down};
    double height = 0;
    for (int row = 0; row < down; row++)
        for (int column = 0; column < across; column++) {
            Rect cell = Rect{ground.x + column * size.x, ground.y + row * size.y, size.x, size.y};
            // Nobody looks through a counter.
            if (kind != "counter")
                cell = cell.grown(-APART);
            Unit unit(batch, stand_of(kind, cell, sideways, flipped), sideways, flipped);
            // The last cell's height stays, so a shape has to return the same one for all cells of
            // a piece.
            height = form(unit, stuff, style, {column, row}, ceiling);
        }
    return {std::string(kind), std::string(style), ground, height, across * down};
}
