// series.h
// Children side by side (`Row`) or one below the other (`Column`). Either can turn into the other while it stands.
//
// What is left over goes to the children that stretch, by their ratios; where none does, `align` tells where all stand.
#pragma once
#include "Platform/Interface/control.h"

class Series : public Control {
public:
    explicit Series(bool down) : _down(down) {}

    bool down() const { return _down; }
    void set_down(bool down);
    // May be negative.
    double gap() const { return _gap; }
    void set_gap(double gap);
    void set_align(Fill align);

protected:
    double least_width() override;
    double least_height(double width) override;
    double wanted_width() override;
    void arrange() override;

private:
    // The room of each part along the series.
    std::vector<double> _widths(double width);
    std::vector<double> _heights(double width, double height);

    bool _down;
    double _gap = 12;
    Fill _align = Fill::start;
};

class Row : public Series {
public:
    Row() : Series(false) {}
};

class Column : public Series {
public:
    Column() : Series(true) {}
};

// How `room` is shared out: everybody gets what it needs, and those that stretch get shares of the rest that stand to
// each other as their ratios do, as far as the needs allow.
std::vector<double> share_out(double room, const std::vector<double>& needs, const std::vector<double>& ratios);
