// Clothes, each drawn for itself on one and the same body, so that the game can dress people in anything: their joints
// are spots of that body, and nothing is ever scaled. Of all three brushes the looks are those of figure/person.h.
//   wear sheet   jackets and trousers: the body from five sides as it stands and in two steps, then a blow and a wound.
//                only: "coat", "legs", or nothing for the bare body; slot: where it is worn; set: the piece of a set
//                that counts as its jacket
//   wear fall    how somebody in a jacket (`of`) falls
//   wear things  all things of one kind below each other, each from five sides: `part` and `slot`, and looks in
//   `things`.
//                Boots have `boot` {of, high, thick, sole, cuff}; weapons `pose` (see HOLDS) and in_hand; accent: the
//                colour of parts that glow when a set of the arena is whole
//   wear whole   somebody drawn in one piece, from five sides, to compare with the same one put together: `worn` by
//   slot,
//                and `holds`, a kind of weapon
//   wear list    the table by which the game finds all of it; gloves: their colours
#include <array>
#include <cmath>

#include "Platform/Core/json.h"
#include "Tools/Art/Brushes/figure/limbs.h"
#include "Tools/Art/Brushes/figure/person.h"
#include "Tools/Art/Brushes/wear_portrait.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/brush.h"

namespace {

using person::Layer;
using person::Posture;

constexpr const char* TABLE = "Tools/Art/Recipes/wardrobe.json";
constexpr const char* BODY = "body";

// Of the standing body's picture, in pixels; it stands in the middle, on this row.
constexpr int WIDE = 48, TALL = 92, GROUND = 88, LYING_WIDE = 100, LYING_TALL = 84, FALLS = 4;
// Pixels a centimetre, and degrees from which one sees it.
constexpr float SCALE = 1 / 2.1f, ABOVE = 7, FAR_ABOVE = 22;
constexpr std::array<float, 5> TURNS = {0, 45, 90, 135, 180};
const Value FACING = Value::list({0, 1, 1, 1, 0});

// Centimetres: where necks begin and jackets end, and how far the middle of a sole lies before the ankle.
constexpr float NECK = 63, HEM = 76, SOLE = 6.5f;
// Half of a head's width, in pixels.
constexpr int HEAD = 8;
// The alpha by which the game knows what takes a colour from whoever wears it.
constexpr uint8_t ACCENT = 251, HANDS = 253, SLEEVES = 254;
// Icons of blades are larger than what was drawn in the hand.
constexpr int BLADE_ROOM = 12;

enum class Does : uint8_t { stands, steps, steps_on, strikes, hurts };

struct Cell {
    Does does;
    int view;
    Area at;
};

Area area_of(int column, int row) {
    return {column * WIDE, row * TALL, WIDE, TALL};
}

std::vector<Cell> walk_cells() {
    std::vector<Cell> all;
    for (int row = 0; row < 3; row++)
        for (int view = 0; view < 5; view++)
            all.push_back({static_cast<Does>(row), view, area_of(view, row)});
    return all;
}

std::vector<Cell> action_cells() {
    return {{Does::strikes, 0, area_of(0, 3)},
            {Does::strikes, 2, area_of(1, 3)},
            {Does::hurts, 0, area_of(2, 3)},
            {Does::hurts, 2, area_of(3, 3)}};
}

// The back never leans and the elbows stay beside it: packs, lamps and arms fit whatever the legs do. Blows and wounds
// turn the shoulders, by degrees, while the face stays ahead.
Posture posture(Does does) {
    Posture own = {.left_foot = {10, 8, 2}, .right_foot = {-10, 8, -2}, .elbows = Posture::Elbows::last};
    const auto feet = [&own](float down, float wide, float left, float right) {
        own.hips.y -= down;
        own.left_foot = {wide, 8, left};
        own.right_foot = {-wide, 8, right};
    };
    if (does == Does::steps)
        feet(2.1f, 8, 20, -20);
    else if (does == Does::steps_on)
        feet(2.1f, 8, -20, 20);
    else if (does == Does::strikes)
        feet(4.2f, 11, 20, -16);
    else if (does == Does::hurts)
        feet(6.3f, 10, 8, -14);
    own.turn = does == Does::strikes ? -24.0f : does == Does::hurts ? 20.0f : 0;
    own.look = -own.turn / 2;
    return own;
}

// Where the hands are, from the middle of the shoulders, and where the weapon points, if not from hand to hand.
struct Hold {
    std::string_view pose;
    Does does;
    Spot3 left, right, points = {};
};
// Long guns are carried upright, past the shoulder, and pistols beside the thigh: so both are seen from behind, too.
constexpr Hold HOLDS[] = {
    {"hang", Does::stands, {23, -48, 10}, {-23, -48, 0}},
    {"hang", Does::strikes, {15, -12, 24}, {-14, -17, 14}},
    {"hang", Does::hurts, {7, -34, 18}, {-26, -46, 10}},
    {"long", Does::stands, {6, -15, 17}, {-12, -33, 9}},
    {"long", Does::strikes, {9, -18, 18}, {-13, -21, 7}},
    {"long", Does::hurts, {7, -34, 18}, {-22, -44, 10}, {0.1f, -0.5f, 0.85f}},
    {"short", Does::stands, {3, -35, 17}, {-19, -40, 6}},
    {"short", Does::strikes, {9, -18, 18}, {-13, -21, 7}},
    {"short", Does::hurts, {7, -34, 18}, {-22, -44, 10}, {0.1f, -0.5f, 0.85f}},
    {"pistol", Does::stands, {23, -48, 10}, {-28, -43, 9}, {-0.3f, -0.7f, 0.6f}},
    {"pistol", Does::strikes, {0, -15, 25}, {-6, -13, 24}, {0.7f, 0.05f, 0.7f}},
    {"pistol", Does::hurts, {7, -34, 18}, {-24, -45, 12}, {0.3f, -0.6f, 0.7f}},
    {"raised", Does::stands, {23, -48, 10}, {-24, -36, 15}},
    {"raised", Does::strikes, {25, -45, -8}, {-27, -14, 10}, {-0.1f, 0.45f, 0.87f}},
    {"raised", Does::hurts, {7, -34, 18}, {-27, -45, 12}, {-0.4f, -0.4f, 0.8f}},
};

const Hold& hold(std::string_view pose, Does does) {
    return *std::ranges::find_if(HOLDS, [&](const Hold& own) { return own.pose == pose && own.does == does; });
}

const Value& sheet_of(std::string_view name, Materials& materials) {
    return materials.json(TABLE)[0]["rows"][name];
}

Stand trunk(const Posture& own) {
    return Stand().moved(own.hips).turned(own.turn, -own.lean, own.tilt);
}

struct Dressed {
    Solids solids;
    std::vector<Layer> layers;
    Colour accent;
    // Where arms end.
    std::vector<Spot3> elbows = {};

