#include "Data/Models/reputation_model.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/doctor_quest.h"
#include "Data/Models/game_data.h"
#include "Platform/Core/number.h"

namespace {

Value row(const Value& profile, std::string_view npc) {
    return profile["reputation"]["npcs"][npc];
}

int64_t most_points() {
    const Value& levels = reputation_model::rules()["levels"];
    return levels[levels.size() - 1]["points"].whole();
}

int64_t quests_done(const Value& profile, std::string_view npc) {
    int64_t done = 0;
    for (const Value& quest : campaign_model::data()["quests"].items())
        if (quest["npc"].view() == npc && campaign_model::done(profile, quest["id"].view()))
            done++;
    // Two people gave their errands before there was a campaign.
    if (npc == "beken" && profile["adventure"]["quest_state"].view() == "claimed")
        done++;
    if (npc == "lenka" && doctor_quest::state(profile) == "claimed")
        done++;
    return done;
}

bool valid_row(const Value& row) {
    if (row.size() != 3 || !row["met"].is_boolean() || !row["trade_points"].is_whole(0, most_points()) ||
        !checks::is_time(row["met_at"]))
        return false;
    return row["met"].boolean() || (row["met_at"].real() == 0 && row["trade_points"].whole() == 0);
}

}

const Value& reputation_model::rules() {
    static const Value& parsed = game_data::parsed("reputation.json");
    return parsed;
}

bool reputation_model::met(const Value& profile, std::string_view npc) {
    return row(profile, npc)["met"].boolean();
}

int64_t reputation_model::points(const Value& profile, std::string_view npc) {
    const int64_t most = most_points();
    const double talk = static_cast<double>(campaign_model::talk_points(profile, npc));
    const int64_t earned = quests_done(profile, npc) * rules()["quest_points"].whole() +
                           cut(std::floor(talk * rules()["talk_scale"].real(1)));
    const int64_t traded = std::clamp<int64_t>(row(profile, npc)["trade_points"].whole(), 0, most);
    return std::clamp<int64_t>(earned + traded, 0, most);
}

int64_t reputation_model::level(const Value& profile, std::string_view npc) {
    const int64_t reached = points(profile, npc);
    int64_t level = 0;
    int64_t index = 0;
    for (const Value& rank : rules()["levels"].items()) {
        if (rank["points"].whole() <= reached)
            level = index;
        index++;
    }
    return level;
}

Value reputation_model::rank(const Value& profile, std::string_view npc) {
    return rules()["levels"][level(profile, npc)];
}

int64_t reputation_model::purchase_price(const Value& profile, std::string_view npc, int64_t base, bool goods) {
    const Value row = rank(profile, npc);
    int64_t discount = row["buy_discount"].whole();
    if (goods)
        discount = row["goods_discount"].whole(discount);
    return std::max<int64_t>(1, (base * (100 - discount) + 99) / 100);
}

bool reputation_model::goods(const Value& definition) {
    return definition["slots"].empty() && definition["category"].view() != "ammo";
}

bool reputation_model::valid(const Value& profile) {
    if (!profile.has("reputation"))
        return true;
    const Value& state = profile["reputation"];
    if (state.size() != 2 || !state["schema"].is_whole(1, 1) || !state["npcs"].is_record())
        return false;
    const Value people = campaign_model::data()["npcs"];
    for (const Entry& npc : state["npcs"].entries())
        if (!people.has(npc.name()) || !valid_row(npc.value))
            return false;
    return true;
}
