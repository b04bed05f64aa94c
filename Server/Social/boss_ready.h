// boss_ready.h
// Nobody leads others to a great boss unasked: when the leader of a group uses the way to its lair, everybody first
// says whether he is ready. Then all come in together.
#pragma once
#include <string_view>

#include "Server/Frame/commands.h"

namespace boss_ready {

// A way through which somebody is about to go, with its checks done.
struct Way {
    std::string_view name;
    std::string_view map;
    std::string_view room;
    Point arrival;
    // Where he looks then.
    Point ahead;
};

// Whether the way leads to a great boss, and he isn't alone.
bool concerns(const turn& now, const Way& way);
// Asks them; whoever doesn't lead can't.
Refusal call(turn& now, const Way& way);
// He comes in with the others, who stand beside each other in this order. `where` has `map`, `room`, `arrival` and
// `ahead`.
Value brought_in(Value profile, const Value& where, int place, double now);
// The part of the snapshot: empty while nobody is asked.
Value shown(game& all, const character& who);

}
