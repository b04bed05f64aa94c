// The sky all around, as the 3D places show it: from the zenith at the upper edge down to the horizon, and once around
// from left to right. How much of a spot is cloud stands in its alpha, for stars to shine between.
//   size     [width, height]
//   sky      colours from the zenith to the horizon
//   cloud    colours from the darkest to the lightest
//   layers   [[scale, cover, softness, height of the billows, seed], …] from the highest to the lowest: how large
//   clouds
//            are, what share of the sky they hide, and how gradually
//   low      [colour, share, how far up]: the light that comes from the horizon and colours the undersides
//   steps    how many tones a colour has (10)
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/tones.h"

namespace {

constexpr double PI = std::numbers::pi;
// In few steps with grain between: dots in a pattern would shimmer where the sky is turned.
double grained(double share, int x, int y, double steps) {
    return std::clamp(std::floor(share * steps + speck(x, y, 77)) / steps, 0.0, 1.0);
}

// Soft masses with finer ones upon them.
double masses(double x, double y, uint32_t seed) {
    double sum = 0, weight = 0.5, size = 1;
    for (uint32_t octave = 0; octave < 6; octave++) {
        sum += Patches{size, size, 1 << 14, 1 << 14, seed * 8 + octave}.at(x, y) * weight;
        weight *= 0.52;
        size /= 2.1;
    }
    return sum;
}

struct Layer {
    double scale, cover, soft, billow;
    uint32_t seed;

    // Clouds bulge: each mass is rounded, with creases between.
    double thickness(double x, double y) const {
        const double wind = masses(x * 0.5 + 31, y * 0.5, seed + 50) - 0.5;
        const double own = masses(x + wind * 1.6, y + wind, seed);
        const double crease = 1 - std::abs(2 * masses(x * 2.3, y * 2.3 + wind * 2, seed + 20) - 1);
        return own + (crease - 0.8) * billow - (1 - cover);
    }
};

Image paint_sky(const Value& row, Materials&) {
    const int width = static_cast<int>(row["size"][0].whole(1024)),
              height = static_cast<int>(row["size"][1].whole(256));
    const double steps = row["steps"].real(10);
    const Value& low = row["low"];
    Image picture(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const double up = (1 - (y + 0.5) / height) * PI / 2, around = (x + 0.5) / width * 2 * PI;
            Colour seen = between(row["sky"], grained(std::pow(1 - up / (PI / 2), 1.6), x, y, steps * 2));
            double hidden = 0;
            for (const Value& one : row["layers"].items()) {
                const Layer layer{one[0].real(1), one[1].real(0.5), one[2].real(0.2), one[3].real(0.2),
                                  static_cast<uint32_t>(one[4].whole(1))};
                // Where the view meets the layer; the world is round, so it ends somewhere.
                const double far = std::cos(up) / (std::sin(up) + 0.09) * 3 / layer.scale;
                const double across = std::sin(around) * far + 400, along = std::cos(around) * far + 400;
                const double thick = layer.thickness(across, along);
                if (thick <= 0)
                    continue;
                // Light comes from one side, and what is thick is dark below.
                const double shade = layer.thickness(across - 0.22, along + 0.3) - thick;
                const double cover = std::clamp(thick / std::max(0.01, layer.soft), 0.0, 1.0);
                const double light = 0.62 - shade * 1.9 - thick * 0.9 + (1 - cover) * 0.25;
                Colour cloud = between(row["cloud"], grained(light, x, y, steps));
                if (low.is_list()) {
                    const double reach = std::clamp(1 - up / low[2].real(0.5), 0.0, 1.0);
                    cloud =
                        cloud.mixed(Colour::from_hex(low[0].text()),
                                    static_cast<float>(grained(reach * (0.4 + light), x, y, steps) * low[1].real()));
                }
                const double share = grained(cover, x, y, 9);
                seen = seen.mixed(cloud, static_cast<float>(share));
                hidden = std::max(hidden, share);
            }
            // Nothing is stored where alpha is 0.
            picture.set(x, y, pixel(seen.with_alpha(static_cast<float>(0.02 + 0.98 * hidden))));
        }
    return picture;
}

const Brush sky("sky", paint_sky);

}
