#include "Systems/Retro/View/retro_status.h"

#include <ranges>

#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Space/space_view.h"
#include "Systems/Field/awareness_indicator.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/enemy_status.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Hands/retro_aim.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// Metres from the camera.
constexpr double PLATES = 25, AWARENESS = 12, NAMES = 42;
constexpr double THREAT = 0.9;
constexpr size_t MOST_THREATS = 4;
constexpr int NAME_SIZE = 18;
// How far a name moves up from its head to make room for another, in lines; then it gives way.
constexpr double MOST_LINES_UP = 3;
// The same for enemies' plates, in plates.
constexpr double MOST_PLATES_UP = 2;
constexpr int RING_FRAMES = 8;
constexpr Colour PARTNER = rgb(0x9fdc8c);
// Below that share of his health a partner needs help.
constexpr double WEAK = 0.4;

struct Search {
    double start = 0;
    double end = 0;
};

// The search under way that this client may show.
std::optional<Search> search_of(const canvas& state) {
    const Value& own = state.encounter["local_search"];
    if (!geometry::searching(state.encounter) || !own.is_record() || !retro_search_ring::art())
        return {};
    const double start = own["started"].real();
    return Search{start, state.encounter["search_end"].real(start)};
}

void draw_skull(Canvas& canvas, Point bottom, double figure) {
    const std::string path = figure > 160 ? "Data/Art/Retro/ui/pvp_skull_2x.png" : "Data/Art/Retro/ui/pvp_skull.png";
    if (!Picture::exists(path))
        return;
    const Picture skull = Picture::load(path);
    const Size size = skull.size();
    canvas.picture(skull, {{std::round(bottom.x - size.x / 2), std::round(bottom.y - size.y)}, size}, {.hard = true});
}

}

Rect retro_status::Seen::figure() const {
    const double height = feet.y - head.y;
    return {head.x - height * 0.3, head.y, height * 0.6, height};
}

void retro_status::assemble() {
    fill_parent();
    set_pointer(Pointer::ignores);
    set_updating(true);
}

void retro_status::add_threat(Point source) {
    _threats.push_back({source});
    if (_threats.size() > MOST_THREATS)
        _threats.erase(_threats.begin());
}

void retro_status::update(double seconds) {
    for (Threat& threat : _threats)
        threat.age += seconds;
    std::erase_if(_threats, [](const Threat& threat) { return threat.age >= THREAT; });
    redraw();
}

void retro_status::draw(Canvas& canvas) {
    if (!_field.active() || !_field.canvas)
        return;
    _draw_threats(canvas);
    _plates = _draw_enemies(canvas);
    _draw_people(canvas, _plates);
    _draw_search(canvas);
}

// An arrow around the middle points to where the blow comes from: up is ahead.
void retro_status::_draw_threats(Canvas& canvas) const {
    const Point player = _field.canvas->point, middle = size() / 2;
    const double radius = 0.3 * std::min(size().x, size().y), ahead = _field.forward2d().angle();
    for (const Threat& threat : _threats) {
        const Point way = threat.source - player;
        if (way.length() <= 1)
            continue;
        const Point out = Point{1, 0}.turned(way.angle() - ahead - PI / 2), side{-out.y, out.x};
        const auto alpha = static_cast<float>(std::clamp(1.2 - threat.age / THREAT, 0.0, 0.85));
        // Long and notched: of a flat triangle one takes a sharp corner of its foot for the tip.
        const Point corners[] = {middle + out * (radius + 40), middle + out * radius + side * 19,
                                 middle + out * (radius + 11), middle + out * radius - side * 19};
        canvas.polygon(corners, {0.86f, 0.13f, 0.08f, alpha});
        canvas.lines(corners, {0.1f, 0.02f, 0.01f, alpha}, 2, true);
    }
}

std::optional<retro_status::Seen> retro_status::_seen(Point3 feet, double height, double farthest) const {
    const SpaceView& view = _field.space();
    const Camera* camera = view.camera();
    const Point3 head = feet + Point3{0, 1.05 * height, 0};
    if (!camera || camera->is_behind(head))
        return {};
    const Point3 eye = camera->world_place();
    const double distance = eye.distance(head);
    if (distance > farthest || !_field.place()->solids.sees(eye, head))
        return {};
    const Transform from_window = to_window().undone();
    return Seen{from_window(view.window_place(head)), from_window(view.window_place(feet)), distance};
}

