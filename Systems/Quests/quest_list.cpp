#include "Systems/Quests/quest_list.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "Data/Models/campaign_model.h"

namespace {

int place(const Value& profile, std::string_view id) {
    const std::string state = campaign_model::state(profile, id);
    if (state == "active")
        return campaign_model::ready_for_turn_in(profile, id) ? 0 : 1;
    return state == "available" ? 2 : state == "locked" ? 3 : 4;
}

// Those that fit, the most urgent first.
Value listed(const Value& profile, const std::function<bool(const Value& quest, const std::string& state)>& fits) {
    std::vector<std::pair<int, Value>> found;
    for (const Value& quest : campaign_model::data()["quests"].items())
        if (fits(quest, campaign_model::state(profile, quest["id"].view())))
            found.emplace_back(place(profile, quest["id"].view()), quest["id"]);
    std::ranges::stable_sort(found, {}, [](const auto& one) { return one.first; });
    Value ids = Value::list();
    for (const auto& [priority, id] : found)
        ids.add(id);
    return ids;
}

bool waits_for_level_alone(const Value& profile, const Value& quest) {
    return std::ranges::all_of(quest["previous"].items(),
                               [&](const Value& id) { return campaign_model::done(profile, id.view()); });
}

}

Value quest_list::journal(const Value& profile, bool finished) {
    return listed(profile,
                  [&](const Value&, const std::string& state) { return state == (finished ? "done" : "active"); });
}

Value quest_list::of_person(const Value& profile, std::string_view npc) {
    return listed(profile, [&](const Value& quest, const std::string& state) {
        if (state == "done" || (state == "locked" && !waits_for_level_alone(profile, quest)))
            return false;
        return quest["npc"].view() == npc ||
               (state == "active" && campaign_model::current_stage(profile, quest["id"].view())["npc"].text() == npc);
    });
}

std::string quest_list::next(const Value& before, const Value& profile, std::string_view npc,
                             std::string_view finished) {
    const Value offered = of_person(profile, npc);
    for (const Value& id : offered.items()) {
        const Value& quest = campaign_model::quest(id.view());
        if (quest["npc"].view() == npc && quest["previous"].contains(finished))
            return id.text();
    }
    for (const Value& id : offered.items())
        if (campaign_model::state(profile, id.view()) == "available" &&
            campaign_model::state(before, id.view()) != "available")
            return id.text();
    return {};
}

std::string quest_list::status(const Value& profile, std::string_view id) {
    const std::string state = campaign_model::state(profile, id);
    if (state == "active" && campaign_model::requirements_met(profile, id))
        return campaign_model::ready_for_turn_in(profile, id) ? "Можно сдать" : "Можно продолжить разговор";
    return state == "active"      ? "Выполняется"
           : state == "available" ? "Можно принять"
           : state == "done"      ? "Выполнено"
                                  : "Закрыто";
}
