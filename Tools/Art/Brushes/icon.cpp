// Things that one can hold: an icon for each item. The row is described in relief.h.
#include "Tools/Art/brush.h"
#include "Tools/Art/relief.h"

namespace {

constexpr int SIDE = 48;

std::string make(const Value& row, Materials& materials) {
    return relief(row, SIDE, materials).png();
}

const Brush icon("icon", make, __FILE__);

}
