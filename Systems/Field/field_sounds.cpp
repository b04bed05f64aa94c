#include "Systems/Field/field_sounds.h"

#include "Platform/Core/random.h"
#include "Systems/Audio/field_acoustics.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Audio/profile_sounds.h"
#include "Systems/Field/canvas.h"

void field_sounds::play(std::string_view key, double volume, std::string_view bus) {
    if (game_audio* audio = game_audio::current())
        audio->play(key, volume, 1, bus);
}

void field_sounds::at(std::string_view key, Point offset, double volume) {
    // Ten bites of one pitch are a machine.
    static Random chance = Random::free();
    if (game_audio* audio = game_audio::current())
        audio->play_spatial(key, offset, volume, chance.real(0.92, 1.08));
}

void field_sounds::fall(const Value& enemy, Point offset) {
    const profile_sounds::Cue cue = profile_sounds::death_of(enemy);
    if (game_audio* audio = game_audio::current())
        audio->play_spatial(cue.key, offset, cue.level, cue.pitch);
}

void field_sounds::shot(const canvas& host, const Value& weapon, Point offset) {
    if (game_audio* audio = game_audio::current())
        audio->field_shot(weapon, field_acoustics::environment(host.map_id, host.room), offset);
}

void field_sounds::explosion(const canvas& host, std::string_view key, Point offset) {
    if (game_audio* audio = game_audio::current())
        audio->field_explosion(key, field_acoustics::environment(host.map_id, host.room), offset);
}

void field_sounds::reload(const Value& weapon) {
    if (game_audio* audio = game_audio::current())
        audio->play_reload(weapon);
}

void field_sounds::concussion(double seconds) {
    if (game_audio* audio = game_audio::current())
        audio->concussion(seconds);
}

void field_sounds::face(Point ahead) {
    if (game_audio* audio = game_audio::current())
        audio->face(ahead);
}
