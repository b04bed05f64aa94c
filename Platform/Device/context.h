// context.h
// The one graphics context of the process, so that pictures outlive the window they were first drawn in. It is never
// given back: what lives as long as the program still holds parts of it at the end. For this folder only.
#pragma once
#include <cstdint>
#include <string>

struct SDL_Window;

namespace context {

bool start_video();
// A window that shows what the context draws; null, with SDL's reason, when there is no display or no fitting driver.
SDL_Window* open_window(const std::string& title, int width, int height, uint32_t flags);
// Makes it the present one for a window, or for none.
bool use(SDL_Window* window);
void leave();
// Keeps the present one, or makes one without a display. So a program opens its window before it draws anything.
bool use_any();
// The present thread has another one, for good.
void keep();

}
