// Small places under the open sky: a camp, a well, a house in its wood. Lengths are centimetres, as in scene.cpp, from
// which rows take size, eye, at, wide, sun, lamps, returned, tones, dither, lines, fine, stuffs and parts; further:
//   things  names of `Models/outdoors.json`, whose parts several pictures share
//   sky     a row with a brush of its own, seen wherever nothing stands
//   ground  {"of": material or colour, "in": [x, z, x, z], "high": of its bumps, "spots": [colour, size, share]}
//   grass   [{"in": [x, z, x, z], "count", "high", "of": [materials], "bare": [x, z, radius]}, …]
//   firs    [[x, z, height, from where it has boughs], …];  needles  their material
//   birches [[x, z, height], …]
//   beasts  [[x, z, height of the back, facing], …]: dark shapes whose eyes shine
//   flames  [[x, y, z, wide, high, seed], …]: before what lies behind them, behind what hangs before them
//   zoom    how much the whole is enlarged in the end
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/Solids/prints.h"
#include "Tools/Art/brush.h"

namespace {

// Builds a scene of solids from a row and gives back a small picture of it. paint_outdoors leads:
// Outdoors fills its solids, Look draws them through a Sight in the light of light_of, add_flames
// sets fires into that picture by asking Look how far away each dot is, and a sky comes behind it.
// Ground, trees, grass and beasts share _height, so they meet at the same level. Trees and grass
// also share one random sequence, so the order of building is part of how a place looks.
constexpr const char* THINGS = "Tools/Art/Models/outdoors.json";
constexpr float TURN = 6.2831853f;

float number(const Value& list, size_t index, float otherwise = 0) {
    return static_cast<float>(list[index].real(otherwise));
}
Spot3 spot(const Value& list, size_t index = 0) {
    return {number(list, index), number(list, index + 1), number(list, index + 2)};
}

class Outdoors {
public:
    Outdoors(const Value& row, Materials& materials)
        : solids(materials), _row(row), _materials(materials), _chance(static_cast<uint64_t>(row["seed"].whole(1))) {}

    // Firs, birches and grass draw from _chance in this order, the rest takes nothing from it. One
    // fir more therefore changes the birches and the grass after it, while a new beast or thing
    // leaves the plants as they were.
    void build() {
        _add_ground(_row["ground"]);
        for (const Value& fir : _row["firs"].items())
            _add_fir(fir);
        for (const Value& birch : _row["birches"].items())
            _add_birch(birch);
        for (const Value& grass : _row["grass"].items())
            _add_grass(grass);
        for (const Value& beast : _row["beasts"].items())
            _add_beast(beast);
        for (const Value& name : _row["things"].items()) {
            const Value& thing = _materials.json(THINGS)[name.view()];
            if (thing.is_null())
                throw Fault(worded("nothing outdoors is called \"%s\"", name.text()));
            build_parts(solids, thing["parts"], thing["stuffs"]);
        }
        build_parts(solids, _row["parts"], _row["stuffs"]);
    }

    Solids solids;

private:
    float _between(float low, float high) { return low + (high - low) * static_cast<float>(_chance.real()); }

    // Uses fixed seeds instead of the row's and no state that changes, so whoever asks about the
    // same x and z gets the same height.
    float _height(float x, float z) const {
        const float high = static_cast<float>(_row["ground"]["high"].real());
        // Swells about 80 cm long (1 / 0.012) carry ripples a fifth as high. With "high" 20 and
        // both clouds at 0.75 this is 20 * 0.25 + 4 * 0.25 = 6 cm; clouds at 0.5 give 0.
        return high * (cloud({x * 0.012f, 0, z * 0.012f}, 3) - 0.5f) +
               0.2f * high * (cloud({x * 0.06f, 0, z * 0.06f}, 4) - 0.5f);
    }