    uint8_t mark(uint16_t stuff) const {
        const Stuff& own = solids.stuffs[stuff];
        return layers[stuff] == Layer::sleeves    ? SLEEVES
               : layers[stuff] == Layer::hands    ? HANDS
               : own.wins && own.colour == accent ? ACCENT
                                                  : 255;
    }
};

// Whoever wears but one thing wears underwear with it.
Value with_body(const Value& looks, Materials& materials) {
    Value all = materials.part("Tools/Art/Models/body.json", "underwear");
    all.merge(looks);
    return all;
}

Dressed dressed(const Value& looks, const Posture& posture, Materials& materials, const Stand& stand = {}) {
    Dressed made = {Solids(materials), {}, Colour::from_hex(looks["accent"].text("#010203"))};
    made.solids.stand(stand);
    person::build(made.solids, looks, posture, &made.layers);
    if (posture.elbows == Posture::Elbows::last)
        for (const Spot3 elbow : {person::LEFT_ELBOW, person::RIGHT_ELBOW})
            made.elbows.push_back(trunk(posture).outward(elbow));
    limbs::dust(made.solids);
    return made;
}

Sight sight(int view, Area window) {
    return seen_flat(TURNS[static_cast<size_t>(view)], ABOVE, SCALE, window.width, window.height,
                     static_cast<float>(WIDE / 2 - window.x), static_cast<float>(GROUND - window.y));
}

// What is seen through a window on the standing body's picture, of some layers only.
Image seen(const Dressed& who, int view, Area window, std::initializer_list<Layer> only) {
    const Sight from = sight(view, window);
    const auto has = [&only](Layer layer) { return std::ranges::count(only, layer) > 0; };
    // Soft shadows: they were cast by whoever wore it, and the body's own would make one arm black.
    Light light = limbs::daylight(from, 0.3f);
    light.shadow = has(Layer::hands) ? 0.2f : 0.5f;
    light.corners = has(Layer::hands) ? 5 : 30;
    light.around = 0.2f;
    const Look look(who.solids, from, light, 3);
    Finish finish = {.tones = 7, .dither = 0.12f, .rim = 0.66f};
    Image picture = look.picture(finish);
    // Arms go on below the elbows.
    finish.rim = 1;
    const Image open = look.picture(finish);
    for (const Spot3 elbow : who.elbows) {
        const Spot3 own = from.eye.inward(elbow) * SCALE;
        const int x = static_cast<int>(from.middle_x + own.x), y = static_cast<int>(from.middle_y - own.y);
        picture.copy(open, {x - 4, y - 1, 8, 5}, x - 4, y - 1);
    }
    // Faces are lit from before: from above, every chin would look bearded.
    Image face;
    if (has(Layer::head)) {
        light.from = from.eye.outward({-0.42f, 0.25f, 0.87f});
        light.shadow = 0;
        face = Look(who.solids, from, light, 3).picture(finish);
    }
    for (int y = 0; y < look.height; y++)
        for (int x = 0; x < look.width; x++) {
            const Dot& dot = look.at(x, y);
            if (dot.empty())
                continue;
            const Layer layer = who.layers[dot.stuff];
            Pixel own = layer == Layer::head ? face.at(x, y) : picture.at(x, y);
            own.a = who.mark(dot.stuff);
            picture.set(x, y, has(layer) ? own : Pixel{});
        }
    return picture;
}

// The least window that holds some layers.
Area window_of(const Dressed& who, int view, std::initializer_list<Layer> only, int room) {
    const Sight from = sight(view, {0, 0, WIDE, TALL});
    float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;
    for (const Solids::Triangle& triangle : who.solids.triangles) {
        if (!std::ranges::count(only, who.layers[triangle.stuff]))
            continue;
        for (const uint32_t corner : triangle.corners) {
            const Spot3 own = from.eye.inward(who.solids.at[corner]) * SCALE;
            left = std::min(left, from.middle_x + own.x);
            right = std::max(right, from.middle_x + own.x);
            top = std::min(top, from.middle_y - own.y);
            bottom = std::max(bottom, from.middle_y - own.y);
        }
    }
    if (left > right)
        return {};
    const int x = static_cast<int>(std::floor(left)) - room, y = static_cast<int>(std::floor(top)) - room;
    return {x, y, static_cast<int>(std::ceil(right)) + room - x, static_cast<int>(std::ceil(bottom)) + room - y};
}

// Sheets -------------------------------------------------------------------------------------------------------------

Image paint_sheet(const Value& row, Materials& materials) {
    const Value looks = with_body(row, materials);
    const std::string_view only = row["only"].view();
    Image sheet(5 * WIDE, 4 * TALL);
    const auto paint = [&](const std::vector<Cell>& cells) {
        for (const Cell& cell : cells) {
            Dressed who = dressed(looks, posture(cell.does), materials);
            // A knee that pushed through a jacket would leave a hole in it.
            const Layer other = only == "coat" ? Layer::legs : only == "legs" ? Layer::coat : Layer::thing;
            std::erase_if(who.solids.triangles, [&who, other](const Solids::Triangle& triangle) {
                return who.layers[triangle.stuff] == other;
            });
            const Area window = {0, 0, WIDE, TALL};
            sheet.copy(only == "coat"   ? seen(who, cell.view, window, {Layer::coat})
                       : only == "legs" ? seen(who, cell.view, window, {Layer::legs})
                                        : seen(who, cell.view, window, {Layer::coat, Layer::legs, Layer::head}),
                       cell.at.x, cell.at.y);
        }
    };
    paint(walk_cells());
    paint(action_cells());
    return sheet;
}
const Brush sheets("wear sheet", paint_sheet);

Image paint_fall(const Value& row, Materials& materials) {
    Value looks = with_body(sheet_of(row["of"].view(), materials), materials);
    looks.merge(row);
    Image all(FALLS * LYING_WIDE, LYING_TALL);
    for (int moment = 0; moment < FALLS; moment++) {
        Dressed who = dressed(looks, person::falling(moment), materials, Stand().turned(0, person::FALLEN[moment]));
        limbs::lay_down(who.solids);
        const float above = ABOVE + (FAR_ABOVE - ABOVE) * static_cast<float>(moment) / (FALLS - 1);
        const Sight from = fitted(who.solids, seen_flat(80, above, SCALE, 0, 0, 0, 0));
        const Image own =
            picture(who.solids, from, limbs::daylight(from, 0.15f), {.tones = 7, .dither = 0.3f, .rim = 0.66f});
        const Area drawn = own.drawn();
        if (drawn.width > LYING_WIDE || drawn.height > LYING_TALL)
            throw Fault("whoever falls leaves his picture");
        all.copy(own, drawn, moment * LYING_WIDE + (LYING_WIDE - drawn.width) / 2, LYING_TALL - drawn.height);
    }
    return all;
}
const Brush falls("wear fall", paint_fall);

// Things -------------------------------------------------------------------------------------------------------------

// Upright, the middle of its sole where the solids stand.
void draw_boot(Solids& all, const Value& looks) {
    const auto number = [&looks](std::string_view key, double otherwise) {
        return static_cast<float>(looks[key].real(otherwise));
    };
    const float high = number("high", 24), thick = number("thick", 0);
    const Spot3 ankle = {0, 8, -SOLE};
    const auto of = [&](std::string_view key, std::string_view otherwise) {
        Stuff own = all.stuff(looks[key].text(std::string(otherwise)));
        own.shine *= 0.5f;
        all.of(own);
    };
    of("of", "black_leather");
    const Ring shaft[] = {{{0, high, -SOLE + high * 0.06f}, 7 + thick + high * 0.03f, 7.4f + thick + high * 0.03f},
                          {{0, (high + 8) / 2, -SOLE}, 6.6f + thick, 7 + thick},
                          {ankle, 5.6f + thick, 6.6f + thick}};
    all.tube(shaft, {.high = 0.08f, .apart = 5}, 12, 3);
    const Ring foot[] = {{ankle + Spot3{0, -3, -5}, 4.6f + thick, 4.5f},
                         {ankle + Spot3{0, -3.5f, 4}, 4.9f + thick, 4.6f + thick},
                         {ankle + Spot3{0, -4.6f, 12}, 5 + thick, 3.6f + thick},
                         {ankle + Spot3{0, -5, 18}, 4 + thick, 2.8f + thick}};
    all.tube(foot, {}, 10, 3);
    if (looks.has("sole")) {
        of("sole", "rubber");
        const Ring sole[] = {{{0, 1.4f, -SOLE - 6}, 5 + thick, 1.6f}, {{0, 1.4f, -SOLE + 18}, 4.6f + thick, 1.6f}};
        all.tube(sole, {}, 8, 3);
    }
    if (looks.has("cuff")) {
        of("cuff", "canvas");
        all.rod({0, high - 4, -SOLE + high * 0.06f}, {0, high + 1, -SOLE + high * 0.06f}, 8 + thick + high * 0.03f,
                8.2f + thick + high * 0.03f, 12);
    }
}

// A single one: the game puts it where a foot is.
Dressed boot(const Value& looks, Materials& materials) {
    Dressed made = {Solids(materials), {}, Colour::from_hex(looks["accent"].text("#010203"))};
    draw_boot(made.solids, looks);
    made.layers.assign(made.solids.stuffs.size(), Layer::thing);
    limbs::dust(made.solids);
    return made;
}

// From one side: what of the picture of many it takes, and where on the standing body's picture that lies.
struct Piece {
    Area rect;
    int x = 0;
    int y = 0;
    int view = 0;
};

// All things of one kind, ready to be drawn, and where each is drawn.
class Things {
public:
    Things(const Value& row, Materials& materials) : _part(row["part"].text()) {
        for (const auto& [id, looks] : row["things"].entries()) {
            Thing thing = {std::string(id.view())};
            int x = 0, tallest = 0;
            const auto see = [&](const Dressed& who, int view) {
                const Area window = _window(who, view, looks);
                thing.pieces.push_back({{x, height, window.width, window.height}, window.x, window.y, view});
                x += window.width;
                tallest = std::max(tallest, window.height);
            };
            thing.who.push_back(_made(looks, materials, Does::stands));
            for (int view = 0; view < 5; view++)
                see(thing.who.back(), view);
            if (_part == "held")
                for (const Does does : {Does::strikes, Does::hurts}) {
                    thing.who.push_back(_made(looks, materials, does));
                    see(thing.who.back(), 0);
                    see(thing.who.back(), 2);
                }
            height += tallest;
            width = std::max(width, x);
            all.push_back(std::move(thing));
        }
    }

