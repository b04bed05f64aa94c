// vovezev_os.h
// How the device's operating system looks: its pictures, the tiles of its apps, and the size of a page's buttons.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Picture/picture.h"

namespace VovezevOS {

// An app's picture by its id; none when nobody drew one.
Picture icon(std::string_view app);

}
