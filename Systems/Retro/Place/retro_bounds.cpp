/*
 * Builds the ring around a place by walking its four sides in pieces of at most 1.5 m, deciding
 * for each piece whether it stays open or what stands on it and beyond it, and then adding the
 * gates. Fences, gates and the roads behind them gather in one mesh batch and the plates in
 * another; both are committed after the last gate. Spots for trees are likewise only collected on
 * the way and are tested and planted at the end. Chance comes from one sequence that build() sets
 * up before the walk. Lanes, opened outlines and unseen walls use none of this state.
 */
#include "Systems/Retro/Place/retro_bounds.h"

#include "Data/Models/geometry.h"
#include "Data/Models/piece_kinds.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/meanwhile.h"
#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/Place/retro_shadows.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/Place/retro_trees.h"

using retro_gates::Gate;

namespace {

// Metres. Piece::step() divides by its own 1.5, which must stay equal to PIECE. INSIDE is the line
// on which both _cuts() and build() look for things that close the edge; if the two differed,
// pieces would no longer end where a building begins.
constexpr double PIECE = 1.5, INSIDE = 0.3, MARGIN = 0.35;

// A gate picks its leaf by a hash modulo the length of its list, so adding, removing or reordering
// names changes the gates of places that already exist.
constexpr std::string_view RURAL_LEAVES[] = {"gate_wood", "gate_slate",    "gate_patch", "gate_star_blue",
                                             "gate_mesh", "gate_star_sun", "gate_steel"};
constexpr std::string_view URBAN_LEAVES[] = {"gate_steel", "gate_star_sun", "gate_mesh", "gate_star_blue",
                                             "gate_patch"};
constexpr Colour LEAF_TINTS[] = {{1, 1, 1}, {0.86f, 0.95f, 0.9f}, {0.95f, 0.9f, 0.82f}, {0.84f, 0.9f, 1}};

bool among(std::initializer_list<std::string_view> words, std::string_view word) {
    return std::ranges::find(words, word) != words.end();
}
bool is_works(std::string_view style) {
    return among({"military", "factory", "industrial"}, style);
}
bool is_wooded(std::string_view style) {
    return among({"forest", "swamp"}, style);
}

bool exists(std::string_view texture) {
    return Picture::exists(RetroAssets::texture_path(texture));
}

bool along_x(Side side) {
    return side == Side::north || side == Side::south;
}

// Used for the post itself and for the distance of the hinges from its middle, so that leaves
// start at its face whatever it is made of.
double post_width(bool of_brick) {
    return of_brick ? 0.42 : 0.2;
}

}

// Gates on the ground ------------------------------------------------------------------------------------------------

std::vector<Rect> RetroBounds::lanes() const {
    // This HALF is in metres, unlike retro_gates::HALF, which is in pixels of the map. Inward a
    // lane reaches 2.5 m past the gate's point, but at least 4 m; outward it runs 80 m, or 4 m at
    // a free gate. With a point 3 m inside the centre it goes 5.5 m inward.
    constexpr double HALF = 4, NEAR = 4, FAR = 80;
    std::vector<Rect> all;
    for (const Gate& gate : retro_gates::gates(_place.map_id)) {
        const Point c = gate.centre * _place.mpp, n = gate.normal, half = gate.along() * HALF;
        const double deep = (c - gate.point * _place.mpp).dot(n);
        const Point inner = c - n * std::max(NEAR, deep + 2.5), outer = c + n * (gate.free ? NEAR : FAR);
        all.push_back(Rect(inner - half, {}).with({outer + half, {}}));
    }
    return all;
}

// Cuts a strip for each gate that is not free out of the land, one gate after the other, so that
// later gates cut what earlier ones left. The outline is in metres, the strips are reckoned in
// pixels and then scaled. Rooms other than the yard get their outline back whole.
std::vector<Polygon> RetroBounds::opened(const Polygon& outline) const {
    constexpr double BEYOND = 8;
    std::vector<Polygon> pieces = {outline};
    if (_place.room_id != "yard")
        return pieces;
    for (const Gate& gate : retro_gates::gates(_place.map_id)) {
        if (gate.free)
            continue;
        const double deep = std::max(0.0, (gate.centre - gate.point).dot(gate.normal)) + BEYOND;
        const Point half = gate.along() * retro_gates::HALF;
        const Rect px =
            Rect(gate.centre - half - gate.normal * deep, {}).with({gate.centre + half + gate.normal * BEYOND, {}});
        const Rect way(px.place() * _place.mpp, px.size() * _place.mpp);
        std::vector<Polygon> left;
        for (Polygon& piece : pieces) {
            // Land that the strip does not touch is passed on as it is, without the cost of a
            // polygon difference.
            if (!polygon::around(piece).overlaps(way)) {
                left.push_back(std::move(piece));
                continue;
            }
            const Polygon cut = {way.place(), {way.right(), way.y}, {way.right(), way.bottom()}, {way.x, way.bottom()}};
            std::ranges::move(polygon::difference(piece, cut).outlines, std::back_inserter(left));
        }
        pieces = std::move(left);
    }
    return pieces;
}

