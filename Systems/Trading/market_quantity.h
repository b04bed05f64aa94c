// market_quantity.h
// The quantity picker for a row of a list: minus, the number, plus.
#pragma once
#include "Systems/UI/quantity_picker.h"

class market_quantity : public quantity_picker {
public:
    using quantity_picker::quantity_picker;

protected:
    void assemble() override;
    void show_value() override;

private:
    soft_label* _number = nullptr;
};
