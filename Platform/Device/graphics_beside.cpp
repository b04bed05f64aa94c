#include "Platform/Device/graphics_beside.h"

#include <SDL2/SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <array>
#include <condition_variable>
#include <mutex>
#include <string_view>

#include "Platform/Core/log.h"
#include "Platform/Device/context.h"

namespace {

struct Turns {
    std::mutex mutex;
    std::condition_variable changed;
    int windows = 0, given = 0;

    // Never destroyed: at the end of the program the threads go on waiting for one.
    static Turns& all() {
        static auto* turns = new Turns;
        return *turns;
    }
    void count(int& what, int more) {
        const std::lock_guard lock(mutex);
        what += more;
        changed.notify_all();
    }
};

// Mesa's driver without a card looks through what all contexts of a connection to the display are drawing. In Debian 12
// it does so while other threads free that, and the program dies: each thread needs a connection of its own.
bool looks_at_other_threads() {
    const auto* driver = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return driver && std::string_view(driver).starts_with("llvmpipe");
}

// SDL has the window's alone. Without an X server there is one more, always the same.
void* connect() {
    static void* const library = SDL_LoadObject("libX11.so.6");
    static const auto open =
        reinterpret_cast<void* (*)(const char*)>(library ? SDL_LoadFunction(library, "XOpenDisplay") : nullptr);
    void* const display = open ? open(nullptr) : nullptr;
    void* const connection =
        eglGetPlatformDisplayEXT(display ? EGL_PLATFORM_X11_EXT : EGL_PLATFORM_SURFACELESS_MESA, display, nullptr);
    return eglInitialize(connection, nullptr, nullptr) ? connection : nullptr;
}

bool use_connection(void* connection) {
    // Only in the window's dialect it finds the same shaders on disk.
    int profile = 0;
    SDL_GL_GetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, &profile);
    const bool on_desktop = profile != SDL_GL_CONTEXT_PROFILE_ES;
    const std::array wanted{EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, on_desktop ? 3 : 0, EGL_NONE};
    eglBindAPI(on_desktop ? EGL_OPENGL_API : EGL_OPENGL_ES_API);
    void* const made = eglCreateContext(connection, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, wanted.data());
    return made && eglMakeCurrent(connection, EGL_NO_SURFACE, EGL_NO_SURFACE, made);
}

}

GraphicsBeside::Turn::Turn() {
    Turns& turns = Turns::all();
    std::unique_lock lock(turns.mutex);
    turns.changed.wait(lock, [&] { return turns.windows > 0; });
    turns.given++;
}

GraphicsBeside::Turn::~Turn() {
    Turns::all().count(Turns::all().given, -1);
}

void GraphicsBeside::window_opens() {
    Turns::all().count(Turns::all().windows, 1);
}

void GraphicsBeside::window_closes() {
    Turns& turns = Turns::all();
    std::unique_lock lock(turns.mutex);
    if (--turns.windows == 0)
        turns.changed.wait(lock, [&] { return turns.given == 0; });
}

std::vector<GraphicsBeside> GraphicsBeside::open(size_t count) {
    std::vector<GraphicsBeside> all;
    while (context::use_any() && all.size() < count) {
        GraphicsBeside made;
        if (looks_at_other_threads())
            made._connection = connect();
        else
            made._window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_HIDDEN | SDL_WINDOW_OPENGL);
        if (made == GraphicsBeside() || (!all.empty() && made == all.back()))
            break;
        all.push_back(made);
    }
    return all;
}

bool GraphicsBeside::use() const {
    // The library makes them one by one, in the dialect that was last asked for: that of the first one.
    static std::mutex guard;
    const std::lock_guard lock(guard);
    const bool works = _window ? SDL_GL_CreateContext(_window) != nullptr : use_connection(_connection);
    if (works)
        context::keep();
    else
        tell("no graphics beside the frames: " + (_window ? SDL_GetError() : "error " + std::to_string(eglGetError())));
    return works;
}