// The walls are 1 m thick and lie wholly outside the rectangle, so none of its ground is lost. The
// upper and lower ones are 1 m longer at both ends and thereby close the corners.
void RetroBounds::add_walls(const Rect& around, double height) {
    for (const Rect& side :
         {Rect{around.x - 1, around.y - 1, around.width + 2, 1},
          Rect{around.x - 1, around.bottom(), around.width + 2, 1}, Rect{around.x - 1, around.y, 1, around.height},
          Rect{around.right(), around.y, 1, around.height}})
        _kit.solid(side, height, "bounds");
}

// The edge -----------------------------------------------------------------------------------------------------------

Task<> RetroBounds::build() {
    if (_place.map_id == "world")
        co_return;
    if (_kit.burned_place)
        _fences.charred = [this](const Finish& finish) { return _kit.fences->charred(finish); };
    // Must come before the walk, since pieces and trees draw from it without asking whether it is
    // there. All share one sequence: a draw added or dropped in one place shifts all draws after
    // it, down to the pictures and sizes of the trees.
    _random = RetroKit::draws(_place.map_id + "/bounds");
    const Rect bounds = _place.rect(_place.room["bounds"]);
    const bool is_road = !_place.room["retro_sections"].empty();
    for (const Side side : {Side::north, Side::south, Side::west, Side::east}) {
        const WallFace wall = retro_facade::face_of(bounds, side);
        const bool lies = along_x(side);
        const Point way = lies ? Point{1, 0} : Point{0, 1};
        // face_of() may give its ends in either order, but the walk and the pieces count along
        // growing coordinates, so the smaller end is the start.
        const Point start = wall.left.dot(way) < wall.right.dot(way) ? wall.left : wall.right;
        const double from = start.dot(way), end = from + wall.length();
        const std::vector<double> cuts = _cuts(side, bounds);
        const std::string style = _style_of(side);
        // No step yet, so that a side beginning in step 0 still has a first piece there.
        int step = -1;
        for (double at = from; end - at > 0.01;) {
            co_await _kit.slice();
            // A piece ends at the nearest cut ahead, or after 1.5 m. Cuts within 1 cm are passed
            // over, so that no slivers arise and the walk always moves on. From 9 with a cut at
            // 9.6 the pieces are 9 to 9.6 and then 9.6 to 11.1.
            double next = std::min(at + PIECE, end);
            for (const double cut : cuts)
                if (cut > at + 0.01 && cut < next)
                    next = cut;
            Piece piece{side, start + way * (at - from), start + way * (next - from), wall.out, style, at};
            // Several short pieces can fall into one step: those starting at 9 and 9.6 both have
            // step 6, and only the one at 9 is first. This is noted before the piece may be
            // skipped, so a step whose first piece lies in a gate has no other first.
            piece.first = std::exchange(step, piece.step()) != piece.step();
            at = next;
            if (_is_open(piece) || _is_wet(piece) || _is_walled(piece.middle() - wall.out * INSIDE))
                continue;
            // The long sides of a road change with its sections; its two ends are fenced like any
            // other place.
            if (is_road && lies)
                _belt(piece, _section(piece.middle().x / _place.mpp));
            else
                _barrier(piece);
        }
    }
    // Gates come after the walk but before the commit, as their posts, leaves and roads go into
    // the same batch, and they add trees that _plant() has yet to see.
    const auto& gates = retro_gates::gates(_place.map_id);
    for (size_t i = 0; i < gates.size(); i++) {
        co_await _kit.slice();
        _gate(gates[i], i);
    }
    co_await _kit.slice();
    const Mesh fences = _fences.commit("fences");
    _kit.shadows->add(fences);
    _kit.mesh(fences);
    _kit.mesh(_plates.commit("gate_plates"));
    co_await _kit.slice();
    _plant();
    _add_horizon(bounds);
}

