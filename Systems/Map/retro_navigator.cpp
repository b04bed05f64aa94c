#include "Systems/Map/retro_navigator.h"

#include <algorithm>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_clock.h"
#include "Data/Models/world_coordinates.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Map/navigator_canvas.h"
#include "Systems/Quests/quest_list.h"
#include "Systems/Trading/market_presentation.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/safe_layout.h"

using market_presentation::rule;

namespace {

constexpr Colour GOAL = rgb(0xffd27a), LOCKED = rgb(0xdd9365);
constexpr double REFRESH = 5;
// An anomaly that closes sooner isn't worth the way.
constexpr double TOO_SHORT = 30;

const Value& map_of(std::string_view id) {
    return travel_model::map_definition(id);
}

std::string name_of(std::string_view map) {
    return map_of(map)["name"].text(map);
}

std::string here(const Value& profile) {
    return profile["travel"]["map_id"].text(geometry::HOME);
}

std::string room(const Value& profile) {
    return profile["travel"]["cordon"]["room"].text("yard");
}

// "3 дороги"
std::string road_count(int64_t count) {
    return worded("%d %s", count, count == 1 ? "дорога" : count >= 2 && count <= 4 ? "дороги" : "дорог");
}

bool lies_at(const std::string& place, const std::string& road) {
    return std::ranges::any_of(world_roads::byways(), [&](const world_roads::Byway& byway) {
        return byway.place == place && byway.road == road;
    });
}

// "лодкой из Опарино"; empty where all of a route is walked.
std::string boat_on(const std::vector<std::string>& route) {
    for (const auto& [from, to] : world_roads::ferries())
        for (size_t i = 1; i < route.size(); i++)
            if (route[i - 1] == from && route[i] == to)
                return "лодкой из " + name_of(from);
    return "";
}

// "3 дороги, дальше лодкой из Опарино"
std::string way_along(const std::vector<std::string>& route) {
    const std::string boat = boat_on(route);
    const auto roads = static_cast<int64_t>(route.size()) - (boat.empty() ? 1 : 2);
    if (boat.empty())
        return road_count(roads);
    return roads == 0 ? boat : road_count(roads) + ", дальше " + boat;
}

// Where to go first on a route, which for somebody on a road begins at its first end.
std::string next_stop(const std::string& map, const std::vector<std::string>& route) {
    const std::vector<std::string> ends = world_roads::zone_ends(map);
    const bool goes_on = route.size() > 1 && (ends.empty() || route[1] == ends[1] || lies_at(route[1], map));
    return goes_on ? route[1] : ends.empty() || route.empty() ? "" : route[0];
}

// Where he has stepped aside to, off the road: his camp or an anomaly.
std::string place_aside(const Value& profile) {
    if (!profile["travel"].has("way_back"))
        return "";
    return anomaly_model::inside(profile)
               ? anomaly_model::rules()["kinds"][anomaly_model::kind_of(profile)]["name"].text("Аномалия")
               : "Лагерь";
}

// "вы на месте: Магазин «У Бекена» (СВ)"
std::string way_within(const Value& profile, const std::string& map, const std::string& region) {
    const Value its = rows::find(map_of(map)["regions"], "id", region);
    if (its.is_null())
        return "вы на месте";
    const Point here = to_point(profile["travel"]["position"]), there = to_point(its["center"]);
    if (room(profile) != "yard" || here.distance(there) <= its["radius"].real())
        return "вы на месте: " + its["name"].text();
    return worded("вы на месте: %s (%s)", its["name"].text(), world_roads::compass(here, there));
}

int64_t kilometres(double distance) {
    return std::llround(distance * map_of("world")["width_km"].real(200));
}

// The roads out of here: `to` is the place at the other end, `gate` what one enters first.
Value roads_from(const std::string& map) {
    Value roads = Value::list();
    const auto add = [&](const std::string& to, const std::string& gate) {
        roads.add(Value::record({{"to", to}, {"gate", gate}}));
    };
    const std::vector<std::string> own = world_roads::zone_ends(map);
    for (const std::string& end : own)
        add(end, end);
    for (const world_roads::Byway& byway : world_roads::byways()) {
        if (byway.road == map)
            add(byway.place, byway.place);
        if (byway.place == map)
            add(byway.road, byway.road);
    }
    if (roads.empty())
        for (const Value& exit : geometry::objects("yard", map).items()) {
            const std::vector<std::string> ends = world_roads::zone_ends(exit["to"].view());
            if (exit["kind"].view() == "zone_exit" && !ends.empty())
                add(ends[ends[0] == map ? 1 : 0], exit["to"].text());
        }
    for (const auto& [from, to] : world_roads::ferries())
        if (from == map)
            roads.add(Value::record({{"to", to}, {"gate", to}, {"boat", true}}));
    return roads;
}

// One line of a list: direction, what lies there, and room for more.
Row* add_line(Control& list, std::string_view way, const Colour& way_colour, std::string caption,
              const Colour& colour) {
    auto* line = list.add<Row>();
    line->set_gap(10);
    auto* direction = line->add(FieldTheme::label(std::string(way), 20, way_colour));
    direction->set_least(38, 0);
    auto* words = concept_layout::text(*line, std::move(caption), 20, colour);
    words->set_stretch(1);
    return line;
}

}

