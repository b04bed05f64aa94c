#include "Data/Models/campaign_model.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/format.h"

namespace {

const Value& stage_of(const Value& quest, std::string_view slot) {
    int64_t stage = -1;
    std::from_chars(slot.data(), slot.data() + slot.size(), stage);
    return quest["stages"][stage];
}

const Value& quests() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(campaign_model::data()["quests"]); });
    return prepared.get();
}

const Value& record(const Value& profile, std::string_view id) {
    return profile["campaign"]["quests"][id];
}

// Whether a story flag has the value, or one of the values, that a condition names.
bool among(const Value& profile, const Entry& flag) {
    const Value now = checks::given(campaign_model::story(profile), flag.name(), "");
    return flag.value.is_list() ? flag.value.contains(now) : flag.value == now;
}

std::string unmet_rubles(const Value& profile, const Value& rubles) {
    return profile["rubles"].whole() < rubles.whole() ? worded("нужно %d ₽", rubles.whole()) : "";
}

std::string unmet_items(const Value& profile, const Value& items) {
    for (const auto& [id, count] : items.entries())
        if (workshop_model::count(profile, id.view()) < count.whole())
            return worded("нужно: %s ×%d", item_catalog::peek(id.view())["name"].text(id.view()), count.whole());
    return {};
}

std::string unmet_level(const Value& profile, const Value& level) {
    return profile["level"].whole(1) < level.whole() ? worded("нужен %d уровень", level.whole()) : "";
}

std::string unmet_reputation(const Value& profile, const Value& wanted) {
    const std::string npc = wanted["npc"].text();
    const int64_t level = wanted["level"].whole();
    if (reputation_model::level(profile, npc) >= level)
        return {};
    return worded("репутация «%s» у %s", reputation_model::rules()["levels"][level]["name"].text(),
                  campaign_model::name_after_from(npc));
}

std::string unmet_flag(const Value& profile, const Value& flags) {
    const bool met = std::ranges::all_of(flags.entries(), [&](const Entry& flag) { return among(profile, flag); });
    return met ? "" : "недоступно";
}

std::string unmet_not_flag(const Value& profile, const Value& flags) {
    const bool met = std::ranges::none_of(flags.entries(), [&](const Entry& flag) { return among(profile, flag); });
    return met ? "" : "недоступно";
}

std::string unmet_done(const Value& profile, const Value& ids) {
    for (const Value& id : ids.items())
        if (!campaign_model::done(profile, id.view()))
            return "сначала: " + campaign_model::quest(id.view())["name"].text(id.view());
    return {};
}

struct Condition {
    std::string_view key;
    std::string (*unmet)(const Value& profile, const Value& wanted);
};
constexpr std::array CONDITIONS = {
    Condition{"rubles", unmet_rubles}, Condition{"items", unmet_items},
    Condition{"level", unmet_level},   Condition{"reputation", unmet_reputation},
    Condition{"flag", unmet_flag},     Condition{"not_flag", unmet_not_flag},
    Condition{"done", unmet_done},
};

}

const Value& campaign_model::data() {
    static const Value& parsed = game_data::parsed("campaign.json");
    return parsed;
}

const Value& campaign_model::quest(std::string_view id) {
    return quests()[id];
}

const Value& campaign_model::world() {
    return world_geometry::world();
}

std::string campaign_model::boss_name(std::string_view id) {
    // "Колос · изделие 773" is "Колос" to everybody.
    const std::string name = game_data::parsed("adventure.json")["enemies"][id]["name"].text(id);
    return name.substr(0, name.find(" · "));
}

std::string campaign_model::name_after_from(std::string_view npc) {
    const Value& person = data()["npcs"][npc];
    return person["of"].text(person["name"].text(npc));
}

bool campaign_model::done(const Value& profile, std::string_view id) {
    return record(profile, id)["done"].boolean();
}

bool campaign_model::active(const Value& profile, std::string_view id) {
    const Value& its = record(profile, id);
    return its.is_record() && !its["done"].boolean() && !its["abandoned"].boolean();
}

std::string campaign_model::state(const Value& profile, std::string_view id) {
    if (active(profile, id))
        return "active";
    if (done(profile, id) && !record(profile, id)["abandoned"].boolean())
        return "done";
    const Value& quest = campaign_model::quest(id);
    if (profile["level"].whole(1) < quest["level"].whole())
        return "locked";
    const bool free = std::ranges::all_of(quest["previous"].items(),
                                          [&](const Value& previous) { return done(profile, previous.view()); });
    return free ? "available" : "locked";
}

