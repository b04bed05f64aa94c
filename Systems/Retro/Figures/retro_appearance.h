// retro_appearance.h
// How a person looks by what he wears and holds. Until clothes are put together piece by piece, everybody wears the
// same.
#pragma once
#include <string>
#include <string_view>

#include "Systems/Retro/Figures/retro_actor.h"

namespace retro_appearance {

// Alike for those who look alike.
std::string key_of(const Value& equipment, std::string_view weapon = {});
// Empty where clothes aren't put together: then the key is that of a sheet.
RetroActor::Look look(const Value& equipment, std::string_view weapon = {});
// Whether that look costs nothing any more.
bool is_composed(std::string_view key);
// Standing, from the front: all of him, or head and shoulders.
Picture look_front(const Value& equipment, bool bust);

}