void retro_navigator::assemble() {
    const bool phone = safe_layout::phone();
    auto* page = add<Row>();
    page->set_gap(7);
    Column* left = concept_layout::panel(*page, phone ? 2.0 : 2.7);
    auto map = make<NavigatorCanvas>();
    map->profile = NavigatorCanvas::shown_profile(profile);
    _canvas = left->add(std::move(map));
    art_frame::attach(*_canvas);

    Column* right = concept_layout::panel(*page);
    static_cast<Control*>(right->parent())->set_least(380, 0);
    _add_column(*right);
    every(REFRESH, [this] { _show(); });
    _show();
}

void retro_navigator::_add_column(Control& parent) {
    auto* column = concept_layout::hinted_scroll(parent)->add<Column>();
    column->set_name("NavigatorColumn");
    column->set_gap(8);
    const auto line = [column](const char* name, const char* caption, int points, const Colour& colour) {
        auto* label = concept_layout::text(*column, caption, points, colour);
        label->set_stretch(1, 0);
        label->set_name(name);
        return label;
    };
    const auto list = [column](const char* name) {
        auto* rows = column->add<Column>();
        rows->set_name(name);
        rows->set_gap(6);
        return rows;
    };
    line("", "КУДА ДАЛЬШЕ", 18, FieldTheme::MUTED);
    _goal = line("NavigatorGoal", "", 26, GOAL);
    _why = line("NavigatorGoalWhy", "", 20, FieldTheme::TEXT);
    rule(*column);
    line("", "ВЫ ЗДЕСЬ", 18, FieldTheme::MUTED);
    _place = line("NavigatorPlace", "", 30, FieldTheme::GOLD);
    _facts = line("NavigatorFacts", "", 20, FieldTheme::TEXT);
    _square = line("NavigatorCoordinates", "", 20, FieldTheme::MUTED);
    rule(*column);
    line("", "ДОРОГИ", 22, FieldTheme::GOLD);
    _roads = list("NavigatorRoads");
    rule(*column);
    line("", "АНОМАЛИИ", 22, FieldTheme::GOLD);
    _anomalies = list("NavigatorAnomalies");
    rule(*column);
    line("", "Места и дороги проходят пешком: выход на дорогу — у края места.", 20, FieldTheme::MUTED);
}

void retro_navigator::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_canvas)
        _show();
}

void retro_navigator::_show() {
    _on_road = world_roads::back_on_road(profile);
    _show_place();
    _show_goal();
    _show_roads();
    _show_anomalies();
}

