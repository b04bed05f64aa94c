// clipboard.h
// Text that the player copies from one place to another.
#pragma once
#include <string>

namespace clipboard {

std::string text();
void set_text(const std::string& text);

}
