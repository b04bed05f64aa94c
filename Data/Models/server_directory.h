// server_directory.h
// The list of worlds that the server sends after login.
#pragma once
#include "Platform/Core/value.h"

namespace server_directory {

bool valid(const Value& directory);

}
