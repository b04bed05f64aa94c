#include "Platform/Device/context.h"

#include <SDL2/SDL.h>

#include <array>
#include <span>

#include "Platform/Core/log.h"
#include "Platform/Device/system_services.h"

namespace {

SDL_GLContext present = nullptr;
// Where unseen windows have their context; they draw into targets.
SDL_Window* hidden = nullptr;
bool failed = false;
thread_local bool has_other = false;

struct Dialect {
    int profile;
    int major;
    int minor;
};
constexpr Dialect FOR_DESKTOPS = {SDL_GL_CONTEXT_PROFILE_CORE, 3, 3};
constexpr Dialect FOR_ALL = {SDL_GL_CONTEXT_PROFILE_ES, 3, 0};

SDL_Window* open(const char* title, int width, int height, uint32_t flags, std::span<const Dialect> dialects) {
    for (const Dialect& dialect : dialects) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, dialect.profile);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, dialect.major);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, dialect.minor);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        SDL_Window* window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                              flags | SDL_WINDOW_OPENGL);
        if (!window)
            continue;
        if (!present) {
            present = SDL_GL_CreateContext(window);
            // Held once more than by the windows, or the driver would go with the last of them.
            if (present)
                SDL_GL_LoadLibrary(nullptr);
        }
        if (present && context::use(window))
            return window;
        SDL_DestroyWindow(window);
    }
    return nullptr;
}

}

bool context::start_video() {
    // Mouse and fingers are told apart; neither imitates the other.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    return SDL_WasInit(SDL_INIT_VIDEO) || SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
}

SDL_Window* context::open_window(const std::string& title, int width, int height, uint32_t flags) {
    if (!start_video())
        return nullptr;
    // Without a display the library draws unseen, which only tests ask for.
    if (!system_services::has_display() && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) {
        SDL_SetError("there is no display");
        return nullptr;
    }
    return open(title.c_str(), width, height, flags, std::array{FOR_DESKTOPS, FOR_ALL});
}

bool context::use(SDL_Window* window) {
    return SDL_GL_MakeCurrent(window, present) == 0;
}

void context::leave() {
    SDL_GL_MakeCurrent(nullptr, nullptr);
}

bool context::use_any() {
    if (has_other || SDL_GL_GetCurrentContext())
        return true;
    if (hidden)
        return use(hidden);
    if (failed)
        return false;
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    // The stricter dialect first: what works here works on phones.
    if (start_video())
        hidden = open("", 16, 16, SDL_WINDOW_HIDDEN, std::array{FOR_ALL, FOR_DESKTOPS});
    failed = !hidden;
    if (failed)
        tell(std::string("no graphics without a display: ") + SDL_GetError());
    return !failed;
}

void context::keep() {
    has_other = true;
}
