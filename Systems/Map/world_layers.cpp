/*
 * Draws each visible sector as ground with fog over it, and reads the larger pictures in the
 * background. assemble() builds one Layer per sector, and the other methods work on that list, so
 * it has to come first. set_night() and set_fog() change what is shown, while stream() decides
 * which full pictures are held. Finished reads emit arrived, and draw() uses the best picture
 * present at that moment. Fog is painted into a target of its own and reused until fog_is_old is
 * set again.
 */
#include "Systems/Map/world_layers.h"

#include <algorithm>

#include "Data/Models/points.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Scene/work.h"
#include "Systems/UI/large_picture.h"

namespace {

// Pixels of the screen: from this side on a sector shows its full picture, and how much smaller it may get again.
constexpr double DETAILED = 512, STILL_DETAILED = 448;
// A sector this near is read before it comes into view.
constexpr double AHEAD = 128;
constexpr int NIGHT = 512, SURVEY = 200, FOG = 512;
// The most circles one sector's fog takes. Each is three numbers, x, y and radius, so the array
// holds 192.
constexpr size_t CIRCLES = 64;
constexpr const char* GLOW = "Data/Art/UI/Masks/radial_glow";

int cells() {
    return static_cast<int>(world_geometry::world()["fog_grid_size"].whole(64));
}

// A border that may have a seam picture: the neighbour there, and the shader's parameters.
struct Side {
    const char* edge;
    const char* join;
    const char* night;
    const char* region;
    Point way;
};
constexpr Side SIDES[] = {{"west_edge", "join_west", "night_west", "west_region", {-1, 0}},
                          {"south_edge", "join_south", "night_south", "south_region", {0, 1}}};

// Where a part lies in its whole picture.
Rect share(const Picture& part) {
    // Given in fractions: a part at x 512, 512 wide, in a picture 2048 wide gives 0.25 and 0.25.
    const Size whole = part.whole().size();
    const Rect area = part.area();
    return {area.x / whole.x, area.y / whole.y, area.width / whole.x, area.height / whole.y};
}

// A colour from day to night.
Colour dimmed(const Colour& night, double share) {
    return Colour(1, 1, 1, 1).mixed(night, static_cast<float>(share));
}

}

void world_layers::assemble() {
    for (const Value& row : world_geometry::sectors().items()) {
        Layer layer{.row = row,
                    .origin = to_point(row["origin"]),
                    .art = Material("world_terminal"),
                    .fog = Material("world_fog")};
        const std::string overview = row["overview"].text();
        layer.overview = overview.empty() ? _cut(layer, Picture::load(row["texture"].text())) : Picture::load(overview);
        for (const Side& side : SIDES)
            if (const std::string seam = row[side.edge].text(); !seam.empty()) {
                // The material is changed only at the first seam. Doing it again at the second
                // would lose the parameters set for the first.
                if (!layer.joined)
                    layer.art = Material("world_sector");
                layer.joined = true;
                layer.art.set(side.join, 1);
                layer.art.set(side.edge, Picture::load(seam));
            }
        layer.fog.set("reveal_mask", Picture::load(GLOW));
        layer.fog.set("origin", layer.origin);
        // All cells start closed, so the sector lies under fog until set_fog() opens some.
        layer.mask = Picture(Image(cells(), cells(), {0, 0, 0, 255}));
        layer.fog_is_old = true;
        _layers.push_back(std::move(layer));
    }
}

bool world_layers::set_night(double blend) {
    // The blend is compared with the last accepted one, so small steps add up: from 0.5, a call
    // with 0.503 changes nothing, but 0.505 is taken. Exactly 0 and 1 are taken however small the
    // step, so that the change from day to night really ends.
    blend = std::clamp(blend, 0.0, 1.0);
    // What nobody sees needs no new ground.
    if (std::abs(blend - _night) < 0.004 && (blend == _night || (blend > 0 && blend < 1)))
        return false;
    _night = blend;
    // The small night pictures are asked for once, when it first gets dark, and for the layers
    // that exist by then.
    if (_night > 0 && !_nights_asked) {
        _nights_asked = true;
        for (size_t i = 0; i < _layers.size(); i++)
            run(&world_layers::_read_night, this, i);
    }
    return true;
}

// Counts the reads under way. With two running, the first to finish leaves the count at 1 and the
// node stays in the group.
void world_layers::_note_reading(int more) {
    _reading += more;
    if (_reading > 0)
        join_group(large_picture::READING);
    else
        leave_group(large_picture::READING);
}

