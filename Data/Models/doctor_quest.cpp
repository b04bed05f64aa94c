#include "Data/Models/doctor_quest.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/workshop_model.h"

const Value& doctor_quest::rules() {
    static const Value& adventure = game_data::parsed("adventure.json");
    return adventure["doctor_quest"];
}

std::string doctor_quest::state(const Value& profile) {
    const std::string stored = profile["doctor_quest"]["state"].text("available");
    return stored == "active" && enough(profile) ? "ready" : stored;
}

bool doctor_quest::enough(const Value& profile) {
    return std::ranges::all_of(rules()["requirements"].entries(), [&](const Entry& item) {
        return workshop_model::count(profile, item.name()) >= item.value.whole();
    });
}

bool doctor_quest::near(const Value& profile) {
    return adventure_model::near(profile, rules()["region_id"].view(), rules()["map_id"].view());
}
