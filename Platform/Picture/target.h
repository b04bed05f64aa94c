// target.h
// A picture that is drawn into instead of loaded: sub-views, and whatever is drawn once and shown often.
#pragma once
#include <memory>

#include "Platform/Picture/picture.h"

class Target {
public:
    // In pixels. 3D views want a depth buffer.
    explicit Target(int width, int height, bool with_depth = false);
    ~Target();
    Target(Target&&) noexcept;
    Target& operator=(Target&&) noexcept;

    int width() const;
    int height() const;
    // Keeps nothing of what was drawn.
    void resize(int width, int height);

    // What was drawn last, to draw it elsewhere; follows the target.
    const Picture& picture() const;
    // What was drawn last, read back.
    Image image() const;

    // Makes it the one that OpenGL draws into. False without a graphics context. Its first row is the upper one, so a
    // 3D view turns its picture upside down in the projection. Colours stand multiplied by alpha.
    bool bind();

private:
    struct State;
    std::unique_ptr<State> _state;
};