Task<> world_layers::_read_night(size_t index) {
    _note_reading(1);
    Image small = co_await work(
        [](const std::string& file) {
            const Image whole = Image::load(file);
            // Keeps the proportions: 2048 by 1024 becomes 512 by 256. An empty image skips the
            // division by its width.
            const int height = whole.empty() ? 0 : NIGHT * whole.height() / whole.width();
            return whole.empty() ? whole : whole.resized(NIGHT, height);
        },
        _layers[index].row["night_texture"].text());
    // Comes before the check for failure, so a file that can't be read doesn't hold the node in
    // the group.
    _note_reading(-1);
    if (small.empty())
        co_return;
    _layers[index].night_overview = _cut(_layers[index], Picture(std::move(small)));
    // The sectors that have this one as their western or southern neighbour need its night picture
    // too, to blend across the seam. Their materials get the whole picture together with the share
    // of it that belongs to this sector.
    for (Layer& layer : _layers)
        for (const Side& side : SIDES)
            if (layer.joined && layer.origin + side.way == _layers[index].origin) {
                layer.art.set(side.night, _layers[index].night_overview.whole());
                layer.art.set(side.region, share(_layers[index].night_overview));
            }
    arrived.emit();
}

Picture world_layers::_cut(const Layer& layer, const Picture& whole) {
    const Value& part = layer.row["texture_region"];
    if (part.size() != 4)
        return whole;
    // The region is given in fractions of the picture: 0.5, 0, 0.5, 1 cuts out the right half.
    // Without exactly four numbers the whole picture is used.
    const Rect share = to_rect(part);
    const Size size = whole.size();
    return whole.part({share.x * size.x, share.y * size.y, share.width * size.x, share.height * size.y});
}

Picture world_layers::_detail(const Layer& layer, const char* key) const {
    const auto here = _details.find(layer.row[key].text());
    return here == _details.end() ? Picture() : _cut(layer, here->second);
}

void world_layers::stream(const map_view& view, double pixel) {
    const double side = view.extent * pixel;
    // AHEAD is in pixels and the view in its own units, hence the division. The lower bound keeps
    // a pixel of 0 from dividing by zero.
    const Rect near = Rect({}, view.size).grown(AHEAD / std::max(0.01, pixel));
    std::set<std::string> wanted;
    for (Layer& layer : _layers) {
        const Rect area(view.to_screen(layer.origin), {view.extent, view.extent});
        // Two limits keep a sector from being read and dropped in turn when the zoom wavers. At
        // 480 pixels a sector already wanted stays so, and another has to grow past 512.
        layer.wanted = side > (layer.wanted ? STILL_DETAILED : DETAILED) && area.overlaps(near);
        if (layer.wanted)
            wanted.insert(layer.row["texture"].text());
        if (layer.wanted && _night > 0)
            wanted.insert(layer.row["night_texture"].text());
    }
    std::erase_if(_details, [&](const auto& detail) { return !wanted.contains(detail.first); });
    // A path is read once at a time, even when several sectors share it, and one that failed isn't
    // tried again.
    for (const std::string& path : wanted)
        if (!_details.contains(path) && !_failed.contains(path) && _pending.insert(path).second)
            run(&world_layers::_read, this, path);
}

// The path is taken by value: the set it comes from is gone by the time the read ends.
Task<> world_layers::_read(std::string path) {
    _note_reading(1);
    std::vector<Image> sizes = co_await work(read_with_smaller, path);
    _note_reading(-1);
    _pending.erase(path);
    if (sizes.empty()) {
        _failed.insert(path);
        co_return;
    }
    _details[path] = Picture(std::move(sizes));
    arrived.emit();
}

// Fog ----------------------------------------------------------------------------------------------------------------

void world_layers::set_fog(const Value& explored, const Value& discovered) {
    const int grid = cells(), block = grid * grid;
    std::map<int64_t, Image> masks;
    for (const Layer& layer : _layers)
        masks.emplace(layer.row["fog_index"].whole(), Image(grid, grid, {0, 0, 0, 255}));
    // A cell's number holds both sector and place. With a grid of 64 a sector has 4096 cells, so
    // 4300 is fog index 1 with 204 left over: column 12, row 3. Negative numbers are sorted out
    // first, as the division would round small ones to sector 0.
    for (const Value& cell : explored.items()) {
        const int64_t number = cell.whole(-1);
        const auto mask = number < 0 ? masks.end() : masks.find(number / block);
        if (mask != masks.end())
            mask->second.set(static_cast<int>(number % block % grid), static_cast<int>(number % block / grid), {});
    }
    const Value& world = world_geometry::world();
    for (Layer& layer : _layers) {
        Image mask = masks[layer.row["fog_index"].whole()];
        std::vector<float> circles;
        for (const Value& region : world["maps"]["world"]["regions"].items()) {
            if (region["retired"].boolean() || !discovered.contains(region["id"]))
                continue;
            const Point center = to_point(region["center"]) - layer.origin;
            const double radius = region["radius"].real();
            if (!region["polygon"].empty())
                reveal_contour(mask, layer.origin, region);
            else if (Rect{0, 0, 1, 1}.grown(radius + 0.02).holds(center) && circles.size() < 3 * CIRCLES)
                for (const double real : {center.x, center.y, radius})
                    circles.push_back(static_cast<float>(real));
        }
        layer.mask.update(mask);
        // The count has to be taken before the resize, which fills the array with zeros to its
        // full length.
        layer.fog.set("region_count", static_cast<double>(circles.size() / 3));
        circles.resize(3 * CIRCLES);
        layer.fog.set("regions", circles);
        layer.fog.set("grid_size", grid);
        layer.fog.set("opacity", world["debug_reveal_all"].boolean() ? 0 : world["fog_opacity"].real(1));
        layer.fog_is_old = true;
    }
}

