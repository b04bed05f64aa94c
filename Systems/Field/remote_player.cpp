/*
 * Copies a player's field record into the members used to show him, and finds the trace of a shot.
 */
#include "Systems/Field/remote_player.h"

uint64_t RemotePlayer::new_model() {
    static uint64_t last = 0;
    return ++last;
}

void RemotePlayer::take(const Value& field) {
    aim = field["aim"].real();
    weapon = field["weapon"]["item_id"].text();
    vision = field["vision"];
    projectiles = field["projectiles"];
    riding = field["riding"].boolean();
    // Needs aim to be read first, as it stands in for a missing heading.
    drive_heading = field["drive_heading"].real(aim);
    shot_id = field["shot_id"].whole();
    shot_at = field["shot_at"].real();
    shot_kind = field["shot_kind"].text();
}

// The last match wins; without one the result is null.
Value trace_of(const Value& field, int64_t shot) {
    Value found;
    for (const Value& trace : field["shot_traces"].items())
        if (trace["id"].whole() == shot)
            found = trace;
    return found;
}
