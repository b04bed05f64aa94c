#include "Systems/Menu/server_terminal.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Menu/admission_canvas.h"
#include "Systems/Menu/admission_style.h"
#include "Systems/Menu/entry_art.h"
#include "Systems/Menu/server_row.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/text_scale.h"

using namespace admission_style;

namespace {

constexpr double EDGE = 6;
constexpr double GAP = 6;
constexpr double HEADER = 94;
constexpr double FOOTER = 64;
constexpr double SECTION = 60;
constexpr double CAPTIONS = 34;
// What the list's frame and the bar of its scroll area keep from the rows.
constexpr double LIST_RIM = 8;

struct Stat {
    const char* caption;
    const char* sign;
};
constexpr double SIGN = 32;
constexpr double STAT_GAP = 10;
enum { PLAYERS, PING, STATUS, MODE, LANGUAGE, CREATED };
constexpr Stat STATS[] = {{"Игроков:", "players"}, {"Средний пинг:", "ping"}, {"Статус:", "status"},
                          {"Тип:", "mode"},        {"Язык:", "language"},     {"Создан:", "created"}};

// Captions of the list, and where the columns of its rows begin when these are 830 wide.
struct Caption {
    const char* text;
    double place;
};
constexpr Caption LIST_CAPTIONS[] = {{"ДОСТУПНЫЕ МИРЫ", 5}, {"ИГРОКИ", 466}, {"PING", 594}, {"СТАТУС", 664}};
constexpr double REFERENCE = 830;

std::string or_dash(const Value& text) {
    return text.text().empty() ? "—" : text.text();
}

soft_label* add_line(Control& parent, std::string text, const Colour& colour) {
    auto* line = parent.add(label(std::move(text), BODY, colour));
    line->set_wrapped(true);
    return line;
}

Panel* add_frame(Control& parent, std::string_view kind, const Sides& margins = {}) {
    auto* frame = parent.add<Panel>();
    frame->set_style(metal(kind, false, margins));
    return frame;
}

}

server_terminal::server_terminal() {
    set_name("TerminalComposition");
    _build_head();
    _build_list();
    _build_details();
    _build_foot();
    resized.connect(this, &server_terminal::_choose_form);
}

void server_terminal::_build_head() {
    _rail = add_frame(*this, "header");
    _wordmark = add(even_art(Picture::load(entry_art::WORDMARK)));
    _strip = add<pixel_art>(Picture::load("Data/Art/Entry/mast.png"), Art::Fit::cover);
    servers = _add_section("СЕРВЕРЫ", "servers", true);
    news = _add_section("НОВОСТИ", "news");
    news->set_name("News");
    regions = _add_section("РЕГИОН", "regions");

    _header = add_frame(*this, "header");
    _plate = add_frame(*this, "title", {20, 5, 20, 7});
    _title = _plate->add(label("ВЫБОР СЕРВЕРА", 40));
    _title->set_align(Align::center);
    _network = add(label("С Е Т Ь  Т В Е Р Д Ы Н", BODY, BRASS));
    _subtitle = add(label("РАЗНЫЕ МИРЫ — ОДНА РЕАЛЬНОСТЬ", BODY, MUTED));
    _subtitle->set_most_lines(1);
    refresh = add(button("↻"));
    refresh->override("font_size", 28.0);
    refresh->set_tooltip("Обновить доступность серверов");
}

soft_button* server_terminal::_add_section(std::string caption, std::string_view sign, bool selected) {
    auto* section = add(button(std::move(caption)));
    decorate_button(*section, "nav", selected);
    section->set_align(Align::left);
    section->set_icon(icon(sign));
    section->override("icon_gap", 12.0);
    return section;
}

void server_terminal::_build_list() {
    _list = add_frame(*this, "list", {LIST_RIM, CAPTIONS, LIST_RIM - GAP / 2, LIST_RIM});
    _scroll = _list->add<Scroll>();
    _rows = _scroll->add<ShownList>();
    _rows->set_name("ServerList");
    _rows->set_gaps(0, GAP);
    for (size_t i = 0; i < std::size(LIST_CAPTIONS); i++)
        _captions[i] = add(label(LIST_CAPTIONS[i].text, BODY, BRASS));
}

