#include "Server/Field/sights.h"

#include <cmath>

#include "Data/Models/points.h"

namespace {

// He sees somebody glide from one to the next, while a third is on its way.
constexpr size_t TOLD = 3;
// After that nobody is shown any more.
constexpr double LASTS = 5;
constexpr double APART = 20;
constexpr size_t MOST = 100;

std::string place(std::string_view map, std::string_view room) {
    return std::string(map) + "/" + std::string(room);
}

}

void sights::note(const Value& other, double now) {
    if (_ways.size() > MOST)
        std::erase_if(_ways, [&](const auto& one) { return one.second.at + LASTS < now; });
    const std::string where = place(other["map_id"].view(), other["field"]["room"].view());
    Way& way = _ways[other["id"].text()];
    if (way.place != where || way.at + LASTS < now)
        way = {where, now, {}};
    way.at = now;
    way.points.push_back(to_point(other["field"]["point"]));
    if (way.points.size() > TOLD)
        way.points.erase(way.points.begin());
}

std::vector<Point> sights::of(const std::string& other, std::string_view map, std::string_view room, double now) const {
    const auto known = _ways.find(other);
    if (known == _ways.end() || known->second.at + LASTS < now || known->second.place != place(map, room))
        return {};
    const std::vector<Point>& points = known->second.points;
    std::vector<Point> line = {points.front()};
    for (size_t i = 1; i < points.size(); i++) {
        const Point from = points[i - 1], way = points[i] - from;
        const double parts = std::ceil(way.length() / APART);
        for (double part = 1; part <= parts; part++)
            line.push_back(from + way * (part / parts));
    }
    return line;
}