std::string RetroBounds::_style_of(Side side) const {
    const std::string own = _place.room["environment"].text("village");
    if (_place.room["retro_sections"].empty())
        return own;
    // A road looks at both ends like the places there.
    const auto ends = text::split(std::string_view(_place.map_id).substr(std::string_view("zone_").size()), "__");
    // For "zone_a__b" the west end takes the look of a and the east end that of b. With any other
    // number of parts, and on the long sides, the road's own environment holds.
    if (ends.size() != 2 || along_x(side))
        return own;
    return geometry::room_data("yard", ends[side == Side::west ? 0 : 1])["environment"].text("village");
}

// Coordinates along a side at which a piece has to end, so that its middle can speak for the whole
// piece in the tests of build(). They are neither sorted nor free of duplicates, and some may lie
// beyond the side; the walk copes with that by looking for the nearest one ahead.
std::vector<double> RetroBounds::_cuts(Side side, const Rect& bounds) const {
    const bool lies = along_x(side);
    const auto start = [&](const Rect& rect) { return lies ? rect.x : rect.y; };
    const auto end = [&](const Rect& rect) { return lies ? rect.right() : rect.bottom(); };
    const double line = side == Side::north   ? bounds.y + INSIDE
                        : side == Side::south ? bounds.bottom() - INSIDE
                        : side == Side::west  ? bounds.x + INSIDE
                                              : bounds.right() - INSIDE;
    const auto reaches = [&](const Rect& rect) {
        const Rect grown = rect.grown(MARGIN);
        return lies ? grown.y <= line && line <= grown.bottom() : grown.x <= line && line <= grown.right();
    };
    std::vector<double> cuts;
    const auto add = [&](const Rect& rect) { cuts.insert(cuts.end(), {start(rect), end(rect)}); };
    for (const Gate& gate : retro_gates::gates(_place.map_id))
        if (!gate.free && gate.side == side) {
            const double middle = gate.centre.dot(gate.along());
            cuts.insert(cuts.end(),
                        {(middle - retro_gates::HALF) * _place.mpp, (middle + retro_gates::HALF) * _place.mpp});
        }
    // Solids cut at their grown outline and buildings that close the edge at their exact one,
    // because _is_walled() asks with both margins.
    for (const Value& solid : _place.room["solids"].items())
        if (const Rect rect = _place.rect(solid); reaches(rect))
            add(rect.grown(MARGIN));
    for (const Value& item : _place.room["retro_build"].items())
        if (piece_kinds::of(item["kind"].view()).closes_edge)
            if (const Rect rect = _place.rect(item["rect"]); reaches(rect))
                add(rect);
    return cuts;
}

// Testing the middle is enough, since _cuts() ends pieces at both edges of a gate.
bool RetroBounds::_is_open(const Piece& piece) const {
    return std::ranges::any_of(retro_gates::gates(_place.map_id), [&](const Gate& gate) {
        return !gate.free && gate.side == piece.side &&
               std::abs((piece.middle() - gate.centre * _place.mpp).dot(gate.along())) < retro_gates::HALF * _place.mpp;
    });
}

// Looks 3 m inside, on the edge itself and 3 m outside, so that a shore running close by also
// keeps the fence away.
bool RetroBounds::_is_wet(const Piece& piece) const {
    return std::ranges::any_of(std::array{-3.0, 0.0, 3.0},
                               [&](double away) { return _place.ground->in_water(piece.middle() + piece.out * away); });
}

bool RetroBounds::_is_walled(Point at) const {
    // A quick way out for the many spots with no solid near; the searches through all buildings
    // below are left to the rest.
    if (!_place.ground->near_solid(at, MARGIN))
        return false;
    const auto covers = [&](auto counts, double margin) {
        return std::ranges::any_of(_place.room["retro_build"].items(), [&](const Value& item) {
            return counts(item["kind"].view()) && _place.rect(item["rect"]).grown(margin).holds(at);
        });
    };
    const auto closes = [](std::string_view kind) { return piece_kinds::of(kind).closes_edge; };
    if (covers(closes, 0))
        return true;
    // Within 0.35 m of a building the edge counts as closed, unless a placed fence is just as
    // near. Right inside the building's rectangle, as tested before, such a fence makes no
    // difference.
    return !covers([](std::string_view kind) { return kind == "fence"; }, MARGIN) && covers(closes, MARGIN);
}

// Looks from the piece 8 m into the place, in a strip widened by 0.2 m, for a building of a kind
// that is fenced in.
bool RetroBounds::_by_house(const Piece& piece) const {
    const Point middle = piece.middle();
    const Rect strip = Rect(middle, {}).with({middle - piece.out * 8, {}}).grown(0.2);
    return std::ranges::any_of(_place.room["retro_build"].items(), [&](const Value& item) {
        return piece_kinds::of(item["kind"].view()).fenced_in && _place.rect(item["rect"]).overlaps(strip);
    });
}

