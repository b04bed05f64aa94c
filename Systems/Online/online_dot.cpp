#include "Systems/Online/online_dot.h"

namespace {

constexpr Size LEAST{14, 18};
constexpr double HALOS[] = {7, 5.5, 4};
constexpr double DOT = 3;
constexpr Colour GLOW{0.12f, 1, 0.24f, 0.12f};
constexpr Colour LIT = rgb(0x66ff70), DARK = rgb(0x737865);

}

online_dot::online_dot(bool online) : _online(online) {
    set_pointer(Pointer::ignores);
    set_least(LEAST);
}

void online_dot::set_online(bool online) {
    if (online == _online)
        return;
    _online = online;
    redraw();
}

void online_dot::draw(Canvas& canvas) {
    if (_online)
        for (const double radius : HALOS)
            canvas.disc(inside().center(), radius, GLOW);
    canvas.disc(inside().center(), DOT, _online ? LIT : DARK);
}
