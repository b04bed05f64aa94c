// tidings.h
// What others hear of somebody's fights: his group that he has been attacked, and everybody who has beaten a great
// boss.
#pragma once
#include "Server/Frame/game.h"

namespace tidings {

// After a command of his, or whenever he was brought to the present; `before` is his profile until then.
void spread(game& all, character& who, const Value& before);

}
