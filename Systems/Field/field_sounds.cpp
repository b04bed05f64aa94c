// field_sounds.cpp
#include "Systems/Field/field_sounds.h"

#include "Systems/Audio/game_audio.h"

void field_sounds::play(std::string_view key, double volume, std::string_view bus) {
    if (game_audio* audio = game_audio::current())
        audio->play(key, volume, 1, bus);
}

// The sounds of the field join with the positional voices of the audio service; until then these are silent.
void field_sounds::at(std::string_view, Point, double) {}
void field_sounds::shot(const canvas&, const Value&, Point) {}
void field_sounds::explosion(const canvas&, std::string_view, Point) {}
void field_sounds::reload(const Value&) {}
void field_sounds::concussion(double) {}