// Plates of those who come together don't cover each other: the nearest keeps its place. Gives where they stand.
std::vector<Rect> retro_status::_draw_enemies(Canvas& canvas) const {
    const ::canvas& state = *_field.canvas;
    struct Enemy {
        Seen seen;
        Value body;
    };
    std::vector<Enemy> enemies;
    for (const auto& [id, row] : state.enemy_rows) {
        const RetroActor* actor = _field.enemy_actor(id);
        if (!actor)
            continue;
        // The dark costs more to look through than walls: it is asked only for those who are near.
        const auto seen = _seen(actor->place + Point3{0, actor->visual_lift, 0}, actor->height * actor->crown, PLATES);
        // Arrows and the small map tell of those beside the picture; whoever bites the ankles stands below it.
        const double half = seen ? std::abs(seen->figure().width) / 2 : 0;
        if (!seen || seen->head.x < -half || seen->head.x > size().x + half)
            continue;
        if (const Value body = enemy_status::shown_body(state, row); !body.is_null())
            enemies.push_back({*seen, body});
    }
    std::ranges::stable_sort(enemies, {}, [](const Enemy& one) { return one.seen.distance; });
    // A boss's panel looks for its place by itself; an ordinary plate moves up.
    std::vector<Rect> reserved = state.status_reserved_rects(), taken;
    const int64_t level = state.profile()["level"].whole(1);
    for (const auto& [seen, body] : enemies) {
        enemy_status::Around around{seen.head - Point{0, 10}, seen.figure(), reserved};
        enemy_status::Plate plate = enemy_status::layout(body, size(), around);
        const Rect wanted = plate.area();
        const auto free = free_above(wanted, taken, MOST_PLATES_UP * wanted.height);
        if (!free || *free < wanted.height)
            continue;
        taken.push_back({wanted.x, *free - wanted.height, wanted.width, wanted.height});
        reserved.push_back(taken.back());
        if (*free != wanted.bottom()) {
            around.anchor.y += *free - wanted.bottom();
            plate = enemy_status::layout(body, size(), around);
        }
        enemy_status::paint(canvas, plate, body,
                            ecology_model::con_color(level, std::max<int64_t>(1, body["level"].whole())));
        if (seen.distance <= AWARENESS)
            awareness_indicator::paint(canvas, plate.awareness, body, state.world_time);
    }
    return taken;
}

// Names of those who stand together cover neither each other nor an enemy's plate: the nearest keeps its place.
void retro_status::_draw_people(Canvas& canvas, std::vector<Rect> taken) const {
    const Camera* camera = _field.space().camera();
    if (!camera)
        return;
    std::vector<Person> people;
    for (const RemotePlayer& person : _field.canvas->remote_players)
        if (const RetroActor* actor = _field.person_actor(person.model))
            people.push_back({&person, actor, camera->world_place().distance(actor->place)});
    std::ranges::stable_sort(people, {}, &Person::distance);
    for (const Person& one : people)
        _draw_person(canvas, one, taken);
}

void retro_status::_draw_person(Canvas& canvas, const Person& one, std::vector<Rect>& taken) const {
    const RemotePlayer& person = *one.player;
    const RetroActor& actor = *one.actor;
    // Who stands against him wears an enemy's plate.
    const bool has_plate = person.max_health.has_value() && _field.canvas->room == "duel";
    const bool has_nick = !has_plate && !person.name.empty() && one.distance <= NAMES;
    if (person.health <= 0 || !(has_plate || has_nick || person.pvp))
        return;
    const auto seen = _seen(actor.place, actor.height, std::numeric_limits<double>::infinity());
    if (!seen)
        return;
    double free = seen->head.y - 8;
    if (has_plate) {
        const Value body = Value::record({{"name", person.name},
                                          {"health", person.health},
                                          {"max_health", std::max(1.0, *person.max_health)},
                                          {"level", std::max<int64_t>(1, person.level)}});
        const enemy_status::Around around{seen->head - Point{0, 10}, seen->figure(),
                                          _field.canvas->status_reserved_rects()};
        const enemy_status::Plate plate = enemy_status::layout(body, size(), around);
        enemy_status::paint(canvas, plate, body);
        free = plate.awareness.y + 8;
    }
    free = _write_name(canvas, {seen->head.x, free}, person, has_nick, taken);
    if (person.pvp)
        draw_skull(canvas, {seen->head.x, free}, seen->figure().height);
}

std::optional<double> retro_status::free_above(Rect wanted, std::span<const Rect> taken, double farthest) {
    // The bottom itself is moved: from the top it would come out rounded, and might touch for ever what it has just
    // left.
    const double lowest = wanted.bottom();
    double bottom = lowest;
    const auto covers = [&](const Rect& one) {
        return one.x < wanted.right() && wanted.x < one.right() && one.y < bottom &&
               bottom - wanted.height < one.bottom();
    };
    for (auto other = std::ranges::find_if(taken, covers); other != taken.end();
         other = std::ranges::find_if(taken, covers)) {
        bottom = other->y;
        if (lowest - bottom > farthest)
            return {};
    }
    return bottom;
}

