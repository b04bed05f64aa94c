// rich_text.h
// Text in several colours that is broken at words as one.
//
// Marks stand only in texts of our own: `[color=#d0ad69]Волк[/color] ранен`. What comes from players goes through
// `escaped`, or in as a piece, which is never read for marks.
#pragma once
#include <optional>

#include "Platform/Interface/text_look.h"

class RichText : public Control {
public:
    struct Piece {
        std::string text;
        // Without one it has the control's own.
        std::optional<Colour> colour = {};

        bool operator==(const Piece&) const = default;
    };

    explicit RichText(std::string_view marked = {});

    // What isn't a mark is shown as it stands.
    void set_marked(std::string_view marked);
    void set_pieces(std::vector<Piece> pieces);
    static std::string escaped(std::string_view text);

    // Without marks.
    const std::string& visible_text() const { return _text; }
    void set_align(Align align);
    int line_count() const { return static_cast<int>(_lines.size()); }

protected:
    void restyle() override { _look.look_up(*this); }
    double least_height(double width) override;
    double wanted_width() override;
    void arrange() override;
    void draw(Canvas& canvas) override;

private:
    // A run of one colour in one line.
    struct Run {
        double x;
        std::string_view text;
        std::optional<Colour> colour;
    };
    struct Line {
        double width = 0;
        std::vector<Run> runs;
    };

    std::vector<Piece> _pieces;
    std::string _text;
    Align _align = Align::left;
    TextLook _look;
    std::vector<Line> _lines;
};
