/*
 * Supplies the operating system's pictures and makes its tiles move. A tile's button loses its own
 * look, and its picture answers the pointer instead by changing size and brightness. Page buttons
 * get their limits from a small theme, from which a single button can be freed.
 */
#include "Systems/Landscape/vovezev_os.h"

#include <algorithm>

#include "Platform/Core/format.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/button.h"
#include "Systems/UI/safe_layout.h"

namespace {

struct Weather {
    std::string_view kind;
    std::string_view word;
};
constexpr Weather WEATHER[] = {
    {"clear", "Ясно"}, {"overcast", "Пасмурно"}, {"fog", "Туман"}, {"rain", "Дождь"}, {"snow", "Снег"}};

// Size and tint change together. A light of 1 shows the picture as drawn; above that, like the
// 1.25 under the pointer, it gets brighter.
void grow(Art& picture, double size, float light) {
    picture.tween()
        .to(&picture, Control::SCALE, Point{size, size}, 0.12, Curve::back_out)
        .with()
        .to(&picture, Control::TINT, Colour{light, light, light}, 0.12);
}

}

Picture VovezevOS::wallpaper() {
    const Picture whole = Picture::load("Data/Art/Retro/ui/os/wallpaper.png");
    const Size size = whole.size();
    // On phones a picture of 1000 by 500 would be cut to 720 by 380, starting at (130, 100).
    return safe_layout::phone() ? whole.part({0.13 * size.x, 0.2 * size.y, 0.72 * size.x, 0.76 * size.y}) : whole;
}

Picture VovezevOS::icon(std::string_view app) {
    const std::string path = worded("Data/Art/Retro/ui/os/app_%s.png", app);
    // Asked first, so that an app without a picture gives an empty one and no load is tried.
    return Picture::exists(path) ? Picture::load(path) : Picture();
}

std::string_view VovezevOS::weather_word(std::string_view kind) {
    const auto* found = std::ranges::find(WEATHER, kind, &Weather::kind);
    return found == std::end(WEATHER) ? std::string_view() : found->word;
}

void VovezevOS::style_tile(Button& tile, Art& picture) {
    // Each state is overridden by itself; one left out would still take its look from the theme.
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled", "focus"})
        tile.override(state, Style(std::make_shared<EmptyStyle>()));
    tile.hover_changed.connect(&picture, [&picture](bool over) { grow(picture, over ? 1.14 : 1, over ? 1.25f : 1); });
    tile.went_down.connect(&picture, [&picture] { grow(picture, 0.92, 1); });
    tile.went_up.connect(&picture, [&picture] { grow(picture, 1, 1); });
}

void VovezevOS::deal_tiles(const std::vector<std::pair<Control*, Control*>>& tiles) {
    constexpr double NEXT = 0.012, TIME = 0.16, SMALL = 0.7;
    double wait = 0;
    for (const auto& [tile, picture] : tiles) {
        // Hidden and made small before the wait, or the tile would be seen whole until its turn.
        tile->set_opacity(0);
        picture->set_scale({SMALL, SMALL});
        tile->tween().wait(wait).to(tile, Control::OPACITY, 1.0, TIME);
        picture->tween().wait(wait).to(picture, Control::SCALE, Point{1, 1}, TIME, Curve::quad_out);
        // The 20th tile waits 19 times 0.012 s, which is 0.228 s, and has fully appeared after
        // 0.388 s.
        wait += NEXT;
    }
}

std::shared_ptr<Theme> VovezevOS::page_theme() {
    auto theme = std::make_shared<Theme>();
    theme->set("Button", "most_width", 420.0);
    theme->set("Button", "least_width", 220.0);
    theme->set("Button", "around_caption", 56.0);
    // With the gap to the next one this is a fingertip.
    if (safe_layout::phone())
        theme->set("Button", "least_height", 63.0);
    return theme;
}

void VovezevOS::keep_wide(Button& button) {
    // Lifts the 420 of page_theme for this one button; 0 sets no limit.
    button.override("most_width", 0.0);
}
