#include "Platform/Core/format.h"
#include "Tools/Art/Brushes/portrait/bust.h"
#include "Tools/Art/Solids/hand.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/Solids/prints.h"

void Bust::_held() {
    constexpr const char* TRADES = "Tools/Art/Models/trades.json";
    if (!_row.has("shows"))
        return;
    const Value& thing = _materials.json(TRADES)[_row["shows"].text()];
    if (thing.is_null())
        throw Fault(worded("nobody shows \"%s\"", _row["shows"].text()));
    const float side = _number("hand", _row["turn"].real(16) > 0 ? -1 : 1);
    const float lean = static_cast<float>(thing["lean"].real(12)) * 3.14159f / 180;
    const Spot3 up = unit({side * std::sin(lean), std::cos(lean), 0.12f}), right = unit(cross(up, {0, 0, 1}));
    Hand hand;
    hand.bar = {{side * 8.5f, -24.6f, 17}, {right * side, up, cross(right, up)}};
    hand.radius = static_cast<float>(thing["radius"].real(1.4));
    hand.wrist = {5.5f, -4.5f, -5.5f};
    hand.elbow = {side * 25, -52, 4};
    hand.bare = "#" + _skin_colour().hex();
    hand.sleeve = _solids.stuff(_row["coat"][1].text("khaki"));
    hand.sleeve.shine *= 0.4f;
    hand.sleeve.print = prints::worn();
    hold(_solids, hand, _materials);
    _solids.stand({hand.bar.place, {right, up, cross(right, up)}});
    build_parts(_solids, thing["parts"], thing["stuffs"]);
}
