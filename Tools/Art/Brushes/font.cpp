// Fonts: taken over whole, made of the squares of an old terminal font, or gathered sign by sign from others.
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/face.h"
#include "Tools/Art/truetype.h"

namespace {

// `from`: the file.
std::string copy(const Value& row, Materials& materials) {
    return materials.text(row["from"].text());
}

constexpr int SQUARE = 100;

void add_square(Outline& outline, int x, int y) {
    const int left = x * SQUARE, right = left + SQUARE, bottom = y * SQUARE, top = bottom + SQUARE;
    outline.contours.push_back({{left, bottom}, {left, top}, {right, top}, {right, bottom}});
}

// `from`: a bitmap font. `em`: pixels that make its size, `ascent` of them above the line. `ranges` [[first, last], …]
// of characters; `own` {sign: rows from the top, "#" for ink, the last one on the line}.
std::string squares(const Value& row, Materials& materials) {
    const Face face(materials.text(row["from"].text()));
    if (FT_Select_Size(face.get(), 0) != 0)
        throw Fault("the font has no bitmaps");
    Typeface made;
    made.em = static_cast<int>(row["em"].whole()) * SQUARE;
    made.ascent = static_cast<int>(row["ascent"].whole()) * SQUARE;
    made.descent = made.em - made.ascent;
    int advance = 0;
    for (const Value& range : row["ranges"].items())
        for (auto sign = static_cast<char32_t>(range[0].whole()); sign <= static_cast<char32_t>(range[1].whole());
             sign++) {
            if (!face.load(sign, FT_LOAD_RENDER | FT_LOAD_TARGET_MONO))
                continue;
            const FT_GlyphSlot slot = face->glyph;
            Outline& outline = made.signs[sign];
            outline.advance = advance = static_cast<int>(slot->advance.x >> 6) * SQUARE;
            for (unsigned y = 0; y < slot->bitmap.rows; y++)
                for (unsigned x = 0; x < slot->bitmap.width; x++)
                    if (slot->bitmap.buffer[static_cast<int>(y) * slot->bitmap.pitch + static_cast<int>(x / 8)] >>
                            (7 - x % 8) &
                        1)
                        add_square(outline, slot->bitmap_left + static_cast<int>(x),
                                   slot->bitmap_top - 1 - static_cast<int>(y));
        }
    for (const Entry& own : row["own"].entries()) {
        Outline& outline = made.signs[text::characters(own.name()).at(0)];
        outline = {advance, {}};
        const int rows = static_cast<int>(own.value.size());
        for (int y = 0; y < rows; y++) {
            const std::string line = own.value[y].text();
            for (size_t x = 0; x < line.size(); x++)
                if (line[x] == '#')
                    add_square(outline, static_cast<int>(x), rows - 1 - y);
        }
    }
    return truetype(made);
}

Outline outline_of(const Face& face, double scale) {
    const FT_Outline& drawn = face->glyph->outline;
    const auto units = [scale](FT_Pos place) {
        return static_cast<int>(std::lround(static_cast<double>(place) * scale));
    };
    Outline made{units(face->glyph->advance.x), {}};
    int point = 0;
    for (int contour = 0; contour < drawn.n_contours; contour++) {
        auto& own = made.contours.emplace_back();
        for (; point <= drawn.contours[contour]; point++)
            own.push_back({units(drawn.points[point].x), units(drawn.points[point].y),
                           FT_CURVE_TAG(drawn.tags[point]) == FT_CURVE_TAG_CONIC});
    }
    return made;
}

// `from`: a font. `ranges` [[first, last], …] of characters. `like` {sign: another one that it looks like}.
std::string gather(const Value& row, Materials& materials) {
    const Face face(materials.text(row["from"].text()));
    Typeface made;
    const double scale = static_cast<double>(made.em) / face->units_per_EM;
    made.ascent = static_cast<int>(face->ascender * scale);
    made.descent = static_cast<int>(-face->descender * scale);
    const auto take = [&](char32_t sign, char32_t from) {
        if (face.load(from, FT_LOAD_NO_SCALE))
            made.signs[sign] = outline_of(face, scale);
        return made.signs.contains(sign);
    };
    for (const Value& range : row["ranges"].items())
        for (auto sign = static_cast<char32_t>(range[0].whole()); sign <= static_cast<char32_t>(range[1].whole());
             sign++)
            take(sign, sign);
    for (const Entry& like : row["like"].entries())
        if (!take(text::characters(like.name()).at(0), text::characters(like.value.text()).at(0)))
            throw Fault(worded("the font lacks %s", like.value.text()));
    return truetype(made);
}

const Brush copied("copy", copy);
const Brush pixel_font("pixel font", squares);
const Brush signs("signs", gather);

}