void server_terminal::_build_details() {
    _details = add_frame(*this, "list", {LIST_RIM, LIST_RIM, LIST_RIM - GAP / 2, LIST_RIM});
    _details->set_name("ServerDetails");
    auto* column = _details->add<Column>();
    column->set_gap(GAP);
    _picture = column->add(even_art(server_row::picture_of({})));
    _picture->set_fit(Art::Fit::cover);
    auto* scroll = column->add<Scroll>();
    scroll->set_stretch(0, 1);
    auto* texts = scroll->add<Margin>(Sides{6, 0, 4, 0})->add<Column>();
    texts->set_gap(8);
    _name = texts->add(label("ПОЛУЧЕНИЕ КАТАЛОГА", 30));
    _name->set_wrapped(true);
    _region = add_line(*texts, "", BRASS);
    _description = add_line(*texts, "Проверяем доступные миры…", TEXT);
    for (size_t i = 0; i < std::size(STATS); i++) {
        auto* row = texts->add<Row>();
        row->set_gap(STAT_GAP);
        auto* sign = row->add<pixel_art>(icon(STATS[i].sign));
        sign->set_least(SIGN, SIGN);
        _stat_captions[i] = row->add(label(STATS[i].caption, BODY, MUTED));
        _stats[i] = add_line(*row, "—", TEXT);
        _stats[i]->set_stretch(1);
        _stats[i]->set_align(Align::right);
    }
}

void server_terminal::_build_foot() {
    _footer = add_frame(*this, "header", {80, 4, 16, 4});
    // Letters are as large as the frame has room for.
    _status = add_line(*_footer->add<Control>(), "", MUTED);
    _status->fill_parent();
    documents = add(button(""));
    documents->set_icon(icon("documents"));
    documents->set_tooltip("Соглашение, правила и политика конфиденциальности");
    enter = add(button("ВОЙТИ В МИР"));
    enter->set_name("EnterServer");
    logout = add(button("ВЫЙТИ"));
    open_way(false);
}

// What is shown ------------------------------------------------------------------------------------------------------

void server_terminal::show_worlds(const Value& worlds, const std::string& selected, const Ping& ping) {
    _rows->show(
        worlds, [](const Value& world) { return world["id"].text(); },
        [this](const Value& world) {
            auto row = make<server_row>();
            row->pressed.connect(this, [this, id = world["id"].text()] { chosen.emit(id); });
            return row;
        },
        [&](server_row& row, const Value& world) {
            const bool is_selected = world["id"].text() == selected;
            row.show_world(world, ping(world), is_selected);
            if (is_selected)
                _show_details(world, ping(world));
        });
    _choose_form();
}

void server_terminal::_show_details(const Value& world, int ping) {
    _picture->set_picture(server_row::picture_of(world));
    _name->set_text(world["name"].text());
    _region->set_text(world["region"].text("Регион не указан"));
    _description->set_text(world["description"].text());
    _stats[PLAYERS]->set_text(server_row::players(world));
    _stats[PING]->set_text(ping < 0 ? "—" : worded("%d мс", ping));
    _stats[STATUS]->set_text(text::upper(world["status"].text()));
    _stats[STATUS]->override("font_color", server_row::status_colour(world));
    _stats[MODE]->set_text(world["mode"].text());
    _stats[LANGUAGE]->set_text(or_dash(world["language"]));
    _stats[CREATED]->set_text(or_dash(world["created"]));
    enter->set_text(world["full"].boolean() && !world["can_rejoin"].boolean() ? "ВСТАТЬ В ОЧЕРЕДЬ" : "ВОЙТИ В МИР");
}

void server_terminal::show_stale() {
    if (_rows->children().size() == 0)
        return;
    _stats[STATUS]->set_text("НЕТ СВЕЖИХ ДАННЫХ");
    _stats[STATUS]->override("font_color", MUTED);
    for (Node* row : _rows->children())
        static_cast<server_row*>(row)->show_stale();
}

void server_terminal::say(std::string message, bool important) {
    _status->override("font_color", important ? TEXT : MUTED);
    _status->set_text(std::move(message));
}

void server_terminal::open_way(bool open) {
    enter->set_enabled(open);
    go_button(*enter, open);
}

// Where it all stands ------------------------------------------------------------------------------------------------

bool server_terminal::_is_narrow() const {
    return size().x < admission_canvas::NARROW;
}

void server_terminal::_choose_form() {
    constexpr double ROW = 152, HIGH_ROW = 240, HIGH = 900, MOST_PICTURE = 160, LEAST_PICTURE = 70, PICTURE_SHARE = 0.3;
    const bool narrow = _is_narrow();
    for (Control* piece : {_rail, _wordmark, _strip, static_cast<Control*>(_network), static_cast<Control*>(_subtitle)})
        piece->set_visible(!narrow);
    const bool wide_rows = server_row::is_wide(_rows->size().x);
    for (size_t i = 1; i < std::size(_captions); i++)
        _captions[i]->set_visible(wide_rows);
    // The lines of a narrow row share its height; a wide one has room for large letters.
    const double row_height = (narrow && size().y >= HIGH ? HIGH_ROW : ROW) * (wide_rows ? 1 : text_scale::factor());
    for (Node* row : _rows->children())
        static_cast<server_row*>(row)->set_least(0, std::round(row_height));
    const double picture = std::round(std::min(MOST_PICTURE, PICTURE_SHARE * _details->size().y));
    _picture->set_least(0, picture);
    _picture->set_visible(picture >= LEAST_PICTURE);
    _title->override("font_size", narrow ? 30.0 : 40.0);
    _enlarge_stat_captions();
}

