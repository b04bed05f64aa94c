// middle_plate.h
// A plate that lies over the middle of all screens for long: a search, a countdown. Nothing gives the room back; while
// it is seen, the field begins its own lines below it.
#pragma once
#include "Platform/Interface/panel.h"

class middle_plate : public Panel {
public:
    middle_plate() { set_updating(true); }

protected:
    void update(double seconds) override;
    void leave() override;
};
