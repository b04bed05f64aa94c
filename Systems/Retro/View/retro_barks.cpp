#include "Systems/Retro/View/retro_barks.h"

#include <array>

#include "Data/Models/ecology_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/text.h"
#include "Platform/Space/space_view.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/enemy_status.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/View/retro_status.h"
#include "Systems/Retro/Windows/retro_loot.h"

namespace {

constexpr std::array<std::string_view, 12> NICKNAMES = {"Бура",  "Сиплый", "Косой",  "Штырь", "Мазута", "Хромой",
                                                        "Рыжий", "Лысый",  "Гнилой", "Тихон", "Кабан",  "Шнырь"};
constexpr std::array<std::string_view, 6> LINES = {"Слышь, %s, там кто-то шастает!",   "%s, тихо... слышал?",
                                                   "Э, %s, глянь — кто-то ходит.",     "%s, там шаги. Проверь.",
                                                   "Слышь, %s, не один тут кто-то...", "%s, стой. Кто-то лазит рядом."};
constexpr Size ROOM{380, 60};
constexpr double EDGE = 8;
// The height of the mark of awareness, and how far apart, in field units, those of one group stand.
constexpr double MARK = 30, GROUP = 700;
// How far a call gives way to plates, and what is left between them.
constexpr double MOST_UP = 200, GAP = 14;

}

Held<soft_label> make_bubble(Size size, const Colour& colour) {
    // Twice the size in which its letters were drawn, so that they stay sharp.
    constexpr int LETTERS = 22;
    auto bubble = retro_loot::label({}, LETTERS, colour);
    bubble->override("font", FieldTheme::COMPACT_PIXEL_FONT);
    bubble->override("font_size", static_cast<double>(LETTERS));
    // Before clouds the shadow alone doesn't hold the letters.
    bubble->override("outline_size", 2.0);
    bubble->override("outline_color", rgb(0x0b0d0c, 0.82f));
    bubble->set_wrapped(true);
    bubble->set_align(Align::center, Fill::end);
    bubble->set_least(size);
    bubble->set_visible(false);
    return bubble;
}

void place_bubble(soft_label& bubble, Point at) {
    const Size size = bubble.least();
    const double room = static_cast<Control*>(bubble.parent())->size().x - size.x - EDGE;
    bubble.put({{std::clamp(at.x - size.x / 2, EDGE, std::max(EDGE, room)), at.y - size.y}, size});
    bubble.set_visible(true);
}

bool retro_barks::human(std::string_view enemy) {
    return ecology_model::human(enemy);
}

std::string retro_barks::line(std::string_view enemy, const ::canvas& state, int64_t second) {
    const auto own = state.enemy_rows.find(enemy);
    std::string_view mate;
    double nearest = std::numeric_limits<double>::infinity();
    for (const auto& [id, row] : state.enemy_rows)
        if (id != enemy && own != state.enemy_rows.end() && human(id) &&
            row.point.distance(own->second.point) < nearest) {
            nearest = row.point.distance(own->second.point);
            mate = id;
        }
    const uint32_t called = mate.empty() ? text_hash(enemy) + 5 : text_hash(mate);
    const uint32_t said = text_hash(std::string(enemy) + std::to_string(second));
    return text::replace(LINES[said % LINES.size()], "%s", NICKNAMES[called % NICKNAMES.size()]);
}

void retro_barks::assemble() {
    fill_parent();
    set_pointer(Pointer::ignores);
    set_updating(true);
}

void retro_barks::update(double) {
    const ::canvas* state = _field.canvas;
    if (!state || !_field.active())
        return;
    _listen(*state);
    std::erase_if(_barks, [&](auto& one) {
        const bool over = state->world_time >= one.second.until || !state->enemy_rows.contains(one.first);
        if (over && one.second.label)
            one.second.label->free_later();
        return over;
    });
    for (auto& [enemy, bark] : _barks)
        _place(bark, enemy);
}

// One calls when he begins to suspect something.
void retro_barks::_listen(const ::canvas& state) {
    std::erase_if(_awareness, [&](const auto& one) { return !state.enemy_rows.contains(one.first); });
    for (const auto& [id, row] : state.enemy_rows) {
        const std::string now = row.body["awareness"].text("idle");
        const std::string before = std::exchange(_awareness[id], now);
        if (now != "suspicious" || before == "suspicious" || !human(id) || state.body_health(row.body) <= 0)
            continue;
        // The others have heard him.
        const bool is_said = std::ranges::any_of(_barks, [&](const auto& one) {
            const auto caller = state.enemy_rows.find(one.first);
            return caller != state.enemy_rows.end() && caller->second.point.distance(row.point) < GROUP;
        });
        if (is_said)
            continue;
        Bark& bark = _barks[id];
        bark.text = line(id, state, static_cast<int64_t>(Clock::now()));
        bark.until = state.world_time + SHOW;
    }
}

void retro_barks::_place(Bark& bark, std::string_view enemy) {
    if (bark.label)
        bark.label->set_visible(false);
    const RetroActor* actor = _field.enemy_actor(enemy);
    const SpaceView& view = _field.space();
    const Camera* camera = view.camera();
    if (!actor || !camera)
        return;
    const Point3 head = actor->world_place() + Point3{0, 1.05 * actor->height, 0};
    if (camera->is_behind(head) || camera->world_place().distance(head) > HEAR)
        return;
    if (!bark.label)
        bark.label = add(make_bubble(ROOM, rgb(0xf0d9a8)));
    bark.label->set_text(bark.text);
    // Above name, health and mark.
    Point at = to_window().undone()(view.window_place(head)) - Point{0, 10};
    const Value body = enemy_status::shown_body(*_field.canvas, _field.canvas->enemy_rows.find(enemy)->second);
    if (!body.is_null())
        at.y = enemy_status::layout(body, size(), {at, {}, {}}).awareness.y - MARK;
    // Nor does he cover the names of those beside him.
    const Rect words = {at.x - ROOM.x / 2, at.y - ROOM.y, ROOM.x, ROOM.y + GAP};
    at.y = retro_status::free_above(words, _status.plates(), MOST_UP).value_or(words.bottom()) - GAP;
    place_bubble(*bark.label, at);
}
