/*
 * Turns the fences, plots and ground marks of a room into meshes, and tells the other builders in
 * the kit what goes with them: solid blocks, verges, trees, scorch marks and fires. A style and a
 * seed lead to a finish, and `ring` draws that finish along the sides of a rectangle, leaving gaps
 * for houses, gates and joined yards; `fence` and `plot` prepare those gaps. Rectangles here are
 * in metres, while the garden model and the fires count in pixels, so `mpp` converts between them.
 * The darkened finishes of burned places are made once and kept.
 */
#include "Systems/Retro/Place/retro_fences.h"

#include "Data/Models/garden_model.h"
#include "Data/Models/piece_kinds.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/meanwhile.h"
#include "Platform/Core/number.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_burn.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_shadows.h"
#include "Systems/Retro/Place/retro_trees.h"

namespace {

constexpr std::string_view FORM = "form", DARK = "dark";
constexpr double PIECE = 1.5;

// An empty name means that there is no picture and the plain material serves. The seed spreads the
// variants: at works two concrete fences of three become chain link, and elsewhere one of five
// plank fences becomes wattle, as with seed 6 but not 7.
std::string screen_of(std::string_view style, uint32_t seed, std::string_view around) {
    if (style == "concrete") {
        const bool works = around == "military" || around == "factory" || around == "industrial";
        return works && seed % 3 != 2 ? "chain_link" : "";
    }
    if (style == "picket")
        return seed % 2 == 0 ? "picket_painted" : "picket";
    if (style == "barbed" || style == "net")
        return std::string(style);
    return seed % 5 == 1 ? "wattle" : "planks";
}

// `_snow` goes by these heights too: pickets at 1.2 and barbed wire at 3.2 fall outside its
// limits, boards at 1.5 and concrete at 2.2 within. A changed height can gain or lose the snow.
double height_of(std::string_view style) {
    return style == "concrete" ? 2.2 : style == "picket" ? 1.2 : style == "barbed" ? 3.2 : 1.5;
}

// An uneven spot within a rectangle.
Polygon blot(const Rect& ground, Random& random, double least) {
    // Corners go evenly around the middle, each at a random share of the half size, from `least`
    // up to the full one, so the shape never leaves the rectangle.
    constexpr int CORNERS = 14;
    Polygon shape;
    for (int i = 0; i < CORNERS; i++) {
        const double angle = TAU * i / CORNERS, reach = random.real(least, 1);
        shape.push_back(ground.center() +
                        Point{std::cos(angle) * ground.width, std::sin(angle) * ground.height} * (reach / 2));
    }
    return shape;
}

Finish dirt(const Colour& tint) {
    return RetroAssets::surface("ground_dirt", tint);
}

// A low wall of earth around a hollow that gets darker toward its middle.
void crater(RetroMeshBatch& batch, const Rect& ground, Random& random) {
    const Polygon rough = blot(ground, random, 0.8);
    // A crater 4 m across gets a crest of up to 0.16 m; small ones keep 0.08 and large ones stop
    // at 0.22.
    const double high = std::clamp(0.04 * std::min(ground.width, ground.height), 0.08, 0.22);
    // Round, with a crest that rises and falls.
    Polygon edge;
    std::vector<double> crest;
    double last = random.real(0.4, 1);
    for (size_t i = 0; i < rough.size(); i++) {
        const Point way = rough[(i + 1) % rough.size()] - rough[i];
        const double next = random.real(0.4, 1);
        // Replaces each edge by the points at its first and third quarter, which cuts the corners
        // off: 14 corners become 28. The crest gets a height for each of them, halfway between two
        // draws and then the new draw itself, so both lists must grow together.
        edge.insert(edge.end(), {rough[i] + way * 0.25, rough[i] + way * 0.75});
        crest.insert(crest.end(), {high * (last + next) / 2, high * next});
        last = next;
    }
    // From outside to its middle: how far out, how high of the crest, how much light is left.
    struct Ring {
        double share, up;
        float light;
    };
    // Lifts the hollow above the ground, which would hide it otherwise. The lift starts from 0 at
    // the outer edge, is 0.026 at a share of 0.84 and full from 0.75 inward, so the rim still
    // meets the ground.
    constexpr double FLOOR = 0.04;
    constexpr Ring RINGS[] = {{1, 0, 1.15f}, {0.84, 1, 1.05f}, {0.68, 0.5, 0.5f}, {0.42, 0, 0.25f}, {0, 0, 0.15f}};
    const Finish fresh = dirt({1.05f, 0.97f, 0.83f});
    // The loop sets the shade for each quad; this gives the caller its own back afterwards.
    const Meanwhile own_light(batch.shade, {});
    for (size_t i = 0; i < edge.size(); i++)
        for (size_t k = 0; k + 1 < std::size(RINGS); k++) {
            const auto at = [&](size_t corner, const Ring& ring) {
                corner %= edge.size();
                return raised(ground.center() + (edge[corner] - ground.center()) * ring.share,
                              FLOOR * std::min(1.0, 4 * (1 - ring.share)) + crest[corner] * ring.up);
            };
            const Ring &out = RINGS[k], &in = RINGS[k + 1];
            const RetroMeshBatch::Corners corners = {at(i, out), at(i + 1, out), at(i + 1, in), at(i, in)};
            // The inner light comes first, since the inner corners are the last two of the quad,
            // where a wall has its foot.
            batch.shade = {{in.light, in.light, in.light}, {out.light, out.light, out.light}};
            // Taken from the place on the ground, so the picture runs on from quad to quad and
            // repeats every 2 m.
            const auto spot = [&](size_t corner) { return corners[corner].ground() / 2; };
            // Turned upward if need be, so that the slopes are lit from above whichever way the
            // corners run.
            const Point3 normal = (corners[3] - corners[0]).cross(corners[1] - corners[0]).direction();
            batch.quad_uv(fresh, corners, {spot(0), spot(1), spot(2), spot(3)}, normal.y < 0 ? -normal : normal);
        }
}

}

