#include "Data/Models/server_time.h"

#include "Data/Models/world_clock.h"

double server_time(const Value& profile) {
    const double running = world_clock::current(profile["id"].text());
    return running > 0 ? running : profile["travel"]["updated_at"].real();
}
