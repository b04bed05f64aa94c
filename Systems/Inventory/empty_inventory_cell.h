// empty_inventory_cell.h
// Keeps the place of an item in a grid that has fewer items than cells.
#pragma once
#include "Platform/Interface/control.h"

class empty_inventory_cell : public Control {
public:
    empty_inventory_cell() { set_pointer(Pointer::ignores); }
};
