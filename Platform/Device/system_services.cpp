#include "Platform/Device/system_services.h"

#include <SDL2/SDL.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#ifdef _WIN32
#include <process.h>
#else
#include <unistd.h>
#endif

#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Device/context.h"
#include "Platform/Device/memory.h"

namespace {

struct Program {
    std::string file;
    std::vector<std::string> arguments;
    std::vector<std::string>* asked = nullptr;
    int exit_code = 0;
    bool quitting = false;
    bool restarts = false;
};

Program& program() {
    static Program known;
    return known;
}

// Only works where the program isn't replaced: gives back when the system refuses.
void start_again() {
    std::vector<char*> words{program().file.data()};
    for (std::string& argument : program().arguments)
        words.push_back(argument.data());
    words.push_back(nullptr);
#ifdef _WIN32
    _spawnv(_P_NOWAIT, words[0], words.data());
#else
    execv(words[0], words.data());
    tell("the program could not be started again: " + program().file);
#endif
}

}

void system_services::start(int count, char** arguments) {
    memory::keep();
    memory::fetch();
    // Taken now: the present folder may change later. A bare name was found by the shell in its own list of folders.
    std::error_code error;
    const std::filesystem::path own = std::filesystem::read_symlink("/proc/self/exe", error);
    if (!error)
        program().file = own.string();
    else if (count > 0)
        program().file = std::filesystem::absolute(arguments[0], error).string();
    program().arguments.assign(arguments + std::min(count, 1), arguments + count);
    program().quitting = false;
    program().exit_code = 0;
}

const std::vector<std::string>& system_services::arguments() {
    return program().arguments;
}

std::string system_services::argument(std::string_view name) {
    const std::string start = "--" + std::string(name) + "=";
    for (const std::string& argument : program().arguments)
        if (argument.starts_with(start))
            return argument.substr(start.size());
    return {};
}

bool system_services::has_argument(std::string_view name) {
    const std::string whole = "--" + std::string(name);
    for (const std::string& argument : program().arguments)
        if (argument == whole || argument.starts_with(whole + "="))
            return true;
    return false;
}

void system_services::set_argument(std::string_view name, std::string_view text) {
    const std::string start = "--" + std::string(name) + "=";
    for (std::string& argument : program().arguments)
        if (argument.starts_with(start))
            argument = start + std::string(text);
}

Size system_services::size_argument(std::string_view name, Size otherwise) {
    int width = 0, height = 0;
    if (std::sscanf(argument(name).c_str(), "%dx%d", &width, &height) == 2 && width > 0 && height > 0)
        return Size(width, height);
    return otherwise;
}

std::string system_services::environment(const std::string& name) {
    const char* text = std::getenv(name.c_str());
    return text ? text : "";
}

std::string system_services::platform() {
    const std::string name = SDL_GetPlatform();
    return name == "Mac OS X" ? "macOS" : name;
}

bool system_services::is_phone() {
#ifdef DEBUG_BUILD
    if (has_argument("phone"))
        return true;
#endif
    const std::string name = platform();
    return name == "Android" || name == "iOS";
}

bool system_services::has_display() {
    if (!context::start_video())
        return false;
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return driver != "offscreen" && driver != "dummy";
}

bool system_services::open_address(const std::string& address) {
    if (program().asked) {
        program().asked->push_back(address);
        return true;
    }
    return has_display() && SDL_OpenURL(address.c_str()) == 0;
}

void system_services::message_box(const std::string& title, const std::string& text) {
    if (program().asked) {
        program().asked->push_back(title + ": " + text);
        return;
    }
    if (!has_display() ||
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr) != 0)
        tell(title + ": " + text);
}

void system_services::write_down(std::vector<std::string>* asked) {
    program().asked = asked;
}

void system_services::quit(int code) {
    program().quitting = true;
    program().exit_code = code;
}

bool system_services::quitting() {
    return program().quitting;
}

void system_services::restart_on_exit() {
    program().restarts = true;
}

int system_services::finish() {
    if (program().restarts)
        start_again();
    return program().exit_code;
}
