#include "Tools/Art/Brushes/figure/near_head.h"

#include "Tools/Art/Brushes/portrait/bust.h"

namespace {

// On such a face an eye is three pixels wide: a white, an iris and a brow take one row each.
void add_eyes(Solids& head, const Value& looks) {
    const auto extra = [&](std::string_view name) -> const Value& {
        static const Value none;
        for (const Value& own : looks["extras"].items())
            if (own[0].view() == name)
                return own;
        return none;
    };
    if (!extra("gas_mask").is_null())
        return;
    const Value& glasses = extra("glasses");
    // Behind glass they would fall to pieces.
    const float out = glasses.is_null() ? 8.2f : 9.4f;
    const Colour brow = head.stuff(looks["hair"].text("brown_hair")).colour.darkened(0.3f);
    for (const float side : {1.0f, -1.0f}) {
        if (const Value& patch = extra("eyepatch"); side > 0 && !patch.is_null()) {
            head.of(Stuff{.colour = head.stuff(patch[1].text("black_leather")).colour.darkened(0.45f), .wins = true});
            head.box({3.3f, 0, out + 0.2f}, {1.9f, 1.5f, 0.6f}, 0.4f);
            continue;
        }
        head.of(Stuff{.colour = rgb(0xd8cdb8), .wins = true, .tender = 0.9f});
        head.box({side * 3.3f, -0.1f, out}, {1.5f, 0.5f, 0.6f}, 0.1f);
        head.of(Stuff{.colour = Colour::from_hex(looks["eyes"].text("#5f7f86")).darkened(0.45f), .wins = true});
        head.box({side * 3.2f, -0.1f, out + 0.3f}, {0.55f, 0.55f, 0.5f}, 0.1f);
        if (!glasses.is_null())
            continue;
        head.of(Stuff{.colour = brow, .wins = true, .tender = 0.4f});
        head.box({side * 3.5f, 1.9f, out + 0.2f}, {1.8f, 0.4f, 0.6f}, 0.1f);
    }
    if (glasses.is_null())
        return;
    head.of(Stuff{.colour = head.stuff(glasses[1].text("steel")).colour.darkened(0.35f), .wins = true, .tender = 0.6f});
    head.box({0, 1.4f, out + 0.2f}, {5.6f, 0.4f, 0.5f}, 0.1f);
}

}

Solids near_head(const Value& looks, Materials& materials) {
    constexpr Spot3 CHIN = {0, -7.3f, -0.3f};
    // A little larger than in life, as all heads of the field are.
    constexpr float LARGE = 1.1f;
    Value face = looks;
    for (const char* turned : {"turn", "nod", "tilt"})
        face.set(turned, 0);
    face.set("fine", 0.5);
    Solids portrait(materials), head(materials);
    Bust(portrait, face, materials).build_covered_head();
    add_eyes(portrait, looks);
    Stand place;
    for (Spot3& axis : place.axes)
        axis = axis * LARGE;
    place.place = CHIN * -LARGE;
    head.stand(place).put(portrait);
    return head;
}
