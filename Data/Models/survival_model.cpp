// Needs in time. What the player reads of them stands in survival_texts.cpp.
#include "Data/Models/survival_model.h"

#include <algorithm>
#include <initializer_list>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/game_data.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/number.h"

namespace {

constexpr double EPSILON = 1e-9;
// Stands for "as good as never" where a rule is missing.
constexpr double NEVER = 1e15;
// Above these the body doesn't heal by itself.
constexpr double TOXIC = 50;
constexpr double IRRADIATED = 25;
constexpr double STARVING_SPEED = 0.75;
constexpr double WELL_FED_STAMINA = 1.2;

struct Need {
    const char* key;
    const char* pace;
    const char* saving;
    // The effect that halts it.
    const char* halted_by;
    // Seconds without it that cost one point of health.
    double seconds_to_hurt;
};

constexpr Need NEEDS[] = {
    {"hunger", "hunger_seconds_per_point", "hunger_saving", "satiated", 30},
    {"thirst", "thirst_seconds_per_point", "thirst_saving", "hydrated", 20},
};

const Value& effect_rule(const Value& effect) {
    return survival_model::definitions()["effects"][effect["id"].view()];
}

bool is_active(const Value& effect, double now) {
    return effect["expires_at"].real() > now;
}

// Seconds for the need to fall by a point, for somebody with these talents and at this time.
double seconds_per_point(const Value& profile, const Need& need, double now) {
    const double usual = survival_model::definitions()[need.pace].real();
    if (usual <= 0)
        return NEVER;
    const double seconds = usual / std::max(0.01, 1 - talent_model::bonus(profile, need.saving));
    const double premium = premium_model::rules()["needs_multiplier"].real(1);
    return premium > 0 && premium_model::active(profile, now) ? seconds / premium : seconds;
}

bool is_fighting(const Value& profile) {
    const Value& phase = profile["adventure"]["encounter"]["phase"];
    return phase == "warning" || phase == "player" || phase == "enemy" || phase == "defeat";
}

// How long of the time up to `now` the body could heal, as far as poisons, fights and effects let it.
double healing_time(const Value& profile, const Value& needs, double now) {
    if (is_fighting(profile) || needs["toxicity"].real() >= TOXIC || profile["radiation"].real() >= IRRADIATED)
        return 0;
    const double start = needs["updated_at"].real();
    double seconds = now - start;
    for (const Value& effect : needs["effects"].items()) {
        if (effect_rule(effect)["blocks_health_regeneration"].boolean())
            seconds = std::min(seconds, std::max(0.0, now - std::max(start, effect["expires_at"].real())));
    }
    return seconds;
}

// When the need begins to fall: after the effect that halts it.
double start_of_decay(const Value& needs, const Need& need, double now) {
    double start = needs["updated_at"].real();
    for (const Value& effect : needs["effects"].items()) {
        if (effect["id"] == need.halted_by)
            start = std::max(start, std::min(now, effect["expires_at"].real()));
    }
    return start;
}

struct Body {
    double healing = 0;
    double damage = 0;
};

// Lowers one need and tells the body what that means for it.
void pass_time(const Value& profile, Value& needs, const Need& need, double now, Body& body) {
    const double start = start_of_decay(needs, need, now);
    const double pace = seconds_per_point(profile, need, start);
    const double amount = needs[need.key].real(100);
    const double elapsed = now - start;
    const double fed_until = start + std::max(0.0, amount - survival_model::FED) * pace;
    body.healing = std::min(body.healing, std::max(0.0, std::min(now, fed_until) - needs["updated_at"].real()));
    body.damage += std::max(0.0, elapsed - amount * pace) / need.seconds_to_hurt;
    needs.set(need.key, std::max(0.0, amount - elapsed / pace));
}

// Health regained, with the fraction of a point kept for the next time.
void heal(Value& profile, Value& needs, double seconds) {
    const Value& rules = survival_model::definitions();
    const double most = profile["stats"]["health"].real();
    const double pace = rules["health_regeneration_seconds_per_point"].real(NEVER) /
                        std::max(1.0, most * rules["health_regeneration_percent"].real() / 100);
    const double recovery = needs["health_remainder"].real() + (pace > 0 ? seconds / pace : 0);
    const double health = std::min(most, profile["health"].real() + std::floor(recovery));
    profile.set("health", cut(health));
    needs.set("health_remainder", health >= most ? 0.0 : recovery - std::floor(recovery));
}

void apply_to_health(Value& profile, Value& needs, const Body& body, double now) {
    const double damage = std::floor(body.damage);
    if (profile.has("health"))
        profile.set("health", character_stats::health_value(profile, cut(profile["health"].real() - damage)));
    needs.set("damage_remainder", body.damage - damage);
    if (profile["health"].real() > 0 && body.healing > 0 && damage == 0)
        heal(profile, needs, body.healing);
    else if (now > needs["updated_at"].real())
        needs.set("health_remainder", 0.0);
}

void drop_ended_effects(Value& needs, double now) {
    Value left = Value::list();
    for (const Value& effect : needs["effects"].items()) {
        if (is_active(effect, now))
            left.add(effect);
    }
    needs.set("effects", left);
}

void calm_down(Value& needs, double seconds) {
    const double pace = anomaly_model::rules()["psyche"]["decay_seconds"].real(NEVER);
    const double psyche = pace > 0 ? needs["psyche"].real() - seconds / pace : 0;
    if (psyche > 0)
        needs.set("psyche", psyche);
    else
        needs.remove("psyche");
}

// Health lost in a second at a level of radiation.
double radiation_rate(const Value& profile, double level) {
    const Value& rules = anomaly_model::rules()["radiation"];
    const double from = rules["damage_from"].real(100);
    if (level < from)
        return 0;
    const double share = from < 100 ? (level - from) / (100 - from) : 1;
    return profile["stats"]["health"].real() *
           mix(rules["rate_min"].real(), rules["rate_max"].real(), std::pow(share, rules["rate_power"].real(1)));
}

}

