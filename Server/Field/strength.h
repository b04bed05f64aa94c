// strength.h
// Whoever comes along to a place far below him fights there with its strength: his hits weigh less, theirs more, and
// what he gets is what somebody of that level gets. So a group has a fight to share. Alone everybody is as strong as
// he is.
#pragma once
#include "Server/Field/moment.h"

namespace strength {

// The level at which he fights now.
int64_t level(const field_moment& moment);
// What is left of his strength, from 0 to 1.
double share(const field_moment& moment);
// Tells the client.
void show(field_moment& moment);

}
