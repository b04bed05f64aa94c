// What stands on the horizon all around a 3D place: a strip that the sky lays over itself. Black is what it colours
// darkest, white is lost in the haze; `lights` are windows that shine at night, in red.
//   size     [width, height]
//   ranges   [{…}, …] from far to near, as in skyline.h
//   lights   how many
#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/skyline.h"

namespace {

Image paint_horizon(const Value& row, Materials&) {
    Image picture(static_cast<int>(row["size"][0].whole()), static_cast<int>(row["size"][1].whole()));
    uint32_t seed = static_cast<uint32_t>(row["seed"].whole()) * 100;
    for (const Value& range : row["ranges"].items())
        add_range(picture, range, picture.height() - 1, seed += 10);
    Random random(seed);
    for (int64_t i = 0; i < row["lights"].whole(); i++) {
        const int x = static_cast<int>(random.whole(1, picture.width() - 2)),
                  y = static_cast<int>(random.whole(picture.height() / 3, picture.height() - 4));
        // Within a wall, not on its edge.
        if (picture.at(x - 1, y).a > 0 && picture.at(x + 1, y).a > 0 && picture.at(x, y - 2).a > 0)
            picture.set(x, y, {255, 0, 0, 255});
    }
    return picture;
}

const Brush horizon("horizon", paint_horizon);

}
