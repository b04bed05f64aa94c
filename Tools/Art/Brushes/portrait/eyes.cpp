#include "Tools/Art/Brushes/portrait/bust.h"

// A ball in a lid of its own: two arcs cut the opening, and the lid throws its shadow by itself.
void Bust::_eyes() {
    _solids.stand(_head);
    const Colour iris = Colour::from_hex(_row["eyes"].text("#5f7f86")), skin = _skin_colour();
    const float tired = _number("tired"), angry = _number("angry"), smile = std::max(0.0f, _number("smile")),
                look = _number("look"), large = _woman ? 1.2f : 1, turn = _number("turn", 16) / 45;
    for (const float side : {1.0f, -1.0f}) {
        const Spot3 middle = {side * 3.2f * _wide, 0, 6.5f};
        const Print ball = [=](Spot3 at, Touch& touch) {
            // Eyes look past the viewer a little less than the head does.
            const float x = at.x - middle.x + 0.6f * turn - 0.5f * look, y = at.y - middle.y - 0.04f,
                        away = std::sqrt(x * x + y * y);
            touch.colour = away < 0.3f    ? rgb(0x14100e)
                           : away < 0.54f ? iris
                           : away < 0.7f  ? iris.darkened(0.5f)
                                          : rgb(0xe6dccb);
            if (x > -0.42f && x < -0.12f && y > 0.1f && y < 0.4f)
                touch.colour = rgb(0xfffdf4);
        };
        _solids.of(Stuff{.colour = rgb(0xe6dccb), .print = ball, .tender = 0.55f});
        _solids.ball(middle, {1.42f, 1.42f, 1.42f}, 40);

        // From the inner corner, -1, to the outer one.
        constexpr float HALF = 1.5f;
        const auto upper = [=](float x) {
            return ((0.5f - 0.16f * tired) * large - 0.2f * angry * (x < 0 ? -x : 0) * 2) *
                       std::sqrt(std::max(0.0f, 1 - x * x)) +
                   0.08f * x;
        };
        const auto lower = [=](float x) { return -(0.38f - 0.16f * smile) * large * (1 - x * x) + 0.08f * x; };
        _solids.of(Stuff{.colour = skin, .shine = 0.1f, .tender = 0.45f});
        const size_t first = _solids.triangles.size();
        const Spot3 lid = {1.78f, 1.55f, 1.6f};
        _solids.ball(middle, lid, 90);
        _solids.carve(first, [=](Spot3 at) {
            const float x = (at.x - middle.x) * side / HALF, y = at.y - middle.y;
            return at.z > middle.z && std::abs(x) < 1 && y < upper(x) && y > lower(x);
        });
        const auto on_lid = [=](float x, float y) {
            const float across = x * HALF / lid.x, up = y / lid.y;
            return middle + Spot3{side * x * HALF, y, lid.z * std::sqrt(std::max(0.0f, 1 - across * across - up * up))};
        };
        std::vector<Ring> lashes;
        for (int i = 0; i <= 12; i++) {
            const float x = -0.98f + 2.06f * static_cast<float>(i) / 12;
            lashes.push_back({on_lid(x, x < 1 ? upper(x) : 0.08f), _woman ? 0.15f : 0.11f});
        }
        _solids.of(Stuff{.colour = rgb(0x22150f), .wins = true});
        _solids.tube(lashes, {}, 8, 0.2f);
    }
}