void world_layers::reveal_contour(Image& mask, Point origin, const Value& region) {
    Rect box;
    for (const Value& corner : region["polygon"].items()) {
        const Rect point(to_point(corner) - origin, {});
        // The first corner replaces the empty box; joining it instead would stretch the box to the
        // sector's origin.
        box = corner == region["polygon"][0] ? point : box.with(point);
    }
    const int grid = mask.width();
    const auto cell = [grid](double place) { return std::clamp(static_cast<int>(place), 0, grid); };
    // Only cells under the outline's box are tested, each by its centre. On a grid of 64, a box
    // from 0.26 to 0.5 covers columns 16 to 31. The clamp keeps to this sector when the outline
    // reaches beyond it.
    for (int y = cell(std::floor(box.y * grid)); y < cell(std::ceil(box.bottom() * grid)); y++)
        for (int x = cell(std::floor(box.x * grid)); x < cell(std::ceil(box.right() * grid)); x++)
            if (world_geometry::contains_region(origin + Point{x + 0.5, y + 0.5} / grid, region))
                mask.set(x, y, {});
}

void world_layers::_draw_fog(Layer& layer) {
    if (!layer.fog_is_old)
        return;
    Canvas canvas;
    // Targets start at 1 by 1, so the survey is painted at the first drawing and then kept; later
    // changes repaint only the fog.
    if (layer.survey.width() != SURVEY) {
        layer.survey.resize(SURVEY, SURVEY);
        if (!canvas.begin(layer.survey))
            return;
        canvas.picture(layer.overview, {0, 0, SURVEY, SURVEY});
        canvas.finish();
        layer.fog.set("survey", layer.survey.picture());
        layer.covered.resize(FOG, FOG);
    }
    if (!canvas.begin(layer.covered))
        return;
    canvas.set_material(layer.fog);
    canvas.picture(layer.mask, {0, 0, FOG, FOG});
    canvas.finish();
    layer.fog_is_old = false;
}

// Drawing ------------------------------------------------------------------------------------------------------------

void world_layers::draw(Canvas& canvas, const map_view& view) {
    for (Layer& layer : _layers) {
        const Rect area(view.to_screen(layer.origin), {view.extent, view.extent});
        if (!area.overlaps({{}, view.size}))
            continue;
        _draw_art(canvas, layer, area);
        // Sectors out of view are skipped above, so their fog stays marked as old and is painted
        // when they come into view.
        _draw_fog(layer);
        constexpr Colour FOG_AT_NIGHT{0.5f, 0.58f, 0.72f};
        canvas.picture(layer.covered.picture(), area, {.tint = dimmed(FOG_AT_NIGHT, _night)});
    }
}

void world_layers::_draw_art(Canvas& canvas, Layer& layer, const Rect& area) {
    const Picture detail = _detail(layer, "texture");
    const Picture& day = detail ? detail : layer.overview;
    Picture night;
    if (_night > 0) {
        night = _detail(layer, "night_texture");
        if (!night)
            night = layer.night_overview;
    }
    // By day the tint is white and leaves the picture as it is. Joined sectors don't take this way
    // or the next, since their seams are drawn by the material.
    if (!night && !layer.joined) {
        // Until its picture is read, a dimmed day.
        constexpr Colour NIGHT_LIGHT{0.5f, 0.62f, 0.9f};
        canvas.picture(day, area, {.tint = dimmed(NIGHT_LIGHT, _night), .replaces = true});
        return;
    }
    if (_night >= 1 && !layer.joined) {
        canvas.picture(night, area, {.replaces = true});
        return;
    }
    // Without a night picture the blend is 0, so a joined sector shows its day picture even at
    // night.
    layer.art.set("night_blend", night ? _night : 0);
    if (night) {
        layer.art.set("night_texture", night.whole());
        layer.art.set("night_part", share(night));
    }
    Canvas::Scope scope(canvas);
    canvas.set_material(layer.art);
    canvas.picture(day, area);
}