Task<> RetroFences::build() {
    co_await _kit.bounds->build();
}

// Finishes -----------------------------------------------------------------------------------------------------------

Finish RetroFences::material(std::string_view style) const {
    const Finish boards = RetroAssets::surface("crate", {0.75f, 0.75f, 0.75f});
    if (style == "concrete")
        return _kit.facade("village_concrete", "wall2", RetroAssets::surface("plaster", {0.8f, 0.8f, 0.8f}));
    return _kit.facade("izba_log", "floor", boards,
                       style == "picket" ? Colour{0.92f, 0.88f, 0.8f} : Colour{0.78f, 0.76f, 0.72f});
}

// Marks the finish with the picture's width over its height; `has_form` and `tile` know a picture
// by that mark. If the file is missing, "planks" as the other choice tries the planks picture and
// then the material of boards, and any other choice goes straight to its material. With no other
// choice the finish is empty, which `screen` relies on.
Finish RetroFences::picture(std::string_view name, std::string_view otherwise) {
    const std::string path = RetroAssets::texture_path("fences/" + std::string(name));
    if (Picture::exists(path)) {
        Finish shown = RetroAssets::cutout(path);
        const Size size = RetroAssets::texture(path).size();
        shown.set_mark(FORM, size.x / size.y);
        return shown;
    }
    if (otherwise.empty())
        return {};
    return otherwise == "planks" && name != "planks" ? picture("planks", "boards") : material(otherwise);
}

Finish RetroFences::screen(std::string_view style, uint32_t seed) {
    const std::string name = screen_of(style, seed, _place.room["environment"].view());
    const Finish found = name.empty() ? Finish() : picture(name);
    return found ? found : material(style);
}

bool RetroFences::has_form(const Finish& fence) {
    return fence && fence.mark(FORM).is_number();
}

// A picture twice as wide as high on a fence of 1.5 m repeats every 3 m; plain materials repeat
// every 2 m.
Size RetroFences::tile(const Finish& fence, double height) {
    return has_form(fence) ? Size{height * fence.mark(FORM).real(1), height} : Size{2, 2};
}

// Fences -------------------------------------------------------------------------------------------------------------

