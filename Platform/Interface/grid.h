// grid.h
// Children in rows of equal length. Columns are as wide as their widest child needs; what is left over goes to those
// whose children stretch. A single column, and columns that are chosen by their width, always fill the room.
#pragma once
#include "Platform/Interface/control.h"

class Grid : public Control {
public:
    explicit Grid(int columns = 1) : _columns(columns) {}

    int columns() const { return _columns; }
    void set_columns(int columns);
    // As many columns as fit with that width, from `least` to `most`, chosen anew for each width.
    void set_column_width(double width, int least = 1, int most = 1000);
    // All columns equally wide.
    void set_even(bool even);
    void set_gaps(double across, double down);

protected:
    double least_width() override;
    double least_height(double width) override;
    void fit(double width) override;
    void arrange() override;

private:
    std::vector<double> _widths(double width);
    std::vector<double> _heights(const std::vector<double>& widths, double height);

    int _columns;
    double _column_width = 0;
    int _least = 1;
    int _most = 1000;
    bool _even = false;
    Size _gaps{12, 12};
};