double retro_status::_write_name(Canvas& canvas, Point bottom, const RemotePlayer& person, bool with_nick,
                                 std::vector<Rect>& taken) const {
    // Of those who fight beside him he sees how they are; in green, so that nobody takes them for foes.
    const bool is_partner = with_nick && person.max_health.has_value();
    constexpr Size BAR{84, 6};
    const double room_for_bar = is_partner ? BAR.y + 6 : 0;
    struct Line {
        std::string text;
        Colour colour;
    };
    std::vector<Line> lines;
    if (!person.gang_name.empty())
        lines.push_back({"«" + person.gang_name + "»", gang_model::color(person.gang_color)});
    if (with_nick)
        lines.push_back({person.name, is_partner ? PARTNER : FieldTheme::TEXT});
    if (lines.empty())
        return bottom.y;

    const Font& font = FieldTheme::BODY_FONT;
    const double step = FieldTheme::font_size(NAME_SIZE) + 2;
    const auto wide = [&](const Line& line) { return FieldTheme::text_width(font, line.text, NAME_SIZE); };
    // Two names side by side shall not read like one.
    constexpr double APART = 8;
    const double width = std::ranges::max(lines | std::views::transform(wide)) + APART,
                 height = step * lines.size() + room_for_bar;
    const Rect wanted{bottom.x - width / 2, bottom.y - height, width, height};
    const auto free = free_above(wanted, taken, MOST_LINES_UP * step);
    if (!free)
        return bottom.y;
    taken.push_back({wanted.x, *free - height, width, height});
    bottom.y = *free;
    if (is_partner) {
        const Rect bar{bottom.x - BAR.x / 2, bottom.y - BAR.y, BAR.x, BAR.y};
        const double share = std::clamp(person.health / std::max(1.0, *person.max_health), 0.0, 1.0);
        canvas.rect(bar.grown(2), rgb(0, 0.85f));
        canvas.rect({bar.x, bar.y, bar.width * share, bar.height}, share > WEAK ? PARTNER : rgb(0xe2a33c));
        bottom.y -= room_for_bar;
    }
    for (const Line& line : lines) {
        FieldTheme::draw_outlined(canvas, font, bottom - Point{wide(line) / 2, 0}, line.text, NAME_SIZE, line.colour, 3,
                                  rgb(0, 0.9f));
        bottom.y -= step;
    }
    return bottom.y;
}

void retro_status::_draw_search(Canvas& canvas) const {
    const auto search = search_of(*_field.canvas);
    if (!search)
        return;
    const std::string text = worded("ОБЫСК %.1f С", std::max(0.0, search->end - _field.canvas->world_time));
    const Font& font = FieldTheme::tier_font(16);
    const double ring =
        to_window().undone()(_field.space().surface_above().surface_to_window()({0, _field.search_ring().bottom()})).y;
    const double left = std::round((size().x - FieldTheme::text_width(font, text, 16)) / 2);
    FieldTheme::draw_text(canvas, font, {left, ring + 8 + font.ascent(FieldTheme::font_size(16))}, text, Align::left, 0,
                          16, {1, 0.74f, 0.3f});
}

// The ring -----------------------------------------------------------------------------------------------------------

const Picture& retro_search_ring::art() {
    static const Picture ring = [] {
        const std::string path = game_data::parsed("retro_ui.json")["loot_hold"]["texture"].text();
        return Picture::exists(path) ? Picture::load(path) : Picture();
    }();
    return ring;
}

void retro_search_ring::assemble() {
    fill_parent();
    set_pointer(Pointer::ignores);
}

Rect retro_search_ring::_place() const {
    const double side = std::round(art().size().y * 0.3) * retro_aim::mark_pixel(size());
    return {std::round((size().x - side) / 2), std::round((size().y - side) / 2), side, side};
}

double retro_search_ring::bottom() const {
    return _place().bottom();
}

void retro_search_ring::draw(Canvas& canvas) {
    const auto search = _field.canvas ? search_of(*_field.canvas) : std::nullopt;
    if (!search)
        return;
    const double share =
        std::clamp((_field.canvas->world_time - search->start) / std::max(0.1, search->end - search->start), 0.0, 1.0);
    const double side = art().size().y, frame = std::min(RING_FRAMES - 1.0, std::floor(share * RING_FRAMES));
    canvas.picture(art().part({frame * side, 0, side, side}), _place(), {.hard = true});
}
