// shard_hunt.h
// What goes on inside an anomaly: where the shard lies, what the detector makes of it, what the place does to people.
// Enemies that hunt are in hunt.h.
#pragma once
#include "Server/Field/moment.h"

namespace shard_hunt {

// The hunt begins by itself as soon as `anomaly` says that the character is inside one (`id`, `room`, `inside`), and
// ends when he isn't any more.
void go_on(field_moment& moment);

}
