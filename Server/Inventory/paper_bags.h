// paper_bags.h
// What somebody throws away outdoors lies there in a paper bag, for the first who comes by.
#pragma once
#include "Server/Frame/game.h"

namespace paper_bags {

// At the character's feet; indoors it is gone at once. False where too much lies about already.
bool lay(game& all, const character& who, const Value& profile, const Value& item);
// Those in the character's room: `id`, `point`, `items` and the `seconds` that are left.
Value around(game& all, const character& who);
void clear_out(game& all);

}
