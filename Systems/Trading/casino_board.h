// casino_board.h
// The machine of «Фортовый»: five drums of five symbols. Boards fall in from above, and what has won flashes and goes.
#pragma once
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/art.h"
#include "Platform/Scene/task.h"

class casino_board : public Control {
public:
    casino_board();

    // 25 symbols, row by row from the top: bolt, cartridge, canister, gear, skull, key. At once.
    void show_grid(const Value& grid);
    // These take their time; whoever plays a round waits for each. Cells in `removed` make room for new ones; without
    // any the whole board is new.
    Task<> drop_grid(Value grid, Value removed);
    Task<> flash(Value cells);
    // The first, second or third key lights up, until there is another board.
    void light_key(int number);

protected:
    void arrange() override;

private:
    Rect _machine_rect() const;
    Rect _board_rect() const;
    Rect _cell(int column, double row) const;
    void _lay_cells();
    void _give(Art& cell, const Value& symbol);

    Art* _machine;
    Control* _glass;
    Control* _lines;
    // By place.
    std::vector<Art*> _cells;
    Value _grid;
    bool _running = false;
};
