// field_icons.h
// The small pictures on the field's controls.
#pragma once
#include <string_view>

#include "Platform/Picture/picture.h"

// Empty where nobody drew one.
Picture hud_icon(std::string_view name);