void RetroFences::ring(RetroMeshBatch& batch, const Rect& ground, double height, const Finish& fence, bool skip_bounds,
                       const std::vector<Rect>& skipped, const std::vector<Side>& sides) {
    // With `skip_bounds`, a side whose middle lies this near to an edge of the room isn't drawn.
    constexpr double AT_EDGE = 1.3;
    const Rect bounds = _place.rect(_place.room["bounds"]);
    // Solid roofed pieces hide the fence inside them. They are grown a little so that a fence
    // right on the line of a wall counts as inside, and the piece that is being fenced is left
    // out, or it would hide its own fence.
    std::vector<Rect> hidden = skipped;
    for (const Value& item : _place.room["retro_build"].items()) {
        const Rect own = _place.rect(item["rect"]);
        if (piece_kinds::of(item["kind"].view()).roofed && item["solid"].boolean(true) && own != ground)
            hidden.push_back(own.grown(0.05));
    }
    const Size size = tile(fence, height);
    for (const Side side : sides) {
        const WallFace wall = retro_facade::face_of(ground, side);
        const Point middle = (wall.left + wall.right) / 2;
        if (skip_bounds && (std::min(std::abs(middle.x - bounds.x), std::abs(middle.x - bounds.right())) < AT_EDGE ||
                            std::min(std::abs(middle.y - bounds.y), std::abs(middle.y - bounds.bottom())) < AT_EDGE))
            continue;
        const bool along_x = side == Side::north || side == Side::south;
        // Runs from the lower coordinate, not from the wall's left end, which on the north side is
        // the eastern one. Cuts and gaps are distances from there.
        const Point from = along_x ? Point{ground.x, middle.y} : Point{middle.x, ground.y},
                    way = along_x ? Point{1, 0} : Point{0, 1};
        const double length = wall.length(), start = along_x ? ground.x : ground.y;
        std::vector<double> cuts = {length};
        std::vector<std::pair<double, double>> gaps;
        for (const Rect& rect : hidden) {
            const double across = along_x ? middle.y : middle.x, low = along_x ? rect.y : rect.x,
                         high = along_x ? rect.bottom() : rect.right();
            // Only what the line of this side passes through can open it.
            if (across < low || across > high)
                continue;
            // For a side from x 10 to 20 and a house from 12 to 15 the gap is 2 to 5. The cuts are
            // then 2, 5 and 10: fence, gap, fence.
            gaps.emplace_back((along_x ? rect.x : rect.y) - start, (along_x ? rect.right() : rect.bottom()) - start);
            cuts.push_back(gaps.back().first);
            cuts.push_back(gaps.back().second);
        }
        std::ranges::sort(cuts);
        // Pieces between two cuts are drawn as one: nothing bends.
        double at = 0;
        for (const double cut : cuts) {
            // A house may reach past either end. Cuts before the start give a negative length and
            // are passed over, and later ones are held to the length.
            const double end = std::min(cut, length), half = (at + end) / 2;
            if (end - at < 0.01)
                continue;
            // Gaps begin and end only at cuts, so the middle tells whether the whole piece is
            // open.
            const bool open =
                std::ranges::any_of(gaps, [&](auto& gap) { return gap.first < half && half < gap.second; });
            if (!open) {
                // The offset counts from the origin of the place, not of the piece, so the pattern
                // goes on behind a gap and into the next fence of the same line.
                batch.wall(fence, from + way * at, from + way * end, 0, height, size, (start + at) / size.x);
                _snow(batch, from + way * at, from + way * end, height);
                _kit.verges.push_back({from + way * at, from + way * end});
            }
            at = end;
        }
    }
}

// On boards and panels, but not on the tips of pickets, nor on wire.
void RetroFences::_snow(RetroMeshBatch& batch, Point a, Point b, double height) {
    constexpr double LOWEST = 1.4, HIGHEST = 2.5;
    if (height > LOWEST && height < HIGHEST)
        retro_facade::snow_cap(batch, a, b, height);
}

// A piece up to 0.7 m thick is a single run along its longer side. A thicker one is a yard with a
// fence around it, and with trees inside unless it is concrete.
void RetroFences::fence(RetroMeshBatch& batch, const Rect& ground, const Value& item, Random& random) {
    const std::string style = item["style"].text("planks");
    const double height = height_of(style), shorter = std::min(ground.width, ground.height);
    const bool along_x = ground.width >= ground.height;
    const Point c = ground.center();
    // Pieces of one line look alike.
    const double line = std::round((along_x ? c.y : c.x) * 4) / 4;
    // The seed holds the map, the line to a quarter of a metre, and the direction. Pieces at 4.05
    // and 4.1 both round to 4, so they get the same picture.
    const Finish shown =
        screen(style, text_hash(_place.map_id + std::to_string(std::lround(line * 100)) + (along_x ? "h" : "v")));
    if (shorter <= 0.7) {
        const double start = along_x ? ground.x : ground.y, end = along_x ? ground.right() : ground.bottom();
        const Point a = along_x ? Point{start, c.y} : Point{c.x, start},
                    b = along_x ? Point{end, c.y} : Point{c.x, end};
        // A picture stands as a thin wall in the middle; a plain material needs a body and fills
        // the whole thickness.
        if (has_form(shown)) {
            const Size size = tile(shown, height);
            batch.wall(shown, a, b, 0, height, size, start / size.x);
            _snow(batch, a, b, height);
        } else {
            RetroMeshBatch::Sides sides = RetroMeshBatch::sides(shown, {2, 2});
            sides.top = {shown, {2, 2}};
            batch.box(ground, 0, height, sides);
        }
        _kit.verges.push_back({a, b});
    } else {
        // Other fences that overlap or touch this yard open its sides there, so that joined yards
        // become one instead of being parted by a fence.
        std::vector<Rect> joined;
        for (const Value& other : _place.room["retro_build"].items())
            if (other["kind"].view() == "fence")
                if (const Rect its = _place.rect(other["rect"]); its != ground && its.grown(0.05).overlaps(ground))
                    joined.push_back(its.grown(0.01));
        ring(batch, ground, height, shown, true, joined);
        // One tree for every 5 m of the longer side, from 1 to 8: a yard of 23 m gets 4.
        if (style != "concrete")
            _kit.trees->grove(ground,
                              {.count = std::clamp(static_cast<int>(std::max(ground.width, ground.height) / 5), 1, 8),
                               .height = random.real(4.5, 6.5)});
    }
    // Blocks the full rectangle, also where it is a yard that looks open.
    _kit.solid(ground, height, piece_kinds::made_of(item));
}

