#include "Systems/Retro/Windows/pvp_cross.h"

#include "Data/Models/pvp_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"

void pvp_cross::assemble() {
    _refreshed = Clock::now();
    find_window::assemble();
}

bool pvp_cross::refresh(const Value& newer, double its_server_at) {
    profile = newer;
    server_at = its_server_at;
    _refreshed = Clock::now();
    return show();
}

double pvp_cross::_now() const {
    return server_at + Clock::now() - _refreshed;
}

Value pvp_cross::entry() const {
    const Value crosses = pvp_model::crosses(profile, _now());
    for (const Value& cross : crosses.items())
        if (cross["id"].text() == corpse_id)
            return cross;
    return {};
}

void pvp_cross::changed(const Value& entry) {
    set_title("КРЕСТ: " + entry["name"].text());
}

double pvp_cross::seconds_left(const Value& entry) const {
    return entry["until"].real() - _now();
}

std::string pvp_cross::time_text(int64_t seconds) const {
    return worded("Крест исчезнет через %d с", seconds);
}
