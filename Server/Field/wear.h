// wear.h
// How things lose condition by being used: weapons by each shot or blow, what is worn by each hit, boots by the way.
#pragma once
#include "Server/Field/moment.h"

namespace wear {

// The item has been used once: it loses what its card names, less what talents, upgrades and PREMIUM save.
void use(field_moment& moment, const Value& item);
// A hit that hurts meets all that he wears.
void meet_hit(field_moment& moment);
// Boots wear with each full kilometre.
void walk(field_moment& moment, double kilometres);

}
