#include "Systems/Field/minimap.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/minimap_picture.h"
#include "Systems/Field/visibility.h"
#include "Systems/Networking/social_service.h"

namespace {

constexpr std::string_view ART = "Data/Art/Retro/ui/minimap/";
// Field units across the screen.
constexpr double SPAN = 1300;
// The screen in the bezel, in shares of the whole, where there is no picture of one.
constexpr double RIM = 0.12;
constexpr double UP = -PI / 2;

struct Trade {
    std::string_view icon;
    std::vector<std::string_view> words;
};
// Parts of words; the first that fits counts.
const Trade TRADES[] = {
    {"foreman", {"прораб", "стройконтор"}},
    {"medic", {"врач", "медсанч", "медик", "доктор", "doctor", "знахар", "больниц", "санитар"}},
    {"gunsmith", {"оруж", "арсенал"}},
    {"barman", {"бар ", "бар«", "бар »", "бармен", "трактир"}},
    {"banker", {"банк", "ломбард"}},
    {"mechanic", {"ремонт", "мастер", "механик", "мотомастер", "инженер"}},
    {"trader", {"гастроном", "торгов", "trader", "магазин", "лавк", "скупщ", "рынок", "продав"}},
    {"quest",
     {"участков", "комендант", "полковник", "майор", "капитан", "старейшин", "начальник", "главный", "дежурный",
      "смотритель", "шлагбаум"}},
};

// What somebody does, by his id or by the id of the place where he works.
const std::map<std::string, std::string, std::less<>>& roles() {
    static const auto known = [] {
        std::map<std::string, std::string, std::less<>> made;
        for (const Entry& map : adventure_model::world()["maps"].entries())
            for (const Value& region : map.value["regions"].items()) {
                const Value& resident = region["resident"];
                const std::string name = region["name"].text();
                const std::string role =
                    text::lower(resident.is_record() ? resident["role"].text() + " " + name : "торговец " + name);
                if (resident.is_record() || region.has("merchant_id"))
                    for (const Value& id : {region["id"], resident["npc_id"]})
                        if (!id.text().empty())
                            made[id.text()] = role;
            }
        return made;
    }();
    return known;
}

std::string_view role_of(std::string_view id) {
    const auto found = roles().find(id);
    return found == roles().end() ? std::string_view() : found->second;
}

std::string_view trade_of(const Value& object) {
    return minimap::trade(object["npc"].view(), object["name"].text() + " " + object["actor"].text());
}

// By the trade behind it, where there is one.
std::string_view door_icon(const Value& door, std::string_view map) {
    if (!role_of(door["region"].view()).empty())
        return minimap::trade(door["region"].view(), "");
    if (door.has("to"))
        for (const Value& object : geometry::objects(door["to"].view(), map).items())
            if (geometry::is_person(object))
                return trade_of(object);
    return "door";
}

const Picture& icon_picture(std::string_view icon) {
    static std::map<std::string, Picture, std::less<>> known;
    auto found = known.find(icon);
    if (found == known.end()) {
        const std::string path = worded("%sicon_%s.png", ART, icon);
        found = known.emplace(icon, Picture::exists(path) ? Picture::load(path) : Picture()).first;
    }
    return found->second;
}

Colour plain_colour(std::string_view icon) {
    return icon == "enemy"    ? rgb(0xe2463a)
           : icon == "player" ? rgb(0x6fb6ff)
           : icon == "exit"   ? rgb(0xf0e4c0)
           : icon == "door"   ? rgb(0xb9ae8c)
                              : rgb(0xe0b45c);
}

// The window of the bezel, in shares of it: what is transparent around the middle.
Rect find_window(std::string_view path) {
    const Image frame = Image::load(path);
    const int w = frame.width(), h = frame.height();
    if (frame.empty())
        return {RIM, RIM, 1 - 2 * RIM, 1 - 2 * RIM};
    const auto clear = [&](int x, int y) { return x >= 0 && y >= 0 && x < w && y < h && frame.at(x, y).a < 128; };
    int left = w / 2, right = w / 2, top = h / 2, bottom = h / 2;
    while (clear(left - 1, h / 2))
        left--;
    while (clear(right + 1, h / 2))
        right++;
    while (clear(w / 2, top - 1))
        top--;
    while (clear(w / 2, bottom + 1))
        bottom++;
    // It reaches under the rim, so that no gap is seen.
    return {(left - 1.0) / w, (top - 1.0) / h, (right - left + 3.0) / w, (bottom - top + 3.0) / h};
}

}

