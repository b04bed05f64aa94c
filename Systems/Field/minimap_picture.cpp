#include "Systems/Field/minimap_picture.h"

#include <cmath>
#include <map>

#include "Data/Models/piece_kinds.h"
#include "Data/Models/points.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"

namespace {

using minimap_picture::CELL;

struct Tone {
    std::string_view name;
    Colour colour;
};
constexpr Tone GROUND[] = {{"grass", rgb(0x34432c)},  {"asphalt", rgb(0x444846)}, {"dirt", rgb(0x4d4330)},
                           {"sand", rgb(0x6b6145)},   {"snow", rgb(0x8c9396)},    {"concrete", rgb(0x4f4f4a)},
                           {"gravel", rgb(0x55503f)}, {"wood", rgb(0x5a4630)},    {"metal", rgb(0x40454a)}};
constexpr Colour HOUSES[] = {rgb(0x8e4c36), rgb(0x6d6f6c), rgb(0x7a5f42), rgb(0x9a5a3c)};
constexpr Colour ROAD = rgb(0x9b8966), ROAD_EDGE = rgb(0x4f4632), SHADOW = rgb(0x191a13), SCORCH = rgb(0x231f1b);
constexpr Colour MOSS = rgb(0x3b4a26), CLAY = rgb(0x6e5430), RUST = rgb(0x7c4f30), STONE = rgb(0x6d6c62);
constexpr Colour WATER = rgb(0x2c4c5a), SHORE = rgb(0x6f8a80);
constexpr Colour GARDEN = rgb(0x6a4f28), FENCE = rgb(0x8a7650), THING = rgb(0x2f312b);
constexpr Colour WALL = rgb(0x2b2a26), FURNITURE = rgb(0x8c7048);
constexpr Colour CROWN[] = {rgb(0x14221a), rgb(0x1f3322), rgb(0x34502c)};
constexpr Colour CROWN_AUTUMN[] = {rgb(0x4a2a14), rgb(0x7a4a1c), rgb(0xa8702a)};

constexpr int TILE = 128;
// A road through a zone, in field units; its verges are so much wider.
constexpr double ZONE_ROAD = 520, ZONE_VERGE = 90, VERGE = 36;
constexpr int64_t POSITIVE = 0x7fffffff;

// The same numbers for the same start, everywhere.
int64_t stepped(int64_t number) {
    return (number * 1103515245 + 12345) & POSITIVE;
}

Colour ground_of(const Value& room) {
    const auto* tone = std::ranges::find(GROUND, room["surface"].view(), &Tone::name);
    if (room["retro_curve"].size() >= 2)
        return GROUND[2].colour.mixed(GROUND[0].colour, 0.35f);
    return (tone == std::end(GROUND) ? GROUND[0] : *tone).colour;
}

Image ground_tile(const Colour& ground, int64_t variant) {
    const Pixel tones[] = {
        pixel(ground.darkened(0.12f)),  pixel(ground.darkened(0.05f)),    pixel(ground),
        pixel(ground.lightened(0.05f)), pixel(ground.mixed(MOSS, 0.35f)), pixel(ground.mixed(CLAY, 0.28f))};
    constexpr int BLOCK = 8, SPECKS = 1820;
    Image tile(TILE, TILE);
    for (int y = 0; y < TILE / BLOCK; y++)
        for (int x = 0; x < TILE / BLOCK; x++) {
            const int64_t mixed = ((x * 73856093LL) ^ (y * 19349663LL) ^ (variant * 83492791LL)) & POSITIVE;
            tile.fill({x * BLOCK, y * BLOCK, BLOCK, BLOCK}, tones[(((mixed ^ (mixed >> 13)) * 2654435) >> 9) % 6]);
        }
    int64_t number = variant * 977 + 13;
    for (int i = 0; i < SPECKS; i++) {
        number = stepped(number);
        tile.set(static_cast<int>(number % TILE), static_cast<int>((number >> 11) % TILE), tones[(number >> 5) % 6]);
    }
    return tile;
}

const Image& crown(int radius, bool autumn) {
    static std::map<std::pair<int, bool>, Image> stamps;
    const auto [found, is_new] = stamps.try_emplace({radius, autumn});
    if (!is_new)
        return found->second;
    const Colour* tones = autumn ? CROWN_AUTUMN : CROWN;
    Image& stamp = found->second = Image(2 * radius + 3, 2 * radius + 3);
    for (int y = -radius; y <= radius + 1; y++)
        for (int x = -radius; x <= radius + 1; x++) {
            const int most = radius * radius + 1;
            const Colour& tone = x + y <= -radius ? tones[2] : x + y >= radius - 1 ? tones[0] : tones[1];
            if (x * x + y * y <= most)
                stamp.set(x + radius + 1, y + radius + 1, pixel(tone));
            else if ((x - 1) * (x - 1) + (y - 1) * (y - 1) <= most)
                stamp.set(x + radius + 1, y + radius + 1, pixel(SHADOW));
        }
    return stamp;
}

// Paints in field units.
class Painter {
public:
    explicit Painter(Image& picture) : _picture(picture) {}

