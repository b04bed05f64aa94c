/*
 * Plays sounds through three placed players in turn, so that a new one takes only the player used
 * three calls before, with the pitch varied a little.
 */
#include "Systems/Retro/Preview/retro_voice.h"

#include "Systems/Retro/Place/retro_assets.h"

void retro_voice::assemble() {
    for (PlacedPlayer*& player : _players) {
        player = add<PlacedPlayer>();
        player->set_bus("SFX");
        player->unit = 6;
        player->range = 45;
    }
}

void retro_voice::say(std::string_view file, double pitch) {
    PlacedPlayer& player = *_players[_next++ % _players.size()];
    player.set_sound(Sound::load(RetroAssets::sound(std::string(file))));
    player.set_pitch(pitch * _random.real(0.92, 1.08));
    player.play();
}
