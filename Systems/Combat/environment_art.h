// environment_art.h
// What one sees behind a search: the kind of land that it is in, or the piece of the map around the place.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Picture/picture.h"

namespace environment_art {

Picture texture(const Value& profile);

}
