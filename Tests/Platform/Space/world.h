// world.h
// A small 3D view without a display, for tests that look at pixels.
#pragma once
#include <gtest/gtest.h>

#include "Platform/Scene/tree.h"
#include "Platform/Space/model.h"
#include "Platform/Space/space_view.h"
#include "Platform/Space/sprite.h"

constexpr Pixel RED{255, 0, 0, 255}, GREEN{0, 255, 0, 255}, BLUE{0, 0, 255, 255}, WHITE{255, 255, 255, 255},
    BLACK{0, 0, 0, 255};

inline Finish plain(const Colour& colour, bool both_sides = true) {
    return Finish({.tint = colour, .lit = false, .both_sides = both_sides});
}

// Red and green above, blue and white below.
inline Picture four_colours() {
    Image image(2, 2);
    image.set(0, 0, RED);
    image.set(1, 0, GREEN);
    image.set(0, 1, BLUE);
    image.set(1, 1, WHITE);
    return Picture(image);
}

class World : public testing::Test {
protected:
    World() {
        tree.emplace(make<WindowSurface>(Window::unseen({64, 64})));
        WindowSurface::current()->window().set_stretch({.canvas = {64, 64}});
        view = WindowSurface::current()->add<SpaceView>();
        view->fill_parent();
        // One metre is 32 pixels wide, three metres away.
        camera = view->world().add<Camera>(Point3{0, 0, 3});
        camera->angle = 2 * std::atan(1.0 / 3);
        view->set_camera(camera);
        tree->frame();
    }

    std::optional<Tree> tree;
    SpaceView* view = nullptr;
    Camera* camera = nullptr;
};
