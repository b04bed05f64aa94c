/*
 * Turns a wanted size in metres into metres a pixel, and hands the sprite to the scene.
 */
#include "Platform/Space/sprite.h"

#include "Platform/Space/scene.h"

void Sprite::set_height(double metres) {
    // 1.8 metres over 90 pixels make 0.02; an empty picture counts as one pixel high.
    pixel = metres / std::max(picture.size().y, 1.0);
}

void Sprite::set_width(double metres) {
    pixel = metres / std::max(picture.size().x, 1.0);
}

void Sprite::show(space_parts::Scene& scene, const Transform3& to_world) {
    scene.add(*this, to_world);
}
