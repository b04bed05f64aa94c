// skyline.h
// What stands on the horizon, from hills and woods to chimneys: flat shapes of one colour.
//   up, rough  how high the land lies there and how much it rises and falls, in pixels
//   colour     of all of it
//   of         "hills", "firs", "birches", "houses", "blocks", "works" or "poles"
//   tall       in pixels (10);  every  one in so many pixels (4)
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"

void add_range(Image& picture, const Value& row, int horizon, uint32_t seed);
