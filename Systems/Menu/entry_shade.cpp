#include "Systems/Menu/entry_shade.h"

namespace {

const Picture& oval() {
    constexpr int SIDE = 512;
    constexpr Colour DARK{0.015f, 0.019f, 0.021f};
    static const Picture made(radial_gradient(SIDE, SIDE,
                                              {{0, DARK.with_alpha(0.93f)},
                                               {0.48, DARK.with_alpha(0.87f)},
                                               {0.72, DARK.with_alpha(0.48f)},
                                               {1, DARK.with_alpha(0)}}));
    return made;
}

}

entry_shade::entry_shade() : Art(oval(), Fit::stretch) {}
