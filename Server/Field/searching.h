// searching.h
// Shelves, heaps, lockers and the dead: a search takes a while, then shows what lies there.
#pragma once
#include <string_view>

#include "Server/Field/moment.h"

namespace searching {

// The record of a search that begins now.
Value begin(field_moment& moment, std::string_view site, const Value& enemy);
// Ends the search whose time is over, and fills up places that were emptied long ago.
void go_on(field_moment& moment);

}
