// folding_row.h
// Side by side where there is room, one below the other where there is less.
#pragma once
#include "Platform/Interface/series.h"

class folding_row : public Series {
public:
    explicit folding_row(double least_room) : Series(false), _least_room(least_room) {}

protected:
    void fit(double width) override { set_down(width < _least_room); }

private:
    const double _least_room;
};
