// duels.h
// Two who fight in the pit, because one has challenged the other, or because the arena has matched them.
//
// What they are there is a copy that answers show and nobody stores: full health, three magazines for each gun, no
// companion. Meanwhile each one's own character stands still, and nobody meets him. If the server ends, the fight has
// never been.
#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Server/Arena/sparring.h"

namespace duels {

struct Fighter {
    // As he is there.
    character who;
    // What others may know of him; null where nobody was matched.
    Value card;
    // Of one whom the server plays.
    std::optional<sparring> mind;
    // Behind a loading card nobody sends a command.
    bool is_ready = false;
    double heard_at = 0;
    // The last of his commands, and what came of it: whoever sends it again is told the same.
    std::string request;
    const char* outcome = nullptr;
};

enum class Phase { intro, prepare, field, finished, over };

struct Duel {
    std::string id;
    // "duel" or "ranked" for a fight of the arena; empty for a challenge.
    std::string mode;
    std::array<Fighter, 2> fighters;

    Phase phase = Phase::intro;
    // When the phase ends, and when the fight itself began.
    double until = 0;
    double began_at = 0;
    // Those whom the server plays have lived so far.
    double lived_until = 0;
    // Both are there: the last seconds run.
    bool counts_down = false;
    int64_t revision = 1;
    Value effects = Value::list();
    // The place of the winner; -1 for none.
    int winner = -1;
    // "surrender", "left" or "time_limit"; empty when one has fallen.
    std::string reason;
};

constexpr double FIGHT_SECONDS = 120;

// Whether the character is there just now, be it to see how it ended.
bool active(game& all, std::string_view character);
// Whether his fight isn't decided yet. Before that he can't begin another one.
bool fights(game& all, std::string_view character);
Duel* of(game& all, std::string_view character);

// A character as he comes into the pit.
Fighter guest(const character& who, double now);

void begin(game& all, Fighter one, Fighter other, std::string_view mode);
// Fights that the last server hasn't ended have never been, and their fighters are told so.
void settle(game& all);
// Everybody's fights up to the present.
void go_on(game& all);
// The part of the snapshot: null without a fight.
Value shown(game& all, const character& who);

}