// Takes x in pixels. The road without 900 pixels at either end is split evenly: at a size of 5800
// with four sections each has 1000, so x = 2950 gives (2950 - 900) / 1000 = 2.05, hence index 2.
// The ends belong to the first and last section by the clamp. There must be at least one section,
// which build() makes sure of.
std::string_view RetroBounds::_section(double x) const {
    constexpr double MARGIN_PX = 900;
    const Value& sections = _place.room["retro_sections"];
    const auto count = static_cast<int64_t>(sections.size());
    const double width = _place.room["size"][0].real() - 2 * MARGIN_PX;
    return sections[std::clamp(static_cast<int64_t>((x - MARGIN_PX) / (width / static_cast<double>(count))), int64_t(0),
                               count - 1)]
        .view();
}

// Faces outward; its picture runs on from piece to piece.
void RetroBounds::_wall(const Finish& finish, const Piece& piece, double low, double high, double out) {
    const Size tile = RetroFences::tile(finish, high - low);
    // On the north and east sides the ends are swapped to face outward, so the picture runs
    // against the coordinates and starts at minus the end. With a tile of 3 m, the piece from 6 to
    // 7.5 starts at -2.5 and the one from 7.5 to 9 ends there, so the seam fits.
    const bool turned = piece.side == Side::north || piece.side == Side::east;
    const Point a = piece.from + piece.out * out, b = piece.to + piece.out * out;
    const double end = piece.start + piece.from.distance(piece.to);
    const Meanwhile dirty(_fences.shade, RetroMeshBatch::ON_GROUND);
    if (turned)
        _fences.wall(finish, b, a, low, high, tile, -end / tile.x);
    else
        _fences.wall(finish, a, b, low, high, tile, piece.start / tile.x);
}

// Being near a house outweighs the style: the fence is then lower and can be seen through. What is
// built is also noted in the place's perimeter, with height and surface, and as a verge, so a new
// kind of fence needs its values set before that point.
void RetroBounds::_barrier(const Piece& piece) {
    const std::string& style = piece.style;
    const bool urban = style == "urban", works = is_works(style), by_house = _by_house(piece);
    double height = 1.6;
    // Without a special style it is planks, with wattle on every fourth stretch of 24 m: from 72
    // to 96 m, 72 / 24 = 3 gives wattle.
    std::string_view surface = "wood", name = static_cast<int>(piece.start / 24) % 4 == 3 ? "wattle" : "planks",
                     otherwise = "planks";
    if (by_house) {
        height = urban || works ? 1.5 : 1.2;
        surface = urban || works ? "metal" : "wood";
        name = urban || works ? "chain_link" : "picket";
        otherwise = urban || works ? "concrete" : "planks";
    } else if (urban || works) {
        height = urban ? 2.2 : 2.5;
        surface = "concrete";
        name = "concrete_panel";
        otherwise = "concrete";
    } else if (is_wooded(style)) {
        height = 1.4;
        name = "wattle";
    }
    _wall(_kit.fences->picture(name, otherwise), piece, 0, height);
    _place.perimeter.push_back({piece.from, piece.to, height, std::string(surface)});
    _kit.verges.push_back({piece.from, piece.to});
    // The wire is half a metre on top of the panel, moved 8 cm outward. It is left out where its
    // picture is missing, and the height in the perimeter does not count it.
    if (works && !by_house)
        if (const Finish barbed = _kit.fences->picture("barbed"))
            _wall(barbed, piece, height, height + 0.5, 0.08);
    const Point middle = piece.middle();
    // Behind a house's fence there is at most a single tree, on about half of the pieces, and none
    // of the garages or woods of _beyond().
    if (by_house) {
        if (_random->real() < 0.5)
            _trees.push_back(middle + piece.out * _random->real(2, 5));
    } else {
        _beyond(piece);
    }
}

