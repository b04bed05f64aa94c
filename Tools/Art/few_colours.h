// few_colours.h
// Large pictures as small files: a PNG with a palette, without dithering. Transparency is lost.
#pragma once
#include <string>

#include "Platform/Picture/image.h"

// `most` colours, at most 256.
std::string few_colours(const Image& picture, size_t most);
