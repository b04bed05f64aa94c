// The profile's `fishing` is what the angler sees; what hangs on his hook before he has landed it stands in
// `run.secrets`.
#include "Server/Field/fishing.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/fishing_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/number.h"
#include "Server/Crafting/mastery.h"
#include "Server/Field/timing_bar.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

constexpr const char *SECRET = "fishing", *FISHER = "fisher";
// A bite is announced so early that the slowest line sees all of it.
constexpr double ANNOUNCED = 1;
// What the way of a press may take.
constexpr double SLOW_LINE = 0.6;
// Beyond the place where the line was cast.
constexpr double SLACK = 30;

const Value& rules() {
    return fishing_model::rules();
}

const Value& own(const field_moment& moment) {
    return moment.profile["fishing"];
}

const Value& hooked(const field_moment& moment) {
    return moment.run.secrets[SECRET];
}

void set(field_moment& moment, std::string_view key, Value value) {
    moment.profile.set({"fishing", key}, std::move(value));
}

Value spot(const Value& profile, const Value& id) {
    const Value& travel = profile["travel"];
    const Value found =
        rows::find(geometry::objects(travel["cordon"]["room"].view(), travel["map_id"].view()), "id", id);
    return found["kind"].view() == "fishing" ? found : Value();
}

bool is_near(const Value& profile, const Value& object, double slack) {
    const double reach = std::max(rules()["cast_radius"].real(), geometry::reach(12));
    return !object.is_null() && geometry::position(profile).distance(to_point(object["point"])) <= reach + slack;
}

Value traits(const Value& item, std::string_view kind) {
    return item_catalog::definition_of(item)[kind];
}

// --- Outcomes

// The line comes in.
void finish(field_moment& moment, std::string_view kind, const Value& more = Value::record()) {
    for (const char* key : {"map", "bite_at", "bite_until", "reel"})
        moment.profile.remove({"fishing", key});
    Value result = Value::record({{"seq", own(moment)["result"]["seq"].whole() + 1}, {"kind", kind}});
    result.merge(more);
    set(moment, "result", result);
    moment.run.secrets.remove(SECRET);
}

// Whatever was on the hook had it.
void lose_bait(field_moment& moment) {
    const Value bait = backpack::find(moment.profile, hooked(moment)["bait"].view());
    if (!bait.is_null())
        backpack::take(moment.profile, bait["instance_id"].view(), 1);
}

int64_t tier(std::string_view item) {
    return rules()["tiers"][item].whole(1);
}

void land(field_moment& moment) {
    const std::string item = hooked(moment)["item_id"].text();
    const bool is_fish = rules()["tiers"].has(item);
    // Each tier is worth the work of a level so much higher.
    constexpr int64_t TIER_LEVELS = 16;
    const int64_t learnt = is_fish ? mastery::practise(moment.profile, FISHER, 1 + TIER_LEVELS * (tier(item) - 1)) : 0;
    lose_bait(moment);
    backpack::deliver(moment.profile, item, 1);
    if (is_fish)
        deeds::report(moment.profile, {deed::Kind::fished, item}, moment.now);
    deeds::report(moment.profile, {deed::Kind::received, item}, moment.now);
    finish(moment, "caught", Value::record({{"item_id", item}, {"profession_xp", learnt}}));
}

void lose(field_moment& moment, std::string_view kind) {
    lose_bait(moment);
    finish(moment, kind);
}

// --- What bites

// Without the craft only small fry and what others have thrown away.
std::string chosen_catch(const field_moment& moment, double rare, Random& chance) {
    constexpr double JUNK = 0.2;
    const Value& place = fishing_model::place(moment.profile["travel"]["map_id"].view());
    const bool is_fisher = !profession_model::active(moment.profile, FISHER).empty();
    std::vector<std::pair<std::string, double>> may_bite;
    double sum = 0;
    for (const Value& fish : place["fish"].items()) {
        const int64_t its = tier(fish.view());
        if (its > 1 && !is_fisher)
            continue;
        // Each tier bites a third as often as the one below, unless the tackle draws it.
        const double weight = std::pow(0.34 * (1 + 2 * rare), static_cast<double>(its - 1));
        may_bite.emplace_back(fish.text(), weight);
        sum += weight;
    }
    const Value& junk = place["junk"];
    if (!junk.empty() && (may_bite.empty() || chance.chance(JUNK * (1 - std::min(0.8, rare)))))
        return junk[chance.whole(0, static_cast<int64_t>(junk.size()) - 1)].text();
    double drawn = chance.real(0, sum);
    for (const auto& [fish, weight] : may_bite)
        if ((drawn -= weight) < 0)
            return fish;
    return may_bite.empty() ? std::string() : may_bite.back().first;
}

void begin_step(field_moment& moment, int64_t step) {
    const int64_t its = hooked(moment)["tier"].whole(1);
    const std::string key = std::to_string(its);
    const Value& reel = rules()["reel"];
    Random chance = moment.chance("reel", own(moment)["seq"].whole() * 100 + step);
    Value bar =
        timing_bar::begin(step, reel["steps"][key].whole(1),
                          {reel["width"][key].real() * (1 + hooked(moment)["power"].real()), reel["speed"][key].real()},
                          moment.now, chance);
    bar.set("tier", its);
    set(moment, "reel", bar);
}

// --- The commands

