// secret.h
// One small record of the player's that nobody else should read, such as a remembered login.
//
// The file is encrypted with a key made from this device and this user: copied elsewhere it is worthless. It is always
// replaced whole. Phones will keep it in the system's own store behind the same three functions.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace secret {

// Null when there is none, or when it was written elsewhere or altered.
Value read(std::string_view path);
bool write(std::string_view path, const Value& record);
// Removes what a broken write may have left, too.
bool forget(std::string_view path);

}
