#include "Systems/UI/ping_counter.h"

#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/art.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int CELLS = 8;
// "o" is the rim, "+" the light.
constexpr const char* LAMP[CELLS] = {"..oooo..", ".o####o.", "o#++###o", "o#+####o",
                                     "o######o", "o######o", ".o####o.", "..oooo.."};
constexpr Colour RIM{0.05f, 0.05f, 0.04f, 0.85f};
constexpr Colour COLOURS[] = {rgb(0x7d7a70), rgb(0x62c35a), rgb(0xf0a032), rgb(0xe0483c)};

void draw_lamp(Canvas& canvas, Size room, const Colour& colour) {
    // Its cells are whole pixels of the window, a little larger than the room if need be.
    const double unit = canvas.pixel(), cell = std::max(1.0, std::floor(room.x / CELLS * unit + 0.25)) / unit;
    const Point rest = (room - Point{CELLS * cell, CELLS * cell}) / 2;
    const Point corner{std::round(rest.x * unit) / unit, std::round(rest.y * unit) / unit};
    for (int y = 0; y < CELLS; y++)
        for (int x = 0; x < CELLS; x++)
            if (const char sign = LAMP[y][x]; sign != '.')
                canvas.rect({corner + Point{x * cell, y * cell}, {cell, cell}}, sign == 'o'   ? RIM
                                                                                : sign == '+' ? colour.lightened(0.45f)
                                                                                              : colour);
}

}

ping_counter::ping_counter() : corner_counter("show_ping", "ping") {
    _lamp = plate->add<Drawing>([this](Canvas& canvas, Size room) { draw_lamp(canvas, room, COLOURS[_state]); });
}

void ping_counter::install() {
    install_counter<ping_counter>("PingCounter");
}

void ping_counter::fit_content(double height) {
    corner_counter::fit_content(height);
    constexpr double LEFT = 8, GAP = 6;
    const double side = std::max(1.0, std::floor(0.78 * height / CELLS)) * CELLS;
    _lamp->put({LEFT, (height - side) / 2, side, side});
    caption->fill_parent({LEFT + side + GAP, 0, 4, 0});
}

ping_counter::State ping_counter::state(int milliseconds, int losses) {
    if (milliseconds < 0)
        return IDLE;
    if (milliseconds >= 250 || losses >= 2)
        return BAD;
    return milliseconds >= 120 || losses == 1 ? SLOW : GOOD;
}

void ping_counter::show(int milliseconds, int losses) {
    caption->set_text(milliseconds < 0 ? "— мс" : worded("%d мс", milliseconds));
    if (const State now = state(milliseconds, losses); now != std::exchange(_state, now))
        redraw();
}

void ping_counter::update(double) {
    constexpr double INTERVAL = 0.5;
    if (Clock::now() < _next)
        return;
    _next = Clock::now() + INTERVAL;
    const auth_service* session = auth_service::live_session();
    if (!session)
        return show(-1, 0);
    const int ping = session->game_ping_ms();
    const bool asks_social = ping < 0 && session->social && session->social->connected();
    show(asks_social ? session->social->ping_ms() : ping, session->game_losses());
}