// A caption follows the setting for large letters where its value keeps the room to do so, too.
void server_terminal::_enlarge_stat_captions() {
    const double room = _description->size().x - SIGN - 2 * STAT_GAP;
    for (size_t i = 0; i < std::size(_stats); i++) {
        const double left = room - _stats[i]->width_wanted();
        _stat_captions[i]->set_least(std::clamp(left, 0.0, _stat_captions[i]->width_wanted()), 0);
    }
}

void server_terminal::arrange() {
    _is_narrow() ? _place_narrow() : _place_wide();
}

void server_terminal::_place_wide() {
    const Rect room = inside().grown(-EDGE);
    const double rail = std::round(std::clamp(0.14 * size().x, 180.0, 240.0));
    const double details = std::round(std::clamp(0.24 * size().x, 300.0, 390.0));
    const double left = room.x + rail + GAP, width = room.right() - left, top = room.y + HEADER + GAP;
    const double height = room.bottom() - FOOTER - GAP - top;

    constexpr double RIM = 6, WORDMARK = 76;
    place(*_rail, {room.x, room.y, rail, room.height});
    place(*_wordmark, {room.x + 2 * RIM, room.y + RIM, rail - 4 * RIM, WORDMARK});
    double down = room.y + HEADER + GAP;
    for (soft_button* section : {servers, news, regions}) {
        place(*section, {room.x + RIM, down, rail - 2 * RIM, SECTION});
        down += SECTION + RIM;
    }
    place(*_strip, {room.x + RIM, down, rail - 2 * RIM, room.bottom() - FOOTER - GAP - down});
    place(*logout, {room.x + RIM, room.bottom() - FOOTER, rail - 2 * RIM, FOOTER - RIM});

    // The button leaves the corner to the counters.
    constexpr double TITLE = 360, SQUARE = 48;
    place(*_header, {left, room.y, width, HEADER});
    place(*_plate, {left + 16, room.y + 14, TITLE, HEADER - 28});
    place(*_network, {left + TITLE + 40, room.y + 18, width - TITLE - SQUARE - 70, 28});
    place(*_subtitle, {left + TITLE + 40, room.y + 48, width - TITLE - SQUARE - 70, 28});
    place(*refresh, {room.right() - SQUARE - 16, room.y + HEADER - SQUARE - 12, SQUARE, SQUARE});

    const Rect list{left, top, width - details - GAP, height};
    place(*_list, list);
    _place_captions(list);
    place(*_details, {list.right() + GAP, top, details, height});
    place(*_footer, {left, room.bottom() - FOOTER, list.width, FOOTER});
    place(*documents, {left + 8, room.bottom() - FOOTER + 8, 48, FOOTER - 16});
    place(*enter, {list.right() + GAP, room.bottom() - FOOTER, details, FOOTER});
}

void server_terminal::_place_narrow() {
    const Rect room = inside().grown(-EDGE);
    constexpr double SQUARE = 54, HEAD = 66;
    place(*_header, {room.x, room.y, room.width, HEAD});
    place(*_plate, {room.x + 6, room.y + 6, room.width - SQUARE - 20, HEAD - 12});
    place(*refresh, {room.right() - SQUARE - 6, room.y + 6, SQUARE, HEAD - 12});
    double down = room.y + HEAD + GAP;
    const double third = (room.width - 2 * GAP) / 3;
    double across = room.x;
    for (soft_button* section : {servers, news, regions}) {
        place(*section, {across, down, third, SECTION});
        across += third + GAP;
    }
    down += SECTION + GAP;

    const double foot = room.bottom() - 2 * FOOTER - GAP, middle = foot - GAP - down;
    const double list = std::round((middle - GAP) * 0.55);
    place(*_list, {room.x, down, room.width, list});
    _place_captions({room.x, down, room.width, list});
    place(*_details, {room.x, down + list + GAP, room.width, middle - list - GAP});
    place(*_footer, {room.x, foot, room.width, FOOTER});
    place(*documents, {room.x + 8, foot + 8, 48, FOOTER - 16});
    place(*logout, {room.x, room.bottom() - FOOTER, 0.3 * room.width, FOOTER});
    place(*enter, {room.right() - 0.64 * room.width, room.bottom() - FOOTER, 0.64 * room.width, FOOTER});
}

void server_terminal::_place_captions(const Rect& list) {
    const double scale = (list.width - 2 * LIST_RIM + GAP / 2 - _scroll->bar_width()) / REFERENCE;
    for (size_t i = 0; i < std::size(_captions); i++)
        place(*_captions[i], {list.x + LIST_RIM + std::round(LIST_CAPTIONS[i].place * scale), list.y + 4,
                              _captions[i]->width_wanted(), CAPTIONS - 6});
}
