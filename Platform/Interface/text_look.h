// text_look.h
// How a control writes: font, size, colour, outline and shadow, as the theme says or the control's overrides.
//
// A text may be offered larger letters than it was asked to have, for players who want them. It measures its needs with
// the ones asked for, and takes the first of the larger ones that fit into the room it then gets.
#pragma once
#include "Platform/Interface/control.h"

struct Letters {
    Font font;
    double size = 24;

    bool operator==(const Letters&) const = default;
};

// Gives the larger letters for a control's text, the largest first; none where there are none.
using LargerLetters = std::vector<Letters> (*)(const Control& control, const Letters& asked);
void offer_larger_letters(LargerLetters offer);

// A line of a longer text: where it begins in that text, in characters.
struct TextLine {
    int start = 0;
    std::string text;
};

struct TextLook {
    Font font;
    double size = 24;
    Letters asked;
    std::vector<Letters> larger;
    // Between lines.
    double spacing = 0;
    Writing writing;
    // The shadow falls "shadow_x" and "shadow_y" away, and at least "shadow_part" of the letters' size.
    Point shadow;
    double shadow_part = 0;

    // Takes the largest letters there are.
    void look_up(const Control& control);
    void take(const Letters& letters);
    // Takes the first with which the function says yes, or else the ones asked for.
    template <class Fits>
    void choose(const Fits& fits) {
        for (const Letters& letters : larger) {
            take(letters);
            if (fits())
                return;
        }
        take(asked);
    }

    // Whether a line can be seen there, its outline and shadow included.
    bool reaches(const Rect& seen, double baseline) const {
        return baseline + line() > seen.y && baseline - 2 * line() < seen.bottom();
    }
    double line() const { return font.line_height(size) + spacing; }
    double height(size_t lines) const { return static_cast<double>(lines) * line() - spacing; }
    double width(std::string_view text) const { return font.width(text, size); }
    double asked_width(std::string_view text) const { return asked.font.width(text, asked.size); }
    double largest_width(std::string_view text) const {
        const Letters& largest = larger.empty() ? asked : larger.front();
        return largest.font.width(text, largest.size);
    }
    // What these lines cover when the first stands on that place.
    Rect letters(const std::vector<std::string>& lines, Point baseline, Align align, double width) const;
    // Broken at words.
    std::vector<TextLine> lines(std::string_view text, double width) const;
    // Whether no word is wider than that.
    bool words_fit(std::string_view text, double width) const;
};