    Image picture() const {
        Image made(width, height);
        for (const Thing& thing : all)
            for (size_t i = 0; i < thing.pieces.size(); i++)
                if (const Piece& piece = thing.pieces[i]; !piece.rect.empty()) {
                    const Dressed& who = thing.who[i < 5 ? 0 : (i - 3) / 2];
                    const Area window = {piece.x, piece.y, piece.rect.width, piece.rect.height};
                    made.copy(_part == "held"
                                  ? seen(who, piece.view, window, {Layer::sleeves, Layer::hands, Layer::weapon})
                                  : seen(who, piece.view, window, {Layer::thing, Layer::hat}),
                              piece.rect.x, piece.rect.y);
                }
        return made;
    }

    struct Thing {
        std::string id;
        // As he stands; what is held has a blow and a wound, too, each from before and from the side.
        std::vector<Dressed> who = {};
        std::vector<Piece> pieces = {};
    };
    std::vector<Thing> all;
    int width = 1, height = 0;

private:
    Dressed _made(Value looks, Materials& materials, Does does) const {
        if (_part == "feet")
            return boot(looks, materials);
        Posture own = posture(does);
        // The game moves what is held with the hips.
        own.hips = posture(Does::stands).hips;
        if (_part == "held")
            own.elbows = Posture::Elbows::still;
        const Hold& held = hold(looks["pose"].text("hang"), does);
        own.left_hand = held.left;
        own.right_hand = held.right;
        if (const Spot3 way = held.points; way.z > 0)
            looks.set("points", Value::list({way.x, way.y, way.z}));
        return dressed(with_body(looks, materials), own, materials);
    }
    Area _window(const Dressed& who, int view, const Value& looks) const {
        return _part == "held" ? window_of(who, view, {Layer::sleeves, Layer::hands, Layer::weapon},
                                           looks["blade"].boolean() ? BLADE_ROOM : 1)
                               : window_of(who, view, {Layer::thing, Layer::hat}, 1);
    }

