// Figures of the field, from five sides and in all that they do, on one sheet: rows of how they stand and walk, then
// their blows, wounds and falls. figure_list.cpp tells the game where on the sheet each picture lies.
//   key     by which the game asks for it: "enemy/wild_dog". Of "npc/…" there is a row that stands, one that moves a
//           hand, and one that walks; of "wear/…" and "wearset/…" one that stands and two that walk; of all others two
//           that walk
//   tall    of the standing figure, in pixels; wide: of a cell (tall)
// and who it is:
//   person  whose portrait shows what he looks like; the row's own keys come on top, see figure/person.h
//   beast, crawler   its body, see figure/beast.h; many: how many of them run together
//   machine, vehicle   a name of figure/machines.h or vehicles.h; paint: a vehicle's colour
// Vehicles have but one row; of "camp/…" there are two who sit on a log and two on the ground, warming their hands and
// doing something with them.
// The brush "figure lights" makes the same sheet of another row, `of`, with nothing but what shines at night.
// "figure coat" shows what of a vehicle is painted.
// The brush "figure view" shows one of them alone, as large as `size` holds: `figure` (its key), `turn` to the right in
// degrees (50), `act` ("strikes").
#include <cmath>
#include <optional>

#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Tools/Art/Brushes/figure/beast.h"
#include "Tools/Art/Brushes/figure/cells.h"
#include "Tools/Art/Brushes/figure/limbs.h"
#include "Tools/Art/Brushes/figure/machines.h"
#include "Tools/Art/Brushes/figure/near_head.h"
#include "Tools/Art/Brushes/figure/person.h"
#include "Tools/Art/Brushes/figure/vehicles.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/brush.h"