void RetroBounds::_beyond(const Piece& piece) {
    const Point middle = piece.middle(), out = piece.out, way = (piece.to - piece.from).direction();
    if (piece.style == "urban") {
        const auto free = [&](const Rect& ground) {
            return std::ranges::none_of(_kit.gate_lanes, [&](const Rect& lane) { return lane.overlaps(ground); });
        };
        // A row of garages, and blocks behind it.
        const Point left = piece.side == Side::north || piece.side == Side::east ? way : -way;
        // The ends go the opposite way to those in _wall(), so these fronts face back into the
        // place. The reach is added to half the piece: 0.75 + 2.25 makes a garage front 6 m wide,
        // just one tile of its picture.
        const auto front = [&](const Finish& finish, double away, double reach, double high, Size tile) {
            const Point c = middle + out * away;
            const double half = piece.from.distance(piece.to) / 2 + reach;
            _fences.wall(finish, c - left * half, c + left * half, 0, high, tile);
        };
        const int step = piece.step();
        // Every fourth step is 6 m on, the width of one front, so garages join into a row. Only
        // the first piece of a step counts, or a step split by a cut would get two.
        if (piece.first && step % 4 == 0) {
            const Rect ground = Rect(middle + out * 3.5, {}).grown(3);
            if (free(ground)) {
                front(RetroAssets::surface("garage_row", {0.82f, 0.82f, 0.8f}, {0.45f, 0.44f, 0.42f}), 3, 2.25, 2.6,
                      {6, 2.6});
                _fences.flat(RetroAssets::surface("sets/kiosk_garage_roof", {0.6f, 0.6f, 0.6f}), ground, 2.6, 3);
            }
        }
        // One block every 16 steps, or 24 m, and 19.5 m wide, which leaves gaps between them. The
        // offset of 8 puts the blocks midway between multiples of 16.
        if (piece.first && step % 16 == 8) {
            const Point c = middle + out * 16;
            if (free(Rect(c - way * 9.75, {}).with({c + way * 9.75, {}}).grown(0.1)))
                front(RetroAssets::surface("facade_panel", {0.78f, 0.78f, 0.8f}, {0.5f, 0.5f, 0.52f}), 16, 9, 15,
                      {12, 15});
        }
    } else if (is_wooded(piece.style)) {
        // Where a painted wood stands 6 m out, one row of trees, 1.5 to 4 m away, is enough to put
        // before it. Without it three rows reach out to 10 m. Each row has a tree on four of five
        // pieces.
        const int rows = _forest_edge(piece) ? 1 : 3;
        for (int row = 0; row < rows; row++)
            if (_random->real() < 0.8) {
                const double away = 1.5 + 3 * row + _random->real(0, 2.5);
                _trees.push_back(middle + out * away + way * _random->real(-1, 1));
            }
    } else if (!is_works(piece.style) && _random->real() < 0.45) {
        _trees.push_back(middle + out * _random->real(2.5, 8));
    }
}

void RetroBounds::_belt(const Piece& piece, std::string_view section) {
    const Point middle = piece.middle(), out = piece.out, way = (piece.to - piece.from).direction();
    if (section == "forest") {
        const int rows = _forest_edge(piece) ? 1 : 3;
        for (int row = 0; row < rows; row++)
            if (_random->real() < 0.85) {
                const double away = 1 + 3 * row + _random->real(0, 2);
                _trees.push_back(middle + out * away + way * _random->real(-1, 1));
            }
    } else if (section == "water") {
        // The picture is asked for without a substitute: no reeds are shown where it is missing,
        // and then no number is drawn for them either. Reeds do not enter the perimeter, unlike
        // the fence of a field.
        if (const Finish reeds = _kit.fences->picture("wattle"); reeds && _random->real() < 0.5)
            _wall(reeds, piece, 0, 1.1, 0.3);
        if (_random->real() < 0.2)
            _trees.push_back(middle + out * _random->real(3, 9));
    } else {
        if (section == "field") {
            _wall(_kit.fences->picture("wattle", "planks"), piece, 0, 1.2);
            _place.perimeter.push_back({piece.from, piece.to, 1.2, "wood"});
            _kit.verges.push_back({piece.from, piece.to});
        }
        // Two rows, 1.5 to 3 m and 5 to 6.5 m away, each with a tree on three of five pieces.
        for (int row = 0; row < 2; row++)
            if (_random->real() < 0.6)
                _trees.push_back(middle + out * (1.5 + 3.5 * row + _random->real(0, 1.5)));
    }
}

