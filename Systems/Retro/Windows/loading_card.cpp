#include "Systems/Retro/Windows/loading_card.h"

#include <array>

#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"

namespace {

using text::join;

constexpr std::array<std::string_view, 5> ROADS = {"taiga", "swamp", "bridge", "field", "outskirts"};

struct Word {
    std::string_view word, means;
};
constexpr Word ROAD_KINDS[] = {{"forest", "taiga"},    {"swamp", "swamp"},        {"river", "bridge"},
                               {"shore", "bridge"},    {"water", "bridge"},       {"field", "field"},
                               {"village", "field"},   {"road", "field"},         {"fuel_station", "field"},
                               {"ruins", "outskirts"}, {"military", "outskirts"}, {"industrial", "outskirts"},
                               {"burned", "outskirts"}};
constexpr Word REGION_BIOMES[] = {{"Болота", "swamp"},
                                  {"Прибрежная зона", "shore"},
                                  {"fishing", "shore"},
                                  {"Руины поселения", "ruins"},
                                  {"Город", "ruins"},
                                  {"Заброшенная область", "ruins"},
                                  {"Военная база", "military"},
                                  {"Военный бункер", "military"},
                                  {"Промзона", "industrial"},
                                  {"Кратерный лес", "forest"},
                                  {"Посёлок лесорубов", "forest"},
                                  {"Деревня", "village"},
                                  {"Заправка", "road"}};

template <size_t Size>
std::string meaning(const Word (&words)[Size], std::string_view word) {
    const auto known = std::ranges::find(words, word, &Word::word);
    return known == std::end(words) ? std::string() : std::string(known->means);
}

std::string place_biome(std::string_view map) {
    const std::string lies = meaning(REGION_BIOMES, world_roads::place_region(map)["kind"].view());
    return lies == "shore" || lies == "swamp" ? lies : travel_model::map_definition(map)["biome"].text(lies);
}

Picture loading_picture(const std::string& name) {
    const std::string path = "Data/Art/Retro/loading/" + name + ".png";
    return Picture::exists(path) ? Picture::load(path) : Picture();
}

Picture road_scene(const std::string& sector, uint32_t seed, const std::string& kind) {
    const Picture fitting = kind.empty() ? Picture() : loading_picture("road_" + sector + "_" + kind);
    return fitting ? fitting : loading_picture("road_" + sector + "_" + std::string(ROADS[seed % ROADS.size()]));
}

Picture room_scene(const Value& room) {
    const Value& groups = game_data::parsed("loading_rooms.json");
    for (const std::string_view key : {"template", "underground_kind", "environment"})
        if (const std::string group = groups[room[key].view()].text(); !group.empty())
            if (const Picture scene = loading_picture("rooms/" + group))
                return scene;
    return {};
}

// The sector of a point, with the way from the world's points to its picture's pixels.
struct Sector {
    Value row = {};
    Point origin = {};
    Rect region = {};

    Point pixel(Point world) const {
        return region.place() + Point{(world.x - origin.x) * region.width, (world.y - origin.y) * region.height};
    }
    Polygon outline(const Value& region_row) const {
        Polygon outline;
        if (region_row.is_null())
            return outline;
        const Point center = to_point(region_row["center"]);
        for (int i = 0; region_row["polygon"].empty() && i < 24; i++)
            outline.push_back(pixel(center + Point{region_row["radius"].real(), 0}.turned(TAU * i / 24)));
        for (const Value& corner : region_row["polygon"].items())
            outline.push_back(pixel(to_point(corner)));
        return outline;
    }
};

Sector begin(LoadingCard& card, std::optional<Point> point) {
    Sector sector;
    if (!point)
        return sector;
    const Value& row = world_geometry::sector_at(*point);
    // The small picture shows the way, too, and is there at once.
    const std::string small = row["overview"].text(), file = small.empty() ? row["texture"].text() : small;
    if (!row.is_record() || !Picture::exists(file))
        return sector;
    sector.row = row;
    sector.origin = to_point(row["origin"]);
    card.art = Picture::load(file);
    const Size whole = card.art.size();
    const bool is_cut = small.empty() && row["texture_region"].size() == 4;
    const Rect part = is_cut ? to_rect(row["texture_region"]) : Rect{0, 0, 1, 1};
    card.region = sector.region = {part.x * whole.x, part.y * whole.y, part.width * whole.x, part.height * whole.y};
    card.sector = row["name"].text();
    card.marker = sector.pixel(*point);
    return sector;
}

std::string facts(const std::vector<std::string>& all) {
    std::vector<std::string> told;
    std::ranges::copy_if(all, std::back_inserter(told), [](const std::string& one) { return !one.empty(); });
    return join(told, " · ");
}

std::string name_of(std::string_view map) {
    return travel_model::map_definition(map)["name"].text(geometry::scene(map)["name"].text(map));
}

// The room's part of the place, or its own name.
std::string room_title(const Value& definition, const Value& room, const std::string& place) {
    std::string title = place;
    for (const Value& region : definition["regions"].items())
        if (!room["region"].view().empty() && region["id"] == room["region"])
            title = region["name"].text(title);
    return title == place ? room["name"].text(title) : title;
}

}

