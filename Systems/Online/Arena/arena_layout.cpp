#include "Systems/Online/Arena/arena_layout.h"

#include "Systems/Audio/game_audio.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/pixel_art.h"

namespace {

constexpr Colour NIGHT{0.02f, 0.02f, 0.02f};

}

void arena_layout::play(std::string_view sound, double level) {
    if (game_audio* audio = game_audio::current())
        audio->play(sound, level);
}

Art* arena_layout::backdrop(Control& window, float darkness) {
    window.add<Shade>(NIGHT)->fill_parent();
    auto* picture = window.add<pixel_art>(Picture(), Art::Fit::cover);
    picture->set_needs_room(false);
    picture->fill_parent();
    window.add<Shade>(NIGHT.with_alpha(darkness))->fill_parent();
    return picture;
}

Art* arena_layout::picture(Control& parent, const std::string& path, double side) {
    Art* art = parent.add(even_art(community_layout::load(path)));
    art->set_needs_room(false);
    art->set_least(side, side);
    art->set_fill(Fill::center, Fill::center);
    return art;
}