    void _add_ground(const Value& ground) {
        if (ground.is_null())
            return;
        Stuff soil = solids.stuff(ground["of"].text());
        soil.grain = 0.5f;
        std::vector<Print> spots;
        for (const Value& own : ground["spots"].items())
            spots.push_back(prints::spots(Colour::from_hex(own[0].text()), number(own, 1), number(own, 2)));
        soil.print = [spots](Spot3 own, Touch& touch) {
            for (const Print& each : spots)
                each(own, touch);
            touch.light += 0.3f * (cloud(own * 0.11f, 9) - 0.5f);
        };
        solids.of(soil);
        const size_t first = solids.at.size();
        const Value& in = ground["in"];
        constexpr float SIDE = 24;
        // Whole tiles are laid until the far edge is passed: from 0 to 100 they begin at 0, 24,
        // 48, 72 and 96, and the last ends at 120. They are small because the bumps come from
        // moving corners; one large sheet would stay flat.
        for (float x = number(in, 0); x < number(in, 2); x += SIDE)
            for (float z = number(in, 1); z < number(in, 3); z += SIDE)
                solids.sheet({x, 0, z + SIDE}, {x + SIDE, 0, z + SIDE}, {x + SIDE, 0, z}, {x, 0, z});
        // The print reads `own`, so giving it the place in the scene lets the spots run on from
        // tile to tile. This has to come before bend, while y is still 0, or the bumps would shift
        // the pattern.
        for (size_t i = first; i < solids.at.size(); i++)
            solids.own[i] = solids.at[i];
        solids.bend(first, [this](Spot3 at) { return Spot3{at.x, at.y + _height(at.x, at.z), at.z}; });
    }

    void _add_fir(const Value& row) {
        const float x = number(row, 0), z = number(row, 1), high = number(row, 2, 900), bare = number(row, 3, 150);
        const Spot3 foot = {x, _height(x, z) - 5, z};
        const float thick = high * 0.018f;
        solids.of(_row["bark"].text("dark_bark"));
        const Ring trunk[] = {
            {foot, thick * 1.5f}, {foot + Spot3{0, 30, 0}, thick * 1.1f}, {foot + Spot3{_between(-8, 8), high, 0}, 2}};
        solids.tube(trunk, {}, 12, 30);
        Stuff needles = solids.stuff(_row["needles"].text("spruce"));
        needles.grain = 0.6f;
        solids.of(needles);
        // Boughs go around the trunk in storeys, 17 to 30 cm apart. If `bare` is not below `high`
        // the loop doesn't start, so the division by high - bare can't meet 0.
        for (float up = bare; up < high; up += _between(17, 30)) {
            // `left` falls from 1 at the lowest storey towards 0 at the top. A fir 900 high and
            // bare to 150 has boughs of about 0.19 * 750 * 1.08 + 14 = 168 cm at the bottom and 25
            // near the tip, and 10 to a storey shrink to 7.
            const float left = 1 - (up - bare) / (high - bare), far = 0.19f * (high - bare) * (0.08f + left) + 14;
            const int boughs = 7 + static_cast<int>(left * 3);
            for (int i = 0; i < boughs; i++) {
                // A bough strays over at most 0.8 of its own slice of the circle, so neighbours in
                // a storey can't fall together.
                const float turn = TURN * (static_cast<float>(i) + _between(0, 0.8f)) / static_cast<float>(boughs);
                const float own = far * _between(0.7f, 1.1f), sinks = own * _between(0.3f, 0.55f);
                const Spot3 way = {std::cos(turn), 0, std::sin(turn)}, from = foot + Spot3{0, up, 0};
                // Halfway out the bough has sunk by 0.35 of its whole drop, not by half, so it
                // droops more towards its end.
                const Spot3 bough[] = {from, from + way * (own * 0.5f) + Spot3{0, -sinks * 0.35f, 0},
                                       from + way * own + Spot3{0, -sinks, 0}};
                solids.strip(bough, 7 + 0.09f * own, {way.x * 0.45f, 0.8f, way.z * 0.45f}, 0.15f);
                // Twigs hang from it.
                for (const float share : {0.45f, 0.75f}) {
                    const Spot3 at = between(from, bough[2], share);
                    const Spot3 twig[] = {at, at + way * 3 + Spot3{_between(-9, 9), -14 - 0.1f * own, _between(-5, 5)}};
                    solids.strip(twig, 6 + 0.03f * own, {way.x, 0.3f, way.z}, 0.1f);
                }
            }
        }
    }

