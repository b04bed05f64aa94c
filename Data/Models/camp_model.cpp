#include "Data/Models/camp_model.h"

#include <algorithm>

#include "Platform/Core/number.h"

bool camp_model::burning(const Value& camp, double now) {
    return camp["phase"] == "burning" && camp["burn_end"].real() > now;
}

int64_t camp_model::seconds_left(const Value& camp, double now) {
    const char* end = camp["phase"] == "burning"    ? "burn_end"
                      : camp["phase"] == "igniting" ? "ignite_end"
                                                    : "expires_at";
    return std::max<int64_t>(0, cut(std::ceil(camp[end].real() - now)));
}

double camp_model::kindled(const Value& camp, double now) {
    constexpr double SECONDS_TO_LIGHT = 3;
    if (camp["phase"] != "igniting")
        return 0;
    return std::clamp((now - camp["ignite_start"].real()) / SECONDS_TO_LIGHT, 0.0, 1.0);
}

int64_t camp_model::fuel(const Value& camp) {
    return camp["fuel"].whole();
}

int64_t camp_model::food(const Value& camp) {
    return camp["raw"].whole() + static_cast<int64_t>(camp["stews"].size());
}

int64_t camp_model::water(const Value& camp) {
    return static_cast<int64_t>(camp["water"].size());
}
