// font.h
// A font face: measures and breaks texts. Measures are unhinted and in the unit of the size given, so that lines break
// alike in every window. `Canvas` draws with it, sharp at any scale.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct FontLook {
    // Of a font with variable weight: 400 is regular, 700 bold. 0 takes the font as it is.
    int weight = 0;
    // Thicker strokes for a font without a bold face, in parts of the size.
    double bolder = 0;
    // Off for fonts made of squares.
    bool smooth = true;

    bool operator==(const FontLook&) const = default;
};

class Font {
public:
    // Without any glyph: widths are 0.
    Font();
    // By packaged path or, in tools and tests, by a path of the system. Kept for the next who asks.
    static Font load(std::string_view path, const FontLook& look = {});
    // Where signs come from that a font lacks (→ ★ ✓ ● ▂ ▄ █); holds for all fonts.
    static void set_fallback(const Font& font);
    static const Font& fallback();

    bool exists() const;
    bool operator==(const Font&) const = default;

    double ascent(double size) const;
    // Positive.
    double descent(double size) const;
    double line_height(double size) const;
    // Of the longest line, blanks at its end included.
    double width(std::string_view text, double size) const;
    bool has(char32_t sign) const;

    // The lines of a text that may be `width` wide: broken at blanks, at line ends in the text, and inside words that
    // are wider themselves. They are parts of `text`, without the blanks at which they were broken.
    std::vector<std::string_view> wrap(std::string_view text, double size, double width) const;
    // The same as at most `most` lines, the last one shortened where text is left over.
    std::vector<std::string> lines(std::string_view text, double size, double width, int most) const;
    // One line, whole or with "…" in place of what doesn't fit.
    std::string shortened(std::string_view text, double size, double width) const;

    // For carets: where in a line the character of that index begins, and the gap between characters nearest to `x`.
    double place_of(std::string_view line, double size, int index) const;
    int index_at(std::string_view line, double size, double x) const;

    struct Face;
    const std::shared_ptr<Face>& face() const { return _face; }

private:
    std::shared_ptr<Face> _face;
};
