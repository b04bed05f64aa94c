#include "Systems/Menu/entry_shade.h"

namespace {

const Picture& oval() {
    constexpr int SIDE = 512;
    constexpr Colour DARK{0.015f, 0.019f, 0.021f};
    static const Picture made(radial_gradient(SIDE, SIDE,
                                              {{0, DARK.with_alpha(0.5f)},
                                               {0.48, DARK.with_alpha(0.45f)},
                                               {0.72, DARK.with_alpha(0.24f)},
                                               {1, DARK.with_alpha(0)}}));
    return made;
}

}

entry_shade::entry_shade() : Art(oval(), Fit::stretch) {}
