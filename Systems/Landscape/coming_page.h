// coming_page.h
// What a page shows until it is built: its app, its name, and that it comes soon.
#pragma once
#include "Systems/Landscape/device_page.h"

namespace coming_page {

void fill(device_page& page, const char* app, std::string title);

}
