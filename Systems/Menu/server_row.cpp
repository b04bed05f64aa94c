#include "Systems/Menu/server_row.h"

#include <array>
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/Menu/admission_style.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/text_scale.h"

using namespace admission_style;

namespace {

constexpr double LEAST_HEIGHT = 125;
constexpr double ICON = 32;
// The wide form is drawn for this width; all its columns follow the real one.
constexpr double REFERENCE = 830;
// Where the status begins; the dot stands before it, the ring at the end.
constexpr double STATUS = 664;
constexpr double FIRST_LINE = 34;

std::string count(const Value& value) {
    return value.is_number() ? worded("%d", value.whole()) : "—";
}

soft_label* add_line(Control& parent, const Colour& colour = TEXT, int most_lines = 1) {
    auto* line = parent.add(label("", BODY, colour));
    line->set_wrapped(most_lines > 1);
    line->set_most_lines(most_lines);
    return line;
}

}

server_row::server_row() {
    set_name("ServerRow");
    set_clips(true);
    set_least(0, LEAST_HEIGHT);
    _picture = add(even_art());
    _picture->set_fit(Art::Fit::cover);
    _title = add(label("", 28));
    _title->override("font", medium_font);
    _title->set_most_lines(1);
    _region = add_line(*this, MUTED);
    _summary = add_line(*this, MUTED, 3);
    _summary->set_align(Align::left, Fill::start);
    _players = add_line(*this);
    _ping = add_line(*this);
    _state = add_line(*this, TEXT, 2);
    _character_icon = add<pixel_art>();
    _character = add_line(*this, MUTED, 2);
    show_world({}, -1, false);
}

Colour server_row::status_colour(const Value& world) {
    const std::string code = world["status_code"].text(world["available"].boolean() ? "stable" : "unavailable");
    return code == "stable" ? rgb(0x70b765) : code == "busy" || code == "full" ? rgb(0xe9aa5b) : rgb(0xaf4a47);
}

Picture server_row::picture_of(const Value& world) {
    static constexpr std::array KNOWN = {"north", "central", "south", "closed"};
    const std::string key = world["illustration"].text();
    return Picture::load("Data/Art/Entry/world_" + (std::ranges::count(KNOWN, key) ? key : "oparino") + ".png");
}

std::string server_row::players(const Value& world) {
    return count(world["online"]) + " / " + count(world["capacity"]);
}

void server_row::show_world(const Value& world, int ping, bool chosen) {
    _chosen = chosen;
    _picture->set_picture(picture_of(world));
    _title->set_text(world["name"].text());
    _region->set_text(world["region"].text());
    _summary->set_text(world["summary"].text());
    _players->set_text(players(world));
    _ping->set_text(ping < 0 ? "—" : worded("%d", ping));
    _set_state(text::upper(world["status"].text("НЕТ СВЯЗИ")), status_colour(world));
    _show_character(world["character"]);
    decorate_button(*this, "row", chosen);
}

void server_row::_show_character(const Value& character) {
    const bool exists = character["exists"].boolean();
    _character_icon->set_picture(icon(exists ? "character" : "nobody"));
    _character->set_text(
        exists ? worded("Ваш персонаж\n%s   Ур. %d", character["name"].text(), character["level"].whole(1))
        : character.is_record() ? "Персонаж не создан"
                                : "Нет данных о персонаже");
}

void server_row::show_stale() {
    _set_state("НЕТ СВЯЗИ", MUTED);
}

void server_row::_set_state(std::string text, const Colour& colour) {
    _status_colour = colour;
    _state->override("font_color", colour);
    _state->set_text(std::move(text));
}

// Where it all stands ------------------------------------------------------------------------------------------------

bool server_row::is_wide(double width) {
    constexpr double WIDE = 740;
    return width >= (text_scale::factor() > 1 ? REFERENCE : WIDE);
}

void server_row::fit(double width) {
    soft_button::fit(width);
    _summary->set_visible(is_wide(width));
}

void server_row::arrange() {
    _is_wide() ? _place_wide() : _place_narrow();
}

void server_row::_place_narrow() {
    constexpr double MARGIN = 5, PICTURE = 140, LEFT = MARGIN + PICTURE + 14, RIGHT = 14;
    constexpr double PING = 170;
    const double width = size().x - LEFT - RIGHT;
    // So many lines share the height: the name takes two, and so does the character.
    const double step = (size().y - 2 * MARGIN) / 7;
    const auto line = [&](double index) { return std::round(MARGIN + index * step); };
    place(*_picture, {MARGIN, MARGIN, PICTURE, size().y - 2 * MARGIN});
    place(*_title, {LEFT, line(0), width - 2 * ICON, 2 * step});
    place(*_region, {LEFT, line(2), width, step});
    place(*_players, {LEFT, line(3), PING, step});
    place(*_ping, {LEFT + PING, line(3), width - PING, step});
    place(*_state, {LEFT + 24, line(4), width - 24, step});
    place(*_character_icon, {LEFT - 4, line(5), ICON, 2 * step});
    place(*_character, {LEFT + ICON + 6, line(5), width - ICON - 6, 2 * step});
}

void server_row::_place_wide() {
    constexpr double MARGIN = 5;
    const double scale = size().x / REFERENCE, height = size().y;
    const auto put = [&](Control& part, double left, double right, double top, double part_height) {
        place(part, {std::round(left * scale), top, std::round((right - left) * scale), part_height});
    };
    put(*_picture, MARGIN, 192, MARGIN, height - 2 * MARGIN);
    put(*_title, 208, 450, 10, 42);
    put(*_region, 208, 450, 50, 28);
    put(*_summary, 208, 450, 78, height - 84);
    put(*_players, 466, 588, FIRST_LINE - 14, 28);
    put(*_ping, 594, 644, FIRST_LINE - 14, 28);
    put(*_state, STATUS, 780, FIRST_LINE - 20, 40);
    const double rest = height - 2 * FIRST_LINE;
    place(*_character_icon, {std::round(466 * scale), 2 * FIRST_LINE, ICON, rest});
    place(*_character, {std::round(466 * scale) + ICON + 12, 2 * FIRST_LINE, size().x - 480 * scale - ICON - 12, rest});
}

void server_row::draw(Canvas& canvas) {
    constexpr double DOT = 6, RING = 12;
    soft_button::draw(canvas);
    const Rect state = _state->area();
    canvas.disc({state.x - 14, state.center().y}, DOT, _status_colour);

    const Colour colour = _chosen ? TEXT : rgb(0x625b4c);
    const Point ring{size().x - 28, _is_wide() ? FIRST_LINE : _title->area().center().y};
    canvas.ring(ring, RING, colour, 1.2);
    if (_chosen)
        canvas.lines(std::array{ring + Point{-5, 0}, ring + Point{-1, 5}, ring + Point{6, -5}}, colour, 2);
    if (_is_wide())
        canvas.rect({_players->area().x, 2 * FIRST_LINE - 4, size().x - _players->area().x - 16, 1},
                    TEXT.with_alpha(0.12f));
}
