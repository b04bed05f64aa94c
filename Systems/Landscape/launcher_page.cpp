#include "Systems/Landscape/launcher_page.h"

#include <numbers>

#include "Data/Models/server_time.h"
#include "Data/Models/world_clock.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/confirm_window.h"
#include "Platform/Interface/grid.h"
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/count_chip.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/Retro/Place/retro_weather.h"
#include "Systems/UI/inactive_visual.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/temporarily_unavailable.h"
#include "Systems/UI/ui_theme.h"

namespace {

struct App {
    const char* id;
    const char* caption;
};
// Seven in a row, and three rows: a phone has no room for more.
constexpr App APPS[] = {{"arena", "АРЕНА"},
                        {"finder", "ПОИСК БОССА"},
                        {"gang", "БАНДА"},
                        {"shelter", "УБЕЖИЩЕ"},
                        {"talents", "ТАЛАНТЫ"},
                        {"map", "КАРТА"},
                        {"quests", "ЗАДАНИЯ"},
                        {"achievements", "ДОСТИЖЕНИЯ"},
                        {"reputation", "РЕПУТАЦИЯ"},
                        {"battle_pass", "ПРОПУСК"},
                        {"phone", "СВЯЗЬ"},
                        {"chat", "ЧАТ"},
                        {"auction", "РЫНОК"},
                        {"mail", "ПОЧТА"},
                        {"black_market", "ЧЁРНЫЙ РЫНОК"},
                        {"profile", "ПРОФИЛЬ"},
                        {"stats", "ПАРАМЕТРЫ"},
                        {"statistics", "СТАТИСТИКА"},
                        {"encyclopedia", "ЭНЦИКЛОПЕДИЯ"},
                        {"settings", "НАСТРОЙКИ"},
                        {"craft", "РЕМЕСЛО"}};
constexpr int COLUMNS = 7, FEWEST_COLUMNS = 5;
constexpr double TILE = 176, GAP = 14;
constexpr double CAPTION_HEIGHT = 36, LONGEST_NAME = 155;

struct Form {
    double tile;
    double icon;
    // Below the clock.
    double gap;
};
constexpr Form DESKTOP{146, 96, 24}, PHONE{118, 72, 4};

constexpr Colour NAME = rgb(0xffd27a), STATUS = rgb(0xb9c9b8), CLOCK = rgb(0xf6e8c8), CAPTION = rgb(0xf3e6c4);
constexpr Colour DIVIDER{0.95f, 0.72f, 0.36f, 0.55f}, POWER = rgb(0xffb35a);
// Each of them draws the whole window.
constexpr int BEATS_A_SECOND = 8;

// Squares on most of a circle, and a bar from above.
void draw_power(Canvas& canvas, Size size) {
    constexpr int SQUARES = 40;
    constexpr double ARC = 300 * std::numbers::pi / 180;
    const double unit = std::max(2.0, std::floor(std::min(size.x, size.y) / 16));
    const auto snapped = [unit](double place) { return std::floor(place / unit) * unit; };
    const Point middle{std::floor(size.x / 2), std::floor(size.y / 2)};
    for (int i = 0; i < SQUARES; i++) {
        const double angle = -std::numbers::pi / 2 + (2 * std::numbers::pi - ARC) / 2 + ARC * i / (SQUARES - 1);
        const Point at = middle + Point{5 * unit, 0}.turned(angle);
        canvas.rect({snapped(at.x), snapped(at.y), 1.5 * unit, 1.5 * unit}, POWER);
    }
    canvas.rect({middle.x - 0.75 * unit, middle.y - 7 * unit, 1.5 * unit, 6 * unit}, POWER);
}

}

launcher_page::launcher_page() {
    set_name("MenuWindow");
}

void launcher_page::assemble() {
    _column = add<Column>();
    _column->set_align(Fill::center);
    _add_clock(*_column);
    _grid = _column->add<Grid>();
    _grid->set_name("MenuGrid");
    _grid->set_columns(COLUMNS);
    _grid->set_gaps(GAP, 6);
    _grid->set_fill(Fill::center, Fill::start);
    for (const App& app : APPS)
        _add_tile(app.id, app.caption);
    follow(_place, _closed);
    every(1.0 / BEATS_A_SECOND, [this] { _pulse(); });
}

void launcher_page::enter() {
    std::vector<std::pair<Control*, Control*>> tiles;
    for (const Tile& tile : _tiles)
        tiles.emplace_back(tile.button, tile.picture);
    VovezevOS::deal_tiles(tiles);
}

