// commands.h
// The commands that change a character. Each is a function over the profile, in a file of its area, with a row in the
// table at the end of that file; `areas.h` names the files.
#pragma once
#include <initializer_list>
#include <span>
#include <string_view>

#include "Server/Field/company.h"
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

// One command on its way. Time has already passed for the profile; what the function makes of it is checked, stored
// and sent, unless it refuses.
struct turn {
    Value profile;
    // What the client sent beside the name of the command. Nothing in it has been checked.
    Value payload;
    double now = 0;
    game& all;
    character& who;
    // The profile as the client saw it when it sent the command.
    const Value& seen;
    // What the server keeps of the character's field. Like the profile it stands only when the command does.
    field_run run = who.run;
    company others{all, who};
    field_moment field{profile, run, now, {}, &others};
};

// An error code that the client has a text for; null when the command was carried out.
using Refusal = const char*;

struct Command {
    std::string_view action;
    Refusal (*run)(turn& now);
    // All that the function may refuse with.
    std::initializer_list<std::string_view> refusals;

    // Most commands are refused with "encounter_active" while a fight or a search runs.
    enum class During { peace, anything } during = During::peace;
    // It tells how the character has moved up to now: the room's time passes along with it, not before.
    bool moves = false;
    // It would take whoever trades away from the other: until they have done, he is refused with "trade_active".
    bool leads_away = false;
};

using Commands = std::span<const Command>;

// Runs a command of the field, by its name, for a turn that somebody else has made.
Refusal carry_out(std::string_view action, turn& now);

// "POST /v1/<stage>/action"
answer run_command(game& all, const call& request);
// What others have done to somebody whose client asks for him no more. Called again and again.
void carry_on_for_the_absent(game& all);
// "GET /v1/me": the profile as it is now; with `lobby` without a seat in a world.
answer show_profile(game& all, const call& request);
