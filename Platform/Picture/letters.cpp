/*
 * Places the letters of a line in parts of the font's size, then turns each into a picture on a
 * shared page. Positions come from place_letters; letter_picture then looks each letter up in a
 * table and, on a miss, draws it with FreeType, takes a spot from Pages and uploads the pixels.
 * Table and pages must agree: when a page is emptied for new letters, the entries that point to it
 * are dropped.
 */
#include "Platform/Picture/letters.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include "Platform/Core/number.h"
#include "Platform/Picture/face.h"

namespace {

struct Key {
    Font::Face* face;
    uint32_t number;
    LetterSize size;

    bool operator==(const Key&) const = default;
};

// Mixes in each field that Key compares. The last step folds the high half into the low one, since
// multiplying carries differences upward.
struct KeyHash {
    size_t operator()(const Key& k) const {
        uint64_t hash = reinterpret_cast<uintptr_t>(k.face) ^ (static_cast<uint64_t>(k.number) << 40);
        for (const int part : {k.size.size, k.size.outline, k.size.quarters, k.size.rimmed ? 1 : 0})
            hash = (hash ^ static_cast<uint64_t>(part)) * 0x9E3779B97F4A7C15u;
        return hash ^ hash >> 32;
    }
};

std::unordered_map<Key, LetterPicture, KeyHash>& pictures() {
    static std::unordered_map<Key, LetterPicture, KeyHash> made;
    return made;
}

// White, with the letter in the alpha.
Image image_of(const FT_Bitmap& bitmap) {
    Image image(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), {255, 255, 255, 0});
    for (int y = 0; y < image.height(); y++) {
        const unsigned char* row = bitmap.buffer + y * bitmap.pitch;
        for (int x = 0; x < image.width(); x++) {
            // Eight pixels a byte, the leftmost in the highest bit: x = 10 is bit 5 of byte 1.
            const bool is_set = bitmap.pixel_mode == FT_PIXEL_MODE_MONO && (row[x / 8] >> (7 - x % 8) & 1);
            const int cover = bitmap.pixel_mode == FT_PIXEL_MODE_MONO ? (is_set ? 255 : 0) : row[x];
            image.set(x, y, {255, 255, 255, static_cast<uint8_t>(cover)});
        }
    }
    return image;
}

// Thickened on all sides; the letter itself is drawn over it.
void widen(FT_Glyph& glyph, int outline) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(type_library(), &stroker) != 0)
        return;
    FT_Stroker_Set(stroker, outline, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // Only the outer border is kept; it replaces the old glyph, which is freed.
    FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
    FT_Stroker_Done(stroker);
}

struct Drawn {
    Image image;
    int left = 0;
    int top = 0;
};

// The offsets move out with the rim: 10 by 12 pixels at left 3 become 12 by 14 at left 2.
Drawn rimmed(const Drawn& drawn) {
    if (drawn.image.empty())
        return drawn;
    Image image(drawn.image.width() + 2, drawn.image.height() + 2, {255, 255, 255, 0});
    image.copy(drawn.image, 1, 1);
    return {image, drawn.left - 1, drawn.top - 1};
}

Drawn draw(const Key& key) {
    const FT_Face type = key.face->type;
    const FontLook& look = key.face->look;
    // At 72 dots an inch a point is a pixel, so the size stays in 64ths of a pixel.
    FT_Set_Char_Size(type, key.size.size, key.size.size, 72, 72);
    FT_Glyph glyph = nullptr;
    if (FT_Load_Glyph(type, key.number, look.smooth ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING) != 0)
        return {};
    // Must come before FT_Get_Glyph, which copies the outline out of the slot.
    if (look.bolder > 0 && type->glyph->format == FT_GLYPH_FORMAT_OUTLINE)
        FT_Outline_Embolden(&type->glyph->outline, static_cast<FT_Pos>(look.bolder * key.size.size));
    if (FT_Get_Glyph(type->glyph, &glyph) != 0)
        return {};
    if (key.size.outline > 0)
        widen(glyph, key.size.outline);
    // A quarter is 16 of 64 parts: 3 quarters move the letter by 48.
    FT_Vector pen{key.size.quarters * 16, 0};
    Drawn drawn;
    if (FT_Glyph_To_Bitmap(&glyph, look.smooth ? FT_RENDER_MODE_NORMAL : FT_RENDER_MODE_MONO, &pen, true) == 0) {
        const auto* flat = reinterpret_cast<FT_BitmapGlyph>(glyph);
        drawn = {image_of(flat->bitmap), flat->left, -flat->top};
    }
    FT_Done_Glyph(glyph);
    return key.size.rimmed ? rimmed(drawn) : drawn;
}

}

// Appends to the letters without clearing them. Kerning moves the pen before a letter is placed:
// advances of 0.5 and 0.6 with a kerning of -0.05 give places 0 and 0.45 and a width of 1.05.
float place_letters(const Font& font, std::string_view line, std::vector<PlacedLetter>& letters) {
    Font::Face* face = font.face().get();
    const Font::Face::Sign* last = nullptr;
    float pen = 0;
    for (TextCharacters c(line); face && c.next();) {
        const Font::Face::Sign& sign = face->sign(c.character());
        if (last)
            pen += face->kerning(*last, sign);
        letters.push_back({sign.face, sign.number, pen});
        pen += sign.advance;
        last = &sign;
    }
    return pen;
}

bool is_smooth(const Font& font) {
    return font.face()->look.smooth;
}

Rect letters_area(const Font& font, std::string_view line, double size) {
    std::vector<PlacedLetter> letters;
    place_letters(font, line, letters);
    Rect area;
    for (const PlacedLetter& letter : letters) {
        const FT_Face type = letter.face->type;
        if (FT_Load_Glyph(type, letter.number, FT_LOAD_NO_SCALE) != 0)
            continue;
        // In the font's own units: at size 20 with 1000 units, a width of 500 covers 10 pixels.
        const FT_Glyph_Metrics& its = type->glyph->metrics;
        const double unit = size / letter.face->units;
        const Rect covered{letter.place * size + static_cast<double>(its.horiBearingX) * unit,
                           static_cast<double>(-its.horiBearingY) * unit, static_cast<double>(its.width) * unit,
                           static_cast<double>(its.height) * unit};
        if (!covered.empty())
            area = area.empty() ? covered : area.with(covered);
    }
    return area;
}

LetterPicture letter_picture(const PlacedLetter& letter, const LetterSize& size) {
    const auto [known, is_new] = pictures().try_emplace({letter.face, letter.number, size});
    if (!is_new) {
        // Otherwise the page could be emptied for a later letter while this frame still draws from
        // it.
        if (known->second.spot.exists())
            Pages::all().use(known->second.spot.page);
        return known->second;
    }
    const Drawn drawn = draw(known->first);
    LetterPicture made{{}, drawn.left, drawn.top};
    if (!drawn.image.empty()) {
        int emptied = -1;
        made.spot = Pages::all().take_for_letter(drawn.image.width(), drawn.image.height(), emptied);
        // Its page isn't emptied for another letter of the same frame.
        Pages::all().use(made.spot.page);
        Pages::all().write(made.spot, drawn.image.pixels());
        // The new letter's own entry has no page yet, so it survives this.
        std::erase_if(pictures(), [&](const auto& one) { return emptied >= 0 && one.second.spot.page == emptied; });
    }
    pictures()[{letter.face, letter.number, size}] = made;
    return made;
}
