#include "Systems/Trading/casino_board.h"

#include <algorithm>

#include "Platform/Scene/tween.h"
#include "Systems/UI/pixel_art.h"

namespace {

constexpr int SIDE = 5, CELLS = SIDE * SIDE, KEY = 5;
// Of the machine, on every side of its window.
constexpr double RIM = 0.108;
// Of its cell.
constexpr double SYMBOL = 0.9;
constexpr double FALL = 0.36, FALL_PER_COLUMN = 0.045;
constexpr double BRIGHTENS = 0.17, FADES = 0.22;
constexpr Colour BRIGHT{2, 2, 1.7f};

Picture symbol(int64_t number) {
    const Picture sheet = Picture::load("Data/Art/Casino/symbols.png");
    const int64_t index = std::clamp<int64_t>(number, 0, KEY);
    const Size cell{sheet.size().x / 3, sheet.size().y / 2};
    return sheet.part(
        {cell.x * static_cast<double>(index % 3), cell.y * static_cast<double>(index / 3), cell.x, cell.y});
}

}

casino_board::casino_board() {
    set_name("CasinoBoard");
    set_pointer(Pointer::ignores);
    set_clips(true);
    _machine = add(even_art(Picture::load("Data/Art/Casino/machine.png")));
    _glass = add<Control>();
    _glass->set_clips(true);
    for (int cell = 0; cell < CELLS; cell++) {
        _cells.push_back(_glass->add(even_art()));
        _give(*_cells.back(), (3 * cell + cell / SIDE) % KEY);
    }
    resized.connect(this, &casino_board::_lay_cells);
    _lines = add<Drawing>([](Canvas& canvas, Size size) {
        constexpr Colour FAINT{0.75f, 0.95f, 0.75f, 0.09f};
        for (int line = 1; line < SIDE; line++) {
            canvas.rect({line * size.x / SIDE, 0, 1, size.y}, FAINT);
            canvas.rect({0, line * size.y / SIDE, size.x, 1}, FAINT);
        }
    });
}

Rect casino_board::_machine_rect() const {
    const double side = std::min(size().x, size().y);
    return {(size().x - side) / 2, (size().y - side) / 2, side, side};
}

Rect casino_board::_board_rect() const {
    const Rect machine = _machine_rect();
    return machine.grown(-RIM * machine.width);
}

// On the glass. A row above 0 can't be seen yet.
Rect casino_board::_cell(int column, double row) const {
    const double side = _board_rect().width / SIDE, margin = side * (1 - SYMBOL) / 2;
    return {column * side + margin, row * side + margin, side * SYMBOL, side * SYMBOL};
}

void casino_board::arrange() {
    place(*_machine, _machine_rect());
    place(*_glass, _board_rect());
    place(*_lines, _board_rect());
}

void casino_board::_lay_cells() {
    if (!_running)
        for (int i = 0; i < CELLS; i++)
            _cells[i]->put(_cell(i % SIDE, i / SIDE));
}

void casino_board::_give(Art& cell, const Value& number) {
    cell.set_picture(symbol(number.whole()));
    cell.set_tint({});
    cell.set_opacity(1);
}

void casino_board::show_grid(const Value& grid) {
    _grid = grid;
    for (int i = 0; i < CELLS; i++)
        _give(*_cells[i], grid[i]);
    _lay_cells();
}

Task<> casino_board::drop_grid(Value grid, Value removed) {
    _running = true;
    _grid = grid;
    std::vector<Art*> order(CELLS);
    for (int column = 0; column < SIDE; column++) {
        std::vector<Art*> fresh, kept;
        std::vector<double> from;
        for (int row = 0; row < SIDE; row++) {
            const int cell = row * SIDE + column;
            const bool is_gone = removed.empty() || removed.contains(cell);
            (is_gone ? fresh : kept).push_back(_cells[cell]);
            if (!is_gone)
                from.push_back(row);
        }
        // The new ones wait above the window, one upon the other.
        const auto count = static_cast<int>(fresh.size());
        for (int row = 0; row < SIDE; row++) {
            Art* cell = row < count ? fresh[row] : kept[row - count];
            const double start = row < count ? row - count : from[row - count];
            order[row * SIDE + column] = cell;
            _give(*cell, grid[row * SIDE + column]);
            const Rect to = _cell(column, row);
            cell->put(to);
            cell->tween().slide((start - row) * _board_rect().width / SIDE, 0.0, FALL + FALL_PER_COLUMN * column,
                                [cell](double above) {
                                    cell->set_shift({0, above});
                                },
                                Curve::quad_out);
        }
    }
    _cells = order;
    co_await seconds(FALL + FALL_PER_COLUMN * (SIDE - 1));
    _running = false;
    _lay_cells();
}

Task<> casino_board::flash(Value cells) {
    _running = true;
    for (const Value& cell : cells.items())
        if (Art* shown = cell.is_whole(0, CELLS - 1) ? _cells[cell.whole()] : nullptr)
            shown->tween().to(shown, TINT, BRIGHT, BRIGHTENS).to(shown, OPACITY, 0.0, FADES);
    co_await seconds(BRIGHTENS + FADES);
    _running = false;
}

void casino_board::light_key(int number) {
    for (int cell = 0; cell < CELLS; cell++)
        if (_grid[cell].whole() == KEY && --number == 0)
            _cells[cell]->tween().to(_cells[cell], TINT, BRIGHT, BRIGHTENS);
}