    void _add_birch(const Value& row) {
        const float x = number(row, 0), z = number(row, 1), high = number(row, 2, 700);
        const Spot3 foot = {x, _height(x, z) - 5, z};
        Stuff bark = solids.stuff("birch_bark");
        // The noise runs faster along y (0.32) than along x (0.12), so the dark marks come out
        // nearly three times as wide as high.
        bark.print = [](Spot3 own, Touch& touch) {
            if (cloud({own.x * 0.12f, own.y * 0.32f, 0}, 31) > 0.66f)
                touch.colour = rgb(0x3d3833);
        };
        solids.of(bark);
        const float thick = high * 0.013f, leans = _between(-40, 40);
        const Ring trunk[] = {{foot, thick * 1.3f},
                              {foot + Spot3{leans * 0.3f, high * 0.4f, 0}, thick},
                              {foot + Spot3{leans, high, 0}, 2}};
        solids.tube(trunk, {}, 12, 20);
        for (int i = 0; i < 26; i++) {
            // Higher twigs tend to be shorter: at 700 cm and `up` 0.5 they reach 52.5 to 126 cm.
            // The largest `up`, 1.02, still leaves a factor of 0.23, so `far` stays above 0.
            const float up = _between(0.36f, 1.02f), turn = _between(0, TURN),
                        far = _between(0.1f, 0.24f) * high * (1.25f - up);
            const Spot3 from = foot + Spot3{leans * up, high * up, 0};
            const Spot3 to = from + Spot3{std::cos(turn) * far, far * 0.7f, std::sin(turn) * far};
            solids.of("dark_bark");
            solids.rod(from, to, 2, 0.6f, 6);
            Stuff leaves = solids.stuff(i % 3 == 0 ? "pale_leaf" : _row["leaves"].text("birch_leaf"));
            leaves.grain = 0.7f;
            solids.of(leaves);
            for (int k = 0; k < 46; k++) {
                // Leaves sit on the outer part of the twig, some past its end, and scatter further
                // down than up, so they seem to hang. One birch takes 26 * 46 = 1196 of these
                // strips.
                const Spot3 at = between(from, to, _between(0.35f, 1.1f)) +
                                 Spot3{_between(-1, 1), _between(-1.1f, 0.6f), _between(-1, 1)} * (far * 0.42f);
                const Spot3 leaf[] = {at, at + Spot3{_between(-5, 5), -9, _between(-3, 3)}};
                solids.strip(leaf, 5, unit({_between(-0.8f, 0.8f), 0.7f, _between(0, 1)}), 0.4f);
            }
        }
    }

    void _add_grass(const Value& row) {
        const Value &in = row["in"], &bare = row["bare"];
        const float high = static_cast<float>(row["high"].real(18));
        // Counts tries, not tufts: the clearing and the cloud below drop some, and each one left
        // becomes five blades.
        const int64_t count = row["count"].whole(400);
        const size_t kinds = row["of"].size();
        for (int64_t i = 0; i < count; i++) {
            const float x = _between(number(in, 0), number(in, 2)), z = _between(number(in, 1), number(in, 3));
            // The radius varies with each try, which frays the edge: at 100, a tuft 80 away is
            // always dropped and one 130 away never. A radius of 0 drops nothing.
            if (std::hypot(x - number(bare, 0), z - number(bare, 1)) < number(bare, 2) * _between(0.85f, 1.25f))
                continue;
            // It grows in tufts.
            if (cloud({x * 0.02f, 0, z * 0.02f}, 17) < _between(0.15f, 0.6f))
                continue;
            // Materials take turns by the number of the try. std::max keeps the remainder from
            // dividing by 0 when "of" is empty; the empty name then becomes dry grass.
            const std::string_view of = row["of"][static_cast<size_t>(i) % std::max<size_t>(1, kinds)].view();
            solids.of(of.empty() ? "dry_grass" : of);
            for (int blade = 0; blade < 5; blade++) {
                const float own = high * _between(0.5f, 1.2f), lean = _between(-0.55f, 0.55f);
                const Spot3 foot = {x + _between(-5, 5), _height(x, z) - 1, z + _between(-4, 4)};
                const Spot3 points[] = {foot, foot + Spot3{lean * own * 0.3f, own * 0.6f, 0},
                                        foot + Spot3{lean * own, own, _between(-2, 4)}};
                solids.strip(points, static_cast<float>(row["wide"].real(1.3)), {lean * 0.5f, 0.75f, 0.65f}, 0.2f);
            }
        }
    }