// Draws each side on its own, as its style depends on whether it faces the street. What is drawn
// comes from `ring`, what blocks the way from the garden model, so a gap has to be known to both.
void RetroFences::plot(RetroMeshBatch& batch, const Rect& ground, const Value& item, Random& random) {
    // High boards would hide the house from the street: there, all have pickets.
    constexpr double PICKETS = 1.3, BOARDS = 2.2;
    // Up to a wall that stands so near, a fence runs; along it there is none.
    constexpr double TOUCHES = 0.1;
    const Value& rows = _place.room["retro_build"];
    // Walls of solid houses and the gates, all in metres; the gates come from the model in pixels.
    std::vector<Rect> open;
    for (const Value& other : rows.items())
        if (piece_kinds::of(other["kind"].view()).walled && other["solid"].boolean(true))
            if (const Rect its = _place.rect(other["rect"]); its.overlaps(ground))
                open.push_back(its.grown(TOUCHES));
    for (const Rect& gate : garden_model::gates(item, rows))
        open.push_back({gate.place() * _place.mpp, gate.size() * _place.mpp});
    // One seed for the plot, so that sides of one style look alike.
    const uint32_t seed = text_hash(_place.map_id + RetroKit::key(ground.place()));
    const std::vector<Rect> blocked = garden_model::fence(item, rows);
    for (const Side side : {Side::north, Side::east, Side::south, Side::west}) {
        const WallFace wall = retro_facade::face_of(ground, side);
        const bool along_x = side == Side::north || side == Side::south;
        const double line = (along_x ? wall.left.y : wall.left.x) / _place.mpp;
        const std::string style =
            garden_model::faces_street(item, rows, along_x, line) ? "picket" : item["style"].text("picket");
        const double height = style == "picket" ? PICKETS : BOARDS;
        ring(batch, ground, height, screen(style, seed), _place.room["retro_sections"].empty(), open, {side});
        // Takes the blocks that run along this side and lie on its line, to give them the height
        // of the fence drawn there. Line and parts are compared in pixels, before they are
        // converted.
        for (const Rect& part : blocked)
            if ((part.width > part.height) == along_x &&
                std::abs((along_x ? part.center().y : part.center().x) - line) < garden_model::THICK)
                _kit.solid({part.place() * _place.mpp, part.size() * _place.mpp}, height, piece_kinds::made_of(item));
    }
    // One flat list, x and y in turn, in the units of the model.
    Value trees = Value::list();
    for (const Point tree : garden_model::trees(item, rows)) {
        trees.add(tree.x);
        trees.add(tree.y);
    }
    if (!trees.empty())
        _kit.trees->grove(ground, {.height = random.real(5, 7.5), .trees = trees});
}

// Marks on the ground ------------------------------------------------------------------------------------------------