minimap::minimap(const ::canvas& scene) : _scene(scene) {
    set_name("Minimap");
    set_pointer(Pointer::ignores);
    set_updating(true);
    if (const std::string path = worded("%sframe.png", ART); Picture::exists(path))
        _frame = Picture::load(path);
}

bool minimap::hostile(const Value& body) {
    const std::string_view mode = body["mode"].view(), notices = body["awareness"].view();
    return mode == "chase" || mode == "attack" || mode == "windup" || mode == "burst" ||
           (!notices.empty() && notices != "idle" && notices != "calm") || !body["attack_player"].text().empty();
}

std::string_view minimap::trade(std::string_view npc, std::string_view title) {
    const std::string text = worded("%s %s ", role_of(npc), text::lower(title));
    for (const Trade& one : TRADES)
        for (const std::string_view word : one.words)
            if (text.find(word) != std::string::npos)
                return one.icon;
    return "resident";
}

void minimap::update(double) {
    // Behind the loading card, too: there nobody waits for it.
    if (const std::string key = _scene.place(); key != _key) {
        _key = key;
        _paint();
    }
    if (visible_in_tree())
        redraw();
}

void minimap::_paint() {
    const Value& room = geometry::room_data(_scene.room, _scene.map_id);
    _room = Picture(minimap_picture::paint(room, _key));
    _beyond = minimap_picture::beyond(room);
    _mark_objects();
}

void minimap::_mark_objects() {
    _marks.clear();
    for (const Value& object : geometry::objects(_scene.room, _scene.map_id).items()) {
        const std::string_view kind = object["kind"].view();
        const Point at = to_point(object["point"]);
        if (geometry::is_person(object))
            _marks.push_back(
                {to_point(object["actor_point"], at), std::string(trade_of(object)), object["lair"].text()});
        else if (kind == "guide")
            _marks.push_back({at, "mechanic"});
        else if (kind == "zone_exit" || kind == "exit")
            _marks.push_back({at, "exit"});
        else if (kind == "door")
            _marks.push_back({at, std::string(door_icon(object, _scene.map_id))});
    }
}

void minimap::draw(Canvas& canvas) {
    static const Rect window = find_window(worded("%sframe.png", ART));
    const auto whole = [](double share, double side) { return std::round(share * side); };
    Frame frame;
    frame.screen = {whole(window.x, size().x), whole(window.y, size().y), whole(window.width, size().x),
                    whole(window.height, size().y)};
    frame.scale = frame.screen.width / SPAN;
    frame.turn = UP - (forward == Point() ? UP : forward.angle());
    {
        const Canvas::Scope scope(canvas);
        canvas.clip(frame.screen);
        canvas.rect(frame.screen, _beyond);
        {
            const Canvas::Scope turned(canvas);
            canvas.shift(frame.screen.center());
            canvas.turn(frame.turn);
            const Size size = _room.size() * (minimap_picture::CELL * frame.scale);
            canvas.picture(_room, {-_scene.point * frame.scale, size}, {.hard = true});
        }
        for (double y = frame.screen.y; y < frame.screen.bottom(); y += 3)
            canvas.rect({frame.screen.x, y, frame.screen.width, 1}, rgb(0, 0.08f));
        for (const Mark& mark : _marks)
            if (mark.lair.empty() || !_scene.lair_beaten(mark.lair))
                _draw_mark(canvas, frame, mark.point, mark.icon);
        const auto* social = tree().first<social_service>(social_service::GROUP);
        const Value snapshot = social ? social->snapshot() : Value();
        for (const RemotePlayer& player : _scene.remote_players)
            if (rows::find(snapshot["group"]["members"], "id", player.id).is_null())
                _draw_mark(canvas, frame, player.point, "player");
        _draw_companions(canvas, frame, snapshot);
        for (const auto& [id, row] : _scene.enemy_rows)
            if (row.body["health"].real(1) > 0 && hostile(row.body))
                _draw_mark(canvas, frame, row.point, "enemy");
        _draw_player(canvas, frame);
        canvas.outline(frame.screen, rgb(0, 0.35f), 2);
    }
    if (_frame)
        canvas.picture(_frame, inside(), {.hard = true});
}

