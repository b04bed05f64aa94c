// Small places and things built of solids in centimetres, as Solids/solids.h has them.
//   size    [width, height] of the picture
//   eye, at [x, y, z]: from where and whereto one looks; wide: degrees from side to side (40)
//   turn    instead of an eye: seen without perspective, turned to the right and from `above` (degrees), with `scale`
//           pixels a centimetre and the origin at the pixel `middle` [x, y]
//   sun     [[x, y, z] it comes from, direct, above, around]; lamps [[x, y, z, colour, strength at 1 m, radius], …]
//   returned  how much light surfaces give back (0; 0.8 within rooms)
//   tones, dither, lines, rim, outline   of the finish, see Solids/look.h; fine: points along a pixel's side (3)
//   stuffs  {name: {"of": material, "colour", "shine", "grain", "glows", "print": see Solids/prints.cpp}}
//   parts   [[kind, material, numbers …, {more}], …]:
//             ball  x y z, three radii               box    x y z, three half sides, bevel
//             rod   from x y z, to x y z, thickness at both ends
//             tube  [x, y, z, wide, deep], … smoothly through all of them
//             turned x y z, way x y z, [along, radius], …    a lathe's work
//             board thick, bevel, [x, y], …          an outline cut out
//             sheet four corners, three numbers each
//             group —, the parts in a list           to be moved or repeated as one
//           more: at [x, y, z], turn [right, up, tilt]; many: {"count", "step": [x, y, z]} repeats it
#include <map>

#include "Platform/Core/format.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/prints.h"
#include "Tools/Art/brush.h"

namespace {

float number(const Value& row, std::string_view key, float otherwise) {
    return static_cast<float>(row[key].real(otherwise));
}
float number(const Value& list, size_t index, float otherwise = 0) {
    return static_cast<float>(list[index].real(otherwise));
}
Spot3 spot(const Value& list, size_t index = 0) {
    return {number(list, index), number(list, index + 1), number(list, index + 2)};
}

class Builder {
public:
    Builder(Solids& solids, const Value& stuffs) : _solids(solids), _stuffs(stuffs) {}

    void add(const Value& parts, const Stand& stand) {
        for (const Value& part : parts.items()) {
            const Value& more = part[part.size() - 1];
            const int64_t count = more["many"]["count"].whole(1);
            for (int64_t i = 0; i < count; i++) {
                const Value& turn = more["turn"];
                _add(part, stand.moved(spot(more["at"]) + spot(more["many"]["step"]) * static_cast<float>(i))
                               .turned(number(turn, 0), number(turn, 1), number(turn, 2)));
            }
        }
    }

private:
    void _take(const std::string& name) {
        const auto known = _known.find(name);
        const Value& row = _stuffs[name];
        if (row.is_null()) {
            _solids.of(name);
        } else if (known != _known.end()) {
            _solids.of(known->second);
        } else {
            Stuff own = row.has("of") ? _solids.stuff(row["of"].text()) : Stuff();
            if (row.has("colour"))
                own.colour = Colour::from_hex(row["colour"].text());
            own.shine = number(row, "shine", own.shine);
            own.grain = number(row, "grain", own.grain);
            own.glows = number(row, "glows", 0);
            own.wins = row["wins"].boolean();
            if (row.has("print"))
                own.print = prints::named(row["print"]);
            _solids.of(own);
            _known.emplace(name, own);
        }
    }
    using Lists = std::vector<Value>;
    static Lists lists(const Value& part, size_t from) {
        Lists all;
        for (size_t i = from; i < part.size(); i++)
            if (part[i].is_list())
                all.push_back(part[i]);
        return all;
    }
    static std::vector<Point> points(const Value& part, size_t from) {
        std::vector<Point> all;
        for (const Value& own : lists(part, from))
            all.push_back({own[0].real(), own[1].real()});
        return all;
    }

    void _add(const Value& part, const Stand& stand) {
        const std::string_view kind = part[0].view();
        if (kind == "group")
            return add(part[2], stand);
        _solids.stand(stand);
        _take(part[1].text());
        if (kind == "ball") {
            _solids.ball(spot(part, 2), spot(part, 5), 20);
        } else if (kind == "box") {
            _solids.box(spot(part, 2), spot(part, 5), number(part, 8, 0.3f));
        } else if (kind == "rod") {
            _solids.rod(spot(part, 2), spot(part, 5), number(part, 8, 1), number(part, 9, -1), 14);
        } else if (kind == "tube") {
            std::vector<Ring> rings;
            for (const Value& ring : lists(part, 2))
                rings.push_back({spot(ring), number(ring, 3, 1), number(ring, 4)});
            _solids.tube(rings);
        } else if (kind == "turned") {
            _solids.turned(spot(part, 2), unit(spot(part, 5)), points(part, 8), 24);
        } else if (kind == "board") {
            _solids.board(points(part, 4), number(part, 2, 1), number(part, 3, 0.2f));
        } else if (kind == "sheet") {
            _solids.sheet(spot(part, 2), spot(part, 5), spot(part, 8), spot(part, 11));
        } else {
            throw Fault(format("there is no solid \"%s\"", kind));
        }
    }

    Solids& _solids;
    const Value& _stuffs;
    std::map<std::string, Stuff> _known;
};

Image paint_scene(const Value& row, Materials& materials) {
    Solids solids(materials);
    Builder(solids, row["stuffs"]).add(row["parts"], Stand());
    const int width = static_cast<int>(row["size"][0].whole(64)), height = static_cast<int>(row["size"][1].whole(64));
    const Sight sight =
        row.has("eye")
            ? seen_from(spot(row["eye"]), spot(row["at"]), width, height, static_cast<float>(row["wide"].real(40)))
            : seen_flat(static_cast<float>(row["turn"].real()), static_cast<float>(row["above"].real()),
                        static_cast<float>(row["scale"].real(1)), width, height, number(row["middle"], 0),
                        number(row["middle"], 1));
    Light light;
    if (const Value& sun = row["sun"]; sun.is_list()) {
        light.from = spot(sun[0]);
        light.direct = number(sun, 1, light.direct);
        light.above = number(sun, 2, light.above);
        light.around = number(sun, 3, light.around);
    }
    for (const Value& lamp : row["lamps"].items())
        light.lamps.push_back({spot(lamp), Colour::from_hex(lamp[3].text()), number(lamp, 4, 1), number(lamp, 5, 4)});
    light.returned = static_cast<float>(row["returned"].real());
    Finish finish;
    finish.tones = static_cast<float>(row["tones"].real(finish.tones));
    finish.dither = static_cast<float>(row["dither"].real(finish.dither));
    finish.lines = static_cast<float>(row["lines"].real());
    finish.rim = static_cast<float>(row["rim"].real(1));
    finish.outline = row["outline"].boolean();
    return picture(solids, sight, light, finish, static_cast<int>(row["fine"].whole(3)));
}

const Brush scene("scene", paint_scene);

}