    static Area cells(const Rect& rect) {
        return {static_cast<int>(std::floor(rect.x / CELL)), static_cast<int>(std::floor(rect.y / CELL)),
                std::max(1, static_cast<int>(std::ceil(rect.width / CELL))),
                std::max(1, static_cast<int>(std::ceil(rect.height / CELL)))};
    }

    void fill(const Rect& rect, const Colour& colour) { _picture.fill(cells(rect), pixel(colour)); }

    void road(const std::vector<Point>& way, double width, const Colour& colour) {
        const double radius = width / 2 / CELL;
        for (size_t i = 1; i < way.size(); i++) {
            const Point from = way[i - 1] / CELL, to = way[i] / CELL;
            const int steps = std::max(1, static_cast<int>(std::ceil(from.distance(to) / std::max(1.0, radius / 2))));
            for (int k = 0; k <= steps; k++)
                _disc(from + (to - from) * (static_cast<double>(k) / steps), radius, pixel(colour));
        }
    }

    // Row by row between the shores.
    void water(const std::vector<Point>& shore) {
        for (int y = 0; y < _picture.height(); y++) {
            std::vector<int> crossings;
            const double at = (y + 0.5) * CELL;
            for (size_t i = 0; i < shore.size(); i++) {
                const Point from = shore[i], to = shore[(i + 1) % shore.size()];
                if ((from.y <= at) != (to.y <= at))
                    crossings.push_back(
                        static_cast<int>((from.x + (to.x - from.x) * (at - from.y) / (to.y - from.y)) / CELL));
            }
            std::ranges::sort(crossings);
            for (size_t i = 1; i < crossings.size(); i += 2) {
                const int left = crossings[i - 1], width = crossings[i] - left;
                _picture.fill({left, y, width, 1}, pixel(y % 4 == 0 ? WATER.lightened(0.06f) : WATER));
                _picture.set(left, y, pixel(SHORE));
                _picture.set(left + width - 1, y, pixel(SHORE));
            }
        }
    }

    void roof(const Rect& rect, const Colour& tone) {
        Area area = cells(rect);
        area.width = std::max(2, area.width);
        area.height = std::max(2, area.height);
        const auto [x, y, w, h] = area;
        _picture.fill({x + 1, y + 1, w, h}, pixel(SHADOW));
        _picture.fill(area, pixel(tone));
        _picture.fill({x, y, w, 1}, pixel(tone.lightened(0.26f)));
        _picture.fill({x, y + h - 1, w, 1}, pixel(tone.darkened(0.34f)));
        _picture.fill({x, y, 1, h}, pixel(tone.lightened(0.14f)));
        _picture.fill({x + w - 1, y, 1, h}, pixel(tone.darkened(0.26f)));
        const Pixel ridge = pixel(tone.darkened(0.2f));
        if (w >= h)
            _picture.fill({x + 1, y + h / 2, w - 2, 1}, ridge);
        else
            _picture.fill({x + w / 2, y + 1, 1, h - 2}, ridge);
    }

    void vehicle(const Rect& rect) {
        fill(rect.grown(5), SHADOW);
        fill(rect, RUST);
        const int x = static_cast<int>(rect.x / CELL), y = static_cast<int>(rect.y / CELL);
        const int right = static_cast<int>(rect.right() / CELL), bottom = static_cast<int>(rect.bottom() / CELL);
        const Pixel light = pixel(RUST.lightened(0.25f));
        if (rect.width >= rect.height)
            _picture.fill({x + 1, static_cast<int>(rect.center().y / CELL), right - x - 1, 1}, light);
        else
            _picture.fill({static_cast<int>(rect.center().x / CELL), y + 1, 1, bottom - y - 1}, light);
    }

