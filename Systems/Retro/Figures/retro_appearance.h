// retro_appearance.h
// How a person looks by what he wears and holds: put together from drawings of every thing, or, without these, the
// ready sheet that comes nearest.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Scene/task.h"
#include "Systems/Retro/Figures/retro_actor.h"

namespace retro_appearance {

// Alike for those who look alike.
std::string key_of(const Value& equipment, std::string_view weapon = {});
// Put together at once where it isn't known yet. Empty where clothes aren't drawn: then the key is that of a sheet.
RetroActor::Look look(const Value& equipment, std::string_view weapon = {});
// The same, done beside the frames.
Task<RetroActor::Look> prepare(Value equipment, std::string weapon);
// Whether that look costs nothing any more.
bool is_composed(std::string_view key);
// How many looks were put together since the start.
int composed();
// Standing, from the front.
Picture look_front(const Value& equipment, std::string_view weapon = {});
// Head and shoulders; everybody keeps his face, by his name.
Picture look_near(const Value& equipment, std::string_view name);
// The same of a ready sheet; nothing for an unknown one.
Picture front(std::string_view sheet);

}
