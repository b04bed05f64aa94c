#include "Tools/Art/Brushes/figure/tailor.h"

#include "Tools/Art/Solids/prints.h"

namespace {

// Where a collar begins, and how wide it is open there.
constexpr float NECK = 55, OPEN = 6.4f;

struct Cut {
    std::string_view kind;
    // Down to here it is open; so wide are its lapels there where they are widest.
    float opens, lapel;
    // How far beside its middle it closes, and where its buttons are: the highest, how far apart, how many.
    float closes;
    float buttons, apart;
    int count;
    // Upper edges of its pockets, on the breast and beside the hips.
    float breast_pocket, hip_pocket;
};
constexpr float NO_POCKET = 999;
constexpr Cut CUTS[] = {
    {"jacket", 40, 5, 0, 34, 11, 3, 37, NO_POCKET},
    {"quilted", 42, 5.4f, 0, 36, 11, 4, NO_POCKET, -2},
    {"greatcoat", 43, 6.4f, 6.4f, 38, 11, 5, NO_POCKET, -6},
    {"gown", 30, 4.8f, 0, 25, 12, 5, 36, -4},
    {"stethoscope", 30, 4.8f, 0, 25, 12, 5, 36, -4},
    {"zipped", 51, 0, 0, 0, 0, 0, 37, -1},
    {"suit", 22, 5, 0, 18, 10, 2, 36, -1},
    {"leather_coat", 32, 6.2f, 0, 26, 12, 4, NO_POCKET, -5},
};

void pocket(Spot3 at, float top, float middle, float half, float deep, float seam, Touch& touch) {
    const float x = std::abs(at.x - middle), y = top - at.y;
    if (x > half || y < 0 || y > deep)
        return;
    if (y < seam * 1.1f)
        touch.light -= 0.4f;
    else if (x > half - seam * 0.9f || y > deep - seam * 0.9f)
        touch.light -= 0.2f;
}

}

Print tailor::sewn(const Value& coat, const Solids& solids, float seam) {
    const std::string_view kind = coat[0].view();
    const auto colour = [&](size_t index, std::string_view otherwise) {
        return solids.stuff(coat[index].text(otherwise)).colour;
    };
    const std::string cloth = coat[1].text("khaki");
    const Colour second = colour(2, cloth);
    if (kind == "striped")
        return [second](Spot3 at, Touch& touch) {
            if (at.y - 4.4f * std::floor(at.y / 4.4f) < 1.8f)
                touch.colour = second;
        };
    if (kind == "sweater")
        return prints::knitted(4.2f);
    const auto* known = std::ranges::find(CUTS, kind, &Cut::kind);
    if (known == std::end(CUTS))
        return nullptr;
    const Colour buttons = colour(3, "brass"),
                 tie = coat[3].view() == coat[2].view() ? colour(4, "red_cloth") : buttons;
    const bool is_suit = kind == "suit", is_quilted = kind == "quilted";
    return [=, cut = *known](Spot3 at, Touch& touch) {
        if (is_quilted) {
            touch.light += at.x - 4.8f * std::floor(at.x / 4.8f) < seam ? -0.3f : 0.05f;
        }
        if (at.z < 0)
            return;
        const float x = std::abs(at.x), high = (at.y - cut.opens) / (NECK - cut.opens);
        if (high > 0) {
            const float opening = OPEN * high;
            if (x < opening) {
                touch.colour = is_suit && x < 1.5f ? tie : second;
                // In the coat's shadow.
                touch.light -= x > opening - seam * 0.9f ? 0.3f : 0;
                return;
            }
            // Widest where the collar meets it.
            const float out = x - opening, wide = cut.lapel * (high < 0.62f ? 0.35f + high : 1.05f);
            if (out < wide) {
                // Of fur.
                if (is_quilted)
                    touch.colour = second;
                touch.light += out > wide - seam                                        ? -0.42f
                               : std::abs(high - 0.62f) * (NECK - cut.opens) < seam / 2 ? -0.3f
                                                                                        : 0.1f;
                return;
            }
        } else if (std::abs(at.x + cut.closes) < 0.55f * seam) {
            touch.light -= 0.4f;
        }
        for (int i = 0; i < cut.count; i++) {
            const float y = at.y - cut.buttons + cut.apart * static_cast<float>(i);
            const float from = cut.closes > 0 ? x - cut.closes + 2 : at.x - 1.8f;
            if (std::abs(y) < 0.95f && std::abs(from) < 0.95f) {
                touch.colour = buttons;
                touch.light += 0.1f;
            }
        }
        pocket(at, cut.breast_pocket, 8.6f, 3.6f, 8, seam, touch);
        pocket(at, cut.hip_pocket, 9.6f, 4.6f, 11, seam, touch);
        pocket(at, cut.hip_pocket, -9.6f, 4.6f, 11, seam, touch);
    };
}