    const std::string _part;
};

const Brush things("wear things",
                   [](const Value& row, Materials& materials) { return Things(row, materials).picture(); });

// Whole people -------------------------------------------------------------------------------------------------------

const Value& looks_of(std::string_view name, Materials& materials) {
    for (const Value& table : materials.json(TABLE).items()) {
        if (table["rows"].has(name))
            return table["rows"][name];
        for (const auto& [kind, row] : table["rows"].entries())
            if (row["things"].has(name))
                return row["things"][name];
    }
    throw Fault("nobody drew " + std::string(name));
}

Image paint_whole(const Value& row, Materials& materials) {
    Value looks = Value::record(), stuffs = Value::record();
    const auto put_on = [&](std::string_view name) {
        const Value& own = looks_of(name, materials);
        stuffs.merge(own["stuffs"]);
        looks.merge(own);
    };
    // Jackets come after trousers: it is their hem that counts.
    for (const char* slot : {"legs", "chest", "head"})
        if (row["worn"].has(slot))
            put_on(row["worn"][slot].view());
    put_on(row["holds"].view());
    looks.set("stuffs", stuffs);
    looks.set("sleeves", looks["coat"][1]);
    Posture own = posture(Does::stands);
    own.elbows = Posture::Elbows::still;
    const Hold& held = hold(looks["pose"].text("hang"), Does::stands);
    own.left_hand = held.left;
    own.right_hand = held.right;
    Dressed who = dressed(with_body(looks, materials), own, materials);
    const Value& boots = looks_of(row["worn"]["feet"].view(), materials);
    // Trousers are tucked in.
    std::erase_if(who.solids.triangles, [&](const Solids::Triangle& triangle) {
        return who.layers[triangle.stuff] == Layer::legs &&
               who.solids.at[triangle.corners[0]].y < boots["high"].real(24) - 4;
    });
    for (const Spot3 foot : {own.left_foot, own.right_foot}) {
        who.solids.stand(Stand().moved({foot.x, 0, foot.z + SOLE}));
        draw_boot(who.solids, boots);
    }
    who.layers.resize(who.solids.stuffs.size(), Layer::feet);
    constexpr int ROOM = 24;
    Image all(5 * (WIDE + 2 * ROOM), TALL);
    for (int view = 0; view < 5; view++) {
        const Area window = {-ROOM, 0, WIDE + 2 * ROOM, TALL};
        const int x = view * window.width;
        all.copy(
            seen(who, view, window, {Layer::legs, Layer::feet, Layer::coat, Layer::head, Layer::hat, Layer::thing}), x,
            0);
        all.blend(seen(who, view, window, {Layer::sleeves, Layer::hands, Layer::weapon}), {0, 0, window.width, TALL}, x,
                  0);
    }
    for (int i = 0; i < all.width() * all.height(); i++)
        if (Pixel& dot = all.pixels()[i]; dot.a > 0)
            dot.a = 255;
    return all;
}
const Brush wholes("wear whole", paint_whole);

// The list -----------------------------------------------------------------------------------------------------------

struct Spot2 {
    int x, y;
};
Spot2 spot(const Spot3& place, int view) {
    const Sight from = sight(view, {0, 0, WIDE, TALL});
    const Spot3 own = from.eye.inward(place) * SCALE;
    return {static_cast<int>(std::lround(from.middle_x + own.x)), static_cast<int>(std::lround(from.middle_y - own.y))};
}

Value rect(const Area& area) {
    return Value::list({area.x, area.y, area.width, area.height});
}

// x, y, width, height, top, neck, hip, the head's middle, the hips' middle, the head's left and right.
Value frame(const Cell& cell) {
    const Posture own = posture(cell.does);
    const Spot2 neck = spot(trunk(own).outward({0, NECK, 2}), cell.view),
                head = spot(trunk(own).outward({0, 72, 3}), cell.view);
    // Jackets reach three rows below it.
    const int hip = spot({0, HEM + own.hips.y - 91, 0}, cell.view).y - 3;
    const int left = head.x - HEAD, right = head.x + HEAD;
    // From the side the game puts skin where another head's neck is: there is none before this face.
    const int middle = cell.view == 2 ? right + 11 : head.x;
    return Value::list({cell.at.x, cell.at.y, WIDE, TALL, 0, neck.y, hip, middle, WIDE / 2, left, right});
}

// The far one first.
Value feet(const Cell& cell) {
    const Posture own = posture(cell.does);
    const Sight from = sight(cell.view, {0, 0, WIDE, TALL});
    std::array<Spot3, 2> soles = {own.left_foot, own.right_foot};
    for (Spot3& sole : soles)
        sole = {sole.x, 0, sole.z + SOLE};
    std::ranges::sort(soles, {}, [&](Spot3 sole) { return from.eye.inward(sole).z; });
    Value all = Value::list();
    for (const Spot3& sole : soles) {
        const Spot2 at = spot(sole, cell.view);
        all.add(Value::list({at.x - 4, at.x + 4, at.y}));
    }
    return all;
}

Value in_rows(const std::vector<Cell>& cells, Value (*made)(const Cell& cell)) {
    Value rows = Value::list();
    for (size_t row = 0; row < cells.size() / 5; row++) {
        Value own = Value::list();
        for (size_t view = 0; view < 5; view++)
            own.add(made(cells[row * 5 + view]));
        rows.add(own);
    }
    return rows;
}

Value in_row(const std::vector<Cell>& cells, Value (*made)(const Cell& cell)) {
    Value all = Value::list();
    for (const Cell& cell : cells)
        all.add(made(cell));
    return all;
}

std::string put_name(std::string_view pattern, std::string_view name) {
    std::string all(pattern);
    return all.replace(all.find("%s"), 2, name);
}

Value source(const std::string& texture) {
    return Value::record({{"texture", texture},
                          {"walk", in_rows(walk_cells(), frame)},
                          {"facing", FACING},
                          {"feet", in_rows(walk_cells(), feet)},
                          {"action", Value::record({{"texture", texture},
                                                    {"upright", in_row(action_cells(), frame)},
                                                    {"feet", in_row(action_cells(), feet)},
                                                    {"frame_facing", Value::list({Value::list({0, 1, 0, 1, 1}),
                                                                                  Value::list({1, 1, 1, 1, 1})})}})}});
}

// Six pictures are asked for: whoever lies goes on lying.
Value lying(int moment) {
    return rect({std::min(moment, FALLS - 1) * LYING_WIDE, 0, LYING_WIDE, LYING_TALL});
}

Value pieces_of(const Things::Thing& thing, bool is_boot) {
    Value views = Value::list();
    for (const Piece& own : thing.pieces) {
        Value piece = Value::record();
        if (!own.rect.empty()) {
            piece = Value::record({{"rect", rect(own.rect)}, {"at", Value::list({own.x, own.y})}});
            // Its sole stands in the middle of the body.
            if (is_boot)
                piece.set("feet",
                          Value::list({Value::list({WIDE / 2 - own.x - 4, WIDE / 2 - own.x + 4, GROUND - own.y})}));
        }
        views.add(piece);
    }
    return views;
}

class List {
public:
    explicit List(Materials& materials) : _materials(materials) {}

