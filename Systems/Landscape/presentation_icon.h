// presentation_icon.h
// An item's picture that stands on a soft shadow.
#pragma once
#include "Systems/Inventory/item_icon.h"

class presentation_icon : public item_icon {
public:
    using item_icon::item_icon;

protected:
    void draw(Canvas& canvas) override;
};
