#include "Systems/Retro/Rooms/retro_hum.h"

#include "Platform/Sound/placed_player.h"
#include "Systems/Retro/Place/retro_assets.h"

void add_hum(Thing& parent, std::string_view file, Point3 place, double level, double range) {
    const std::string path = RetroAssets::sound(file);
    if (path.empty())
        return;
    auto* sound = parent.add<PlacedPlayer>(Sound::load(path), "Ambience", place);
    sound->range = range;
    sound->set_level(level);
    sound->set_loops(true);
    sound->play();
}
