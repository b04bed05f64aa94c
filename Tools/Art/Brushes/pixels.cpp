// Pictures set pixel by pixel. `rows`: one text each, a letter for a pixel, blanks and dots for nothing; `colours`
// {letter: a colour, or [in the first row, in the last]}; `rim`: a colour around it all, one pixel wide.
#include <algorithm>

#include "Tools/Art/brush.h"

namespace {

Colour between(const Value& ends, int row, int last) {
    if (ends.is_text())
        return Colour::from_hex(ends.text());
    return Colour::from_hex(ends[0].text())
        .mixed(Colour::from_hex(ends[1].text()), static_cast<float>(row) / static_cast<float>(last));
}

Image paint_pixels(const Value& row, Materials&) {
    const Value& rows = row["rows"];
    const int height = static_cast<int>(rows.size()), width = static_cast<int>(rows[0].view().size());
    const bool has_rim = row.has("rim");
    Image picture(width + 2 * has_rim, height + 2 * has_rim);
    for (int y = 0; y < height; y++) {
        const std::string line = rows[y].text();
        if (static_cast<int>(line.size()) != width)
            throw Fault("rows are of different length");
        for (int x = 0; x < width; x++)
            if (const std::string letter = line.substr(static_cast<size_t>(x), 1); letter != " " && letter != ".")
                picture.set(x + has_rim, y + has_rim,
                            pixel(between(row["colours"][letter], y, std::max(1, height - 1))));
    }
    if (!has_rim)
        return picture;
    const Pixel rim = pixel(Colour::from_hex(row["rim"].text()));
    Image whole = picture;
    for (int y = 0; y < whole.height(); y++)
        for (int x = 0; x < whole.width(); x++)
            for (int near = 0; near < 9 && whole.at(x, y).a == 0; near++)
                if (picture.at(x + near % 3 - 1, y + near / 3 - 1).a > 0)
                    whole.set(x, y, rim);
    return whole;
}

const Brush pixels("pixels", paint_pixels);

}
