// bargains.h
// How the people whom the server plays trade with a player: they lay down something of their own, say what they want
// for it, and agree once they get as much. What they have no use for themselves they pay for.
#pragma once
#include "Server/Social/trades.h"

namespace bargains {

// Whoever was asked waits where he stands.
void wait(game& all, character& bot);
// What he makes of the trade by now; it is told from his side.
void go_on(game& all, const trades::Deal& deal);

}
