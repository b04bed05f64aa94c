#include "Platform/Device/graphics_beside.h"

#include <SDL2/SDL.h>

#include <condition_variable>
#include <mutex>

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
