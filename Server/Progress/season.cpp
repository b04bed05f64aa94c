#include "Server/Progress/season.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "Data/Models/battle_pass_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

constexpr double DAY = 86400;
constexpr int64_t WEEK = 7;
constexpr size_t A_WEEK = 8, A_DAY = 4;
// Of all seasons that have run here, by their ids.
constexpr std::string_view RULES = "seasons.json";

// So many of them, the same for the same seed.
Value drawn(const Value& from, size_t count, uint64_t seed) {
    std::vector<Value> left;
    for (const Value& task : from.items())
        left.push_back(task);
    Random chance(seed);
    Value chosen = Value::list();
    while (chosen.size() < count && !left.empty()) {
        const auto index = chance.whole(0, static_cast<int64_t>(left.size()) - 1);
        chosen.add(left[static_cast<size_t>(index)]);
        left.erase(left.begin() + index);
    }
    return chosen;
}

// Without the talents nobody wards off a blow, and once all people are served nobody finishes anything for them.
bool can_be_done(const Value& profile, const Value& task) {
    if (task["metric"].view() == "quests_done")
        return std::ranges::any_of(campaign_model::data()["quests"].items(), [&](const Value& quest) {
            const std::string state = campaign_model::state(profile, quest["id"].view());
            return state == "available" || state == "active";
        });
    return task["metric"].view() != "damage_blocked" || talent_model::bonus(profile, "block_fraction") > 0;
}

Value remembered() {
    return json::read(user_files::read(RULES).value_or("")).value_or(Value::record());
}

// The rules of any season that has run here. One that ended before they were written down may have come with the game.
Value rules_of(std::string_view season) {
    if (const Value all = remembered(); all.has(season))
        return all[season];
    const std::string packaged = packaged::text(std::string(game_data::DEFINITIONS) + "battle_pass.json");
    const Value rules = json::read(packaged).value_or(Value());
    return rules["id"].view() == season ? rules : Value();
}

const char* claims_on(std::string_view track) {
    return track == "premium" ? "claimed_premium" : "claimed_main";
}

void give(Value& profile, const Value& reward, double now) {
    for (const Value& item : reward["items"].items()) {
        backpack::deliver(profile, item[0].view(), item[1].whole());
        deeds::report(profile, {deed::Kind::received, item[0].view(), item[1].real()}, now);
    }
    backpack::earn(profile, reward["rubles"].whole());
}

Refusal buy(turn& now) {
    const Value& rules = battle_pass_model::data();
    Value pass = battle_pass_model::state(now.profile);
    if (now.payload["season"] != rules["id"])
        return "pass_season_changed";
    if (pass["purchased_at"].real() > 0)
        return nullptr;
    if (!battle_pass_model::active(now.now))
        return "pass_closed";
    const int64_t left = now.profile["zps"].whole() - rules["price_zps"].whole();
    if (left < 0)
        return "insufficient_zps";
    now.profile.set("zps", left);
    pass.set("purchased_at", now.now);
    now.profile.set("battle_pass", pass);
    season::go_on(now.profile, now.now);
    return nullptr;
}

Refusal claim(turn& now) {
    const std::string track = now.payload["track"].text();
    const int64_t level = now.payload["level"].whole();
    const Value reward = battle_pass_model::reward(track, level);
    if (now.payload["season"] != battle_pass_model::data()["id"])
        return "pass_season_changed";
    if (reward.is_null())
        return "pass_locked";
    if (battle_pass_model::owned(now.profile, track, level))
        return nullptr;
    if (!battle_pass_model::available(now.profile, track, level, now.now))
        return track == "premium" && !premium_model::active(now.profile, now.now) ? "premium_required" : "pass_locked";
    now.profile.add({"battle_pass", claims_on(track)}, level);
    give(now.profile, reward, now.now);
    return nullptr;
}

}

void season::go_on(Value& profile, double now) {
    if (!battle_pass_model::active(now))
        return;
    const Value& rules = battle_pass_model::data();
    const auto day = static_cast<int64_t>(std::floor((now - rules["starts_at"].real()) / DAY));
    Value pass = battle_pass_model::state(profile);
    if (pass["season"] == rules["id"] && pass["day"].whole(-1) == day)
        return;
    const Value week = drawn(rules["tasks"], A_WEEK, static_cast<uint64_t>(day / WEEK));
    Value open = Value::list(), tasks = Value::list();
    for (const Value& task : week.items())
        if (can_be_done(profile, task))
            open.add(task);
    for (const Value& task : drawn(open, A_DAY, static_cast<uint64_t>(day) << 16).items())
        tasks.add(Value::record({{"id", task["id"]}, {"progress", 0}}));
    pass.set("day", day);
    pass.set("tasks", tasks);
    profile.set("battle_pass", pass);
}

void season::remember() {
    const Value& rules = battle_pass_model::data();
    Value all = remembered();
    if (rules["id"].view().empty() || all[rules["id"].view()] == rules)
        return;
    all.set(rules["id"].view(), rules);
    user_files::write(RULES, json::write(all));
}

void season::hand_out(Value& profile, Value& pass) {
    const Value rules = rules_of(pass["season"].view());
    const double now = profile["travel"]["updated_at"].real();
    const int64_t step = rules["xp_per_level"].whole(), reached = step > 0 ? pass["xp"].whole() / step : 0;
    for (const Value& reward : rules["rewards"].items()) {
        const std::string_view track = reward["track"].view();
        if (reward["level"].whole() > reached || pass[claims_on(track)].contains(reward["level"]) ||
            (track == "premium" && !premium_model::active(profile, now)))
            continue;
        pass.add(Path(claims_on(track)), reward["level"]);
        give(profile, reward, now);
    }
}

Commands season_commands() {
    static const Command TABLE[] = {
        {"pass_buy", buy, {"pass_season_changed", "pass_closed", "insufficient_zps"}},
        {"pass_claim", claim, {"pass_season_changed", "pass_locked", "premium_required"}},
    };
    return TABLE;
}
