// under_flags.h
// Who stands under the flags of the gangs' lands: noted when he comes, leaves, dies or falls silent.
#pragma once
#include "Server/Field/run.h"
#include "Server/Frame/game.h"

namespace under_flags {

// `profile` and `run` are the character's as they are by now.
void note(game& all, const character& who, const Value& profile, const field_run& run);
// He has closed the game.
void leave(game& all, const character& who);

}
