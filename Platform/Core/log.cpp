#include "Platform/Core/log.h"

#include <cstdio>
#include <mutex>
#include <set>
#include <string>

void tell(std::string_view line) {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
}

void tell_once(std::string_view line) {
    static std::mutex guard;
    static std::set<std::string, std::less<>> told;
    const std::lock_guard lock(guard);
    if (told.emplace(line).second)
        tell(line);
}
