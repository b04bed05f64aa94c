// consuming.h
// What eating, drinking and medicine do to a character.
#pragma once
#include "Server/Frame/commands.h"

// Uses one serving or piece. From the backpack or from the quick slot.
Refusal consume(turn& now, const Value& item);
// A timed effect of `survival.json` begins, or begins anew, in the needs of a profile.
void add_effect(Value& needs, std::string_view id, double now, double lasts = 1);
// One serving or piece is gone; its vessel stays.
void use_up(Value& profile, const Value& item);
