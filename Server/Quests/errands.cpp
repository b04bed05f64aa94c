// The two errands that are older than the story: a shopkeeper's rucksack and a doctor's samples.
#include "Data/Models/adventure_model.h"
#include "Data/Models/doctor_quest.h"
#include "Data/Models/workshop_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

const Value& rucksack() {
    return adventure_model::rules()["quest"];
}

bool at_the_shop(const Value& profile) {
    return adventure_model::near(profile, rucksack()["merchant_id"].view());
}

void say(turn& now, const Value& text) {
    now.profile.add({"adventure", "dialogue"}, Value::record({{"speaker", "Бекен"}, {"text", text}, {"at", now.now}}));
}

void reward(turn& now, const Value& errand) {
    const std::string item = errand["reward_item"].text();
    const int64_t count = errand["reward_count"].whole();
    backpack::earn(now.profile, errand["reward_rubles"].whole());
    backpack::deliver(now.profile, item, count);
    deeds::report(now.profile, {deed::Kind::received, item, static_cast<double>(count)}, now.now);
    deeds::earn_experience(now.profile, errand["reward_xp"].whole());
    deeds::report(now.profile, {deed::Kind::finished}, now.now);
}

Refusal talk(turn& now) {
    if (!at_the_shop(now.profile))
        return "quest_unavailable";
    if (now.profile["adventure"]["dialogue"].empty())
        for (const Value& line : rucksack()["dialogue"].items())
            say(now, line);
    return nullptr;
}

Refusal accept(turn& now) {
    if (!at_the_shop(now.profile) || now.profile["adventure"]["quest_state"].view() != "available")
        return "quest_unavailable";
    now.profile.set({"adventure", "quest_state"}, "active");
    return nullptr;
}

Refusal claim(turn& now) {
    const std::string_view item = rucksack()["item_id"].view();
    if (!at_the_shop(now.profile))
        return "quest_unavailable";
    if (now.profile["adventure"]["quest_state"].view() != "ready" || workshop_model::count(now.profile, item) == 0)
        return "quest_materials";
    backpack::pay(now.profile, item, 1);
    now.profile.set({"adventure", "quest_state"}, "claimed");
    say(now, rucksack()["completion"]);
    reward(now, rucksack());
    return nullptr;
}

Refusal refused_by_doctor(const turn& now) {
    if (now.profile["level"].whole(1) < doctor_quest::rules()["level"].whole())
        return "quest_level";
    return doctor_quest::near(now.profile) ? nullptr : "doctor_unavailable";
}

Refusal accept_samples(turn& now) {
    if (const Refusal refused = refused_by_doctor(now))
        return refused;
    if (doctor_quest::state(now.profile) != "available")
        return "quest_unavailable";
    now.profile.set("doctor_quest", Value::record({{"state", "active"}, {"accepted_at", now.now}}));
    return nullptr;
}

Refusal claim_samples(turn& now) {
    if (const Refusal refused = refused_by_doctor(now))
        return refused;
    if (doctor_quest::state(now.profile) != "ready")
        return "quest_materials";
    for (const Entry& item : doctor_quest::rules()["requirements"].entries())
        backpack::pay(now.profile, item.name(), item.value.whole());
    now.profile.set({"doctor_quest", "state"}, "claimed");
    reward(now, doctor_quest::rules());
    return nullptr;
}

}

Commands errand_commands() {
    static const Command TABLE[] = {
        {"talk", talk, {"quest_unavailable"}},
        {"accept", accept, {"quest_unavailable"}},
        {"claim", claim, {"quest_unavailable", "quest_materials"}},
        {"lenka_accept", accept_samples, {"quest_level", "doctor_unavailable", "quest_unavailable"}},
        {"lenka_claim", claim_samples, {"quest_level", "doctor_unavailable", "quest_materials"}},
    };
    return TABLE;
}