const Value& survival_model::definitions() {
    static const Value& parsed = game_data::parsed("survival.json");
    return parsed;
}

Value survival_model::initial_state(double now) {
    return Value::record({
        {"hunger", 100.0},
        {"thirst", 100.0},
        {"toxicity", 0.0},
        {"effects", Value::list()},
        {"updated_at", now < 0 ? Clock::epoch() : now},
    });
}

bool survival_model::is_valid(const Value& needs) {
    for (const char* key : {"hunger", "thirst", "toxicity"}) {
        if (!needs[key].is_number(0, 100))
            return false;
    }
    const Value& effects = needs["effects"];
    const Value& known = definitions()["effects"];
    if (!needs["updated_at"].is_number() || needs["updated_at"].real() < 0 || !effects.is_list() ||
        effects.size() > known.size())
        return false;
    Value seen = Value::record();
    for (const Value& effect : effects.items()) {
        const Value& id = effect["id"];
        const Value& end = effect["expires_at"];
        if (!id.is_text() || !known.has(id.view()) || seen.has(id.view()) || !end.is_number() || end.real() < 0)
            return false;
        seen.set(id.view(), true);
    }
    return true;
}

bool survival_model::has_effect(const Value& profile, std::string_view id, double now) {
    return std::ranges::any_of(profile["needs"]["effects"].items(),
                               [&](const Value& effect) { return effect["id"] == id && is_active(effect, now); });
}

double survival_model::stamina_multiplier(const Value& profile, double now) {
    double meal = 1;
    bool is_well_fed = false;
    for (const Value& effect : profile["needs"]["effects"].items()) {
        if (!is_active(effect, now))
            continue;
        meal = std::max(meal, effect_rule(effect)["stamina_multiplier"].real(1));
        is_well_fed = is_well_fed || effect["id"] == "satiated" || effect["id"] == "hydrated";
    }
    return is_well_fed ? meal * WELL_FED_STAMINA : meal;
}