void minimap::_draw_mark(Canvas& canvas, const Frame& frame, Point point, std::string_view icon) const {
    const double usual = std::clamp(frame.screen.width * 0.11, 11.0, 22.0), side = icon == "door" ? usual * 0.8 : usual;
    const Point at = frame.at(point, _scene.point);
    if (!frame.screen.grown(side / 2).holds(at))
        return;
    const Rect area{{std::round(at.x - side / 2), std::round(at.y - side / 2)}, {side, side}};
    if (const Picture& picture = icon_picture(icon))
        canvas.picture(picture, area, {.hard = true});
    else
        canvas.rect(area.grown(-side / 4), plain_colour(icon));
}

// Whoever is too far off stands at the rim, where one has to go.
void minimap::_draw_companions(Canvas& canvas, const Frame& frame, const Value& snapshot) const {
    const double side = std::clamp(frame.screen.width * 0.11, 11.0, 22.0);
    const double rim = std::min(frame.screen.width, frame.screen.height) / 2 - 6;
    for (const Value& member : snapshot["group"]["members"].items()) {
        const Value& field = member["field"];
        if (member["id"] == snapshot["self"]["id"] || member["map_id"].view() != _scene.map_id ||
            field["room"].view() != _scene.room || field["point"].size() != 2)
            continue;
        const auto seen = std::ranges::find(_scene.remote_players, member["id"].view(), &RemotePlayer::id);
        const Point point = seen == _scene.remote_players.end() ? to_point(field["point"]) : seen->point;
        Point away = frame.at(point, _scene.point) - frame.screen.center();
        if (away.length() > rim)
            away = away.direction() * rim;
        const Point at = frame.screen.center() + away;
        canvas.disc(at, 0.42 * side, rgb(0x2c6b2a));
        canvas.disc(at, 0.3 * side, rgb(0x8fe07f));
        canvas.ring(at, 0.48 * side, rgb(0x102410), 1.5);
    }
}

void minimap::_draw_player(Canvas& canvas, const Frame& frame) {
    const Rect& screen = frame.screen;
    const Point middle = screen.center();
    const auto polygon = [&canvas](std::initializer_list<Point> points, const Colour& colour) {
        canvas.polygon(std::span(points.begin(), points.size()), colour);
    };
    const Point north = Point{0, -1}.turned(frame.turn), beside{-north.y, north.x};
    const Point rim = middle + north * (std::min(screen.width, screen.height) / 2 - 7);
    polygon({rim + north * 5, rim - north * 3 + beside * 4, rim - north * 3 - beside * 4}, rgb(0xd9483b));
    polygon({middle, middle + Point{-0.22, -0.42} * screen.width, middle + Point{0.22, -0.42} * screen.width},
            {1, 0.92f, 0.6f, 0.07f});
    const Point arrow[] = {middle + Point{0, -8}, middle + Point{5, 5}, middle + Point{0, 2}, middle + Point{-5, 5}};
    canvas.polygon(arrow, rgb(0xfff1cf));
    canvas.lines(arrow, rgb(0x2a2216), 1, true);
}