void launcher_page::_add_clock(Control& column) {
    auto* row = column.add<Row>();
    row->set_name("OsClockRow");
    row->set_gap(20);
    row->set_fill(Fill::center, Fill::start);
    const auto divide = [row] {
        auto* line = row->add<Shade>(DIVIDER, false);
        line->set_least(2, 56);
        line->set_fill(Fill::whole, Fill::center);
    };
    _emblem = row->add(even_art(Picture::load(VovezevOS::EMBLEM)));
    _emblem->set_name("OsEmblem");
    _emblem->set_least(96, 56);
    auto* names = row->add<Column>();
    names->set_gap(-3);
    names->set_align(Fill::center);
    names->add(FieldTheme::label("DUVIVUV OS", 45, NAME))->override("font", FieldTheme::TITLE_FONT);
    _status = names->add(FieldTheme::label("", 24, STATUS));
    _status->set_name("OsStatus");
    divide();
    _clock = row->add(FieldTheme::label("00:00", 60, CLOCK));
    _clock->set_name("OsClock");
    _clock->override("font", FieldTheme::TITLE_FONT);
    divide();
    auto* quit = row->add<soft_button>();
    quit->set_name("OsQuit");
    quit->set_tooltip("Выйти из игры");
    quit->set_least(64, 64);
    quit->set_fill(Fill::whole, Fill::center);
    quit->add<Drawing>(draw_power)->fill_parent();
    quit->pressed.connect(this, &launcher_page::_ask_to_quit);
}

void launcher_page::_add_tile(const char* app, const char* caption) {
    auto* tile = _grid->add<soft_button>();
    tile->set_name(app);
    tile->set_tooltip(caption);
    auto* picture = tile->add(even_art(VovezevOS::icon(app)));
    auto* text = tile->add(FieldTheme::label(caption, 21, CAPTION));
    text->set_align(Align::center);
    // Whatever lies behind it on the wallpaper.
    text->override("outline_size", 3.0);
    text->override("outline_color", rgb(0x10171a, 0.75f));
    FieldTheme::fit_caption(*text, 21, 13);
    VovezevOS::style_tile(*tile, *picture);
    _tiles.push_back({tile, picture, text, picture->add<count_chip>(""), caption});
    tile->pressed.connect(
        this, [this, app = std::string(app), picture] { chosen.emit(app, picture->shown(), picture->window_area()); });
}

void launcher_page::set_badge(std::string_view app, std::string text) {
    for (const Tile& tile : _tiles)
        if (tile.button->name() == app)
            tile.badge->set_text(std::move(text));
}

void launcher_page::fit(double width) {
    const Form& form = safe_layout::phone() ? PHONE : DESKTOP;
    // Nearly square glass has no room for seven names, but for more rows.
    const int columns = std::clamp(static_cast<int>((width + GAP) / LONGEST_NAME), FEWEST_COLUMNS, COLUMNS);
    _grid->set_columns(columns);
    // Short phones have larger letters, and less room beside them.
    const double wide = std::min(TILE, std::floor((width + GAP) / columns - GAP));
    _column->set_gap(form.gap);
    for (const Tile& tile : _tiles) {
        const double top = (form.tile - form.icon - CAPTION_HEIGHT) / 2, below = top + form.icon;
        tile.button->set_least(wide, form.tile);
        tile.picture->anchor({{0.5, 0, 0.5, 0}, {-form.icon / 2, top, form.icon / 2, below}});
        tile.caption->anchor({{0, 0, 1, 0}, {-GAP / 2, below, GAP / 2, below + CAPTION_HEIGHT}});
    }
}

void launcher_page::follow(const std::string& place, const std::set<std::string>& closed) {
    _place = place;
    _closed = closed;
    if (!_status)
        return;
    for (Tile& tile : _tiles)
        _close(tile, closed.contains(tile.button->name()));
    tick();
}

void launcher_page::_close(Tile& tile, bool closed) {
    if (closed == static_cast<bool>(tile.pause))
        return;
    tile.button->set_enabled(!closed);
    tile.button->set_tooltip(tile.name + (closed ? " · временно недоступно" : ""));
    inactive_visual::dim(*tile.button, closed);
    if (!closed)
        return tile.pause->free_later();
    auto* sign = tile.button->add<temporarily_unavailable>();
    sign->fill_parent();
    tile.pause = sign;
}

void launcher_page::tick() {
    const double now = server_time(profile);
    _clock->set_text(world_clock::caption(now));
    const std::string map = profile["travel"]["map_id"].text();
    std::string status(map.empty() ? "" : VovezevOS::weather_word(RetroWeather::state(now, map).kind));
    if (!status.empty() && !_place.empty())
        status += " · ";
    _status->set_text(status + _place);
}

void launcher_page::_pulse() {
    constexpr Colour BRIGHT{1.3f, 1.18f, 0.9f};
    constexpr double SECONDS = 4.4;
    _beat = (_beat + 1) % static_cast<int>(SECONDS * BEATS_A_SECOND);
    const double wave = std::sin(2 * std::numbers::pi * _beat / (SECONDS * BEATS_A_SECOND));
    _emblem->set_tint(Colour().mixed(BRIGHT, static_cast<float>(0.5 + 0.5 * wave)));
}

void launcher_page::_ask_to_quit() {
    auto* question = concept_layout::question(*this, "Выйти из игры?", "Закрыть игру и вернуться на рабочий стол?",
                                              "Выйти", "Остаться");
    question->set_name("QuitQuestion");
    question->set_least_window(420, 170);
    question->confirmed.connect(this, [] { system_services::quit(); });
}
