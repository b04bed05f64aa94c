// text_area.h
// Several lines to type, broken at words. It scrolls by itself and keeps the caret in view. Enter begins a new line,
// with Control it hands the text over.
#pragma once
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/text_entry.h"

class TextArea : public TextEntry {
public:
    explicit TextArea(std::string placeholder = {});

    // Its least height, in lines.
    void set_rows(int rows);
    Scroll& scroll() { return *_scroll; }

protected:
    double least_width() override;
    double least_height(double width) override;
    void arrange() override;
    void draw(Canvas& canvas) override { draw_box(canvas); }

    std::string accepted(std::string text) const override;
    std::vector<TextLine> broken(const std::string& shown) const override;
    Point start() const override;
    void follow_caret() override;
    bool enter_pressed(const Event& event) override;

private:
    // What scrolls: as high as the text.
    class Sheet;

    Scroll* _scroll;
    Sheet* _sheet;
    double _width = 0;
    int _rows = 3;
};