void retro_navigator::_show_place() {
    const std::string map = here(_on_road);
    const Value& definition = map_of(map);
    const std::vector<std::string> ends = world_roads::zone_ends(map);
    const Point point = world_roads::profile_point(_on_road);
    _canvas->set_road(ends.empty() ? std::vector<Point>()
                                   : std::vector{*world_roads::centre(ends[0]), *world_roads::centre(ends[1])});
    _canvas->update_profile(NavigatorCanvas::shown_profile(_on_road));

    std::string title = name_of(map);
    if (!ends.empty())
        title = name_of(ends[0]) + " — " + name_of(ends[1]);
    if (const std::string aside = place_aside(profile); !aside.empty())
        title = aside + " · " + title;
    else if (ends.empty() && room(_on_road) != "yard") {
        const Value& region = geometry::room_data(room(_on_road), map)["region"];
        const Value its = rows::find(definition["regions"], "id", region);
        if (!its.is_null())
            title = its["name"].text() + " · " + title;
    }
    _place->set_text(title);

    const Value& sector = world_geometry::sector_at(point);
    std::vector<std::string> facts;
    if (!ends.empty())
        facts.emplace_back("Дорога");
    else if (!sector.is_null())
        facts.push_back("Сектор " + sector["name"].text());
    facts.push_back(world_roads::level_caption(definition));
    if (definition["peaceful"].boolean())
        facts.emplace_back("безопасно");
    _facts->set_text(text::join(facts, " · "));
    _square->set_text("Квадрат " +
                      world_coordinates::caption(point, world_geometry::bounds(), world_geometry::lower()));
}

void retro_navigator::_show_goal() {
    const world_roads::Goal goal = world_roads::next_goal(_on_road);
    _next.clear();
    // A task may lead far away while others could be begun next door.
    const std::string waiting = quest_list::who_waits(_on_road), others = waiting.empty() ? "" : "\n" + waiting;
    if (goal.place.empty() && !goal.quest.empty()) {
        _goal->set_text("! " + goal.thing);
        _why->set_text(worded("Задание «%s» · %s", goal.quest, goal.somewhere) + others);
        _canvas->set_goal("", {}, false);
        return;
    }
    if (goal.place.empty()) {
        _goal->set_text("Нет активного задания");
        _why->set_text("Задания дают жители деревень: метка «!» у двери. " + quest_list::who_has_work(_on_road));
        _canvas->set_goal("", {}, false);
        return;
    }
    const std::string map = here(_on_road);
    const std::vector<std::string> ends = world_roads::zone_ends(map);
    const bool is_road = !world_roads::zone_ends(goal.place).empty(), is_here = goal.place == map;
    const std::vector<std::string> route =
        is_road ? std::vector<std::string>() : world_roads::road_route(ends.empty() ? map : ends[0], goal.place);
    const std::string way = is_here            ? way_within(_on_road, map, goal.region)
                            : route.size() > 1 ? way_along(route)
                                               : "по дороге";
    _goal->set_text("! " + name_of(goal.place));
    _why->set_text(worded("%s «%s» · %s", goal.ready ? "Сдать задание" : "Задание", goal.quest, way) + others);
    _canvas->set_goal(is_road ? "" : goal.place, route, is_here);
    _next = is_here ? "" : is_road ? goal.place : next_stop(map, route);
}

// Roads --------------------------------------------------------------------------------------------------------------

void retro_navigator::_show_roads() {
    const std::string map = here(_on_road);
    const Value roads = roads_from(map);
    Value shown = Value::list({map, roads, profile["level"], profile["all_locations_access"], _next});
    if (shown == _roads_shown)
        return;
    _roads_shown = std::move(shown);
    _roads->clear();
    for (const Value& road : roads.items())
        _add_road(road);
    if (roads.empty())
        concept_layout::text(*_roads, "Дорог отсюда нет.", 20, FieldTheme::MUTED);
}

void retro_navigator::_add_road(const Value& road) {
    const std::string to = road["to"].text();
    const int64_t needed = world_roads::gate_level(here(_on_road), road["gate"].view());
    const int64_t gap = travel_model::definitions()["entry_level_gap"].whole(5);
    const bool locked = travel_model::too_dangerous(profile, needed);
    const std::string_view way =
        world_roads::compass(world_roads::profile_point(_on_road), world_roads::world_point(to));
    const std::string gate = road["gate"].text();
    const bool is_next = !_next.empty() && (to == _next || gate == _next || lies_at(_next, gate));
    Row* line = add_line(*_roads, way, FieldTheme::GOLD,
                         (is_next ? "! " : "") + name_of(to) + (road["boat"].boolean() ? " · лодкой" : ""),
                         is_next  ? GOAL
                         : locked ? FieldTheme::MUTED
                                  : FieldTheme::TEXT);
    line->add(locked ? FieldTheme::label(worded("нужен ур. %d", needed - gap + 1), 18, LOCKED)
                     : FieldTheme::label(world_roads::level_caption(map_of(to)), 18, FieldTheme::MUTED));
}

