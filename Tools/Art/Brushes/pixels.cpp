// Pictures set pixel by pixel. `rows`: one text each, a letter for a pixel, blanks and dots for nothing; `colours`
// {letter: a colour, or [in the first row, in the last]}; `rim`: a colour around it all, one pixel wide.
#include <algorithm>

#include "Tools/Art/brush.h"
#include "Tools/Art/pencil.h"
#include "Tools/Art/tones.h"

namespace {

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
                            pixel(between(row["colours"][letter], static_cast<double>(y) / std::max(1, height - 1))));
    }
    if (has_rim)
        pencil::rim(picture, pixel(Colour::from_hex(row["rim"].text())));
    return picture;
}

const Brush pixels("pixels", paint_pixels);

}
