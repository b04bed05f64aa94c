#include "Systems/UI/fps_counter.h"

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/UI/ui_theme.h"

fps_counter::fps_counter() : corner_counter("show_fps", "fps") {
    caption->set_align(Align::center);
}

void fps_counter::install() {
    install_counter<fps_counter>("FPSCounter");
}

void fps_counter::begin() {
    _frames = 0;
    _since = Clock::now();
    caption->set_text("— FPS");
}

void fps_counter::update(double) {
    constexpr double INTERVAL = 0.5;
    _frames++;
    const double elapsed = Clock::now() - _since;
    if (elapsed < INTERVAL - HAIR)
        return;
    caption->set_text(worded("%d FPS", rounded(_frames / elapsed)));
    _frames = 0;
    _since += elapsed;
}
