#include "Data/Models/world_clock.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

struct Running {
    std::string owner;
    double anchor = 0;
    int64_t tick = 0;
};

Running& running() {
    static Running clock;
    return clock;
}

double cycle() {
    return world_clock::rules()["cycle_seconds"].real();
}

double day() {
    return world_clock::rules()["day_seconds"].real();
}

}

double world_clock::observe(const Value& profile) {
    Running& clock = running();
    const std::string id = profile["id"].text();
    const double stamp = profile["travel"]["updated_at"].real();
    clock.anchor = id == clock.owner ? std::max(stamp, current(id)) : stamp;
    clock.owner = id;
    clock.tick = Clock::milliseconds();
    return clock.anchor;
}

double world_clock::current(std::string_view character) {
    const Running& clock = running();
    if (clock.anchor == 0 || character != clock.owner)
        return 0;
    return clock.anchor + static_cast<double>(Clock::milliseconds() - clock.tick) / 1000;
}

const Value& world_clock::rules() {
    return world_geometry::world()["day_cycle"];
}

double world_clock::phase(double time) {
    if (!(cycle() > 0) || !std::isfinite(time))
        return 0;
    const double rest = std::fmod(time, cycle());
    return rest < 0 ? rest + cycle() : rest;
}

bool world_clock::night(double time) {
    return phase(time) >= day();
}

double world_clock::darkness(double time) {
    const double now = phase(time), change = rules()["transition_seconds"].real();
    return now < day() ? smoothstep(day() - change, day(), now) : 1 - smoothstep(cycle() - change, cycle(), now);
}

double world_clock::multiplier(double time) {
    return rules()[night(time) ? "night_reveal_multiplier" : "day_reveal_multiplier"].real(1);
}

double world_clock::lamp(const Value& profile) {
    const Value& device = profile["equipment"]["device_1"];
    if (!device.is_record() || device["condition"].real(100) <= 0)
        return 1;
    return std::max(1.0, item_catalog::definition_of(device)["reveal_radius_multiplier"].real(1));
}

double world_clock::visibility(const Value& profile, double time) {
    return multiplier(time) * lamp(profile);
}

double world_clock::hour(double time) {
    const double now = phase(time);
    const double sunrise = rules()["sunrise_hour"].real(), sunset = rules()["sunset_hour"].real();
    if (now < day())
        return mix(sunrise, sunset, now / day());
    if (now >= cycle())
        return sunset;
    return std::fmod(mix(sunset, 24 + sunrise, (now - day()) / (cycle() - day())), 24);
}

std::string world_clock::caption(double time) {
    const int64_t minutes = cut(std::floor(hour(time) * 60)) % 1440;
    return worded("%02d:%02d", minutes / 60, minutes % 60);
}
