/*
 * Turns rows of a table into calls on `Solids`. `add` works out a stand for each copy of a part,
 * `_add` sets it, picks the material through `_take` and calls the shape that the row names. A
 * group goes back into `add` with its own stand, so moves and turns pile up from the outside in.
 * All of this changes the current stand of the solids, which `build_parts` notes first and puts
 * back at the end.
 */
#include "Tools/Art/Solids/parts.h"

#include <map>

#include "Platform/Core/format.h"
#include "Tools/Art/Solids/prints.h"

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

// Lives for one call of `build_parts`: it only refers to the solids and the table, and what it
// remembers of materials ends with it.
class Builder {
public:
    Builder(Solids& solids, const Value& stuffs) : _solids(solids), _stuffs(stuffs) {}

    void add(const Value& parts, const Stand& stand) {
        for (const Value& part : parts.items()) {
            // Options stand last in a row, however many numbers precede them. In a row without
            // options this is an ordinary entry, and the lookups below rest on their fallbacks,
            // such as a count of 1.
            const Value& more = part[part.size() - 1];
            const int64_t count = more["many"]["count"].whole(1);
            for (int64_t i = 0; i < count; i++) {
                const Value& turn = more["turn"];
                // Copies start at `at` and go on by `step`: 10 and 5 along x with a count of 3
                // give 10, 15 and 20. All get the same turn, after the move. A count of 0 adds
                // nothing.
                _add(part, stand.moved(spot(more["at"]) + spot(more["many"]["step"]) * static_cast<float>(i))
                               .turned(number(turn, 0), number(turn, 1), number(turn, 2)));
            }
        }
    }

private:
    // Makes a material current. A name without a row in the table goes to the solids as it is; one
    // with a row is put together at its first use and kept for the next.
    void _take(const std::string& name) {
        const auto known = _known.find(name);
        const Value& row = _stuffs[name];
        if (row.is_null()) {
            _solids.of(name);
        } else if (known != _known.end()) {
            _solids.of(known->second);
        } else {
            // The base comes from the solids, not from another row here. Colour, shine, grain and
            // print stay as in the base unless the row has its own.
            Stuff own = row.has("of") ? _solids.stuff(row["of"].text()) : Stuff();
            if (row.has("colour"))
                own.colour = Colour::from_hex(row["colour"].text());
            own.shine = number(row, "shine", own.shine);
            own.grain = number(row, "grain", own.grain);
            // These two are not taken over from the base: a row that leaves them out gets no glow
            // and whatever `boolean` makes of a missing value.
            own.glows = number(row, "glows", 0);
            own.wins = row["wins"].boolean();
            if (row.has("print"))
                own.print = prints::named(row["print"]);
            _solids.of(own);
            _known.emplace(name, own);
        }
    }
    using Lists = std::vector<Value>;
    // Gathers the entries from `from` on that are lists and passes over the rest, so options at
    // the end are never taken for a point or ring.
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
        // A group has no material of its own; its second entry is not read.
        if (kind == "group")
            return add(part[2], stand);
        _solids.stand(stand);
        _take(part[1].text());
        // Numbers begin at index 2, after kind and material. A rod has its ends at 2 to 4 and 5 to
        // 7, its thicknesses at 8 and 9.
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
            // The way is brought to length 1, so a table may give it at any length but zero.
            _solids.turned(spot(part, 2), unit(spot(part, 5)), points(part, 8), 24);
        } else if (kind == "board") {
            _solids.board(points(part, 4), number(part, 2, 1), number(part, 3, 0.2f));
        } else if (kind == "sheet") {
            _solids.sheet(spot(part, 2), spot(part, 5), spot(part, 8), spot(part, 11));
        } else {
            throw Fault(worded("there is no solid \"%s\"", kind));
        }
    }

    Solids& _solids;
    const Value& _stuffs;
    std::map<std::string, Stuff> _known;
};

}

// Parts are placed relative to the stand at the time of the call.
void build_parts(Solids& solids, const Value& parts, const Value& stuffs) {
    const Stand before = solids.stand();
    Builder(solids, stuffs).add(parts, before);
    solids.stand(before);
}
