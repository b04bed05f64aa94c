#include "Platform/Device/graphics_beside.h"

#include <SDL2/SDL.h>

#include <mutex>

#include "Platform/Core/log.h"
#include "Platform/Device/context.h"

std::vector<GraphicsBeside> GraphicsBeside::open(size_t count) {
    std::vector<GraphicsBeside> all;
    while (context::use_any() && all.size() < count) {
        SDL_Window* window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_HIDDEN | SDL_WINDOW_OPENGL);
        if (!window)
            break;
        all.push_back(GraphicsBeside(window));
    }
    return all;
}

bool GraphicsBeside::use() const {
    // The library makes them one by one.
    static std::mutex guard;
    const std::lock_guard lock(guard);
    // It speaks the dialect that was last asked for: that of the first one.
    const bool works = SDL_GL_CreateContext(_window) != nullptr;
    if (!works)
        tell(std::string("no graphics beside the frames: ") + SDL_GetError());
    return works;
}