double survival_model::speed_multiplier(const Value& profile, double now) {
    const Value& needs = profile["needs"];
    const bool is_starving = needs["hunger"].real(100) <= 0 || needs["thirst"].real(100) <= 0;
    // Of all that slows only the worst counts, and of all that speeds up only the best.
    double slow = is_starving ? STARVING_SPEED : 1;
    double boost = 1;
    for (const Value& effect : needs["effects"].items()) {
        if (!is_active(effect, now))
            continue;
        const double factor = effect_rule(effect)["speed_multiplier"].real(1);
        slow = std::min(slow, factor);
        boost = std::max(boost, factor);
    }
    return slow * boost * (1 + talent_model::bonus(profile, "speed")) * inventory_capacity::speed(profile, now) *
           premium_model::speed(profile, now);
}

double survival_model::resistance(const Value& profile, std::string_view kind, double now) {
    const std::string key = std::string(kind) + "_resistance";
    double sum = profile["stats"][key].real();
    for (const Value& effect : profile["needs"]["effects"].items())
        if (is_active(effect, now))
            sum += effect_rule(effect)[key].real();
    return std::max(0.0, sum);
}

double survival_model::next_expiry(const Value& profile, double after, double until) {
    const Value& needs = profile["needs"];
    double next = premium_model::boundary(profile, after, until);
    for (const Need& need : NEEDS) {
        const double amount = needs[need.key].real(100);
        const double empty_at = needs["updated_at"].real() + amount * seconds_per_point(profile, need, after);
        if (amount > 0 && empty_at > after)
            next = std::min(next, empty_at);
    }
    for (const Value& effect : needs["effects"].items()) {
        if (is_active(effect, after))
            next = std::min(next, effect["expires_at"].real());
    }
    return next;
}

void survival_model::advance(Value& profile, double now) {
    // Each stretch has one premium state.
    const double from = profile["needs"]["updated_at"].real(now);
    const double premium_end = premium_model::boundary(profile, from, now);
    if (premium_end < now)
        advance(profile, premium_end);

    Value needs = profile["needs"].is_record() ? profile["needs"] : initial_state(now);
    const double end = std::max(now, needs["updated_at"].real());
    Body body{healing_time(profile, needs, end), needs["damage_remainder"].real()};
    for (const Need& need : NEEDS)
        pass_time(profile, needs, need, end, body);
    body.damage += radiation_sickness(profile, needs, needs["updated_at"].real(), end);
    apply_to_health(profile, needs, body, end);
    drop_ended_effects(needs, end);
    needs.set("updated_at", end);
    profile.set("needs", needs);
}

bool survival_model::suffers_from_radiation(const Value& profile) {
    return radiation_rate(profile, profile["radiation"].real()) > 0;
}

double survival_model::radiation_sickness(Value& profile, Value& needs, double start, double end) {
    double left = std::max(0.0, end - start);
    const bool is_inside = anomaly_model::inside(profile);
    if (needs.has("psyche") && !is_inside)
        calm_down(needs, left);

    double level = std::clamp(profile["radiation"].real(), 0.0, 100.0);
    if (is_inside)
        return radiation_rate(profile, level) * left;

    const Value& rules = anomaly_model::rules()["radiation"];
    const double pace = std::max(1e-3, rules["decay_seconds"].real(NEVER));
    double rest = needs["radiation_rest"].real();
    double damage = 0;
    while (left > EPSILON && level > 0) {
        if (level < rules["damage_from"].real(100)) {
            const double total = rest + left / pace;
            level = std::max(0.0, level - std::floor(total));
            rest = total - std::floor(total);
            break;
        }
        const double step = std::min(left, std::max(1e-6, (1 - rest) * pace));
        damage += radiation_rate(profile, level) * step;
        rest += step / pace;
        left -= step;
        if (rest >= 1 - EPSILON) {
            level--;
            rest = 0;
        }
    }
    if (profile.has("radiation"))
        profile.set("radiation", cut(level));
    if (level > 0 && rest > 0)
        needs.set("radiation_rest", std::min(1.0, rest));
    else
        needs.remove("radiation_rest");
    return damage;
}
