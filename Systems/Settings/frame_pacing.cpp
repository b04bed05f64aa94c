#include "Systems/Settings/frame_pacing.h"

#include <cmath>

#include "Platform/Device/phone.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/timer.h"
#include "Platform/Scene/tree.h"

namespace {

constexpr const char* NAME = "FramePacing";

}

frame_pacing::frame_pacing(int limit, bool vsync) : _limit(limit), _vsync(vsync) {
    set_name(NAME);
}

void frame_pacing::install(int limit, bool vsync) {
    if (auto* standing = tree().root().child<frame_pacing>(NAME))
        standing->_configure(limit, vsync);
    else
        tree().root().add<frame_pacing>(limit, vsync);
}

int frame_pacing::cap(int limit, bool vsync, bool phone, double screen_rate) {
    constexpr double ALIKE = 1;
    return phone && vsync && std::abs(screen_rate - limit) <= ALIKE ? 0 : limit;
}

void frame_pacing::assemble() {
    _configure(_limit, _vsync);
    // The window may have moved to another screen.
    every(1, [this] { _match(); });
    // A phone forgets the rate while the game is away.
    tree().noticed.connect(this, [this](Notice notice) {
        if (notice == Notice::resumed || notice == Notice::focus_gained)
            _ask();
    });
}

void frame_pacing::_configure(int limit, bool vsync) {
    _limit = limit;
    _vsync = vsync;
    _ask();
    _match();
}

void frame_pacing::_match() {
    if (WindowSurface* window = WindowSurface::current())
        window->set_frame_cap(cap(_limit, _vsync, system_services::is_phone(), window->window().screen().refresh_rate));
}

void frame_pacing::_ask() {
    if (Phone* device = phone())
        device->ask_frame_rate(_limit);
}
