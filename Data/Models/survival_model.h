// survival_model.h
// Hunger, thirst, toxicity, psyche and radiation (`needs` of the profile), the timed effects of what was eaten,
// drunk and injected, and how all of it goes on with time. Times are seconds of the server's clock.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace survival_model {

// Only needs above this let the body heal by itself.
inline constexpr double FED = 50;

// `survival.json`
const Value& definitions();
// The needs of somebody well fed; below 0 stands for the system's clock.
Value initial_state(double now = -1);
bool is_valid(const Value& needs);

bool has_effect(const Value& profile, std::string_view id, double now);
double stamina_multiplier(const Value& profile, double now);
double speed_multiplier(const Value& profile, double now);
// Against "radiation" or on "psychological" ground: what he wears, and what he has eaten or taken.
double resistance(const Value& profile, std::string_view kind, double now);
// The first moment after `after` at which the speed may change, at most `until`.
double next_expiry(const Value& profile, double after, double until);

// Brings needs, health and radiation of this profile forward to `now`.
void advance(Value& profile, double now);
// The health that radiation takes between two moments; lowers radiation and psyche on the way.
double radiation_sickness(Value& profile, Value& needs, double start, double end);
// Whether it takes any at present.
bool suffers_from_radiation(const Value& profile);

// Why a wounded body that nothing else ails doesn't heal by itself: too little eaten or drunk. Empty if it does.
std::string healing_objection(const Value& profile);
// What the status bar shows, each with `id`, `name`, `description`, `icon` and, for timed ones, `expires_at`.
Value active_statuses(const Value& profile, double now);
// What eating, drinking or using an item does, a line for each fact.
std::string item_summary(const Value& definition);

}
