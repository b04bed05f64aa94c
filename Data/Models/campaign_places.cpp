// The part of `campaign_model` about places: coded doors, lairs, and quest items that searches must still yield.
#include <algorithm>

#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"

namespace {

const Value& code(const Value& profile, std::string_view id) {
    return profile["campaign"]["codes"][id];
}

bool flag_among(const Value& campaign, const Value& lair, std::string_view values) {
    const Value& flag = campaign["story"][lair["flag"].view()];
    return !flag.is_null() && lair[values].contains(flag);
}

// Whether the stage has targets at the site, and all of them are killed.
bool cleared(const Value& record, int64_t stage, const Value& targets, const Value& site) {
    bool any = false;
    for (const Value& target : targets.items()) {
        if (target["site"] != site)
            continue;
        if (record["kills"][campaign_model::kill_key(stage, target)].whole() < target["count"].whole())
            return false;
        any = true;
    }
    return any;
}

bool issued(const Value& record, std::string_view site) {
    return record["stock_issued"].contains(worded("%d|%s", record["stage"].whole(), site));
}

int64_t on_corpses(const Value& profile, std::string_view item_id, double now) {
    int64_t count = 0;
    for (const Entry& room : profile["adventure"]["population"].entries())
        for (const Value& body : room.value.items())
            if (body["corpse_until"].real() > now)
                count += rows::counted(body["loot"], item_id);
    return count;
}

// What lies at a searched site is lost once the site fills anew, or when the map no longer has the container.
bool still_there(std::string_view site, const Value& state, double now) {
    const double next = state["next_search_at"].real();
    if (next > 0 && next <= now)
        return false;
    const std::string_view map = site.substr(0, site.find('/'));
    return !geometry::active(map) || geometry::container_sites(map).has(site);
}

}

const Value& campaign_model::lock(std::string_view id) {
    return data()["locks"][id];
}

Value campaign_model::code_fragments(const Value& profile, std::string_view id) {
    Value list = Value::list();
    for (const Value& fragment : lock(id)["fragments"].items())
        list.add(done(profile, fragment["quest"].view()) ? fragment["digits"].text() : "");
    return list;
}

bool campaign_model::lock_open(const Value& profile, std::string_view id) {
    return code(profile, id)["opened_at"].real() > 0;
}

int64_t campaign_model::code_attempts(const Value& profile, std::string_view id) {
    return code(profile, id)["attempts"].whole();
}

double campaign_model::code_retry_at(const Value& profile, std::string_view id) {
    return code(profile, id)["retry_at"].real();
}

bool campaign_model::lair_beaten(const Value& campaign, const Value& lair) {
    if (flag_among(campaign, lair, "beaten"))
        return true;
    for (const auto& [id, record] : campaign["quests"].entries()) {
        const Value& stages = quest(id.view())["stages"];
        for (int64_t stage = 0; stage < static_cast<int64_t>(stages.size()); stage++)
            if (cleared(record, stage, stages[stage]["kills"], lair["site"]))
                return true;
    }
    return false;
}

bool campaign_model::lair_freed(const Value& campaign, const Value& lair) {
    return flag_among(campaign, lair, "freed") || lair_beaten(campaign, lair);
}

bool campaign_model::lair_at_peace(const Value& campaign, const Value& lair) {
    return campaign["story"][lair["flag"].view()].is_null() || flag_among(campaign, lair, "freed");
}

bool campaign_model::must_fall(std::string_view site, std::string_view enemy) {
    for (const Value& quest : data()["quests"].items())
        for (const Value& stage : quest["stages"].items())
            for (const Value& target : stage["kills"].items())
                if (target["site"].view() == site && target["enemy"].view() == enemy)
                    return true;
    return false;
}

int64_t campaign_model::waiting_stock(const Value& profile, std::string_view item_id, std::string_view exclude) {
    const double now = profile["travel"]["updated_at"].real();
    int64_t count = rows::counted(profile["workshop"]["pending"], item_id) + on_corpses(profile, item_id, now);
    for (const auto& [site, state] : area_progress::states(profile).entries())
        if (site.view() != exclude && still_there(site.view(), state, now))
            count += rows::counted(state["loot"], item_id);
    return count;
}

bool campaign_model::recovery_lap(const Value& profile, const Value& quest_record, const Value& stage,
                                  std::string_view item_id) {
    bool any = false;
    for (const Entry& site : stage["search_plan"].entries()) {
        if (!site.value.has(item_id))
            continue;
        if (!issued(quest_record, site.name()))
            return false;
        any = true;
    }
    return any && workshop_model::count(profile, item_id) < stage["items"][item_id].whole() &&
           waiting_stock(profile, item_id, "") == 0;
}

bool campaign_model::search_needed(const Value& profile, std::string_view site) {
    for (const auto& [id, record] : profile["campaign"]["quests"].entries()) {
        if (!active(profile, id.view()))
            continue;
        const Value stage = current_stage(profile, id.view());
        for (const Entry& item : stage["search_plan"][site].entries()) {
            const int64_t need = stage["items"][item.name()].whole();
            const int64_t have =
                workshop_model::count(profile, item.name()) + waiting_stock(profile, item.name(), site);
            if (have < need && (!issued(record, site) || recovery_lap(profile, record, stage, item.name())))
                return true;
        }
    }
    return false;
}