namespace {

constexpr const char* PORTRAITS = "Tools/Art/Recipes/people.json";
constexpr const char* TABLE = "Tools/Art/Recipes/figures.json";

// Which way each column looks, in degrees from the viewer to the right.
constexpr float VIEWS[] = {0, 45, 90, 135, 180};
// Degrees from which one sees those who stand, and those who lie.
constexpr float ABOVE = 7, FAR_ABOVE = 22;
// Whoever is taller than this on his sheet is seen from two metres away.
constexpr int NEAR = 120;

enum class Does : uint8_t {
    stands,
    gestures,
    steps,
    steps_on,
    strikes,
    hurts,
    falls,
    sits,
    sits_busy,
    squats,
    squats_busy
};

struct Act {
    Does does = Does::stands;
    // Of a fall: from 0, the knees give way, to 3, all is over.
    int moment = 0;
};

// A blow and a wound, each from before and beside; then the fall.
struct Acting {
    int row;
    int column;
    float view;
    Act act;
};
constexpr Acting ACTS[] = {
    {0, 0, 12, {Does::strikes}},  {0, 1, 90, {Does::strikes}},  {0, 2, 12, {Does::hurts}},
    {0, 3, 90, {Does::hurts}},    {0, 4, 80, {Does::falls, 0}}, {1, 0, 80, {Does::falls, 1}},
    {1, 1, 80, {Does::falls, 2}}, {1, 2, 80, {Does::falls, 3}},
};

Value looks_of(const Value& row, Materials& materials) {
    Value looks;
    for (const Value& table : materials.json(PORTRAITS).items())
        if (const Value& found = table["rows"][row["person"].text()]; !found.is_null() && !found.has("of"))
            looks = found;
    if (looks.is_null())
        throw Fault(worded("nobody has a portrait \"%s\"", row["person"].text()));
    looks.merge(row);
    return looks;
}

person::Posture posture(const Value& looks, Act act) {
    using person::Posture;
    Posture own;
    const std::string_view holds = looks["holds"].view();
    const bool is_long = holds == "rifle" || holds == "shotgun",
               is_armed = is_long || holds == "pistol" || holds == "axe" || holds == "crowbar";
    if (is_long) {
        own.arm = Posture::Arm::ready;
        own.right_hand = {-12, -29, 17};
        own.left_hand = {12, -33, 30};
        own.lean = 9;
    } else if (is_armed) {
        own.arm = Posture::Arm::hangs;
        own.right_hand = {-25, -40, 18};
    } else if (holds == "basket") {
        own.right_hand = {-24, -46, 12};
    }
    // Nobody waits like his neighbour.
    if (holds.empty() && act.does == Does::stands) {
        switch (text_hash(looks["person"].view()) % 4) {
            case 0:
                own.left_hand = {-9, -25, 19};
                own.right_hand = {9, -29, 21};
                break;
            case 1:
                own.right_hand = {-19, -45, 9};
                own.tilt = 3;
                break;
            case 2:
                own.left_hand = {4, -44, -15};
                own.right_hand = {-4, -42, -16};
                break;
            default:
                own.left_hand = {19, -46, 12};
                own.turn = 6;
                break;
        }
    }
    const auto step = [&](float way) {
        own.hips.y -= 3;
        own.left_foot = {8, 8, 27 * way};
        own.right_foot = {-8, 8, -27 * way};
        (way > 0 ? own.right_heel : own.left_heel) = 9;
        own.turn = -7 * way;
        own.lean += 3;
        if (!is_long) {
            own.left_hand.z = 4 - 20 * way;
            own.right_hand.z = is_armed ? own.right_hand.z : 4 + 20 * way;
        }
    };
    switch (act.does) {
        case Does::stands:
            break;
        case Does::gestures:
            own.nod = -4;
            own.right_hand = holds == "basket" ? own.right_hand : Spot3{-23, -14, 24};
            own.left_hand = holds == "basket" ? Spot3{22, -12, 24} : own.left_hand;
            own.look = 10;
            break;
        case Does::steps:
            step(1);
            break;
        case Does::steps_on:
            step(-1);
            break;
        case Does::strikes:
            own.left_foot = {12, 8, 20};
            own.right_foot = {-12, 8, -18};
            own.hips.y -= 5;
            own.lean = 12;
            own.nod = -6;
            if (is_long || holds == "pistol") {
                own.arm = Posture::Arm::aims;
                own.right_hand = is_long ? Spot3{-11, -3, 24} : Spot3{-8, -1, 48};
                own.left_hand = is_long ? Spot3{-6, -2, 50} : Spot3{-3, -3, 46};
                own.turn = is_long ? -18.0f : 0;
            } else {
                own.arm = Posture::Arm::aims;
                own.right_hand = {-20, 14, 26};
                own.left_hand = {16, -12, 28};
            }
            break;
        case Does::hurts:
            own.lean = -13;
            own.tilt = 9;
            own.turn = 16;
            own.nod = 14;
            own.hips.y -= 5;
            own.left_hand = {4, -16, 19};
            own.right_foot.z = -22;
            if (is_long)
                own.right_hand = {-24, -30, 12};
            break;
        case Does::sits:
        case Does::sits_busy:
        case Does::squats:
        case Does::squats_busy: {
            const bool is_low = act.does == Does::squats || act.does == Does::squats_busy;
            const bool is_busy = act.does == Does::sits_busy || act.does == Does::squats_busy;
            own.arm = Posture::Arm::none;
            own.hips = {0, is_low ? 15.0f : 44.0f, -14};
            own.left_foot = {13, 8, is_low ? 38.0f : 30.0f};
            own.right_foot = {-12, 8, is_low ? 44.0f : 36.0f};
            own.lean = is_low ? 16 : 20;
            own.nod = -8;
            own.left_hand = is_busy ? Spot3{6, -36, 30} : Spot3{13, -24, 42};
            own.right_hand = is_busy ? Spot3{-9, -26, 33} : Spot3{-12, -22, 43};
            break;
        }
        case Does::falls:
            return person::falling(act.moment);
    }
    return own;
}

// How far the whole body has tipped over, in degrees.
constexpr float BEASTS_TIP[] = {14, 50, 110, 172};

// A figure on a picture of its own size.
struct Seen {
    Image picture;
    // The whole body, even where only its lights are painted.
    Area drawn;
    // Where it stands, across.
    int foot = 0;

    int middle() const { return drawn.x + drawn.width / 2 - foot; }
};

class Figure {
public:
    // With only what shines by itself, or all of it.
    Figure(const Value& row, Materials& materials, bool only_lights = false)
        : _row(row), _materials(materials), _only_lights(only_lights) {
        if (row["person"].is_text())
            _looks = looks_of(row, materials);
        if (!_looks.is_null() && row["tall"].whole() > NEAR)
            _head.emplace(near_head(_looks, materials));
    }

    // So many pixels a centimetre, or as large as a picture holds.
    Seen seen(Act act, float turn, float scale) const { return _seen(_built(act), act, turn, scale); }
    Seen seen(Act act, float turn, std::pair<int, int> within) const {
        const Solids solids = _built(act);
        const Sight whole = fitted(solids, seen_flat(turn, ABOVE, 8, 0, 0, 0, 0));
        const auto share = [](int most, int own) { return static_cast<float>(most - 4) / static_cast<float>(own); };
        return _seen(solids, act, turn,
                     8 * std::min(share(within.first, whole.width), share(within.second, whole.height)));
    }

