#include "Platform/Device/phone.h"

#include <SDL2/SDL.h>

#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Device/window.h"

namespace {

Phone* known_phone = nullptr;

}

Phone* phone() {
#ifdef DEBUG_BUILD
    static PretendedPhone pretended;
    // The program then begins anew as on a desktop.
    pretended.restarts = false;
    if (!known_phone && system_services::has_argument("phone"))
        return &pretended;
#endif
    return known_phone;
}

void set_phone(Phone* phone) {
    known_phone = phone;
}

void PretendedPhone::request_notifications() {
    asked.push_back("request_notifications");
}

void PretendedPhone::watch_journey(const std::string& address, const std::string& token) {
    asked.push_back(worded("watch_journey %s %s", address, token));
    _watching = true;
}

void PretendedPhone::stop_watching() {
    asked.push_back("stop_watching");
    _watching = false;
}

bool PretendedPhone::restart_app() {
    asked.push_back("restart_app");
    return restarts;
}

void PretendedPhone::vibrate(int milliseconds) {
    asked.push_back(worded("vibrate %d", milliseconds));
}

void PretendedPhone::to_background() {
    asked.push_back("to_background");
}

void PretendedPhone::keep_landscape(bool landscape) {
    asked.push_back(landscape ? "keep_landscape" : "turn_freely");
}

void PretendedPhone::ask_frame_rate(int rate) {
    asked.push_back(worded("ask_frame_rate %d", rate));
}

void PretendedPhone::describe(Screen& screen) {
    screen.dots_per_inch = 400;
    // While one types, its keyboard covers half of the glass.
    if (SDL_GetKeyboardFocus() && SDL_IsTextInputActive())
        screen.keyboard_height = screen.size.y / 2;
}
