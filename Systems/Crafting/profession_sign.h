// profession_sign.h
// The emblem of a profession, on all pages that speak of it.
#pragma once
#include <string>

#include "Systems/UI/pixel_art.h"

Held<Art> profession_sign(const std::string& profession, double side);