void RetroFences::ground_mark(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, Random& random) {
    if (kind == "garden") {
        constexpr double ROW = 0.9;
        batch.flat(dirt({0.5f, 0.42f, 0.34f}), ground, 0.03, 2);
        const bool along_x = ground.width >= ground.height;
        // Whole rows only: a bed 4 m deep has 4, with their middles at 0.45, 1.35, 2.25 and 3.15.
        // One narrower than 0.9 m stays bare earth.
        for (int i = 0; i < static_cast<int>((along_x ? ground.height : ground.width) / ROW); i++) {
            const Finish plants =
                RetroAssets::color(random.real() < 0.3 ? Colour{0.42f, 0.38f, 0.18f} : Colour{0.22f, 0.34f, 0.16f});
            const double high = random.real(0.14, 0.3), middle = 0.45 + i * ROW;
            const Rect row = along_x ? Rect{ground.x + 0.2, ground.y + middle - 0.16, ground.width - 0.4, 0.32}
                                     : Rect{ground.x + middle - 0.16, ground.y + 0.2, 0.32, ground.height - 0.4};
            RetroMeshBatch::Sides sides = RetroMeshBatch::sides(plants, {1, 1});
            sides.top = {plants, {1, 1}};
            batch.box(row, 0.03, high, sides);
            // Tufts of grass stand along the middle of the row, 0.8 m apart and somewhat higher
            // than its box.
            for (double at = 0.3; at < (along_x ? row.width : row.height); at += 0.8)
                _kit.trees->add(RetroAssets::sprite_path("grass_1"),
                                row.place() + (along_x ? Point{at, 0.16} : Point{0.16, at}), 0.3 + high);
        }
    } else if (kind == "hay") {
        // Wisps start within the rectangle but may stick out of it by their own size.
        for (int i = 0; i < 7; i++) {
            const double x = random.real(ground.x, ground.right()), y = random.real(ground.y, ground.bottom());
            const double width = random.real(0.2, 0.7);
            batch.flat(RetroAssets::color({0.58f, 0.48f, 0.24f}), {x, y, width, random.real(0.1, 0.3)}, 0.04, 1);
        }
    } else if (kind == "scorch") {
        _kit.shadows->add_scorch(ground);
        // Drawn in by 18% of the shorter side, so that no fire stands on the rim of the mark.
        const Rect inner = ground.grown(-0.18 * std::min(ground.width, ground.height));
        // Embers lead the way by night.
        for (int i = 0; i < 4 && _kit.burned_place && _kit.fires; i++) {
            // The first gets a flame and smoke, the other three only glow. Fires want pixels,
            // hence the division.
            const double x = random.real(inner.x, inner.right());
            const Point at{x, random.real(inner.y, inner.bottom())};
            _kit.fires->add_fire(at / _place.mpp, 0.05, i == 0 ? 0.7 : 0, i == 0 ? 0.9 : 0);
        }
    } else {
        // Any other kind is a crater, and its scorch reaches 1 m beyond it.
        _kit.shadows->add_scorch(ground.grown(1));
        crater(batch, ground, random);
    }
}

// Fire ---------------------------------------------------------------------------------------------------------------

Finish RetroFences::_darkened(const Finish& finish, const Colour& by) {
    // What was darkened once stays as it is; shaders see to themselves.
    if (!finish || !finish.look().shader.empty() || finish.mark(DARK).boolean())
        return finish;
    // The plain finish is kept beside its dark copy, so that it lasts as long as the entry that
    // its state is the key of. Asking again gives the same copy, not a new one for every wall.
    auto& [plain, dark] = _dark[finish.state()];
    if (!dark) {
        plain = finish;
        dark = finish.copy();
        dark.set_tint(finish.look().tint * by);
        dark.set_mark(DARK, true);
    }
    return dark;
}

// A burned roof is gone: the empty finish leaves its faces out.
Finish RetroFences::charred(const Finish& finish) {
    return finish.mark(RetroAssets::ROOF).boolean() ? Finish() : _darkened(finish, {0.36f, 0.32f, 0.3f});
}

Finish RetroFences::sooty(const Finish& finish) {
    return _darkened(finish, {0.58f, 0.54f, 0.5f});
}

Finish RetroFences::dusty(const Finish& finish) {
    return _darkened(finish, {0.74f, 0.72f, 0.69f});
}

// Draws from a seed of map and place, so a house smoulders alike on every visit. Nearly half burn
// with a flame in the middle; the others only glow there, but all give smoke.
void RetroFences::smoulder(const Rect& ground) {
    if (!_kit.fires)
        return;
    Random random = RetroKit::draws(_place.map_id + RetroKit::key(ground.place()));
    const bool burns = random.real() < 0.45;
    _kit.fires->add_fire(ground.center() / _place.mpp, 0.6, burns ? 1.4 : 0, 2.6);
    for (int i = 0; i < 4; i++) {
        // Up to 0.6 of the size from the middle, so some embers lie just outside the walls: for a
        // house 10 m wide, as far as 1 m. With neither flame nor smoke they take no light.
        const double x = random.real(-0.6, 0.6) * ground.width;
        const Point at = ground.center() + Point{x, random.real(-0.6, 0.6) * ground.height};
        _kit.fires->add_fire(at / _place.mpp, 0.05, 0, 0);
    }
}
