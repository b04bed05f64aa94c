// lockers.h
// Things that lie elsewhere than in the backpack: at the bank, in the dresser at home. They keep their ids and all that
// was done to them, join stacks that have room, and move only for a player who saw what lies there now.
#pragma once
#include <functional>

#include "Server/Frame/commands.h"

struct locker {
    Value items;
    int64_t cells = 0;
    // Of what the player saw; below 0 where several people use it, and whoever comes too late finds the thing gone.
    int64_t revision = 0;
    // Whether it is for a thing like that.
    std::function<bool(const Value& item)> takes;
    // What it refuses with: the player saw another content; no cell is free; the thing isn't for it.
    Refusal changed, full, unfit;
};

namespace lockers {

// With `instance_id`, `quantity` and `revision` of the payload. The caller writes the locker back.
Refusal put(Value& profile, const Value& payload, locker& place);
Refusal take(Value& profile, const Value& payload, locker& place);

}