    std::string text(const Value& row) {
        for (const Value& table : _materials.json(TABLE).items())
            for (const auto& [name, own] : table["rows"].entries())
                _add(table["brush"].view(), put_name(table["to"].view(), name.view()), std::string(name.view()), own);
        for (const auto& [id, colour] : row["gloves"].entries()) {
            const Pixel own = pixel(Colour::from_hex(colour.text()));
            _gloves.set(id.view(), Value::list({own.r, own.g, own.b}));
            _items.set(id.view(), Value::record({{"layer", "gloves"}, {"slot", "hands"}}));
        }
        // What back views are measured on.
        _sources.set("unarmed/" + std::string(BODY), _sources[BODY]);
        const Pixel skin = pixel(Solids(_materials).stuff("skin").colour);
        return json::write_sorted(Value::record({{"base", BODY},
                                                 {"sources", _sources},
                                                 {"items", _items},
                                                 {"overlays", _overlays},
                                                 {"gloves", _gloves},
                                                 {"skin", Value::list({skin.r, skin.g, skin.b})},
                                                 {"held", _held},
                                                 {"portraits", _portraits},
                                                 {"women", _materials.json(wear_portrait::PEOPLE)["women"]},
                                                 {"feet_share", 0.1}}));
    }

private:
    void _add(std::string_view brush, const std::string& texture, const std::string& name, const Value& row) {
        if (brush == "wear sheet") {
            Value own = source(texture);
            own.merge(_sources[name]);
            _sources.set(name, own);
            if (name != BODY)
                _items.set(name, Value::record({{"layer", name}, {"slot", row["slot"]}, {"set_sheet", name}}));
        } else if (brush == "wear fall") {
            _sources.set({row["of"].text(), "fall"}, _fall(texture, row["of"].view() == BODY));
        } else if (brush == "wear things") {
            _add_things(texture, row);
        } else if (brush == "wear portrait") {
            int x = 0;
            for (const std::string& own : wear_portrait::names(row["shows"].view(), _materials)) {
                const Area at = {x, 0, wear_portrait::SIDE, wear_portrait::SIDE};
                _portraits.set(own, Value::record({{"texture", texture}, {"rect", rect(at)}}));
                x += at.width;
            }
        }
    }

