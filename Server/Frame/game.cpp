#include "Server/Frame/game.h"

#include <algorithm>

#include "Platform/Core/clock.h"

double game::now() {
    _last = std::max(_last, Clock::epoch() + _ahead);
    return _last;
}
