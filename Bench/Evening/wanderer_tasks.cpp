// The part of the wanderer that knows what his tasks want of him, and what to do for it next.
#include "Bench/Evening/wanderer.h"

#include <algorithm>
#include <cmath>

#include "Bench/Evening/habits.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/radio_model.h"
#include "Platform/Core/format.h"

namespace {

constexpr double NEVER = 1e9;

// The tries that it takes, when one brings `count` of what is wanted on average.
double tries(double wanted, double count) {
    return std::clamp(wanted / count, 1.0, 50.0);
}

}

// Seconds that he walks farther for what has waited long.
double Wanderer::_overdue(const Value& quest) const {
    return habits::OVERDUE * double(_profile["level"].whole() - quest["level"].whole());
}

void Wanderer::_plan_tasks(Plans& plans) {
    for (const Value& quest : campaign_model::data()["quests"].items()) {
        const std::string id = quest["id"].text();
        const std::string state = campaign_model::state(_profile, id);
        const size_t before = plans.size();
        if (state == "available" || state == "active")
            _memories.busy_levels.insert(_profile["level"].whole());
        if (state == "available") {
            const Spot giver = ways::of_person(quest["npc"].view());
            plans.push_back({_away(giver) + habits::TALK, [this, id, giver] {
                                 if (_reaches(giver))
                                     _accept(id);
                             }});
        }
        if (state == "active")
            _plan_stage(plans, quest, campaign_model::current_stage(_profile, id));
        for (size_t i = before; i < plans.size(); i++)
            plans[i].seconds -= _overdue(quest);
    }
}

void Wanderer::_accept(const std::string& quest) {
    _pass(habits::TALK);
    _profile.set({"campaign", "quests", quest}, Value::record({{"stage", 0}, {"accepted_at", _now}, {"done", false}}));
    _take_all(campaign_model::quest(quest)["stages"][0]["gives"]);
}

void Wanderer::_plan_stage(Plans& plans, const Value& quest, const Value& stage) {
    const std::string id = quest["id"].text();
    bool done = true;
    const auto add = [&](std::optional<Plan> plan) {
        done = false;
        if (plan)
            plans.push_back(*plan);
    };
    for (const auto& [item, count] : stage["items"].entries())
        if (const double missing = count.real() - std::floor(_has(item.view()) + 0.01); missing > 0)
            add(_plan_find(stage, item.text(), missing));
    for (const Value& target : stage["kills"].items())
        if (campaign_model::kill_count(_profile, id, target) < target["count"].whole())
            add(_plan_attack(target["enemy"].view(), target["site"].view()));
    for (const Value& place : stage["visits"].items())
        if (_visits[place.text()] < _profile["campaign"]["quests"][id]["accepted_at"].real())
            add(_plan_visit(place.text()));
    for (const Value& tower : stage["radio_towers"].items())
        if (!_towers.contains(tower.text()))
            add(_plan_repair(tower.text()));
    if (const std::string boss = stage["boss"].text(); !boss.empty() && !_bosses.contains(boss)) {
        add(_plan_attack(boss, ""));
        // Nobody waits until he happens to pass by a shop.
        for (const Arm& arm : _arms)
            if (const double missing = _for_boss(arm) - _has(arm.ammo); missing > 0)
                add(_plan_find(stage, arm.ammo, missing));
    }
    if (!done)
        return;
    const Spot teller = ways::of_person(stage["npc"].view());
    plans.push_back({(_away(teller) + habits::TALK) * habits::REWARD_CALLS, [this, quest, stage, teller] {
                         if (_reaches(teller))
                             _report(quest, stage);
                     }});
}

std::optional<Wanderer::Plan> Wanderer::_plan_visit(const std::string& place) {
    const Spot spot = game_data::parsed("local_scenes.json")["maps"].has(place) ? ways::of_map(place)
                                                                                : ways::of_site("world/" + place);
    return Plan{_away(spot), [this, spot, place] {
                    if (_reaches(spot))
                        _visits[place] = _now;
                }};
}

// The enemy at that site, or wherever it stands.
std::optional<Wanderer::Plan> Wanderer::_plan_attack(std::string_view enemy, std::string_view site) {
    for (Patrol& patrol : _patrols)
        if (patrol.enemy == enemy && (site.empty() || patrol.site == site) && _dares(patrol.enemy))
            return Plan{std::max(patrol.returns - _now, _away(patrol.spot)), [this, &patrol] {
                            if (!_reaches(patrol.spot))
                                return;
                            _pass(std::max(0.0, patrol.returns - _now));
                            _fight(patrol);
                        }};
    return {};
}

std::optional<Wanderer::Plan> Wanderer::_plan_repair(const std::string& tower) {
    const std::string site = radio_model::tower(tower)["location_id"].text() + "/relay";
    const Spot spot = ways::of_site(site);
    if (!_dares_guards(site))
        return {};
    return Plan{_away(spot), [this, site, spot, tower] {
                    if (!_reaches(spot) || !_beats_guards(site))
                        return;
                    _pass(radio_model::data()["repair_seconds"].real());
                    _towers.insert(tower);
                }};
}

// Where the task has hidden it, or wherever such things come from.
std::optional<Wanderer::Plan> Wanderer::_plan_find(const Value& stage, const std::string& item, double missing) {
    std::optional<Plan> best;
    bool hidden = false;
    for (const auto& [site, things] : stage["search_plan"].entries()) {
        const std::string where = site.text();
        if (!things.has(item))
            continue;
        hidden = true;
        const Spot spot = ways::of_site(where);
        if (_searched[where] > _now || !_dares_guards(where) || (best && best->seconds <= _away(spot)))
            continue;
        best = Plan{_away(spot) + habits::SEARCH, [this, where, spot] {
                        if (_reaches(spot) && _beats_guards(where))
                            _search(where);
                    }};
    }
    return hidden ? best : _plan_item(item, missing);
}

