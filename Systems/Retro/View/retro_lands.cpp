#include "Systems/Retro/View/retro_lands.h"

#include "Data/Models/gang_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/model.h"
#include "Platform/Space/sign.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Place/retro_kit.h"

namespace {

constexpr Colour GREEN{0.35f, 1, 0.5f}, NEUTRAL{0.78f, 0.78f, 0.72f};
constexpr double FLAG = 16, FRAMES_A_SECOND = 5;

Colour faint(Colour colour, float opacity) {
    colour.a = opacity;
    return colour;
}

// Seen through, from both sides, and by its own light. Whatever leads the way stays clear in the distance.
Finish shining(const Colour& colour, bool far = false) {
    return Finish({.tint = colour, .cover = Cover::blended, .lit = false, .fogged = !far});
}

// A flat band around a point of the ground.
Mesh band(double inner, double outer, int segments, const Finish& finish) {
    std::vector<Vertex3> triangles;
    const auto on = [&](int i, double radius) {
        return Vertex3(raised(Point{radius, 0}.turned(i * TAU / segments)), {0, 1, 0}, {});
    };
    for (int i = 0; i < segments; i++)
        for (const Vertex3& corner :
             {on(i, inner), on(i, outer), on(i + 1, outer), on(i, inner), on(i + 1, outer), on(i + 1, inner)})
            triangles.push_back(corner);
    return Mesh({{.finish = finish, .triangles = std::move(triangles)}}, "ring");
}

// The side of a round column that fades toward its top.
Mesh column(double radius, double height, int sides, const Finish& finish) {
    std::vector<Vertex3> triangles;
    const auto on = [&](int i, double high) {
        const Point at = Point{radius, 0}.turned(i * TAU / sides);
        return Vertex3(raised(at, high), raised(at.direction()), {}, faint({}, high > 0 ? 0 : 1));
    };
    for (int i = 0; i < sides; i++)
        for (const Vertex3& corner :
             {on(i, height), on(i + 1, height), on(i + 1, 0), on(i, height), on(i + 1, 0), on(i, 0)})
            triangles.push_back(corner);
    return Mesh({{.finish = finish, .triangles = std::move(triangles)}}, "column");
}

}

bool retro_lands::applies(std::string_view map, std::string_view room) {
    return map == gang_model::rules()["hq"]["lands"].view() && room == "yard";
}

void retro_lands::assemble() {
    set_name("PredatoryLands");
    for (int i = 0; i < 4; i++)
        if (const std::string path = worded("Data/Art/Retro/decor/gang_flag_%d.png", i); Picture::exists(path))
            _frames.push_back(Picture::load(path));
    const Value& rules = gang_model::rules();
    for (const Value& row : rules["territories"].items())
        _mark_territory(row, rules["capture"]["radius"].real() * mpp);
    for (const Value& zone : rules["hq"]["green_zones"].items())
        _mark_camp(zone);
    set_updating(true);
}

// While they are seen, the service asks who holds what.
void retro_lands::enter() {
    auto* service = tree().first<gang_service>(gang_service::GROUP);
    if (!service)
        return;
    _service = service;
    service->hud_open = true;
    service->updated.connect(this, &retro_lands::_show);
    _show(service->snapshot());
    service->refresh();
}

void retro_lands::leave() {
    if (_service)
        _service->hud_open = false;
}

Sign* retro_lands::_label(std::string text, Point3 at, const Colour& colour, double pixel) {
    return add<Sign>(std::move(text),
                     SignLook{.font = RetroKit::sign_font(),
                              .size = 48,
                              .pixel = pixel,
                              .colour = colour,
                              .outline = 8,
                              .outline_colour = {0, 0, 0, 0.9f},
                              .facing = Facing::upright,
                              .shader = "retro_sign"},
                     at);
}

void retro_lands::_mark_territory(const Value& row, double radius) {
    constexpr double WIDE = 0.5, LOW = 0.06;
    const Point at = to_point(row["point"]) * mpp;
    Territory& made = _territories[row["id"].text()];
    made.flag = add<Sprite>(_frames.empty() ? Picture() : _frames[0], raised(at));
    // The pole stands near the left edge.
    made.flag->middle = {0.0625, 1};
    made.flag->set_height(FLAG);
    made.flag->fogged = false;
    made.flag->tint = NEUTRAL;
    made.ring = shining(faint(NEUTRAL, 0.55f));
    add<Model>(band(radius - WIDE, radius, 72, made.ring), raised(at, LOW));
    made.name = _label(row["name"].text(), raised(at, FLAG + 2), NEUTRAL, 0.05);
}

void retro_lands::_mark_camp(const Value& zone) {
    constexpr double WALL = 4, BEACON = 70, BEHIND = 3;
    const Point at = to_point(zone["point"]) * mpp;
    const double radius = zone["radius"].real() * mpp;
    add<Model>(band(0, radius, 40, shining(faint(GREEN, 0.14f))), raised(at, 0.05));
    add<Model>(band(radius - 0.45, radius, 64, shining(faint(GREEN, 0.9f))), raised(at, 0.07));
    add<Model>(column(radius, WALL, 32, shining(faint(GREEN, 0.28f))), raised(at));
    add<Model>(column(0.8, BEACON, 6, shining(faint(GREEN, 0.7f), true)), raised(at - Point{0, BEHIND}));
    _label("ЗЕЛЁНАЯ ЗОНА", raised(at, WALL + 0.4), GREEN, 0.024);
}

void retro_lands::_show(const Value& snapshot) {
    for (const Value& row : snapshot["territories"].items()) {
        const auto known = _territories.find(row["id"].view());
        if (known == _territories.end())
            continue;
        Territory& territory = known->second;
        const Value& owner = row["owner_view"];
        const Colour colour = owner.empty() ? NEUTRAL : gang_model::color(owner["color"].whole());
        territory.flag->tint = colour;
        territory.ring.set_tint(faint(colour, 0.6f));
        // Dark colours would drown in their outline.
        territory.name->look.colour = owner.empty() ? NEUTRAL : colour.lightened(0.45f);
        territory.name->text = gang_model::territory(row["id"].view())["name"].text();
        if (!owner.empty())
            territory.name->text += "\n" + owner["name"].text();
    }
}

void retro_lands::update(double seconds) {
    if (_frames.empty())
        return;
    _time += seconds;
    const Picture& frame = _frames[static_cast<size_t>(_time * FRAMES_A_SECOND) % _frames.size()];
    for (auto& [id, territory] : _territories)
        territory.flag->picture = frame;
}