    void stones(const Rect& rect) {
        const int x = static_cast<int>(rect.center().x / CELL), y = static_cast<int>(rect.center().y / CELL);
        const int reach = static_cast<int>(std::min(rect.width, rect.height) * 0.35 / CELL), span = 2 * reach + 1;
        for (int i = 0; i < 5; i++) {
            const int at = x + i * 37 % span - reach, down = y + i * 53 % span - reach;
            _picture.set(at, down, pixel(STONE));
            _picture.set(at + 1, down, pixel(STONE.lightened(0.2f)));
            _picture.set(at, down + 1, pixel(STONE.darkened(0.3f)));
        }
    }

    void grove(const Value& row) {
        const Value& trees = row["trees"];
        for (size_t i = 0; i < trees.size(); i++) {
            const int index = static_cast<int>(i);
            if (!trees[index].is_number())
                _tree(to_point(trees[index]));
            else if (i % 2 == 1)
                _tree({trees[index - 1].real(), trees[index].real()});
        }
        if (!trees.empty())
            return;
        constexpr double LARGE = 3000, TREE = 9000;
        const Rect rect = to_rect(row["rect"]);
        const double area = rect.width * rect.height;
        const int64_t count =
            area > LARGE ? std::clamp<int64_t>(static_cast<int64_t>(area / TREE), 1, 14) : row["tree_count"].whole(1);
        int64_t number = _number(rect.place()) ^ _number(rect.size());
        for (int64_t i = 0; i < count; i++) {
            number = stepped(number);
            const auto within = [](int64_t any, double side) {
                return static_cast<double>(any % std::max<int64_t>(1, static_cast<int64_t>(side)));
            };
            _tree(rect.place() + Point{within(number, rect.width), within(number >> 8, rect.height)});
        }
    }

    void garden(const Rect& rect) {
        const auto [x, y, w, h] = cells(rect);
        _picture.fill({x, y, w, h}, pixel(GARDEN));
        const Pixel green = pixel(GARDEN.lightened(0.2f)), earth = pixel(GARDEN.mixed(CLAY, 0.5f));
        for (int row = y; row < y + h; row += 2)
            for (int at = x; at < x + w; at++)
                _picture.set(at, row, (at + row) % 5 != 0 ? green : earth);
        for (const Area& edge :
             {Area{x, y, w, 1}, Area{x, y + h - 1, w, 1}, Area{x, y, 1, h}, Area{x + w - 1, y, 1, h}})
            _picture.fill(edge, pixel(FENCE));
    }

private:
    static int64_t _number(Point place) {
        return (static_cast<int64_t>(place.x) * 73856093 ^ static_cast<int64_t>(place.y) * 19349663) & POSITIVE;
    }

    void _disc(Point middle, double radius, Pixel pixel) {
        const int x = static_cast<int>(middle.x), y = static_cast<int>(middle.y),
                  reach = static_cast<int>(std::ceil(radius));
        for (int down = -reach; down <= reach; down++) {
            const int half = static_cast<int>(std::sqrt(std::max(0.0, radius * radius - down * down)));
            _picture.fill({x - half, y + down, 2 * half + 1, 1}, pixel);
        }
    }

    void _tree(Point place) {
        const int64_t number = _number(place);
        const int radius = 2 + static_cast<int>(number % 2);
        const Image& stamp = crown(radius, number % 7 == 0);
        _picture.blend(stamp, static_cast<int>(place.x / CELL) - radius - 1,
                       static_cast<int>(place.y / CELL) - radius - 1);
    }

