#include "Data/Models/battle_pass_model.h"

#include <algorithm>
#include <string>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/rows.h"

namespace {

constexpr size_t TASKS_A_DAY = 4;
constexpr double DAY = 86400;

// Levels that so much experience has reached, whatever the season's last one.
int64_t reached(int64_t xp) {
    const int64_t step = battle_pass_model::data()["xp_per_level"].whole();
    return step > 0 ? xp / step : 0;
}

const Value& claimed(const Value& state, std::string_view track) {
    return track == "premium" ? state["claimed_premium"] : state["claimed_main"];
}

bool valid_tasks(const Value& tasks) {
    Value metrics = Value::list();
    for (const Value& dealt : tasks.items()) {
        const Value task = battle_pass_model::task(dealt["id"].view());
        if (dealt.size() != 2 || task.empty() || metrics.contains(task["metric"]) ||
            !dealt["progress"].is_number(0, task["target"].real()))
            return false;
        metrics.add(task["metric"]);
    }
    return true;
}

bool valid_claims(const Value& levels, int64_t reached) {
    if (!levels.is_list() || static_cast<int64_t>(levels.size()) > reached)
        return false;
    Value seen = Value::list();
    for (const Value& level : levels.items()) {
        if (!level.is_whole(1, reached) || seen.contains(level))
            return false;
        seen.add(level);
    }
    return true;
}

}

const Value& battle_pass_model::data() {
    static const Value& parsed = game_data::parsed("battle_pass.json");
    return parsed;
}

Value battle_pass_model::state(const Value& profile) {
    if (profile.has("battle_pass"))
        return profile["battle_pass"];
    return Value::record({{"schema", 1},
                          {"season", data()["id"]},
                          {"purchased_at", 0},
                          {"xp", 0},
                          {"day", -1},
                          {"tasks", Value::list()},
                          {"claimed_main", Value::list()},
                          {"claimed_premium", Value::list()}});
}

int64_t battle_pass_model::level(const Value& profile) {
    return std::min(data()["levels"].whole(), reached(state(profile)["xp"].whole()));
}

double battle_pass_model::ends_at() {
    return data()["starts_at"].real() + data()["duration_days"].real() * DAY;
}

bool battle_pass_model::active(double at) {
    const double starts_at = data()["starts_at"].real();
    return starts_at > 0 && starts_at <= at && at < ends_at();
}

Value battle_pass_model::task(std::string_view id) {
    return rows::find(data()["tasks"], "id", id);
}

Value battle_pass_model::reward(std::string_view track, int64_t level) {
    for (const Value& reward : data()["rewards"].items())
        if (reward["track"].view() == track && reward["level"].whole() == level)
            return reward;
    return {};
}

bool battle_pass_model::owned(const Value& profile, std::string_view track, int64_t level) {
    return claimed(state(profile), track).contains(level);
}

bool battle_pass_model::available(const Value& profile, std::string_view track, int64_t level, double at) {
    return state(profile)["purchased_at"].real() > 0 && battle_pass_model::level(profile) >= level &&
           !owned(profile, track, level) && (track == "main" || premium_model::active(profile, at));
}

bool battle_pass_model::valid(const Value& profile) {
    if (!profile.has("battle_pass"))
        return true;
    const Value& pass = profile["battle_pass"];
    const Value& xp = pass["xp"];
    const Value& day = pass["day"];
    const int64_t most_xp = data()["levels"].whole() * data()["xp_per_level"].whole();
    if (pass.size() != 8 || !pass["schema"].is_whole(1, 1) || pass["season"] != data()["id"] ||
        !checks::is_time(pass["purchased_at"]) || !xp.is_whole(0, most_xp) ||
        !day.is_whole(-1, data()["duration_days"].whole() - 1))
        return false;
    const size_t dealt = day.whole() < 0 ? 0 : TASKS_A_DAY;
    if (!pass["tasks"].is_list() || pass["tasks"].size() != dealt || !valid_tasks(pass["tasks"]))
        return false;
    const int64_t levels = reached(xp.whole());
    if (!valid_claims(pass["claimed_main"], levels) || !valid_claims(pass["claimed_premium"], levels))
        return false;
    const bool bought = pass["purchased_at"].real() > 0;
    return bought || (xp.whole() == 0 && pass["claimed_main"].empty() && pass["claimed_premium"].empty());
}
