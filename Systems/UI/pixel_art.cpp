#include "Systems/UI/pixel_art.h"

#include <cmath>

pixel_art::pixel_art(Picture picture, Fit fit) : Art(std::move(picture), fit), _covers(fit == Fit::cover) {
    set_material(even_pixels());
}

void pixel_art::draw(Canvas& canvas) {
    // Nobody sees that so much of the room stays free, or that it is filled by a hair too little.
    constexpr double TOLERANCE = 0.02;
    const Size own = shown().size(), room = size();
    const double pixel = canvas.pixel();
    if (own.x <= 0 || own.y <= 0 || pixel <= 0)
        return;
    const double across = room.x * pixel / own.x, down = room.y * pixel / own.y;
    const double whole =
        _covers ? std::ceil(std::max(across, down) - TOLERANCE) : std::floor(std::min(across, down) + TOLERANCE);
    if (whole < 1)
        return Art::draw(canvas);
    const Size drawn = own * (whole / pixel);
    const auto to_pixel = [pixel](double place) { return std::round(place * pixel) / pixel; };
    canvas.clip(inside());
    canvas.picture(shown(),
                   {to_pixel((room.x - drawn.x) / 2), to_pixel((room.y - drawn.y) * (_covers ? _cut_above : 0.5)),
                    drawn.x, drawn.y},
                   {.hard = true});
}

const Material& even_pixels() {
    static const Material material("even_pixels");
    return material;
}

Held<Art> even_art(Picture picture) {
    auto art = make<Art>(std::move(picture));
    art->set_material(even_pixels());
    return art;
}