// Puts up a painted wood behind the piece and tells whether the picture exists, not whether it was
// shown: in a gate's lane nothing is drawn, yet the answer is true, so the caller plants one row
// there instead of three.
bool RetroBounds::_forest_edge(const Piece& piece) {
    constexpr double AWAY = 6, HIGH = 9;
    const Finish edge = _kit.fences->picture(_place.season == "winter" ? "forest_edge_snow" : "forest_edge_summer");
    if (!edge)
        return false;
    // No painted wood stands in the way out.
    const Point behind = piece.middle() + piece.out * AWAY;
    if (std::ranges::any_of(_kit.gate_lanes, [&](const Rect& lane) { return lane.holds(behind); }))
        return true;
    // Two sides meet beyond their corner.
    const Rect bounds = _place.rect(_place.room["bounds"]);
    const Point way = (piece.to - piece.from).direction();
    Piece own = piece;
    const auto at_corner = [&](Point at) {
        return std::min(std::abs(at.x - bounds.x), std::abs(at.x - bounds.right())) < 0.05 &&
               std::min(std::abs(at.y - bounds.y), std::abs(at.y - bounds.bottom())) < 0.05;
    };
    // At a corner the wall goes on for 6 m. With the corner at (0, 0) the north wood lies at y =
    // -6 and the west one at x = -6, and both now reach (-6, -6). The start moves back along with
    // the first end, which keeps the picture in line with its neighbour; the far end needs no such
    // step, as _wall() measures the length.
    if (at_corner(piece.from)) {
        own.from -= way * AWAY;
        own.start -= AWAY;
    }
    if (at_corner(piece.to))
        own.to += way * AWAY;
    _wall(edge, own, 0, HIGH, AWAY);
    return true;
}

// Gates --------------------------------------------------------------------------------------------------------------

RetroBounds::GateLook RetroBounds::gate_look(std::string_view place, std::string_view style) {
    // The look depends on nothing but the name and the style, so it can be asked for anywhere with
    // the same answer. A seed of 100 in a village gives leaf 100 % 7 = 2, "gate_patch", tint 100 /
    // 7 % 4 = 2, and angles of 64 + 9 = 73 and 34 + 9 = 43 degrees.
    const uint32_t seed = text_hash("gate/" + std::string(place)) & 0x7fffffff;
    const bool urban = style == "urban";
    GateLook look;
    look.leaf = urban ? URBAN_LEAVES[seed % std::size(URBAN_LEAVES)] : RURAL_LEAVES[seed % std::size(RURAL_LEAVES)];
    if (!exists("fences/" + look.leaf))
        look.leaf = urban ? "gate_steel" : "gate_wood";
    look.tint = LEAF_TINTS[seed / 7 % 4];
    look.open = {64.0 + seed % 13, 34.0 + seed / 3 % 12};
    // Decided after a missing leaf has been replaced, so that the posts suit the leaf that is
    // really shown.
    look.brick = look.leaf.starts_with("gate_star") || look.leaf == "gate_steel";
    return look;
}

void RetroBounds::_gate(const Gate& gate, size_t index) {
    const auto& gates = retro_gates::gates(_place.map_id);
    const bool is_road = !_place.room["retro_sections"].empty();
    const std::string style = is_road ? geometry::room_data("yard", gate.place)["environment"].text("village")
                                      : _place.room["environment"].text("village");
    // A road's gate takes name and style from the place it leads to, the same two values from
    // which that place's own yard gets its look.
    const GateLook look = gate_look(is_road ? gate.place : _place.map_id, style);
    const double half = retro_gates::HALF * _place.mpp, out = look.brick ? 0.28 : 0.17;
    const Point n = gate.normal, along = gate.along();
    const auto post = [&](const Gate& its, double to) {
        return its.centre * _place.mpp + along * (to * (half + 0.2)) + n * out;
    };
    const auto is_neighbour = [&](size_t i) {
        return i != index && !gates[i].free && !gate.free && gates[i].side == gate.side;
    };
    _fences.shade = RetroMeshBatch::ON_GROUND;
    for (const double to : {-1.0, 1.0}) {
        const Point at = post(gate, to);
        bool stands = false;
        // Gates side by side share a post. Only gates before this one are compared, so the first
        // of them builds it and the later ones leave it out. Free gates have no neighbours.
        for (size_t i = 0; i < index && !stands; i++)
            stands = is_neighbour(i) && std::min(post(gates[i], -1).distance(at), post(gates[i], 1).distance(at)) < 0.5;
        if (!stands)
            _post(look.brick, at);
    }
    const Point c = gate.centre * _place.mpp;
    if (!gate.free && is_works(style)) {
        _boom(post(gate, -1) + n * 0.2, along, 2 * half);
    } else if (!gate.free) {
        // Half the post and 3 cm of play: hinges sit 0.24 m from the middle of a brick post and
        // 0.13 m from that of a wooden one.
        const Point beside = along * (post_width(look.brick) / 2 + 0.03);
        _leaves(look, post(gate, -1) + beside, post(gate, 1) - beside, along, n, half);
    }
    _fences.shade = {};
    if (!gate.free)
        _way_out(c, n, along, style == "urban");
    // The plate stands 1.25 m beside the opening and 1.6 m inside. A solid within 0.6 m, or a
    // neighbouring gate whose opening comes within 1 m of it along the side, sends it to the other
    // side.
    Point plate = c + along * (half + 1.25) - n * 1.6;
    bool taken = std::ranges::any_of(_place.room["solids"].items(),
                                     [&](const Value& solid) { return _place.rect(solid).grown(0.6).holds(plate); });
    for (size_t i = 0; i < gates.size(); i++)
        taken |= is_neighbour(i) && std::abs((gates[i].centre * _place.mpp - plate).dot(along)) < half + 1;
    if (taken)
        plate = c - along * (half + 1.25) - n * 1.6;
    _kit.signs->road_plate(_plates, plate, -n, retro_gates::plate_text(gate), 1.75);
}

