// label.h
// Text to read. It never hears the pointer.
#pragma once
#include "Platform/Interface/text_look.h"

class Label : public Control {
public:
    explicit Label(std::string text = {});

    const std::string& text() const { return _text; }
    void set_text(std::string text);
    // Breaks lines at words; else each line end in the text begins a new one.
    void set_wrapped(bool wrapped);
    // Shows so many lines at most, the last with "…" where text is left over; 0 shows all. A label that doesn't wrap
    // and has a limit gives way: it needs no width.
    void set_most_lines(int lines);
    void set_align(Align across, Fill down = Fill::center);
    int line_count() const { return static_cast<int>(_lines.size()); }
    double line_height() const { return _look.line(); }
    // What its letters cover, in its own units.
    Rect letters() const;

protected:
    void restyle() override;
    double least_width() override;
    void fit(double width) override;
    double least_height(double width) override;
    double wanted_width() override;
    void arrange() override;
    void draw(Canvas& canvas) override;

    TextLook& look() { return _look; }

private:
    bool _fits(double width) const;
    double _first_baseline() const;
    std::vector<std::string> _broken(double width) const;

    std::string _text;
    bool _wrapped = false;
    int _most_lines = 0;
    Align _across = Align::left;
    Fill _down = Fill::center;

    TextLook _look;
    std::vector<std::string> _lines;
};
