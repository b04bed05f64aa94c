// loading_card.h
// What a loading card says and shows of a place, of a room, or of a point of the world map.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/polygon.h"
#include "Platform/Picture/picture.h"

struct LoadingCard {
    std::string title = {};
    // What there is to know, joined by " · ".
    std::string subtitle = {};
    // The plate of the title: "sign_place", "sign_road", "sign_room" or "sign_duel".
    std::string sign = "sign_place";
    Picture scene = {};
    // Of a place: whose rumour may be told.
    std::string map_id = {};
    // A light runs through the bar, since nobody knows how long it takes.
    bool waiting = false;
    bool failed = false;

    // The sector on the world map: its picture and the part that shows it, in pixels, and all that lies on it,
    // likewise.
    Picture art = {};
    Rect region = {};
    std::string sector = {};
    std::optional<Point> marker = {};
    std::vector<Polygon> outlines = {};
    std::vector<Point> road = {};

    // By a map and a room; in a yard the point, in scene pixels, tells where on the map it is.
    static LoadingCard place(std::string_view map, std::string_view room = "yard", std::optional<Point> local = {});
    // On the way over the world map.
    static LoadingCard world(std::optional<Point> point, std::string title, const std::string& subtitle);

    // What kind of road picture fits: "taiga", "swamp", "bridge", "field", "outskirts".
    static std::string road_kind(std::string_view map);
    static std::string road_kind(Point world);
};