LoadingCard LoadingCard::place(std::string_view map, std::string_view room, std::optional<Point> local) {
    LoadingCard card;
    const Value& definition = travel_model::map_definition(map);
    const std::string name = name_of(map);
    const bool outdoors = room == "yard";
    const Sector sector = begin(card, world_roads::world_point(map, outdoors ? local : std::nullopt));
    std::vector<std::string> told;
    card.map_id = map;
    card.scene = loading_picture(card.map_id);
    if (!card.scene && definition["retro_zone"].boolean())
        card.scene = road_scene(definition["zone_sector"].text("siberia"), text_hash(map), road_kind(map));

    const std::vector<std::string> ends = world_roads::zone_ends(map);
    if (ends.size() == 2) {
        card.title = name_of(ends[0]) + " — " + name_of(ends[1]);
        card.sign = "sign_road";
        told.emplace_back("Дорога");
        for (const std::string& end : ends) {
            if (const auto center = world_roads::centre(end); center && card.art)
                card.road.push_back(sector.pixel(*center));
            card.outlines.push_back(sector.outline(world_roads::place_region(end)));
        }
    } else {
        card.title = name;
        if (!outdoors) {
            const Value& its = geometry::room_data(room, map);
            card.title = room_title(definition, its, name);
            if (card.title != name)
                told.push_back(name);
            card.sign = "sign_room";
            if (const Picture scene = room_scene(its))
                card.scene = scene;
        }
        card.outlines.push_back(sector.outline(world_roads::place_region(map)));
    }
    told.insert(told.end(), {card.sector, world_roads::level_caption(definition),
                             definition["peaceful"].boolean() ? "безопасно" : ""});
    card.subtitle = facts(told);
    return card;
}

LoadingCard LoadingCard::world(std::optional<Point> point, std::string title, const std::string& subtitle) {
    LoadingCard card;
    const Sector sector = begin(card, point);
    card.title = std::move(title);
    card.subtitle = facts({subtitle, card.sector});
    card.waiting = true;
    const bool duel = subtitle == "Дуэль";
    card.sign = duel ? "sign_duel" : "sign_road";
    if (duel)
        card.scene = loading_picture("duel");
    if (card.scene)
        return card;
    const std::string seed = point ? std::to_string(point->x) + "," + std::to_string(point->y) : "";
    card.scene = road_scene(sector.row["id"].text("siberia"), text_hash(seed), point ? road_kind(*point) : "");
    return card;
}

std::string LoadingCard::road_kind(std::string_view map) {
    const Value& scene = geometry::scene(map);
    if (scene["rooms"]["yard"]["retro_sections"].contains("water"))
        return "bridge";
    std::vector<std::string> kinds;
    for (const std::string& end : world_roads::zone_ends(map))
        kinds.push_back(meaning(ROAD_KINDS, place_biome(end)));
    const auto has = [&](std::string_view kind) { return std::ranges::find(kinds, kind) != kinds.end(); };
    for (const std::string_view kind : {"swamp", "bridge"})
        if (has(kind))
            return std::string(kind);
    const std::string biome = scene["spawn_biome"].text();
    if (biome == "forest")
        return "taiga";
    if (biome == "field" || biome == "road")
        return "field";
    for (const std::string_view kind : {"outskirts", "taiga"})
        if (has(kind))
            return std::string(kind);
    return "field";
}

std::string LoadingCard::road_kind(Point world) {
    double nearest = std::numeric_limits<double>::infinity();
    std::string kind;
    for (const Value& region : travel_model::map_definition("world")["regions"].items()) {
        const double away = (to_point(region["center"]) - world).square();
        if (region["location_id"].view().empty() || region["retired"].boolean() || away >= nearest)
            continue;
        nearest = away;
        kind = meaning(ROAD_KINDS, place_biome(region["location_id"].view()));
    }
    return kind;
}
