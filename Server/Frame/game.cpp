#include "Server/Frame/game.h"

#include <utility>

double game::now() {
    const double asked = Clock::now();
    go_on_from(_last + asked - std::exchange(_last_asked, asked));
    go_on_from(Clock::epoch());
    return _last;
}

void game::forget() {
    logins.forget();
    people.forget();
    gangs.forget();
    groups.forget();
    messages.forget();
    trades.forget();
    places.forget();
}
