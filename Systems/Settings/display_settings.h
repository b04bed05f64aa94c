// display_settings.h
// The stored preferences become the state of the running program: the canvas that the interface is laid out on, the
// window, and the frames a second.
//
// Phones keep a canvas of 1600 × 900 that grows along the longer side. With desktop controls it follows the window and
// the interface scale that the player chose.
#pragma once
#include <array>
#include <string>

#include "Platform/Device/window.h"

namespace runtime_settings {

constexpr Size PC_CANVAS{1920, 1080};
constexpr Size BASE_CANVAS{1600, 900};
// No interface scale makes the canvas lower than this.
constexpr double MIN_CANVAS_LINES = 900;
// 0 chooses by itself.
inline constexpr std::array UI_SCALES = {0.0, 1.0, 1.25, 1.5, 1.75, 2.0};
inline constexpr std::array UI_SCALE_NAMES = {"Авто", "100 %", "125 %", "150 %", "175 %", "200 %"};
inline constexpr std::array<Size, 5> WINDOW_SIZES = {
    {{1280, 720}, {1600, 900}, {1920, 1080}, {2560, 1440}, {3840, 2160}}};

// Lines that the 3D view has, by `render_detail`.
inline constexpr std::array LINE_NAMES = {"Крупный пиксель", "Средний пиксель", "Мелкий пиксель"};
const std::array<int, 3>& line_options();
int render_detail();
int render_lines();
// "640 × 360"
std::string line_caption(int lines);

// Everything that is stored, now and whenever it changes.
void apply();

int ui_scale_index();
Size window_size();
bool fullscreen();

// For a window of that many pixels: pixels in a unit, and the canvas in units.
double pc_scale(Size window);
Size pc_canvas(Size window);

// With desktop controls only.
void fit_stretch(Window& window);
void apply_window(Window& window);

// Gives the window its canvas and keeps it in landscape, now and whenever its size changes.
void bind_landscape();
void enforce_landscape(Window& window);

}
