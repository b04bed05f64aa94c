#include "Data/Models/pet_model.h"

#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/rows.h"

namespace {

// Above every character: a pet without a level accompanies nobody.
constexpr int64_t NO_LEVEL = 101;

const Value& pets() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(pet_model::rules()["pets"]); });
    return prepared.get();
}

}

const Value& pet_model::rules() {
    static const Value& parsed = game_data::parsed("pets.json");
    return parsed;
}

Value pet_model::state(const Value& profile) {
    static const Value nothing = Value::record({{"owned", Value::list()}, {"active", ""}, {"revision", 0}});
    return checks::given(profile, "pets", nothing);
}

const Value& pet_model::definition(std::string_view id) {
    return pets()[id];
}

Value pet_model::active(const Value& profile) {
    const Value pets = state(profile);
    const Value& pet = definition(pets["active"].view());
    const bool follows =
        pets["owned"].contains(pets["active"]) && profile["level"].whole(1) >= pet["level"].whole(NO_LEVEL);
    return follows ? pet : Value();
}

bool pet_model::available(const Value& profile) {
    return profile["health"].real() > 0 && profile["travel"]["journey"].is_null() &&
           profile["adventure"]["encounter"].is_null();
}

bool pet_model::kennel_available(const Value& profile, std::string_view npc) {
    const bool keeper = rules()["provider"].view() == npc || rules()["extra_providers"].contains(npc);
    return keeper && available(profile) && campaign_model::near(profile, npc);
}

int64_t pet_model::purchase_price(const Value& profile, std::string_view id) {
    return reputation_model::purchase_price(profile, rules()["provider"].text(), definition(id)["price"].whole());
}

bool pet_model::valid(const Value& profile) {
    if (!profile.has("pets"))
        return true;
    const Value& record = profile["pets"];
    const Value& active = record["active"];
    return record.is_record() && record.size() == 3 &&
           checks::known_once(record["owned"], [](std::string_view id) { return pets().has(id); }) &&
           active.is_text() && (active.view().empty() || record["owned"].contains(active)) &&
           checks::is_revision(record["revision"]);
}
