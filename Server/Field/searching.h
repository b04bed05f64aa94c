// searching.h
// Shelves, heaps and lockers: a search takes a while, then shows what lies there.
#pragma once
#include "Server/Field/moment.h"

namespace searching {

// Ends the search whose time is over, and fills up places that were emptied long ago.
void go_on(field_moment& moment);

}
