// forms_of_files.h
// The form of every definitions file, in groups.
#pragma once
#include <span>

#include "Tools/Definitions/forms.h"

namespace forms {

// Things, characters, story, work and home.
std::span<const Form> of_characters();
// Money, company and texts.
std::span<const Form> of_trade();
// The world, the field, and how creatures look and move.
std::span<const Form> of_world();
// What only the game server reads, by whole paths.
std::span<const Form> of_server();

}
