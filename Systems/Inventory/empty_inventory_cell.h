// empty_inventory_cell.h
// Keeps the place of an item in a grid that has fewer items than cells. The bag's `item_grid` draws its own; this one
// stands ready for other grids, and the gallery shows it.
#pragma once
#include "Platform/Interface/control.h"

class empty_inventory_cell : public Control {
public:
    empty_inventory_cell() { set_pointer(Pointer::ignores); }
};
