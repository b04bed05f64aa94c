// coming_page.h
// What a page shows until it is built: its app, its name, and that it comes soon.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/Landscape/device_page.h"

namespace coming_page {

// The column that more can be added to.
Column* fill(device_page& page, const char* app, std::string title);

}
