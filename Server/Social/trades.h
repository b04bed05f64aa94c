// trades.h
// Two who stand beside each other exchange things and rubles. Each lays down an offer; once both have agreed to the
// same two offers, everything changes hands after a few seconds: the very same things, or nothing.
//
// Whoever looks brings his trade up to the present; every few seconds that is done for all.
#pragma once
#include <string>
#include <string_view>

#include "Server/Frame/game.h"

namespace trades {

// What one of the two has laid down.
struct Offer {
    int64_t rubles = 0;
    // As both have seen them, each with as many pieces as are offered.
    Value things = Value::list();
    bool ready = false;
};

struct Deal {
    std::string id;
    // Grows with every change of an offer: nobody agrees to what he hasn't seen.
    int64_t revision = 0;
    // When all changes hands; 0 while offers are made.
    double deadline = 0;
    // When an offer was changed last.
    double changed_at = 0;
    character* own = nullptr;
    character* other = nullptr;
    Offer mine, theirs;
};

// Whether the character is in one just now.
bool active(game& all, std::string_view character);
// As he sees it; without `own` when there is none.
Deal of(game& all, std::string_view character);
// The part of the snapshot: empty without a trade.
Value shown(game& all, const character& who);
// Up to the present: the character's own, or everybody's.
void go_on(game& all, const character& who);
void go_on(game& all);
// He is gone for good: the other one is told.
void part(game& all, std::string_view character);

}
