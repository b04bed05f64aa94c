// Things that one can hold, as relief.h describes them. A row is their layers, or {"side": pixels, "layers": …}.
#include "Tools/Art/brush.h"
#include "Tools/Art/relief.h"

namespace {

constexpr int SIDE = 48;

Image paint_icon(const Value& row, Materials& materials) {
    const bool is_bare = row.is_list() || row.has("shape") || row.has("pieces");
    return relief(is_bare ? row : row["layers"], static_cast<int>(row["side"].whole(SIDE)), materials);
}

const Brush icon("icon", paint_icon);

}
