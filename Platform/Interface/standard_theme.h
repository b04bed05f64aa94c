// standard_theme.h
// A plain theme for the gallery, tools and tests. The game has its own.
#pragma once
#include "Platform/Interface/theme.h"

std::shared_ptr<Theme> standard_theme(const Font& font);
