// Plates, wells, frames and bars of the interface, lit from the upper left.
//   size    [width, height]
//   cut     how many pixels the corners lose
//   rings   from the outer edge inward; a colour, or [toward the light, away from it]
//   ring    how wide each of them is (1)
//   fill    what the rings leave: a colour, [top, bottom], or a skin as in surface.h; missing: nothing
//   zoom    how large the pixels of a skin are (1)
//   grain   how much a fill of plain colours varies from pixel to pixel
//   marks   [[x, y, width, height, colour], …] on top; negative places count from the right and lower edge
//   rivets  how far in from the corners they sit
#include <algorithm>

#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/surface.h"
#include "Tools/Art/tones.h"

namespace {

struct Place {
    int depth;
    // 1 on edges toward the light, 0 away from it, between both at the other two corners.
    float lit;
};

Place place(int x, int y, int width, int height, int cut) {
    const int right = width - 1 - x, bottom = height - 1 - y;
    const int side = std::min(x, right), end = std::min(y, bottom);
    const int depth = std::min({side, end, side + end - cut});
    const bool corner = side + end - cut == depth && cut > 0 && side != depth && end != depth;
    if (corner || side == end)
        return {depth, (x < right ? 0.5f : 0.0f) + (y < bottom ? 0.5f : 0.0f)};
    return {depth, (side < end ? x < right : y < bottom) ? 1.0f : 0.0f};
}

void add_rivets(Image& picture, int inset) {
    const int right = picture.width() - 1 - inset, bottom = picture.height() - 1 - inset;
    for (const auto& [x, y] :
         {std::pair{inset, inset}, {right - 1, inset}, {inset, bottom - 1}, {right - 1, bottom - 1}}) {
        picture.fill({x, y, 3, 3}, pixel(rgb(0x0e0d0b)));
        picture.fill({x, y, 2, 2}, pixel(rgb(0x6f6a58)));
        picture.set(x, y, pixel(rgb(0xb9ad8a)));
        picture.set(x + 1, y + 1, pixel(rgb(0x3b382f)));
    }
}

Image filled(const Value& row, int width, int height) {
    const Value& fill = row["fill"];
    if (const int zoom = static_cast<int>(row["zoom"].whole(1)); fill.is_record())
        return surface(fill, (width + zoom - 1) / zoom, (height + zoom - 1) / zoom).resized_hard(width, height);
    const double grain = row["grain"].real();
    Image picture(width, height);
    if (fill.is_null())
        return picture;
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const Colour even = between(fill, static_cast<double>(y) / std::max(1, height - 1));
            const auto more = static_cast<float>((speck(x, y) - 0.5) * grain);
            picture.set(x, y, pixel(more > 0 ? even.lightened(more) : even.darkened(-more)));
        }
    return picture;
}

Image paint_plate(const Value& row, Materials&) {
    const int width = static_cast<int>(row["size"][0].whole()), height = static_cast<int>(row["size"][1].whole());
    const int wide = static_cast<int>(row["ring"].whole(1)), cut = static_cast<int>(row["cut"].whole());
    const Value& rings = row["rings"];
    Image picture = filled(row, width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const Place at = place(x, y, width, height, cut);
            if (at.depth < 0)
                picture.set(x, y, {});
            else if (at.depth / wide < static_cast<int>(rings.size()))
                picture.set(x, y, pixel(between(rings[at.depth / wide], 1 - at.lit)));
        }
    if (row.has("rivets"))
        add_rivets(picture, static_cast<int>(row["rivets"].whole()));
    for (const Value& mark : row["marks"].items()) {
        const auto number = [&mark](int index) { return static_cast<int>(mark[index].whole()); };
        picture.fill({number(0) < 0 ? width + number(0) : number(0), number(1) < 0 ? height + number(1) : number(1),
                      number(2), number(3)},
                     pixel(Colour::from_hex(mark[4].text())));
    }
    return picture;
}

const Brush plate("plate", paint_plate);

}
