#include "Systems/Settings/display_settings.h"

#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Device/phone.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/surface.h"
#include "Systems/Settings/desktop_window.h"
#include "Systems/Settings/frame_pacing.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/fps_counter.h"
#include "Systems/UI/picture_adjust.h"
#include "Systems/UI/ping_counter.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

namespace {

// So much of the screen a window leaves free: across, down.
constexpr Size MARGINS{40, 80};
constexpr double CLOSE = 0.001;

double whole_lines(double lines) {
    return std::max(1.0, lines);
}

void keep_pace() {
    const bool vsync = runtime_settings::setting("vsync").boolean();
    if (Window& window = WindowSurface::current()->window(); !window.is_unseen())
        window.set_vsync(vsync);
    frame_pacing::install(static_cast<int>(runtime_settings::setting("fps_limit").whole()), vsync);
}

}

void runtime_settings::apply() {
    WindowSurface* root = WindowSurface::current();
    // First of all who hear: whatever else changes with the letters' size is laid out after them.
    if (root && !changed().has(root)) {
        hear(root, About::text, [](WindowSurface*) { text_scale::refresh_preferences(); });
        hear(root, About::frames, [](WindowSurface*) { keep_pace(); });
        changed().connect(root, [root](const std::string& key) {
            // The player may have dragged the window to a size of his own.
            if (key == "ui_scale")
                fit_stretch(root->window());
            else if (about(key) == About::window)
                apply_window(root->window());
        });
    }
    text_scale::install();
    if (!root)
        return;
    // Whoever asks may stand in the middle of being built.
    root->defer([] {
        fps_counter::install();
        ping_counter::install();
        picture_adjust::install();
        keep_pace();
        if (key_bindings::enabled())
            desktop_window::install();
    });
}

const std::array<int, 3>& runtime_settings::line_options() {
    static constexpr std::array PC_LINES = {360, 540, 1080}, PHONE_LINES = {300, 450, 600};
    return key_bindings::enabled() ? PC_LINES : PHONE_LINES;
}

int runtime_settings::render_detail() {
    return static_cast<int>(setting("render_detail").whole(key_bindings::enabled() ? 2 : 0));
}

int runtime_settings::render_lines() {
    return line_options()[static_cast<size_t>(render_detail())];
}

std::string runtime_settings::line_caption(int lines) {
    return worded("%d × %d", static_cast<int>(std::lround(lines * 16 / 9.0)), lines);
}

int runtime_settings::ui_scale_index() {
    return static_cast<int>(setting("ui_scale").whole());
}

Size runtime_settings::window_size() {
    return WINDOW_SIZES[static_cast<size_t>(setting("window_size").whole())];
}

bool runtime_settings::fullscreen() {
    return setting("fullscreen").boolean();
}

double runtime_settings::pc_scale(Size window) {
    const double lines = whole_lines(window.y), shrunk = lines / PC_CANVAS.y;
    const double chosen = UI_SCALES[static_cast<size_t>(ui_scale_index())];
    if (chosen == 0 && lines >= PC_CANVAS.y)
        return std::max(1.0, std::min(std::round(shrunk), std::floor(lines / MIN_CANVAS_LINES)));
    if (chosen == 0 || lines < MIN_CANVAS_LINES)
        return shrunk;
    return std::min(chosen, std::max(1.0, lines / MIN_CANVAS_LINES));
}

Size runtime_settings::pc_canvas(Size window) {
    const double lines = whole_lines(window.y), scale = pc_scale(window);
    if (lines < PC_CANVAS.y && std::abs(scale - lines / PC_CANVAS.y) < CLOSE)
        return PC_CANVAS;
    const auto units = [scale](double pixels) { return std::max(1.0, std::floor(pixels / scale + CLOSE)); };
    return {units(window.x), units(lines)};
}

void runtime_settings::fit_stretch(Window& window) {
    if (!key_bindings::enabled())
        return;
    const double scale = pc_scale(window.pixels());
    Stretch stretch = window.stretch();
    stretch.canvas = pc_canvas(window.pixels());
    stretch.whole = scale >= 1 && std::abs(scale - std::round(scale)) < CLOSE;
    window.set_stretch(stretch);
}

void runtime_settings::apply_window(Window& window) {
    if (!key_bindings::enabled())
        return;
    fit_stretch(window);
    if (window.is_unseen())
        return;
    const bool full = window.mode() != WindowMode::windowed;
    if (full == fullscreen() && (full || window.pixels() == window_size()))
        return;
    if (fullscreen()) {
        // Where nothing manages windows, the mode alone leaves the window as large as it was.
        window.resize(window.screen().size);
        window.set_place({0, 0});
        return window.set_mode(WindowMode::full_screen);
    }
    window.set_mode(WindowMode::windowed);
    const Rect usable = window.screen().usable;
    const Size wanted = window_size(), room = usable.size() - MARGINS;
    const Size size{std::min(wanted.x, room.x), std::min(wanted.y, room.y)};
    const Point free = (usable.size() - size) / 2;
    window.resize(size);
    window.set_place(usable.place() + Point{std::floor(free.x), std::floor(free.y)});
    fit_stretch(window);
}

void runtime_settings::bind_landscape() {
    WindowSurface* root = WindowSurface::current();
    if (!root)
        return;
    root->window().set_stretch({.canvas = BASE_CANVAS});
    apply_window(root->window());
    root->window_resized.cut(root);
    root->window_resized.connect(root, [root] {
        enforce_landscape(root->window());
        // Other pixels may leave the units as they were.
        safe_layout::refresh();
    });
    enforce_landscape(root->window());
}

void runtime_settings::enforce_landscape(Window& window) {
    if (Phone* device = phone(); device && system_services::is_phone())
        device->keep_landscape(true);
    fit_stretch(window);
    Stretch stretch = window.stretch();
    stretch.expand = window.pixels().x >= window.pixels().y;
    window.set_stretch(stretch);
}
