#include "Data/Models/server_time.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/world_clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

double server_time(const Value& profile) {
    const double running = world_clock::current(profile["id"].text());
    return running > 0 ? running : profile["travel"]["updated_at"].real();
}

int64_t countdown_seconds(double left) {
    return std::max<int64_t>(0, cut(std::ceil(left)));
}

std::string countdown_clock(double left) {
    const int64_t seconds = countdown_seconds(left);
    return worded("%02d:%02d", seconds / 60, seconds % 60);
}
