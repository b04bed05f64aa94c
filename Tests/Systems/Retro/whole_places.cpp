// Every place of the game as players see it: no tree grows through a house, nobody walks through what is drawn, and
// nothing blocks the way where nothing stands.
#include <map>
#include <set>

#include "Data/Models/garden_model.h"
#include "Data/Models/piece_kinds.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Space/model.h"
#include "Platform/Space/sign.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Place/retro_gates.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/View/retro_field.h"
#include "Tests/Systems/Retro/built_place.h"

namespace {

// Metres.
constexpr double CELL = 0.5;
// What one walks into, between knee and head.
constexpr double KNEE = 0.45, HEAD = 1.6;
// What lies lower or hangs higher is in nobody's way.
constexpr double LOW = 0.12, HIGH = 2.2;
// The lower edge of plates, and the height from which they are read.
constexpr double PLATE = 1.25, EYES = 1.6;

// In field units: how near one comes to things. Whoever only touches them doesn't walk through.
constexpr double NOSE = 18;

using Cell = std::pair<int, int>;

// Floor, not a plain cast: a cast rounds towards zero and would throw both sides of an axis into
// one cell. -0.2 m gives -0.4 and so cell -1, 0.2 m gives cell 0.
Cell cell_of(Point at) {
    return {static_cast<int>(std::floor(at.x / CELL)), static_cast<int>(std::floor(at.y / CELL))};
}

// In metres again: cell 3 reaches from 1.5 to 2 m and has its middle at 1.75.
Point middle_of(Cell cell) {
    return {(cell.first + 0.5) * CELL, (cell.second + 0.5) * CELL};
}

// The four sides without the corners, so what spreads by this can't slip diagonally between two
// cells that only touch.
void each_beside(Cell cell, const auto& function) {
    for (const Cell& step : {Cell{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
        function(Cell{cell.first + step.first, cell.second + step.second});
}

struct Place {
    std::string map, room;
};

// GoogleTest finds this by the type of the parameter and names the place with it when a test
// fails.
void PrintTo(const Place& place, std::ostream* out) {
    *out << place.map << "/" << place.room;
}

// Taken from the scenes' own records: a room that is added there is tested without a change here.
std::vector<Place> all_places() {
    std::vector<Place> all;
    for (const auto& [map, record] : RetroField::scenes()["maps"].entries())
        for (const auto& [room, own] : record["rooms"].entries())
            all.push_back({map.text(), room.text()});
    return all;
}

// Looks once through the tree of a built place and notes by cell what is drawn, what hides plates
// and what stands on walkable ground. The public methods then compare these notes with walls,
// solids and pieces. Positions are kept in metres.
class Inspection {
public:
    // Place and walls are held by reference and have to outlive the inspection. The walls must be
    // set before _look runs, since _add asks _is_free about them.
    Inspection(const RetroPlace& place) : _place(place), _walls(geometry::walls(place.room_id, place.map_id)) {
        _look(place, {});
    }

    // Of connected cells: how much of them there is, and where.
    struct Fault {
        double area = 0;
        Point at = {};
    };

    // The area is drawn surface, not ground: a sheet 1 m wide has about 1.15 m² between knee and
    // head and is reported, one of 0.8 m has about 0.92 and passes.
    std::vector<Fault> walked_through() const { return _joined(_inside, 1); }

    std::vector<Fault> blocked_by_nothing() const {
        // Solids only: nobody wonders about water, nor about the edge of a place.
        std::map<Cell, double> empty;
        const Value& room = geometry::room_data(_place.room_id, _place.map_id);
        std::vector<Rect> solids;
        for (const Value& solid : room["solids"].items())
            solids.push_back(_place.rect(solid));
        for (const Value& solid : room["collision_bounds"].items())
            solids.push_back(_place.rect(solid));
        // Solids may overlap. A cell is assigned its 0.25 m², not added to, so it counts once.
        for (const Rect& solid : solids)
            for (double x = solid.x; x < solid.right(); x += CELL)
                for (double y = solid.y; y < solid.bottom(); y += CELL) {
                    const Cell cell = cell_of({x, y});
                    if (!_is_free(middle_of(cell), 1) && _is_bare(cell) && !_in_water(middle_of(cell)))
                        empty[cell] = CELL * CELL;
                }
        // What lies behind walls isn't seen: begin where somebody walks.
        std::map<Cell, double> open;
        std::vector<Cell> edge;
        const Rect bounds = _place.rect(room["bounds"]);
        // Begins with empty cells beside one that is walkable, bare, roomy and within the bounds.
        // emplace tells whether a cell is new, so one with several such neighbours is queued once.
        for (const auto& [cell, area] : empty)
            each_beside(cell, [&](Cell next) {
                if (!empty.contains(next) && bounds.holds(middle_of(next)) && _is_free(middle_of(next), 1) &&
                    _is_bare(next) && _is_roomy(next) && open.emplace(cell, area).second)
                    edge.push_back(cell);
            });
        // From there on only through empty cells, so the inside of a solid counts as far as an
        // unbroken chain of them leads.
        while (!edge.empty()) {
            const Cell cell = edge.back();
            edge.pop_back();
            each_beside(cell, [&](Cell next) {
                if (empty.contains(next) && open.emplace(next, CELL * CELL).second)
                    edge.push_back(next);
            });
        }
        // More than 10 m² takes at least 41 connected cells.
        return _joined(std::move(open), 10);
    }

    // Pieces that are longer one way, but drawn the other: most of their ground is an invisible wall.
    std::vector<std::string> drawn_across() const {
        constexpr double LONG = 1.6, STEP = 0.25;
        std::vector<std::string> found;
        for (const Value& item : _place.room["retro_build"].items()) {
            const Rect ground = _place.rect(item["rect"]);
            const double longer = std::max(ground.width, ground.height),
                         shorter = std::min(ground.width, ground.height);
            // A piece of 4 by 3 m has no clear long side, as 4 is less than 1.6 times 3, and is
            // passed over.
            if (longer < LONG * shorter || !item["solid"].boolean(true))
                continue;
            const Point way = ground.width > ground.height ? Point{1, 0} : Point{0, 1}, across{way.y, way.x};
            double bare = 0;
            // Cuts the long side into strips of 0.25 m and probes each over its whole width. One
            // spot that shows something, or that lets a walker through, clears the strip. A piece
            // of 4 by 1 m has 16 strips and is reported from 9 bare ones on, as 2.25 m is more
            // than half of 4.
            for (double at = STEP / 2 - longer / 2; at < longer / 2; at += STEP) {
                bool drawn = false;
                for (double aside = -shorter / 2; aside <= shorter / 2; aside += STEP) {
                    const Point spot = ground.center() + way * at + across * aside;
                    drawn = drawn || _drawn.contains(cell_of(spot)) || _is_free(spot, 1);
                }
                bare += drawn ? 0 : STEP;
            }
            if (bare > longer / 2)
                found.push_back(item["id"].text());
        }
        return found;
    }

    // Gardens whose fence stops him where none is to be seen. What runs along the place's edge isn't theirs.
    std::vector<std::string> open_gardens() const {
        constexpr double STEP = 0.25, HOLE = 1, AT_EDGE = 1.5;
        const Value& rows = _place.room["retro_build"];
        const Rect inner = _place.rect(_place.room["bounds"]).grown(-AT_EDGE);
        // Where a fence runs through a walled piece, no fence needs to be seen.
        const auto in_a_house = [&](Point spot) {
            return std::ranges::any_of(rows.items(), [&](const Value& row) {
                return piece_kinds::of(row["kind"].view()).walled && _place.rect(row["rect"]).holds(spot);
            });
        };
        std::vector<std::string> found;
        for (const Value& item : rows.items()) {
            if (item["kind"].view() != "plot")
                continue;
            double widest = 0;
            for (const Rect& part : garden_model::fence(item, rows)) {
                // The parts of a fence come in field units, so whatever is taken from them is
                // multiplied by mpp.
                const Point way = part.width > part.height ? Point{1, 0} : Point{0, 1},
                            across = Point{way.y, way.x} * (garden_model::THICK / 2 * _place.mpp);
                const double half = std::max(part.width, part.height) * _place.mpp / 2;
                double hole = 0;
                for (double at = STEP / 2 - half; at < half; at += STEP) {
                    const Point spot = part.center() * _place.mpp + way * at;
                    // Probes both sides, since the fence may run along the border of two cells and
                    // be drawn in either.
                    const bool drawn =
                        _drawn.contains(cell_of(spot - across)) || _drawn.contains(cell_of(spot + across));
                    // A hole is an unbroken run: one drawn spot sets it back to 0. Four bare steps
                    // make exactly 1 m and pass, five make 1.25 and exceed HOLE. Each part begins
                    // at 0, so gaps aren't added up round a corner.
                    hole = inner.holds(spot) && !drawn && !in_a_house(spot) ? hole + STEP : 0;
                    widest = std::max(widest, hole);
                }
            }
            if (widest > HOLE)
                found.push_back(item["id"].text());
        }
        return found;
    }

    // For whoever stands there: what hides a plate, which has posts of its own.
    std::optional<Point> hidden_by(Point reader, Point plate) const {
        constexpr double STEP = 0.25, POSTS = 1.2;
        const Point way = (plate - reader).direction();
        // For a reader 15 m away this tries the spots from 1 to 13.75 m. Up to a distance of 2.2 m
        // it tries none, and the plate counts as visible. The answer is a spot on the line of
        // sight, not the middle of what stands there.
        for (double far = 1; far < reader.distance(plate) - POSTS; far += STEP)
            if (_high.contains(cell_of(reader + way * far)))
                return reader + way * far;
        return {};
    }

    // A house is listed once for each tree in it.
    std::vector<std::string> overgrown() const {
        std::vector<std::string> found;
        for (const Value& item : _place.room["retro_build"].items()) {
            const piece_kind& kind = piece_kinds::of(item["kind"].view());
            if (!kind.walled || !item["solid"].boolean(true))
                continue;
            const Rect house = _place.rect(item["rect"]);
            for (const Point tree : _trees)
                if (house.holds(tree))
                    found.push_back(item["id"].text());
        }
        return found;
    }

private:
    // No gap between walls, such as the one in which the core of the Hive hangs: somebody could walk about there.
    bool _is_roomy(Cell from) const {
        constexpr size_t CELLS = 12;
        // Spreads from a cell that the caller has found free until 12 cells, 3 m², are reached or
        // no more are left. found grows while it is read, which works because the loop goes by
        // index and each_beside takes its cell by value.
        std::vector<Cell> found = {from};
        for (size_t i = 0; i < found.size() && found.size() < CELLS; i++)
            each_beside(found[i], [&](Cell next) {
                if (_is_free(middle_of(next), 1) && std::ranges::find(found, next) == found.end())
                    found.push_back(next);
            });
        return found.size() >= CELLS;
    }

    // Carries the transforms of the parents down in `above`; a node that is no Thing hands them on
    // unchanged. Actors and hidden nodes are left out with all that is below them, because the
    // check comes before the recursion.
    void _look(const Node& node, const Transform3& above) {
        for (const Node* child : node.children()) {
            const auto* thing = dynamic_cast<const Thing*>(child);
            if (dynamic_cast<const RetroActor*>(child) || !child->visible())
                continue;
            const Transform3 here = thing ? above * thing->transform() : above;
            if (const auto* model = dynamic_cast<const Model*>(child))
                for (const Mesh::Part& part : model->mesh.parts()) {
                    // Nobody is held up by light and mist.
                    const Cover cover = (model->finish ? model->finish : part.finish).look().cover;
                    if (cover == Cover::added || cover == Cover::blended)
                        continue;
                    for (size_t i = 0; i + 2 < part.triangles.size(); i += 3)
                        _add(here(part.triangles[i].place()), here(part.triangles[i + 1].place()),
                             here(part.triangles[i + 2].place()));
                }
            // Of copies only the transforms are used, not the mesh. The y axis of a transform
            // serves as the copy's height, and the y of that axis as the upright share. Each copy
            // is offered both as plant and as beam, and those two methods sort out what concerns
            // them.
            if (const auto* copies = dynamic_cast<const Copies*>(child))
                for (const Transform3& one : copies->places()) {
                    _add_plant((here * one).origin, (here * one).y.y);
                    _add_beam((here * one).origin, (here * one).y);
                }
            if (dynamic_cast<const Sprite*>(child))
                _drawn.insert(cell_of(here.origin.ground()));
            _look(*child, here);
        }
    }

    // Below a height of 1 nothing is noted, so low copies don't explain why somebody is stopped.
    // Above EYES a copy hides plates too, and from 2 on, with its origin below 0.1, it is a tree
    // to overgrown.
    void _add_plant(Point3 at, double height) {
        if (height < 1)
            return;
        _drawn.insert(cell_of(at.ground()));
        if (height > EYES)
            _high.insert(cell_of(at.ground()));
        if (height >= 2 && at.y < 0.1)
            _trees.push_back(at.ground());
    }

    // Copies of a bar, along their own height, that lie or lean.
    void _add_beam(Point3 middle, Point3 length) {
        // A copy that reaches less than 0.25 m sideways stands upright or is tiny, and is left to
        // _add_plant.
        if (length.ground().length() < CELL / 2)
            return;
        // Steps of at most 0.25 m, half a cell, leave no gap in the trail. A bar of 3 m gets 12
        // steps and 13 points, from one end to the other. After the check above there is at least
        // one step, so nothing is divided by zero.
        const int steps = static_cast<int>(std::ceil(length.length() / CELL * 2));
        for (int i = 0; i <= steps; i++)
            if (const Point3 at = middle + length * (static_cast<double>(i) / steps - 0.5); at.y > LOW && at.y < HIGH)
                _drawn.insert(cell_of(at.ground()));
    }

    // Halved until each piece fits into a cell.
    void _add(Point3 a, Point3 b, Point3 c) {
        // If all corners are too low or too high, so is every piece: wide floors and roofs are
        // dropped here before they are halved.
        if (std::max({a.y, b.y, c.y}) < LOW || std::min({a.y, b.y, c.y}) > HIGH)
            return;
        const double ab = a.distance(b), bc = b.distance(c), ca = c.distance(a), longest = std::max({ab, bc, ca});
        if (longest > CELL) {
            // Turns the corners round, at most twice, until ab is the longest side. The cyclic
            // order keeps the three lengths the same, so the comparison may be exact.
            if (ab < longest)
                return _add(b, c, a);
            // Cuts the longest side in the middle. Sides of 0.4, 0.4 and 0.57 m become twice 0.4,
            // 0.28 and 0.28, which fit. The halves add up to the old area, so cutting doesn't
            // change what _inside sums up.
            const Point3 half = (a + b) / 2;
            _add(a, half, c);
            _add(half, b, c);
            return;
        }
        const Point3 middle = (a + b + c) / 3;
        if (middle.y < LOW || middle.y > HIGH)
            return;
        const Cell cell = cell_of(middle.ground());
        _drawn.insert(cell);
        if (middle.y > PLATE && middle.y < EYES + 0.2)
            _high.insert(cell);
        // Only surface that is at least NOSE away from the walls counts, so a thing may bulge a
        // little over its solid. Half the length of the cross product is the area of the triangle.
        if (middle.y > KNEE && middle.y < HEAD && _is_free(middle.ground(), NOSE))
            _inside[cell] += (b - a).cross(c - a).length() / 2;
    }

    // The walls are in field units, hence the division. The radius is in field units already: 1
    // asks for little more than a point.
    bool _is_free(Point at, double radius) const {
        return geometry::clear(at / _place.mpp, _walls, geometry::Body::walker, radius);
    }

    // Looks at the eight cells around as well, so something drawn one cell further still explains
    // a wall.
    bool _is_bare(Cell cell) const {
        for (int x = -1; x <= 1; x++)
            for (int y = -1; y <= 1; y++)
                if (_drawn.contains({cell.first + x, cell.second + y}))
                    return false;
        return true;
    }

    bool _in_water(Point at) const {
        return std::ranges::any_of(_place.water_polygons,
                                   [at](const Polygon& shape) { return polygon::holds(shape, at); });
    }

    // Those of more than so many square metres.
    static std::vector<Fault> _joined(std::map<Cell, double> cells, double most_allowed) {
        // The map is a copy that gets used up: an erased cell has been visited, so each counts
        // once and the loops end.
        std::vector<Fault> found;
        while (!cells.empty()) {
            std::vector<Cell> edge = {cells.begin()->first};
            Fault whole{0, middle_of(edge[0])};
            double most = 0;
            while (!edge.empty()) {
                const Cell cell = edge.back();
                edge.pop_back();
                const auto own = cells.find(cell);
                if (own == cells.end())
                    continue;
                // Shows the fault at its heaviest cell; among equals the first one visited stays.
                if (own->second > most) {
                    most = own->second;
                    whole.at = middle_of(cell);
                }
                whole.area += own->second;
                cells.erase(own);
                // Corners connect here, unlike in each_beside. The cell itself is pushed too, but
                // is no longer found.
                for (int x = -1; x <= 1; x++)
                    for (int y = -1; y <= 1; y++)
                        edge.push_back({cell.first + x, cell.second + y});
            }
            if (whole.area > most_allowed)
                found.push_back(whole);
        }
        return found;
    }

    const RetroPlace& _place;
    const geometry::Walls& _walls;
    // Where something is drawn that one sees from near by, and how much surface stands where somebody may walk.
    std::set<Cell> _drawn;
    // Where something stands before eyes that look at a plate.
    std::set<Cell> _high;
    // Square metres of surface for each cell; cells without any have no entry.
    std::map<Cell, double> _inside;
    std::vector<Point> _trees;
};

// Each way out has a gate that one can walk up to, and a plate that names the place behind it.
void expect_gates(const RetroPlace& place) {
    std::vector<std::string> plates;
    for (const Node* child : place.children())
        if (const auto* sign = dynamic_cast<const Sign*>(child))
            plates.push_back(sign->text);
    const auto& gates = retro_gates::gates(place.map_id);
    EXPECT_EQ(std::ranges::count(place.room["objects"].items(), "zone_exit",
                                 [](const Value& object) { return object["kind"].view(); }),
              std::ssize(gates));
    for (const retro_gates::Gate& gate : gates) {
        EXPECT_FALSE(gate.free) << gate.id;
        // In field units, so the centre isn't scaled. The normal points out of the place, and 20
        // against it is a spot inside, before the gate.
        EXPECT_TRUE(geometry::clear(gate.centre - gate.normal * 20, "yard", place.map_id)) << gate.id;
        const std::string text = retro_gates::plate_text(gate);
        EXPECT_NE(std::ranges::find(plates, text), plates.end()) << text;
        // The plate may be broken into lines, so breaks become blanks. The name is then sought
        // word by word, and the dot between words may be missing.
        const std::string line = text::replace(text, "\n", " ");
        EXPECT_TRUE(text::holds(line, text::upper(gate.levels))) << line;
        const std::string name = text::upper(gate.name);
        for (const std::string_view word : text::split(name, " "))
            EXPECT_TRUE(word == "·" || text::holds(line, word)) << line;
    }
}

// Whoever walks along a road, or out of a place, reads from afar where it leads.
void expect_signs(const RetroPlace& place, const Inspection& inspection) {
    constexpr double BEFORE = 15, BESIDE = 7.5, FARTHEST = 12;
    const auto expect_read = [&](Point reader, const Sign& sign) {
        if (const auto thing = inspection.hidden_by(reader, sign.place.ground()))
            ADD_FAILURE() << sign.text << " is hidden by what stands at " << std::lround(thing->x / place.mpp) << ", "
                          << std::lround(thing->y / place.mpp);
    };
    std::vector<Point> posts;
    for (const Value& item : place.room["retro_build"].items())
        if (item["kind"].view() == "roadsign")
            posts.push_back(place.rect(item["rect"]).center());
    for (const Node* child : place.children()) {
        const auto* sign = dynamic_cast<const Sign*>(child);
        if (!sign)
            continue;
        // A sign with a turn of 0 faces (0, 1), and its aside is (1, 0).
        const Point at = sign->place.ground(), facing{std::sin(sign->turn.y), std::cos(sign->turn.y)},
                    aside{facing.y, -facing.x};
        if (std::ranges::any_of(posts, [at](Point post) { return post.distance(at) < 0.5; })) {
            // In the middle of the road.
            double road = 0, wide = 0;
            for (double far = -FARTHEST; far <= FARTHEST; far += 0.5)
                if (place.ground->road_at(at + facing * BEFORE + aside * far) > 0.3) {
                    road += far;
                    wide++;
                }
            // Without a hit this is 0 / 0, not a number, which is less than nothing: a sign with
            // no road before it fails here too.
            EXPECT_LT(std::abs(road / wide), BESIDE) << sign->text << " stands too far from the road";
            expect_read(at + facing * BEFORE + aside * (road / wide), *sign);
        }
        // The text alone doesn't do, as a plate with it may face elsewhere. A product below -0.9
        // picks those turned towards whoever walks out.
        for (const retro_gates::Gate& gate : retro_gates::gates(place.map_id))
            if (sign->text == retro_gates::plate_text(gate) && facing.dot(gate.normal) < -0.9)
                expect_read(gate.centre * place.mpp - gate.normal * BEFORE, *sign);
    }
}

class whole_places : public testing::TestWithParam<Place> {};

}

// ADD_FAILURE doesn't end the test, so one run lists all faults of a place. Positions are divided
// by mpp to give them in field units.
TEST_P(whole_places, hold_together) {
    const BuiltPlace place(RetroField::scenes(), GetParam().map, GetParam().room);
    const Inspection inspection(*place.place);
    const auto where = [&](const Inspection::Fault& fault) {
        return worded("%.1f m² at %.0f, %.0f", fault.area, fault.at.x / place->mpp, fault.at.y / place->mpp);
    };
    for (const std::string& house : inspection.overgrown())
        ADD_FAILURE() << "a tree grows through " << house;
    for (const Inspection::Fault& fault : inspection.walked_through())
        ADD_FAILURE() << "one walks through " << where(fault);
    for (const Inspection::Fault& fault : inspection.blocked_by_nothing())
        ADD_FAILURE() << "nothing is seen that blocks " << where(fault);
    for (const std::string& piece : inspection.drawn_across())
        ADD_FAILURE() << piece << " is drawn across its ground";
    for (const std::string& garden : inspection.open_gardens())
        ADD_FAILURE() << "the fence of " << garden << " has a hole that is closed";
    // expect_gates asks for the walls of the room "yard" by name, so it holds for no other room.
    if (place->room_id == "yard") {
        expect_gates(*place.place);
        expect_signs(*place.place, inspection);
    }
}

// GoogleTest wants names of letters, digits and underscores, each of them once, so the ids of maps
// and rooms have to keep to that.
INSTANTIATE_TEST_SUITE_P(all, whole_places, testing::ValuesIn(all_places()),
                         [](const auto& one) { return one.param.map + "_" + one.param.room; });