void RetroBounds::_post(bool of_brick, Point at) {
    const Finish finish = of_brick ? _kit.facade("village", "wall2",
                                                 RetroAssets::surface("sets/brick_village_wall2", {0.9f, 0.86f, 0.8f}))
                                   : _kit.fences->material("planks");
    const double height = of_brick ? 2.3 : 2;
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, {1, 1});
    sides.top = {finish, {1, 1}};
    _fences.box(Rect(at, {}).grown(post_width(of_brick) / 2), 0, height, sides);
    if (!of_brick)
        return;
    const Finish cap = RetroAssets::surface("sign_white", {0.7f, 0.7f, 0.68f}, {0.6f, 0.6f, 0.58f});
    RetroMeshBatch::Sides flat = RetroMeshBatch::sides(cap, {1, 1});
    flat.top = {cap, {1, 1}};
    _fences.box(Rect(at, {}).grown(0.25), height, height + 0.08, flat);
}

// The road that leads on behind a gate.
void RetroBounds::_way_out(Point gate, Point out, Point along, bool in_town) {
    constexpr double LENGTH = 75, OVER_GROUND = 0.035;
    // From the threshold on, in what the yard's own road is made of.
    const std::string path = "sets/ground_" + _kit.biome + "_path";
    // Asks for the share of road 2 m inside the gate. Asphalt also stands in where the biome has
    // no picture of a path.
    const bool paved = _place.ground->road_at(gate - out * 2) > 0.55 || !exists(path);
    const Finish road = RetroAssets::surface(paved ? "asphalt" : path, {0.9f, 0.88f, 0.84f}, {0.4f, 0.36f, 0.3f});
    const Point edge = along * (retro_gates::HALF * _place.mpp - 0.6);
    _fences.flat(road, Rect(gate - edge, {}).with({gate + out * LENGTH + edge, {}}), OVER_GROUND, 3);
    // Begins 1 m inside the gate and leads back into the place, whereas the road above leads out.
    _add_ruts(gate - out, -out, along);
    // Garages stand there.
    if (in_town)
        return;
    // Trees on both sides, where a painted wood ends.
    for (const double side : {-4.4, 4.4})
        for (const double away : {5.2, 9.5, 15.0})
            _trees.push_back(gate + along * (side * (1 + away / 90)) + out * away);
}

// From a gate beside the road, wheels went to it through the grass.
void RetroBounds::_add_ruts(Point gate, Point inward, Point along) {
    constexpr double FARTHEST = 45, STEP = 0.5, RUT = 0.8;
    const RetroGround& ground = *_place.ground;
    if (!ground.has_mask() || ground.road_at(gate) > 0.25)
        return;
    // Goes inward by half metres until the road is met: if it begins at 7.3 m, the ruts are 7.5 m
    // long. If none is met within 45 m, no ruts are drawn.
    double length = 0;
    while (length < FARTHEST && ground.road_at(gate + inward * length) < 0.3)
        length += STEP;
    for (const double side : {-RUT, RUT})
        if (length < FARTHEST)
            _kit.shadows->add_path(gate + along * side, gate + along * side + inward * length);
}

void RetroBounds::_boom(Point pivot, Point along, double length) {
    constexpr double WIDE = 0.14;
    Finish stripes = _kit.fences->picture("barrier");
    if (!stripes)
        stripes = RetroAssets::surface("sign_white", {0.85f, 0.3f, 0.25f}, {0.8f, 0.25f, 0.2f});
    // Raised, and leaning over the gate.
    const Point3 foot = raised(pivot, 1), up = raised(along * 0.18, 0.98), across = raised(along * 0.98, -0.18) * WIDE;
    // The bar's two directions are at right angles, and its picture repeats every 1.12 m, eight
    // times the width, so a longer bar has more stripes and not wider ones. Swapping x and y of
    // the direction gives the normal for gates that run along an axis.
    _fences.quad_uv(stripes, {foot, foot + up * length, foot + up * length + across, foot + across},
                    {{{0, 0}, {length / 1.12, 0}, {length / 1.12, 1}, {0, 1}}}, raised(Point{along.y, along.x}));
}

