// Lettering of worn metal, made of hard pixels and lit from above.
//   lines     [{"text", "size" of the letters in pixels, "gap" between them, "down": where the line stands, "bars":
//   lines
//             drawn beside a short one, so thick}, …]
//   size      [width, height] of the picture; every line stands in its middle
//   font      the file
//   tones     [light, …, dark] from the top of a line to its foot
//   edge      [toward the light, away from it];  rim  the colour around it all
//   worn      share of the letters that time took
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/face.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"

namespace {

constexpr int INK = 128;

int whole(const Value& value) {
    return static_cast<int>(value.whole());
}

Colour colour_of(const Value& value) {
    return Colour::from_hex(value.text());
}

class Typesetter {
public:
    explicit Typesetter(const std::string& font) : _face(font) {}

    // White letters, as high as `size` says for capitals.
    Image line(const std::string& text, int size, int gap) {
        const std::u32string letters = text::characters(text);
        FT_Set_Pixel_Sizes(_face.get(), 0, static_cast<FT_UInt>(size));
        for (FT_UInt more = static_cast<FT_UInt>(size); _height(letters) < size; more++)
            FT_Set_Pixel_Sizes(_face.get(), 0, more);
        Image line(size * static_cast<int>(letters.size()) * 2, size);
        int pen = 0;
        for (const char32_t letter : letters)
            pen += _put(line, letter, pen, size) + gap;
        return line.part({0, 0, std::max(1, pen - gap), size});
    }

private:
    int _height(const std::u32string& letters) {
        int height = 0;
        for (const char32_t letter : letters)
            if (_load(letter))
                height = std::max(height, _face->glyph->bitmap_top);
        return height;
    }

    bool _load(char32_t letter) const { return _face.load(letter, FT_LOAD_RENDER | FT_LOAD_NO_HINTING); }

    // Gives its width: letters stand side by side without the font's own gaps.
    int _put(Image& line, char32_t letter, int pen, int size) {
        if (!_load(letter))
            return 0;
        const FT_Bitmap& bitmap = _face->glyph->bitmap;
        if (bitmap.width == 0)
            return size / 3;
        for (int y = 0; y < static_cast<int>(bitmap.rows); y++)
            for (int x = 0; x < static_cast<int>(bitmap.width); x++)
                if (bitmap.buffer[y * bitmap.pitch + x] >= INK)
                    line.set(pen + x, size - _face->glyph->bitmap_top + y, {255, 255, 255, 255});
        return static_cast<int>(bitmap.width);
    }

    const Face _face;
};

void add_bars(Image& picture, const Image& line, int down, int thick) {
    constexpr int GAP = 6;
    const int length = (picture.width() - line.width()) / 2 - GAP, middle = down + (line.height() - thick) / 2;
    if (length <= 0 || thick <= 0)
        return;
    picture.fill({1, middle, length - 1, thick}, {255, 255, 255, 255});
    picture.fill({picture.width() - length, middle, length - 1, thick}, {255, 255, 255, 255});
}

// Colours one line of white letters.
void forge(Image& picture, const Image& drawn, int top, int height, const Value& row) {
    constexpr int SMALL = 16;
    const Value &tones = row["tones"], &edge = row["edge"];
    // Small letters have no room for scratches and shaded edges.
    const double worn = height < SMALL ? 0 : row["worn"].real();
    const Patches scratched = {9, 2.5, 64, 64, 5};
    for (int y = top; y < top + height; y++)
        for (int x = 0; x < picture.width(); x++) {
            if (drawn.at(x, y).a == 0)
                continue;
            const double down = static_cast<double>(y - top) / height * static_cast<double>(tones.size());
            Colour colour = colour_of(tones[static_cast<size_t>(down)]);
            if (drawn.at(x, y - 1).a == 0 || (drawn.at(x - 1, y).a == 0 && height >= SMALL))
                colour = colour_of(edge[0]);
            else if (height >= SMALL && (drawn.at(x, y + 1).a == 0 || drawn.at(x + 1, y).a == 0))
                colour = colour_of(edge[1]);
            if (scratched.at(x, y) * 0.7 + speck(x, y) * 0.3 < worn)
                colour = colour.darkened(0.45f);
            picture.set(x, y, pixel(colour));
        }
}

Image paint_lettering(const Value& row, Materials& materials) {
    Typesetter typesetter(materials.text(row["font"].text()));
    Image drawn(whole(row["size"][0]), whole(row["size"][1]));
    Image picture = drawn;
    for (const Value& line : row["lines"].items()) {
        const int down = whole(line["down"]), size = whole(line["size"]);
        const Image letters = typesetter.line(line["text"].text(), size, whole(line["gap"]));
        if (letters.width() > drawn.width() - 2)
            throw Fault(worded("\"%s\" is %d pixels wide", line["text"].text(), letters.width()));
        drawn.blend(letters, (drawn.width() - letters.width()) / 2, down);
        add_bars(drawn, letters, down, whole(line["bars"]));
        forge(picture, drawn, down, size, row);
    }
    pencil::rim(picture, pixel(colour_of(row["rim"])));
    return picture;
}

const Brush lettering("lettering", paint_lettering);

}
