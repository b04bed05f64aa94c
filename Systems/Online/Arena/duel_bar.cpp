#include "Systems/Online/Arena/duel_bar.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/arena_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/series.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/UI/middle_plate.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

using namespace arena_layout;

namespace {

constexpr Colour ALARM = rgb(0xff6a4a);
constexpr Colour TRACK = rgb(0x161917), OWN = rgb(0x6fc94f), FOE = rgb(0xe0543a);
constexpr double EMBLEM = 40, CLOCK_WIDTH = 84;

double zoom() {
    return safe_layout::phone() ? 1.3 : 1;
}

std::string opponent_of(const Value& duel) {
    const Value& players = duel["players"];
    return players[players[0] == duel["self"] ? 1 : 0].text();
}

}

// Emblem, name and health; that of the opponent is its mirror image.
class duel_bar::plate : public Panel {
public:
    plate(bool own, const std::string& name, int64_t rank) {
        set_name("ArenaFighter");
        set_pointer(Pointer::ignores);
        set_style(FieldTheme::box(FieldTheme::PANEL.with_alpha(0.82f), FieldTheme::BORDER, 4, 5));
        auto* row = add<Row>();
        row->set_gap(7);
        const auto add_emblem = [&] {
            auto* emblem = row->add(even_art(Picture::load(arena_model::emblem(rank))));
            emblem->set_least(EMBLEM, EMBLEM);
        };
        if (own)
            add_emblem();
        auto* column = row->add<Column>();
        column->set_stretch(1);
        column->set_gap(3);
        auto* title = column->add(FieldTheme::label(name, 20, own ? BRIGHT : FieldTheme::TEXT));
        title->set_most_lines(1);
        title->set_align(own ? Align::left : Align::right);
        _health = column->add<Progress>();
        _health->set_least(0, 9);
        _health->override("background", FieldTheme::box(TRACK, rgb(0, 0), 0, 0));
        _health->override("fill", FieldTheme::box(own ? OWN : FOE, rgb(0, 0), 0, 0));
        if (!own)
            add_emblem();
    }
    void show(double share) { _health->set_value(share); }

private:
    Progress* _health;
};

duel_bar::duel_bar() {
    set_name("ArenaBar");
    set_pointer(Pointer::ignores);
}

void duel_bar::assemble() {
    _line = add(FieldTheme::label("", 20, FieldTheme::GOLD));
    _line->set_name("DuelHealth");
    _line->override("outline_size", 2.5);
    _clock_plate = add<middle_plate>();
    _clock_plate->set_pointer(Pointer::ignores);
    _clock_plate->set_style(FieldTheme::box(FieldTheme::PANEL.with_alpha(0.82f), FieldTheme::BORDER, 4, 4));
    _clock = _clock_plate->add(FieldTheme::label("", 24, FieldTheme::TEXT));
    _clock->set_name("ArenaClock");
    _countdown = add(FieldTheme::label("", 24, BRIGHT));
    _countdown->set_name("ArenaCountdown");
    _countdown->override("font", FieldTheme::TITLE_FONT);
    _countdown->override("font_size", 180.0);
    _countdown->override("outline_size", 5.0);
    _countdown->set_visible(false);
    _waiting = add(FieldTheme::label("Соперник выходит на арену…", 24, FieldTheme::GOLD));
    _waiting->override("outline_size", 2.5);
    _waiting->set_visible(false);
    for (soft_label* text : {_line, _clock, _countdown, _waiting})
        text->set_align(Align::center);
}

void duel_bar::show(const Value& duel) {
    _duel = duel;
    _at = Clock::now();
    const Value& actors = duel["actors"];
    const std::string self = duel["self"].text(), foe = opponent_of(duel);
    _line->set_visible(!duel["arena"].is_record());
    if (!duel["arena"].is_record())
        return _show_line(duel);
    const auto make_plate = [&](const std::string& id, bool own) {
        const Value card = rows::find(duel["arena"]["cards"], "id", id);
        return add<plate>(own, actors[id]["name"].text(), card["rank"].whole(1));
    };
    _own = _own ? _own : make_plate(self, true);
    _foe = _foe ? _foe : make_plate(foe, false);
    const auto share = [&](const std::string& id) {
        return duel["health"][id].real() / std::max(1.0, actors[id]["max_health"].real());
    };
    _own->show(share(self));
    _foe->show(share(foe));
}