std::optional<Wanderer::Plan> Wanderer::_plan_item(const std::string& item, double count, int depth) {
    std::optional<Plan> best;
    for (const ItemSource& source : item_sources::of(item)) {
        if (source.level > _profile["level"].whole())
            continue;
        const std::optional<Plan> plan = _plan_source(source, count, depth);
        if (plan && plan->seconds < NEVER && (!best || plan->seconds < best->seconds))
            best = plan;
    }
    return best;
}

std::optional<Wanderer::Plan> Wanderer::_plan_source(const ItemSource& source, double count, int depth) {
    switch (source.way) {
        case ItemSource::Way::bought:
            return _plan_purchase(source, count);
        case ItemSource::Way::found: {
            const Spot spot = ways::of_site(source.where);
            if (source.where.starts_with("world/") || _searched[source.where] > _now)
                return {};
            return Plan{(_away(spot) + habits::SEARCH) * tries(count, source.count), [this, spot, &source] {
                            if (_reaches(spot))
                                _search(source.where);
                        }};
        }
        case ItemSource::Way::taken: {
            const size_t slash = source.where.rfind('/');
            const std::string enemy = source.where.substr(slash + 1);
            if (_enemy(enemy)["world_boss"].boolean())
                return {};
            std::optional<Plan> plan = _plan_attack(enemy, source.where.substr(0, slash));
            if (plan)
                plan->seconds = (plan->seconds + _forecast(enemy).seconds) * tries(count, source.count);
            return plan;
        }
        case ItemSource::Way::made:
        case ItemSource::Way::cooked:
        case ItemSource::Way::filled:
        case ItemSource::Way::caught:
        case ItemSource::Way::reaped:
            return _plan_work(source, count, depth);
        default:
            return {};
    }
}

std::optional<Wanderer::Plan> Wanderer::_plan_purchase(const ItemSource& source, double count) {
    const Spot stall = ways::of_person(source.where);
    const double price =
        double(merchant_model::purchase_price(_profile, source.where, source.item)) * std::ceil(count / source.count);
    if (price > _rubles)
        return {};
    // Money took time, too.
    return Plan{_away(stall) + habits::TRADE + price / habits::RUBLES_A_SECOND, [this, stall, &source, count] {
                    if (!_reaches(stall))
                        return;
                    _pass(habits::TRADE);
                    for (double left = count; left > 0; left -= source.count)
                        _buy(source.where, source.item, "tasks");
                }};
}

// What it is made of comes first.
std::optional<Wanderer::Plan> Wanderer::_plan_work(const ItemSource& source, double count, int depth) {
    const double times = std::ceil(count / source.count);
    for (const auto& [part, each] : source.needs)
        if (const double missing = std::max(1.0, each * times) - _has(part); missing > 0.01) {
            std::optional<Plan> need = depth < 3 ? _plan_item(part, missing, depth + 1) : std::nullopt;
            if (need)
                need->seconds = need->seconds * 1.3 + 30;
            return need;
        }
    Spot place = _at;
    double seconds = habits::ROAST;
    if (source.way == ItemSource::Way::filled) {
        place = ways::of_map(source.where.substr(0, source.where.find('/')));
        seconds = habits::WELL;
    }
    if (source.way == ItemSource::Way::caught) {
        place = ways::of_map(source.where);
        seconds = habits::FISH;
    }
    if (source.way == ItemSource::Way::reaped)
        seconds = habits::ANOMALY;
    return Plan{_away(place) + seconds * times, [this, place, seconds, &source] {
                    if (!_reaches(place))
                        return;
                    _pass(seconds);
                    for (const auto& [part, used] : source.needs)
                        _take(part, -used);
                    _take(source.item, source.count);
                }};
}

// In conversations he gives the plainest answer.
void Wanderer::_report(const Value& quest, const Value& stage) {
    _pass(habits::TALK);
    const std::string id = quest["id"].text();
    for (const auto& [item, count] : stage["items"].entries())
        _take(item.text(), -count.real());
    int64_t next = stage["next"].whole(_profile["campaign"]["quests"][id]["stage"].whole() + 1);
    std::string ending = stage["ending"].text();
    for (const Value& option : stage["talk"]["options"].items())
        if (option["default"].boolean()) {
            next = option["effects"]["stage"].whole(next);
            ending = option["effects"]["ending"].text(ending);
        }
    if (!ending.empty())
        _profile.set({"campaign", "quests", id, "ending"}, ending);
    if (!stage["end"].boolean() && next < int64_t(quest["stages"].size())) {
        _profile.set({"campaign", "quests", id, "stage"}, next);
        return _take_all(quest["stages"][next]["gives"]);
    }
    _profile.set({"campaign", "quests", id, "done"}, true);
    _profile.set({"reputation", "npcs", quest["npc"].view(), "met"}, true);
    const Value end = quest["endings"][_profile["campaign"]["quests"][id]["ending"].text()];
    const double rubles = end["rubles"].real(quest["rubles"].real());
    _rubles += rubles;
    _income += rubles;
    _memories.earned["tasks"] += rubles;
    _memories.tasks.push_back(_now);
    _note(worded("did «%s» (level %d) for %.0f ₽", quest["name"].text(), quest["level"].whole(), rubles));
    for (const Entry& thing : (end.has("rewards") ? end["rewards"] : quest["rewards"]).entries())
        _find(thing.key.text(), thing.value.real());
    _learn(quest["xp"].whole());
}