    // One body for all that comes out of the dark: what matters are the eyes.
    void _add_beast(const Value& row) {
        const float x = number(row, 0), z = number(row, 1), high = number(row, 2, 80), turn = number(row, 3);
        // The stand holds for whatever is added to solids next. Unless it is put back at the end,
        // later beasts, things and parts would be placed relative to this beast.
        const Stand before = solids.stand();
        solids.stand(Stand().moved({x, _height(x, z), z}).turned(turn, 0, 0));
        Stuff coat = solids.stuff("fur");
        coat.colour = rgb(0x2b2724);
        coat.grain = 0.8f;
        solids.of(coat);
        // The body is measured in shares of the back's height, so one number scales it. It faces
        // +z: at 80 the rings run from z = -68 at the rump to about 62 at the snout.
        const float a = high;
        const Ring body[] = {
            {{0, a * 0.72f, -a * 0.85f}, a * 0.16f, a * 0.2f}, {{0, a * 0.76f, -a * 0.4f}, a * 0.2f, a * 0.24f},
            {{0, a * 0.8f, 0}, a * 0.24f, a * 0.3f},           {{0, a * 0.84f, a * 0.3f}, a * 0.16f, a * 0.2f},
            {{0, a * 0.86f, a * 0.5f}, a * 0.13f, a * 0.14f},  {{0, a * 0.76f, a * 0.78f}, a * 0.05f, a * 0.06f}};
        solids.tube(body, {.high = 0.14f, .apart = 7}, 16, 5);
        for (const float side : {-1.0f, 1.0f}) {
            for (const float along : {-0.7f, 0.05f})
                solids.rod({side * a * 0.13f, a * 0.66f, a * along}, {side * a * 0.15f, 0, a * (along + 0.06f)},
                           a * 0.08f, a * 0.045f);
            const Ring ear[] = {{{side * a * 0.08f, a * 0.95f, a * 0.45f}, a * 0.045f},
                                {{side * a * 0.12f, a * 1.1f, a * 0.42f}, a * 0.01f}};
            solids.tube(ear, {}, 8, 4);
        }
        solids.of(Stuff{.colour = Colour::from_hex(row[4].text("#ffd76a")), .wins = true, .glows = 1.1f});
        // At a height of 80 the eyes measure 80 * 0.032 = 2.56; below about 69 they stay at 2.2,
        // so a small beast doesn't lose them.
        for (const float side : {-1.0f, 1.0f})
            solids.ball({side * a * 0.07f, a * 0.88f, a * 0.64f}, Spot3{1, 0.8f, 1} * std::max(2.2f, a * 0.032f), 8);
        solids.stand(before);
    }