void duel_bar::_show_line(const Value& duel) {
    const std::string self = duel["self"].text(), foe = opponent_of(duel);
    const auto points = [&](const std::string& id, const std::string& name) {
        return worded("%s · %d/%d", name, duel["health"][id].whole(), duel["actors"][id]["max_health"].whole());
    };
    const std::string winner = duel["winner"].text();
    const char* outcome = winner.empty() ? "Время вышло" : winner == self ? "Победа" : "Поражение";
    const bool is_over = duel["phase"].view() == "finished";
    _line->set_text(is_over ? std::string("Дуэль завершена · ") + outcome
                            : points(foe, duel["actors"][foe]["name"].text()) + "     |     " + points(self, "Вы"));
}

// The last seconds, and the bell.
void duel_bar::tick(double seconds) {
    const Value& clock = _duel[_duel.has("arena") ? "arena" : "clock"];
    const double now = _duel["server_time"].real() + Clock::now() - _at;
    const std::string_view phase = _duel["phase"].view();
    _waiting->set_visible(phase == "prepare" && clock["waits"].boolean());
    if (phase == "prepare") {
        _clock->set_text(arena_model::clock(clock["fight_seconds"].real()));
        if (!clock["waits"].boolean())
            _count_down(clock["prepare_until"].real() - now, seconds);
    } else if (phase == "field") {
        _clock->set_text(arena_model::clock(clock["fight_until"].real() - now));
        _ring(now, seconds);
    } else {
        _settle(7 * seconds);
    }
}

// Large words grow into their place.
void duel_bar::_settle(double share) {
    const double scale = _countdown->scale().x, next = scale + (1 - scale) * std::min(1.0, share);
    _countdown->set_scale({next, next});
}

void duel_bar::_say(const std::string& text, const Colour& colour, double scale) {
    _countdown->set_text(text);
    _countdown->override("font_color", colour);
    _countdown->set_scale({scale, scale});
    _countdown->set_opacity(1);
    _countdown->set_visible(true);
}

void duel_bar::_count_down(double left, double seconds) {
    const int second = static_cast<int>(std::ceil(left));
    if (second != _second && left > 0) {
        _second = second;
        _say(std::to_string(second), second <= 3 ? ALARM : BRIGHT, 1.6);
        play("arena_tick", second > 3 ? -4 : 0);
    }
    _settle(9 * seconds);
}

void duel_bar::_ring(double now, double seconds) {
    constexpr double SHOWN = 1.2;
    if (_bell_at < 0) {
        _bell_at = now;
        _say("БОЙ!", ALARM, 1.4);
        play("arena_go", -2);
    }
    const double age = now - _bell_at;
    _settle(7 * seconds);
    _countdown->set_opacity(std::clamp(SHOWN - age, 0.0, 1.0));
    if (age > SHOWN)
        _countdown->set_visible(false);
}

void duel_bar::arrange() {
    constexpr double PLATE_TOP = 4, PLATE_HIGH = 52, CLOCK_TOP = 8, CLOCK_HIGH = 44, GAP = 6;
    const double width = size().x, middle = width / 2, larger = zoom();
    const double clock = CLOCK_WIDTH * larger, plate = std::clamp(0.22 * width, 170.0, 340.0) * larger;
    place(*_line, {width / 4, 18, width / 2, 44});
    const double clock_top = _line->visible() ? 66 : CLOCK_TOP;
    place(*_clock_plate, {middle - clock / 2, clock_top, clock, CLOCK_HIGH * larger});
    if (_own)
        place(*_own, {middle - clock / 2 - GAP * larger - plate, PLATE_TOP, plate, PLATE_HIGH * larger});
    if (_foe)
        place(*_foe, {middle + clock / 2 + GAP * larger, PLATE_TOP, plate, PLATE_HIGH * larger});
    place(*_countdown, {0, 0.14 * size().y, width, 240});
    place(*_waiting, {0, 0.14 * size().y, width, 60});
}
