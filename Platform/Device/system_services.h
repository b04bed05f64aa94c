// system_services.h
// What the operating system does for the program besides files, clocks and the window.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"

namespace system_services {

// Called first in `main`: keeps the arguments and how to start again.
void start(int count, char** arguments);
// Without the program's name.
const std::vector<std::string>& arguments();
// The text behind `--name=`, and whether `--name` stands there at all, with or without a text.
std::string argument(std::string_view name);
bool has_argument(std::string_view name);
// Changes one that is there, also for `restart_on_exit`.
void set_argument(std::string_view name, std::string_view text);
// Behind `--name=1600x900`.
Size size_argument(std::string_view name, Size otherwise);
std::string environment(const std::string& name);

// "Windows", "Linux", "macOS", "Android", "iOS".
std::string platform();
// A phone or tablet; a debug build started with `--phone` says so too.
bool is_phone();

// Whether a window would be seen.
bool has_display();
// Opens a web address or file in the player's usual program; false when the system refuses.
bool open_address(const std::string& address);
// Waits until the player has answered. Without a display the text goes to standard error.
void message_box(const std::string& title, const std::string& text);
// For tests: both are only written down there, and count as done. Null ends it.
void write_down(std::vector<std::string>* asked);

// The program ends after the present frame.
void quit(int code = 0);
bool quitting();
// Once it has quit it starts again, with the same arguments.
void restart_on_exit();
// The last line of `main`: `return system_services::finish();` starts it again, or gives the exit code.
int finish();

}