    // Pixels a centimetre, so that it is never taller than this while it walks.
    float scale(int tall, std::span<const Does> walks) const {
        int highest = 0;
        for (const Does does : walks) {
            const Solids solids = _built({does});
            for (const float turn : VIEWS)
                highest = std::max(highest, fitted(solids, seen_flat(turn, ABOVE, 4, 0, 0, 0, 0)).height);
        }
        return 4 * (static_cast<float>(tall) - 1) / static_cast<float>(highest - 2);
    }

private:
    // Whoever lies is seen from further above.
    Seen _seen(const Solids& solids, Act act, float turn, float scale) const {
        const float above =
            ABOVE + (act.does == Does::falls ? (FAR_ABOVE - ABOVE) * static_cast<float>(act.moment) / 3 : 0);
        const Sight sight = fitted(solids, seen_flat(turn, above, scale, 0, 0, 0, 0));
        Light light = limbs::daylight(sight, act.does == Does::falls ? 0.15f : 0.3f);
        if (_row["machine"].is_text())
            light.corners = 90;
        // A face in its own shadow tells nothing to whoever stands before it.
        if (_head) {
            light.direct = 1.2f;
            light.around = 0.26f;
            light.shadow = 0.45f;
            light.corners = 12;
        }
        // Small pixels need fewer looks.
        const int fine = 3;
        // Lights need no light.
        const Look look(solids, sight, _only_lights ? Light{.direct = 0, .above = 0, .around = 0, .corners = 0} : light,
                        fine);
        Image whole = look.picture({.tones = 7, .dither = 0.3f, .rim = 0.66f});
        const Area drawn = whole.drawn();
        for (int y = 0; _only_lights && y < look.height; y++)
            for (int x = 0; x < look.width; x++)
                if (const Dot& dot = look.at(x, y); dot.empty() || solids.stuffs[dot.stuff].glows <= 0)
                    whole.set(x, y, {});
        return {std::move(whole), drawn, static_cast<int>(sight.middle_x)};
    }

    Solids _built(Act act) const {
        Solids solids(_materials);
        const bool falls = act.does == Does::falls;
        if (!_looks.is_null()) {
            const float tip = falls ? person::FALLEN[act.moment] : 0;
            solids.stand(Stand().turned(0, tip));
            const person::Near near = {.head = _head ? &*_head : nullptr};
            person::build(solids, _looks, posture(_looks, act), nullptr, _head ? &near : nullptr);
        } else if (_row["vehicle"].is_text()) {
            build_vehicle(solids, _row["vehicle"].view(), Colour::from_hex(_row["paint"].text()));
        } else if (_row["machine"].is_text()) {
            build_machine(solids, _row["machine"].view(), _gait(act),
                          falls ? static_cast<float>(act.moment + 1) / 4 : 0);
        } else {
            _pack(solids, act, falls ? BEASTS_TIP[act.moment] : 0);
        }
        if (falls)
            limbs::lay_down(solids);
        // Who stands behind a counter has washed: there white is white.
        if (_head)
            limbs::wash(solids);
        else
            limbs::dust(solids);
        return solids;
    }

    // One beast, or many small ones, each at its own step.
    void _pack(Solids& solids, Act act, float tip) const {
        const int count = static_cast<int>(_row["many"].whole(1));
        for (int i = 0; i < count; i++) {
            const float turn = 2.4f * static_cast<float>(i),
                        out = (act.does == Does::falls ? 10.0f : 17.0f) * std::sqrt(static_cast<float>(i));
            Gait gait = _gait(act);
            gait.stride *= i % 2 == 0 ? 1.0f : -1.0f;
            solids.stand(Stand()
                             .moved({out * std::sin(turn) * 1.4f, 0, out * std::cos(turn)})
                             .turned(count > 1 ? 14 * std::sin(turn * 3) : 0, 0, tip));
            if (_row.has("crawler"))
                build_crawler(solids, _row["crawler"], gait);
            else
                build_beast(solids, _row["beast"], gait);
        }
    }

    static Gait _gait(Act act) {
        switch (act.does) {
            case Does::gestures:
                return {.head = 0.4f};
            case Does::steps:
                return {.stride = 0.9f};
            case Does::steps_on:
                return {.stride = -0.9f};
            case Does::strikes:
                return {.stride = 0.5f, .head = 0.25f, .reach = 7, .bite = 1, .crouch = 0.25f};
            case Does::hurts:
                return {.stride = -0.3f, .head = -0.7f, .reach = -5, .bite = 0.5f, .crouch = 0.6f};
            case Does::falls:
                return {.head = -0.3f,
                        .bite = 0.4f,
                        .crouch = 0.5f,
                        .curled = 0.2f + 0.22f * static_cast<float>(act.moment)};
            default:
                return {.stride = 0.12f};
        }
    }