// Anomalies ----------------------------------------------------------------------------------------------------------

void retro_navigator::_show_anomalies() {
    const double now = std::max(world_clock::observe(profile), world_clock::current(profile["id"].text()));
    const double reach = anomaly_model::rules()["entry_radius_3d"].real(0.12);
    const Point point = world_roads::profile_point(_on_road);
    const Value& sector = world_geometry::sector_at(point)["id"];
    std::vector<Value> open;
    for (Value anomaly : anomaly_model::active(now).items()) {
        const double left = anomaly["expires_at"].real() - now;
        const bool is_inside = anomaly_model::inside(profile) && anomaly["id"] == profile["anomaly"]["id"];
        if (sector.is_null() || anomaly["sector"] != sector || left <= TOO_SHORT || is_inside)
            continue;
        const Point there = to_point(anomaly["position"]);
        open.push_back(Value::record({{"id", anomaly["id"]},
                                      {"kind", anomaly["kind"]},
                                      {"way", world_roads::compass(point, there)},
                                      {"distance", point.distance(there)},
                                      {"near", point.distance(there) <= reach},
                                      {"km", kilometres(point.distance(there))},
                                      {"minutes", std::max<int64_t>(1, static_cast<int64_t>(left / 60))}}));
    }
    std::ranges::stable_sort(open, {}, [](const Value& row) { return row["distance"].real(); });
    // All within reach, or else the nearest.
    const auto beyond = std::ranges::find_if(open, [](const Value& row) { return !row["near"].boolean(); });
    const bool is_near = beyond != open.begin();
    open.erase(is_near ? beyond : open.begin() + std::min<ptrdiff_t>(1, std::ssize(open)), open.end());

    const bool outdoors = world_roads::outdoors(profile), detects = !anomaly_model::detector(profile).empty();
    Value rows = Value::list();
    for (Value row : open) {
        row.remove("distance");
        rows.add(std::move(row));
    }
    Value shown = Value::list({rows, outdoors, detects, sector});
    if (shown == _anomalies_shown)
        return;
    _anomalies_shown = std::move(shown);
    _anomalies->clear();
    for (const Value& row : rows.items())
        _add_anomaly(row, outdoors && detects && row["near"].boolean());
    const auto hint = [this](std::string words) {
        concept_layout::text(*_anomalies, std::move(words), 20, FieldTheme::MUTED);
    };
    if (open.empty())
        hint("Сейчас в секторе выбросов нет.");
    else if (!is_near)
        hint(worded("Войти можно не дальше %d км от выброса: дойдите до места рядом с ним.", kilometres(reach)));
    else if (!outdoors)
        hint("Войти можно со двора или с дороги.");
    else if (!detects)
        hint("Войти можно только с детектором осколков в слоте прибора. Первый выдаёт Доктор Ленка с 5 уровня.");
}

void retro_navigator::_add_anomaly(const Value& row, bool enterable) {
    const std::string_view kind = row["kind"].view();
    const auto* tint = std::ranges::find(anomaly_model::KIND_COLORS, kind, &anomaly_model::Tint::id);
    Row* line = add_line(
        *_anomalies, row["way"].view(), tint == anomaly_model::KIND_COLORS.end() ? FieldTheme::GOLD : tint->colour,
        worded("%s · %d км · ещё %d мин", anomaly_model::rules()["kinds"][kind]["name"].text("Аномалия"),
               row["km"].whole(), row["minutes"].whole()),
        row["near"].boolean() ? FieldTheme::TEXT : FieldTheme::MUTED);
    if (!enterable)
        return;
    auto* enter = line->add<soft_button>("ВОЙТИ");
    enter->set_name("EnterAnomaly");
    enter->set_least(110, 44);
    enter->set_fill(Fill::center, Fill::center);
    FieldTheme::primary(*enter);
    enter->pressed.connect(this, [this, id = row["id"]] {
        travel_requested.emit("cordon_anomaly", Value::record({{"anomaly_id", id}}));
    });
    offer(*enter);
}
