#include "Server/Field/strength.h"

#include <algorithm>

#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Server/Field/company.h"

namespace {

// So many levels above the strongest enemy of the room he still is.
constexpr int64_t ABOVE = 5;

void set_or_remove(Value& profile, std::string_view key, const Value& told) {
    if (told.is_null() ? profile.has(key) : profile[key] != told)
        told.is_null() ? profile.remove(key) : profile.set(key, told);
}

}

int64_t strength::level(const field_moment& moment) {
    const int64_t own = moment.profile["level"].whole(1);
    int64_t highest = 0;
    for (const enemy& one : moment.run.enemies)
        highest = std::max(highest, one.spec["level"].whole(1));
    return highest == 0 || company::fellows(moment).empty() ? own : std::min(own, highest + ABOVE);
}

double strength::share(const field_moment& moment) {
    // As enemies grow from level to level.
    const auto of = [](int64_t level) { return 5 + static_cast<double>(level); };
    return of(level(moment)) / of(moment.profile["level"].whole(1));
}

void strength::show(field_moment& moment) {
    Value& profile = moment.profile;
    const int64_t real = profile["level"].whole(1), effective = level(moment);
    Value status, health;
    if (effective < real) {
        const double part = share(moment);
        status = Value::record({{"real_level", real},
                                {"effective_level", effective},
                                {"rewards", worded("Опыт — как на уровне %d", effective)}});
        health = Value::record({{"health", rounded(std::ceil(profile["health"].real() * part))},
                                {"max_health", rounded(std::ceil(profile["stats"]["health"].real() * part))}});
    }
    set_or_remove(profile, "pve_status", status);
    set_or_remove(profile, "combat_sync", health);
}