Refusal cordon_groundbait(turn& now) {
    const Value place = spot(now.profile, now.payload["object"]);
    const Value item = backpack::find(now.profile, now.payload["item"].view());
    const std::string map = now.profile["travel"]["map_id"].text();
    if (!is_near(now.profile, place, 0))
        return "fishing_unavailable";
    if (profession_model::active(now.profile, FISHER).empty())
        return "profession_required";
    // The client hasn't heard yet that it has thrown some.
    if (!fishing_model::groundbait(now.profile, map, place["id"].view(), now.now).empty())
        return nullptr;
    if (!traits(item, "fishing_groundbait").is_record())
        return "fishing_gear_missing";
    backpack::take(now.profile, item["instance_id"].view(), 1);
    set(now.field, "groundbait",
        Value::record({{"id", item["definition_id"]},
                       {"map", map},
                       {"object", place["id"]},
                       {"until", now.now + rules()["groundbait_seconds"].real()}}));
    return nullptr;
}

Refusal cordon_cast(turn& now) {
    field_moment& moment = now.field;
    const Value place = spot(now.profile, now.payload["object"]);
    const std::string map = now.profile["travel"]["map_id"].text();
    const Value rod = backpack::find(now.profile, now.payload["rod"].view());
    const Value bait = backpack::find(now.profile, now.payload["bait"].view());
    const Value rod_rules = traits(rod, "fishing_rod"), bait_rules = traits(bait, "fishing_bait");
    if (!is_near(now.profile, place, SLACK) || fishing_model::place(map).is_null())
        return "fishing_unavailable";
    if (fishing_model::casting(now.profile))
        return nullptr;
    if (!rod_rules.is_record() || !bait_rules.is_record())
        return "fishing_gear_missing";
    if (item_catalog::definition_of(rod)["required_level"].whole() > now.profile["level"].whole(1))
        return "level_required";
    const int64_t number = own(moment)["seq"].whole() + 1;
    const bool is_fed = !fishing_model::groundbait(now.profile, map, place["id"].view(), now.now).empty();
    constexpr double FED_WAIT = 0.7, FED_RARE = 0.1;
    const double rare = rod_rules["rare"].real() + bait_rules["rare"].real() + (is_fed ? FED_RARE : 0);
    Random chance = moment.chance("bite", number);
    const Value& wait = rules()["bite"]["wait_seconds"];
    const double bite =
        now.now + chance.real(wait[0].real(), wait[1].real()) * bait_rules["bite"].real(1) * (is_fed ? FED_WAIT : 1);
    const std::string item = chosen_catch(moment, rare, chance);
    moment.run.secrets.set(SECRET, Value::record({{"object", place["id"]},
                                                  {"room", moment.cordon()["room"]},
                                                  {"bait", bait["instance_id"]},
                                                  {"power", rod_rules["power"]},
                                                  {"bite_at", bite},
                                                  {"item_id", item},
                                                  {"tier", tier(item)}}));
    set(moment, "seq", number);
    set(moment, "map", map);
    set(moment, "float", place["float"]);
    return nullptr;
}

Refusal cordon_hook(turn& now) {
    if (!fishing_model::casting(now.profile))
        return "fishing_inactive";
    const double bite = hooked(now.field)["bite_at"].real(), over = bite + rules()["bite"]["window_seconds"].real();
    if (fishing_model::reeling(now.profile))
        return nullptr;
    if (now.now < bite)
        finish(now.field, "early");
    else if (now.now > over + SLOW_LINE)
        lose(now.field, "late");
    else
        begin_step(now.field, 1);
    return nullptr;
}

Refusal cordon_reel(turn& now) {
    field_moment& moment = now.field;
    const Value bar = own(moment)["reel"];
    if (bar.is_null())
        return "fishing_inactive";
    const timing_bar::Press press = timing_bar::judge(bar, now.payload, now.now, rules()["capture"]);
    if (press == timing_bar::Press::missed)
        lose(moment, "escaped");
    else if (press == timing_bar::Press::hit && bar["step"].whole() >= bar["steps"].whole())
        land(moment);
    else if (press == timing_bar::Press::hit)
        begin_step(moment, bar["step"].whole() + 1);
    field::go_on(moment);
    return nullptr;
}

}

void fishing::go_on(field_moment& moment) {
    if (!fishing_model::casting(moment.profile))
        return;
    const Value& secret = hooked(moment);
    const Value place = spot(moment.profile, secret["object"]);
    const bool is_elsewhere = own(moment)["map"] != moment.profile["travel"]["map_id"] ||
                              secret["room"] != moment.cordon()["room"] || !is_near(moment.profile, place, SLACK);
    if (is_elsewhere || adventure_model::locked(moment.profile))
        return finish(moment, "left");
    if (fishing_model::reeling(moment.profile)) {
        if (timing_bar::is_over(own(moment)["reel"], moment.now, rules()["capture"]))
            lose(moment, "escaped");
        return;
    }
    const double bite = secret["bite_at"].real(), over = bite + rules()["bite"]["window_seconds"].real();
    if (moment.now > over + rules()["capture"]["press_window"].real())
        return lose(moment, "late");
    if (moment.now >= bite - ANNOUNCED && !own(moment).has("bite_at")) {
        set(moment, "bite_at", bite);
        set(moment, "bite_until", over);
    }
}

Commands fishing_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_groundbait",
         cordon_groundbait,
         {"fishing_unavailable", "profession_required", "fishing_gear_missing"}},
        {"cordon_cast", cordon_cast, {"fishing_unavailable", "fishing_gear_missing", "level_required"}},
        {"cordon_hook", cordon_hook, {"fishing_inactive"}},
        {"cordon_reel", cordon_reel, {"fishing_inactive"}, peace, true},
    };
    return TABLE;
}
