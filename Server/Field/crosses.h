// crosses.h
// The cross of somebody whom a player has killed. For a minute all that lay on him is the killer's to take; then he
// gets up with the rest. Meanwhile it lies with neither of them, so that nothing is ever there twice.
#pragma once
#include "Server/Field/moment.h"
#include "Server/Frame/commands.h"

namespace crosses {

// He has fallen: by another's hand, if that was who hit him last.
void raise(field_moment& moment);
// He gets up.
void take_back(turn& now);
// One of somebody whom he has killed stands there from now on; those whose time is over are gone.
void find(field_moment& moment, const Value& cross);
void go_on(field_moment& moment);

}