    const Value& _row;
    Materials& _materials;
    Random _chance;
};

// Starts from the defaults of Light, so a row without "sun" keeps them. The two colours at the end
// of a sun may be left out, hence the checks of its size.
Light light_of(const Value& row) {
    Light light;
    if (const Value& sun = row["sun"]; sun.is_list()) {
        light.from = spot(sun[0]);
        light.direct = number(sun, 1, light.direct);
        light.above = number(sun, 2, light.above);
        light.around = number(sun, 3, light.around);
        if (sun.size() > 4)
            light.colour = Colour::from_hex(sun[4].text());
        if (sun.size() > 5)
            light.sky = Colour::from_hex(sun[5].text());
    }
    for (const Value& lamp : row["lamps"].items())
        light.lamps.push_back({spot(lamp), Colour::from_hex(lamp[3].text()), number(lamp, 4, 1), number(lamp, 5, 4)});
    light.returned = static_cast<float>(row["returned"].real());
    return light;
}

// Fire burns around what is in its middle: its pixels show where nothing stands before them.
void add_flames(Image& picture, const Look& look, const Sight& sight, const Value& flames, Materials& materials) {
    // Seen from the eye, what lies ahead has a negative z, so -foot.z is the distance of the fire.
    // It must be above 0, as the next line divides by it.
    const Spot3 foot = sight.eye.inward(spot(flames));
    // Pixels to a centimetre at that distance: a lens of 100 and a fire 400 away give 0.25, so 60
    // cm become 15 pixels.
    const float by = sight.lens / -foot.z;
    const int wide = static_cast<int>(number(flames, 3, 60) * by), high = static_cast<int>(number(flames, 4, 60) * by);
    const int left = static_cast<int>(sight.middle_x + foot.x * by) - wide / 2;
    const int top = static_cast<int>(sight.middle_y - foot.y * by) - high;
    const Image fire = paint(Value::record({{"brush", "blaze"},
                                            {"of", "fire"},
                                            {"size", Value::list({wide, high})},
                                            {"seed", flames[5].whole()},
                                            {"colours", Value::list({"781a0e", "c43a12", "ee701c", "ee701c", "fcac34",
                                                                     "fcac34", "ffde6e", "fff8ce"})}}),
                             materials);
    for (int y = 0; y < high; y++)
        for (int x = 0; x < wide; x++) {
            const Dot& behind = look.at(left + x, top + y);
            // Of several fires the brightest wins.
            const bool shines = colour(fire.at(x, y)).luminance() > colour(picture.at(left + x, top + y)).luminance();
            // The fire counts as a flat board at the distance of its foot: nearer things hide it,
            // farther or empty dots let it through. Brightness is compared with the picture as it
            // stands, so a brightly lit wall behind can keep its pixels just as another fire can.
            if (fire.at(x, y).a > 0 && shines && (behind.empty() || behind.away > -foot.z))
                picture.set(left + x, top + y, fire.at(x, y));
        }
}

Image paint_outdoors(const Value& row, Materials& materials) {
    Outdoors place(row, materials);
    place.build();
    const int width = static_cast<int>(row["size"][0].whole(64)), height = static_cast<int>(row["size"][1].whole(64));
    const Sight sight =
        seen_from(spot(row["eye"]), spot(row["at"]), width, height, static_cast<float>(row["wide"].real(40)));
    const Look look(place.solids, sight, light_of(row), static_cast<int>(row["fine"].whole(3)));
    Image seen = look.picture({.tones = static_cast<float>(row["tones"].real(13)),
                               .dither = static_cast<float>(row["dither"].real(0.35)),
                               .lines = static_cast<float>(row["lines"].real(12))});
    // Flames go in before the sky does, so they are weighed against solids and other fires and
    // don't lose to a bright sky.
    for (const Value& flames : row["flames"].items())
        add_flames(seen, look, sight, flames, materials);
    Image all(width, height);
    if (row.has("sky"))
        all.blend(paint(row["sky"], materials), 0, 0);
    all.blend(seen, 0, 0);
    // Enlarging comes last, so all sizes above count in small pixels: 64 by 64 with a zoom of 3
    // ends as 192 by 192.
    const int zoom = static_cast<int>(row["zoom"].whole(1));
    return zoom > 1 ? all.resized_hard(width * zoom, height * zoom) : all;
}

const Brush outdoors("outdoors", paint_outdoors);

}
