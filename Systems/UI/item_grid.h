// item_grid.h
// Things in square cells, with their marks, and empty cells for what there is still room for: a bag, a locker.
//
//     _bag->show_items(profile["inventory"], inventory_capacity::slots_maximum(profile));
#pragma once
#include <functional>
#include <string>

#include "Platform/Interface/shown_list.h"

class item_grid : public ShownList {
public:
    explicit item_grid(int columns = 5, double least_cell = 64);

    // A cell was pressed. The thing is as it was shown last.
    Signal<Value> chosen;
    // At least so many cells. What no catalogue knows, a companion for one, brings its own `definition`.
    void show_items(const Value& items, int64_t places);
    // The cell with the golden edge, by the thing's `instance_id`.
    void mark(const std::string& instance);
    // Off: nothing in it can be pressed.
    void set_open(bool open);
    // So many rows are seen at once in a list of that height: cells are as high as wide, or lower.
    void show_rows(int rows, double height);
    // Whether a thing is in use: then its cell has a glowing mark. Set it before the first thing is shown.
    std::function<bool(const Value& item)> in_use;
    // Why a thing can't be had now: its cell is grey and tells that. Set it before the first thing is shown.
    std::function<std::string(const Value& item)> objection;
    // A word below each thing. Set it before the first thing is shown.
    std::function<std::string(const Value& item)> caption;

private:
    void _show();

    double _least_cell;
    double _most_height = 0;
    Value _items;
    std::string _marked;
    bool _open = true;
};
