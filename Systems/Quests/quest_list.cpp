#include "Systems/Quests/quest_list.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "Data/Models/campaign_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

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

// "Генерал Фугас (Кемерово)"
std::string giver_of(const Value& quest) {
    const Value& person = campaign_model::data()["npcs"][quest["npc"].view()];
    return worded("%s (%s)", person["name"].text(), travel_model::map_definition(person["map"].view())["name"].text());
}

// What comes when nobody has work for him now.
std::string what_comes(const Value& profile) {
    const Value* next = nullptr;
    for (const Value& quest : campaign_model::data()["quests"].items())
        if (quest["level"].whole() > profile["level"].whole(1) &&
            campaign_model::state(profile, quest["id"].view()) == "locked" &&
            (!next || quest["level"].whole() < (*next)["level"].whole()))
            next = &quest;
    return next ? worded("Следующее будет с %d уровня: %s. Опыт дают разломы и враги вашего уровня.",
                         (*next)["level"].whole(), giver_of(*next))
                : "Вы сделали все. Впереди арена, флаги Хищных земель и сезон.";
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

std::string quest_list::ready(const Value& profile, std::string_view npc) {
    const Value all = of_person(profile, npc);
    for (const Value& id : all.items())
        if (campaign_model::current_stage(profile, id.view())["npc"].text() == npc &&
            campaign_model::stage_ready(profile, id.view()))
            return id.text();
    return {};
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

// Later tasks first: they suit his level best.
std::string quest_list::who_waits(const Value& profile) {
    constexpr size_t MOST = 3;
    const Value& quests = campaign_model::data()["quests"];
    std::vector<std::string> named;
    for (int64_t i = static_cast<int64_t>(quests.size()) - 1; i >= 0 && named.size() < MOST; i--) {
        if (campaign_model::state(profile, quests[i]["id"].view()) != "available")
            continue;
        const std::string one = giver_of(quests[i]);
        if (std::ranges::find(named, one) == named.end())
            named.push_back(one);
    }
    if (named.size() == 1)
        return "Вас ждёт " + named[0] + ".";
    return named.empty() ? "" : "Вас ждут: " + text::join(named, ", ") + ".";
}

std::string quest_list::who_has_work(const Value& profile) {
    const std::string waiting = who_waits(profile);
    return waiting.empty() ? what_comes(profile) : waiting;
}