    const Value& _row;
    Materials& _materials;
    const bool _only_lights;
    Value _looks;
    // Whoever is talked to has the head of his portrait.
    std::optional<Solids> _head;
};

// `middle` pixels beside its foot lies the middle of the cell.
void put(Image& sheet, const Seen& seen, const Area& cell, int middle) {
    const int left = seen.foot + middle - cell.width / 2;
    if (seen.drawn.x < left || seen.drawn.x + seen.drawn.width > left + cell.width || seen.drawn.height > cell.height)
        throw Fault(worded(
            "a figure of %d × %d pixels doesn't fit into %d × %d",
            2 * std::max(left + cell.width / 2 - seen.drawn.x, seen.drawn.x + seen.drawn.width - left - cell.width / 2),
            seen.drawn.height, cell.width, cell.height));
    const int top = seen.drawn.y + seen.drawn.height - cell.height;
    sheet.copy(seen.picture, {left, top, cell.width, cell.height}, cell.x, cell.y);
}

Image painted(const Value& row, Materials& materials, bool only_lights) {
    const Figure figure(row, materials, only_lights);
    const Cells cells(row);
    Image sheet(cells.width(), cells.height());
    constexpr Does WALKS[] = {Does::steps, Does::steps_on}, IDLES[] = {Does::stands, Does::gestures, Does::steps},
                   WEARS[] = {Does::stands, Does::steps, Does::steps_on},
                   SITS[] = {Does::sits, Does::sits_busy, Does::squats, Does::squats_busy};
    const std::span<const Does> rows = cells.walk_rows == 1                    ? std::span<const Does>(WEARS, 1)
                                       : cells.walk_rows == 2                  ? std::span<const Does>(WALKS)
                                       : cells.walk_rows == 4                  ? std::span<const Does>(SITS)
                                       : row["key"].view().starts_with("wear") ? std::span<const Does>(WEARS)
                                                                               : std::span<const Does>(IDLES);
    const float scale = figure.scale(cells.tall, rows);
    for (int column = 0; column < COLUMNS; column++) {
        // Whoever walks stays in his place.
        int middle = 0;
        for (int line = 0; line < cells.walk_rows; line++) {
            const Seen seen = figure.seen({rows[static_cast<size_t>(line)]}, VIEWS[column], scale);
            if (line == 0)
                middle = seen.middle();
            put(sheet, seen, cells.walking(line, column), middle);
        }
    }
    for (const Acting& acting : cells.acts ? std::span<const Acting>(ACTS) : std::span<const Acting>()) {
        const Seen seen = figure.seen(acting.act, acting.view, scale);
        put(sheet, seen, cells.acting(acting.row, acting.column), seen.middle());
    }
    return sheet;
}

Image paint_figure(const Value& row, Materials& materials) {
    return painted(row, materials, false);
}

const Brush figure("figure", paint_figure);

// The row of a figure by its name, or by its key.
const Value& row_of(std::string_view name, Materials& materials) {
    for (const Value& table : materials.json(TABLE).items())
        for (const Entry& entry : table["rows"].entries())
            if (table["brush"].view() == "figure" && (entry.name() == name || entry.value["key"].view() == name))
                return entry.value;
    throw Fault(worded("there is no figure \"%s\"", name));
}

Image paint_lights(const Value& row, Materials& materials) {
    return painted(row_of(row["of"].view(), materials), materials, true);
}

const Brush lights("figure lights", paint_lights);

// In a neutral colour, so that the game can tint it: whatever another paint changes, but not glass, tyres and rust.
Image paint_coat(const Value& row, Materials& materials) {
    const Value& own = row_of(row["of"].view(), materials);
    Value neutral = own;
    neutral.set("paint", "#c0c0c0");
    Image coat = painted(neutral, materials, false);
    const Image plain = painted(own, materials, false);
    for (int i = 0; i < coat.width() * coat.height(); i++)
        if (coat.pixels()[i] == plain.pixels()[i])
            coat.pixels()[i] = {};
    return coat;
}

const Brush coat("figure coat", paint_coat);

Image paint_view(const Value& row, Materials& materials) {
    const Figure own(row_of(row["figure"].view(), materials), materials);
    const int width = static_cast<int>(row["size"][0].whole(64)),
              height = static_cast<int>(row["size"][1].whole(width));
    const Act act = {row["act"].view() == "strikes" ? Does::strikes : Does::stands};
    const Image seen = own.seen(act, static_cast<float>(row["turn"].real(50)), std::pair{width, height}).picture;
    Image made(width, height);
    made.copy(seen, (width - seen.width()) / 2, height - seen.height());
    return made;
}

const Brush view("figure view", paint_view);

}