    Image& _picture;
};

void lay_ground(Image& picture, const Colour& ground, int64_t seed) {
    static std::map<std::string, std::array<Image, 2>> known;
    auto& tiles = known[ground.hex()];
    for (int64_t variant = 0; variant < 2; variant++)
        if (tiles[variant].empty())
            tiles[variant] = ground_tile(ground, variant);
    for (int y = 0; y * TILE < picture.height(); y++)
        for (int x = 0; x * TILE < picture.width(); x++)
            picture.copy(tiles[(x * 7 + y * 13 + seed) % 2], x * TILE, y * TILE);
}

void lay_zone_road(Painter& painter, Image& picture, const Value& room, int64_t seed) {
    const Size size = to_point(room["size"]);
    const double amplitude = room["retro_curve"][0].real(), waves = room["retro_curve"][1].real();
    constexpr int PIECES = 80;
    std::vector<Point> way;
    for (int k = 0; k <= PIECES; k++) {
        const double share = static_cast<double>(k) / PIECES;
        way.push_back({size.x * share, size.y / 2 + amplitude * std::sin(PI * waves * share)});
    }
    painter.road(way, ZONE_ROAD + ZONE_VERGE, ROAD_EDGE);
    painter.road(way, ZONE_ROAD, ROAD);
    // Ruts and stones.
    const Pixel light = pixel(ROAD.lightened(0.12f)), dark = pixel(ROAD.darkened(0.14f));
    int64_t number = seed;
    for (int i = 0; i < picture.width() / 3; i++) {
        number = stepped(number);
        const Point at = way[static_cast<size_t>(number % (PIECES + 1))];
        const double down = at.y + static_cast<double>((number >> 12) % 520) - ZONE_ROAD / 2;
        picture.set(static_cast<int>(at.x / CELL) + static_cast<int>((number >> 8) % 13) - 6,
                    static_cast<int>(down / CELL), number & 64 ? light : dark);
    }
}

// A room under a roof: its walls, and what stands along them.
void lay_interior(Painter& painter, const Value& room, Size size) {
    const Rect floor = to_rect(room["bounds"]);
    if (!floor.empty()) {
        painter.fill({0, 0, size.x, floor.y}, WALL);
        painter.fill({0, floor.bottom(), size.x, size.y - floor.bottom()}, WALL);
        painter.fill({0, 0, floor.x, size.y}, WALL);
        painter.fill({floor.right(), 0, size.x - floor.right(), size.y}, WALL);
    }
    for (const Value& solid : room["solids"].items()) {
        const Rect rect = to_rect(solid);
        painter.fill(rect.moved({CELL, CELL}), SHADOW);
        painter.fill(rect, FURNITURE);
    }
}

void lay_building(Painter& painter, const Value& row) {
    const piece_kind& kind = piece_kinds::of(row["kind"].view());
    const std::string_view form = kind.minimap;
    const Rect rect = to_rect(row["rect"]);
    // Houses have roofs of several colours.
    const uint32_t which = form == "roofs" ? text_hash(row["id"].view()) % 5 : 0;
    if (form == "roof" || form == "roofs")
        painter.roof(rect, which > 0 ? HOUSES[which - 1] : kind.roof);
    else if (form == "trees")
        painter.grove(row);
    else if (form == "garden")
        painter.garden(rect);
    else if (form == "fence")
        painter.fill(rect.grown(1), FENCE);
    else if (form == "vehicle")
        painter.vehicle(rect);
    else if (form == "thing")
        painter.fill(rect, THING);
}

}

Colour minimap_picture::beyond(const Value& room) {
    return ground_of(room).darkened(0.55f);
}

Image minimap_picture::paint(const Value& room, std::string_view key) {
    const Size size = to_point(room["size"], {2304, 1536});
    Image picture(std::max(1, static_cast<int>(std::ceil(size.x / CELL))),
                  std::max(1, static_cast<int>(std::ceil(size.y / CELL))));
    const int64_t seed = text_hash(key) & 0xffff;
    lay_ground(picture, ground_of(room), seed);
    Painter painter(picture);
    if (room["retro_curve"].size() >= 2 && room.has("size"))
        lay_zone_road(painter, picture, room, seed);
    const double width = room["environment"].view() == "urban" ? 230 : 150;
    const auto outline = [](const Value& points) {
        std::vector<Point> way;
        for (const Value& point : points.items())
            way.push_back(to_point(point));
        return way;
    };
    for (const Value& lake : room["retro_water"].items())
        painter.water(outline(room["blocked_polygons"][lake.whole()]));
    for (const Value& street : room["retro_street"].items()) {
        const std::vector<Point> way = outline(street);
        painter.road(way, width + VERGE, ROAD_EDGE);
        painter.road(way, width, ROAD);
    }
    for (const Value& row : room["retro_decor"].items())
        if (row["kind"].view() == "grove")
            painter.grove(row);
        else if (row.has("rect"))
            painter.stones(to_rect(row["rect"]));
    const Value& buildings = room["retro_build"];
    if (buildings.empty() && room["retro_curve"].empty())
        lay_interior(painter, room, size);
    for (const Value& row : buildings.items())
        if (piece_kinds::of(row["kind"].view()).minimap == "scorch")
            painter.fill(to_rect(row["rect"]), SCORCH);
    for (const Value& row : buildings.items())
        if (row.has("rect"))
            lay_building(painter, row);
    for (const Value& solid : room["camp_solids"].items())
        if (solid.size() >= 4)
            painter.fill(to_rect(solid), THING);
    return picture;
}
