// graphics_beside.h
// A graphics context for another thread. It shares nothing with the window's: no picture, no shader.
#pragma once
#include <cstddef>
#include <vector>

struct SDL_Window;

class GraphicsBeside {
public:
    // By the main thread, before any of the others begins. None where there can be no second one, as on phones.
    static std::vector<GraphicsBeside> open(size_t count);
    // By the thread that will draw, once. Then everything that draws works there, with pictures of its own.
    bool use() const;

    // Held by such a thread while it makes its context or draws. Turns are given while a window is open, and the last
    // window to close waits for those that were: then the program may end, and what the driver works with ends first.
    class Turn {
    public:
        Turn();
        ~Turn();
        Turn(const Turn&) = delete;
        Turn& operator=(const Turn&) = delete;
    };
    static void window_opens();
    static void window_closes();

private:
    GraphicsBeside() = default;
    bool operator==(const GraphicsBeside&) const = default;

    // One of them.
    SDL_Window* _window = nullptr;
    void* _connection = nullptr;
};