void RetroBounds::_leaves(const GateLook& look, Point left, Point right, Point along, Point n, double half) {
    Finish shown = _kit.fences->picture(look.leaf, "planks");
    const bool has_form = RetroFences::has_form(shown);
    const double length = half - 0.05;
    // Keeps the proportions of a leaf that has its own form: 2 m long, with a picture 1.25 times
    // as wide as high, it becomes 1.6 m high. The bounds stop extreme pictures from making a gate
    // too low or too tall.
    const double height = has_form ? std::clamp(length / RetroFences::tile(shown, 1).x, 1.3, 2.2) : 1.8;
    if (look.tint != Colour()) {
        // Finishes are shared by all who ask for the same one, so tinting without a copy would
        // colour every other user of this picture too.
        shown = shown.copy();
        shown.set_tint(shown.look().tint * look.tint);
    }
    const auto leaf = [&](Point hinge, double to, double degrees) {
        // At 0 degrees a leaf lies in the opening and at 90 it points straight out. The sign
        // mirrors the right leaf, which reaches back towards the left one.
        const double angle = degrees * M_PI / 180;
        const Point tip = hinge + (along * (to * std::cos(angle)) + n * std::sin(angle)) * length;
        if (has_form)
            _fences.panel(shown, hinge, tip, 0.05, height);
        else
            _fences.wall(shown, hinge, tip, 0.05, height, RetroFences::tile(shown, height));
    };
    leaf(left, 1, look.open[0]);
    leaf(right, -1, look.open[1]);
}

// Beyond -------------------------------------------------------------------------------------------------------------

void RetroBounds::_plant() {
    for (const Point at : _trees) {
        // Trees that fall into a lane, into water or where there is no room are dropped here, so
        // those who collect them need not check. Dropped trees draw no numbers.
        if (std::ranges::any_of(_kit.gate_lanes, [at](const Rect& lane) { return lane.holds(at); }) ||
            _place.ground->in_water(at) || !_kit.trees->room(at))
            continue;
        const std::string path = RetroAssets::sprite_path(worded("tree_%d", _random->next() % 4));
        _kit.trees->add(path, at, 11 * _random->real(0.8, 1.2));
    }
}

void RetroBounds::_add_horizon(const Rect& bounds) {
    constexpr double AWAY = 26, PIECE_MOST = 20, LOW = -1, HIGH = 12;
    const std::string path = RetroAssets::texture_path("backdrop/forest_horizon");
    // The far wood belongs to outdoor villages outside winter; roads and other environments go
    // without.
    if (_place.room["environment"].view() != "village" || !_place.outdoor || !_place.room["retro_sections"].empty() ||
        _place.season == "winter" || !Picture::exists(path))
        return;
    const Finish wood = _place.scatter->heap_material("horizon", RetroAssets::cutout(path), _place.palette.sprite);
    const Size size = RetroAssets::texture(path).size();
    const double tile = (HIGH - LOW) * size.x / size.y;
    const Rect ring = bounds.grown(AWAY);
    const Point corners[] = {
        ring.place(), {ring.right(), ring.y}, {ring.right(), ring.bottom()}, {ring.x, ring.bottom()}};
    RetroMeshBatch batch;
    double along = 0;
    for (size_t i = 0; i < 4; i++) {
        const Point from = corners[i], to = corners[(i + 1) % 4];
        // Long sides are split evenly: 90 m gives ceil(4.5) = 5 panels of 18 m. At least one is
        // kept, so that a side without length does not divide by zero.
        const double length = from.distance(to), count = std::max(1.0, std::ceil(length / PIECE_MOST));
        for (double part = 0; part < count; part++) {
            // The position in the picture is carried on across panels and corners, so the wood has
            // no break there. With a picture four times as wide as high, a tile is 13 * 4 = 52 m,
            // and a panel of 18 m shows about 0.35 of it.
            const double next = along + length / count / tile;
            batch.panel(wood, from + (to - from) * (part / count), from + (to - from) * ((part + 1) / count), LOW, HIGH,
                        {along, 0, next - along, 1});
            along = next;
        }
    }
    _kit.mesh(batch.commit("Horizon"));
}
