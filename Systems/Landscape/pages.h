// pages.h
// The table of the device's pages: for each id how it is made, what it is told and what is heard from it.
#pragma once
#include <string>
#include <string_view>

#include "Systems/Landscape/device_page.h"

class landscape_screen;
class view;

namespace pages {

// Ready to be added; empty for an id that has no page.
Held<device_page> make(landscape_screen& host, std::string_view id);
// The field, with all that it may ask for.
Held<view> make_field(landscape_screen& host);

// By the page that is seen: its app, for the picture in the header, and its whole title.
std::string app(std::string_view shown);
std::string title(std::string_view shown);

}