    static Value _fall(const std::string& texture, bool is_body) {
        Value frames = Value::list(), ways = Value::list();
        for (int moment = 0; moment < 6; moment++) {
            frames.add(lying(moment));
            ways.add(1);
        }
        if (!is_body)
            return Value::record({{"texture", texture}, {"frames", frames}, {"facing", ways}});
        const Value first = lying(0);
        return Value::record(
            {{"texture", texture},
             {"cells", Value::list({Value::list({first, first, first, first, first}),
                                    Value::list({lying(1), lying(2), lying(3), lying(3), lying(3)})})},
             {"frame_facing", Value::list({Value::list({1, 1, 1, 1, 1}), Value::list({1, 1, 1, 1, 1})})}});
    }

    void _add_things(const std::string& texture, const Value& row) {
        const Things all(row, _materials);
        const std::string part = row["part"].text();
        Value own = Value::record();
        for (const Things::Thing& thing : all.all) {
            own.set(thing.id, pieces_of(thing, part == "feet"));
            if (part != "held" && !thing.id.starts_with("_"))
                _items.set(thing.id, Value::record({{"layer", row["layer"]},
                                                    {"slot", row["slot"]},
                                                    {"set_sheet", row["things"][thing.id]["set"].text()}}));
        }
        if (part != "held") {
            _overlays.set(part, Value::record({{"texture", texture}, {"items", own}}));
            return;
        }
        Value grips = Value::list();
        for (const Cell& cell : walk_cells())
            if (cell.does == Does::stands)
                grips.add(Value::list({WIDE / 2, frame(cell)[5]}));
        _held = Value::record({{"texture", texture}, {"classes", own}, {"rifle", grips}});
    }

    Materials& _materials;
    Value _sources = Value::record(), _items = Value::record(), _overlays = Value::record(), _held = Value::record(),
          _gloves = Value::record(), _portraits = Value::record();
};

const Brush list("wear list", [](const Value& row, Materials& materials) { return List(materials).text(row); });

}