bool campaign_model::near(const Value& profile, std::string_view npc) {
    const Value& person = data()["npcs"][npc];
    const Value& travel = profile["travel"];
    const std::string map = travel["map_id"].text();
    if (person.empty() || person["map"].view() != map || !travel["journey"].is_null())
        return false;
    if (!gang_model::npc_open(profile, npc))
        return false;
    if (geometry::active(map))
        return geometry::near_npc(profile, npc);
    const Value region = rows::find(world()["maps"][map]["regions"], "id", person["region"]);
    return !region.is_null() && world_geometry::contains_region(to_point(travel["position"]), region);
}

Value campaign_model::current_stage(const Value& profile, std::string_view id) {
    const Value& its = record(profile, id);
    return its.is_record() ? quest(id)["stages"][its["stage"].whole()] : Value();
}

Value campaign_model::scene(const Value& quest, std::string_view slot) {
    return slot == "offer" ? quest["offer"] : stage_of(quest, slot)["talk"];
}

Value campaign_model::speaker(const Value& quest, std::string_view slot) {
    return slot == "offer" ? quest["npc"] : stage_of(quest, slot)["npc"];
}

Value campaign_model::answer(const Value& scene, std::string_view option_id) {
    for (const Value& option : scene["options"].items())
        if (option["id"].view() == option_id && !option.has("node"))
            return option;
    return {};
}

Value campaign_model::outcome(const Value& option, std::string_view branch) {
    return branch.empty() ? option : option["check"][branch];
}

Value campaign_model::story(const Value& profile) {
    return profile["campaign"]["story"];
}

bool campaign_model::talk_supported(const Value& profile) {
    return profile["campaign"].has("story");
}

std::string campaign_model::unmet(const Value& profile, const Value& condition) {
    for (const Entry& wanted : condition.entries()) {
        const auto rule = std::ranges::find(CONDITIONS, wanted.name(), &Condition::key);
        const std::string text = rule == CONDITIONS.end() ? "" : rule->unmet(profile, wanted.value);
        if (!text.empty())
            return text;
    }
    return {};
}

std::string campaign_model::open_scene(const Value& profile, std::string_view id) {
    const Value& its = record(profile, id);
    const std::string now = state(profile, id);
    if (now == "available" && quest(id).has("offer") && !its["talk"].has("offer"))
        return "offer";
    const std::string stage = std::to_string(its["stage"].whole());
    if (now == "active" && current_stage(profile, id).has("talk") && !its["talk"].has(stage))
        return stage;
    return {};
}

bool campaign_model::is_final(const Value& quest, int64_t stage) {
    const Value& its = quest["stages"][stage];
    return its["end"].boolean() || (stage == static_cast<int64_t>(quest["stages"].size()) - 1 && !its.has("next"));
}

Value campaign_model::prize(const Value& quest, std::string_view ending) {
    const Value& its = quest["endings"][ending];
    return Value::record({{"rubles", its.has("rubles") ? its["rubles"] : quest["rubles"]},
                          {"rewards", its.has("rewards") ? its["rewards"] : quest["rewards"]}});
}

Value campaign_model::farewell(const Value& profile, std::string_view id) {
    Value said;
    if (!done(profile, id))
        return said;
    for (const Value& line : quest(id)["stages"][display_stage(profile, id)]["farewell"].items())
        if (std::ranges::none_of(line["until"].items(),
                                 [&](const Value& other) { return done(profile, other.view()); }))
            said.add(line);
    return said;
}

int64_t campaign_model::display_stage(const Value& profile, std::string_view id) {
    const Value& its = record(profile, id);
    const Value& quest = campaign_model::quest(id);
    const int64_t last = std::max<int64_t>(static_cast<int64_t>(quest["stages"].size()) - 1, 0);
    const int64_t shown =
        its["done"].boolean() ? its["end_stage"].whole(quest["default_end"].whole(last)) : its["stage"].whole();
    return std::clamp<int64_t>(shown, 0, last);
}

int64_t campaign_model::talk_points(const Value& profile, std::string_view npc) {
    int64_t points = 0;
    for (const auto& [id, its] : profile["campaign"]["quests"].entries())
        for (const auto& [slot, choice] : its["talk"].entries()) {
            const Value option = answer(scene(quest(id.view()), slot.view()), choice["o"].view());
            points += outcome(option, choice["r"].view())["rep"][npc].whole();
        }
    return points;
}
