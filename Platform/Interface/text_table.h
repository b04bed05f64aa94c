// text_table.h
// Lines of text in columns, to read, select with the mouse and copy: the chat. Columns are as wide as their content,
// the last one takes the rest. It stands in a scroll area and follows nothing by itself.
#pragma once
#include <compare>

#include "Platform/Interface/text_look.h"

class TextTable : public Control {
public:
    struct Cell {
        std::string text;
        Colour colour;

        bool operator==(const Cell&) const = default;
    };
    using Row = std::vector<Cell>;

    TextTable();

    // Never read for marks. What is selected stays so while its rows do.
    void set_rows(std::vector<Row> rows);
    // Cells of a row are joined by blanks.
    std::string selected() const;
    void select_all();

protected:
    void restyle() override;
    void fit(double width) override;
    double least_height(double width) override;
    void draw(Canvas& canvas) override;
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    bool key(const Event& event) override;
    void focus_changed(bool) override { redraw(); }

private:
    // A gap between characters of a cell, in the order of reading.
    struct Place {
        size_t row = 0;
        size_t column = 0;
        int gap = 0;

        auto operator<=>(const Place&) const = default;
    };
    struct Shown {
        double top = 0;
        double height = 0;
        std::vector<std::vector<TextLine>> cells;
    };

    Place _place_at(Point point) const;
    std::pair<Place, Place> _selection() const { return std::minmax(_anchor, _end); }
    // The selected gaps of a cell; the same twice when there are none.
    std::pair<int, int> _selected(size_t row, size_t column) const;
    void _draw_cell(Canvas& canvas, size_t row, size_t column);

    std::vector<Row> _rows;
    std::vector<Shown> _shown;
    // Left edges of the columns, and the right edge of the last.
    std::vector<double> _edges;
    Place _anchor;
    Place _end;

    TextLook _look;
    Style _row_style;
    Sides _padding;
    Colour _selection_colour;
};
