// receipts.h
// Purchases and bets that cost something although their answer may be lost: whoever asks again with the same `nonce`
// finds what was done, and nothing is done twice.
#pragma once
#include "Server/Frame/commands.h"

namespace receipts {

// `section` of the profile holds `revision` and `last`, and begins as `untouched`. `carry_out` writes what it did into
// the receipt, and what else the section holds into `state`. `outdated` refuses a player who saw an older revision.
Refusal once(turn& now, const char* section, const Value& untouched, Refusal outdated,
             Refusal (*carry_out)(turn& now, Value& state, Value& receipt));

}
