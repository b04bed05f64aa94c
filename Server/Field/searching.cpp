#include "Server/Field/searching.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/loot_rows.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Server/Field/encounters.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

// Seconds.
constexpr double FILLS_UP = 900;

bool is_container(std::string_view site) {
    return std::ranges::count(site, '/') > 1;
}

void set_state(Value& profile, std::string_view site, const Value& state) {
    profile.set({"adventure", is_container(site) ? "container_areas" : "areas", site}, state);
}

void add(Value& loot, std::string_view id, int64_t count, bool for_quest = false) {
    Value row = Value::record({{"id", id}, {"count", std::min(count, loot_rows::MOST_OF_ONE)}});
    if (for_quest)
        row.set("source", "quest");
    const std::string key = loot_rows::key(row);
    const bool lies_there =
        std::ranges::any_of(loot.items(), [&](const Value& other) { return loot_rows::key(other) == key; });
    if (count > 0 && !lies_there && loot.size() < loot_rows::MOST)
        loot.add(std::move(row));
}

void draw(Value& loot, const Value& rows, Random& chance) {
    for (const Value& row : rows.items())
        if (chance.chance(row["chance"].real(1)))
            add(loot, row["id"].view(), row["count"].whole(1));
}

// What quests have hidden here; each stage hides its things once.
void add_quest_things(Value& profile, std::string_view site, Value& loot) {
    if (!area_progress::quest_search_needed(profile, site))
        return;
    if (!campaign_model::search_needed(profile, site))
        return add(loot, area_progress::quest()["item_id"].view(), 1, true);
    const Value quests = profile["campaign"]["quests"];
    for (const auto& [id, record] : quests.entries()) {
        if (!campaign_model::active(profile, id.view()))
            continue;
        const Value stage = campaign_model::current_stage(profile, id.view());
        const Value& hidden = stage["search_plan"][site];
        for (const auto& [item, count] : hidden.entries()) {
            const int64_t have =
                workshop_model::count(profile, item.view()) + campaign_model::waiting_stock(profile, item.view(), site);
            add(loot, item.view(), std::min(count.whole(), stage["items"][item.view()].whole() - have), true);
        }
        const std::string mark = worded("%d|%s", record["stage"].whole(), site);
        Value issued = record["stock_issued"].is_list() ? record["stock_issued"] : Value::list();
        if (!hidden.empty() && !issued.contains(mark)) {
            issued.add(mark);
            profile.set({"campaign", "quests", id.view(), "stock_issued"}, issued);
        }
    }
}

Value found_at(field_moment& moment, const std::string& site) {
    const Value place = area_progress::definition(site);
    const Value& container = geometry::container_sites(moment.run.map)[site];
    Random chance = moment.chance("search", moment.profile["adventure"]["sequence"].whole());
    Value loot = Value::list();
    add_quest_things(moment.profile, site, loot);
    if (container["loot_categories"].empty() || container.has("loot_override"))
        draw(loot, place["search_loot"], chance);
    else
        for (const Value& category : container["loot_categories"].items())
            draw(loot, game_data::parsed("loot.json")["categories"][category.view()], chance);
    return loot;
}

bool is_beside(const Value& profile, const Value& object) {
    return geometry::position(profile).distance(to_point(object["point"])) <= geometry::reach(geometry::LATE_STEP);
}

Refusal search(turn& now) {
    const field_run& run = now.run;
    const Value& object = rows::find(geometry::objects(run.room, run.map), "id", now.payload["object_id"]);
    const std::string site = geometry::container_site(run.map, run.room, object["id"].view());
    if (site.empty() || !is_beside(now.profile, object))
        return "search_unavailable";
    const Value state = area_progress::state(now.profile, site);
    if (area_progress::emptied(state) && !area_progress::quest_search_needed(now.profile, site))
        return "site_depleted";
    const std::string around = area_progress::base_site(site);
    // By itself the record would speak of the whole pack that lives there, one by one.
    Value made = searching::begin(now.field, around, adventure_model::enemy(now.profile, around));
    if (is_container(site))
        made.set("container", site);
    now.profile.set({"adventure", "encounter"}, made);
    return nullptr;
}

Refusal search_cancel(turn& now) {
    const Value& encounter = now.profile["adventure"]["encounter"];
    if (encounter["phase"].view() != "search")
        return "wrong_phase";
    if (now.payload["encounter_id"] != encounter["id"])
        return "stale_command";
    now.profile.set({"adventure", "encounter"}, {});
    return nullptr;
}

// Whether he still stands at what he searches.
bool is_at(const field_moment& moment, std::string_view site) {
    const Value& where = geometry::container_sites(moment.run.map)[site];
    return where["room"].view() == moment.run.room &&
           is_beside(moment.profile,
                     rows::find(geometry::objects(moment.run.room, moment.run.map), "id", where["object"]));
}

// It is his even if the body has disappeared meanwhile.
void open_body(field_moment& moment, Value encounter) {
    const Value& where = encounter["field"];
    if (where["map_id"] != moment.run.map || where["room"] != moment.run.room || !is_beside(moment.profile, where)) {
        moment.profile.set({"adventure", "encounter"}, {});
        return;
    }
    const auto body = std::ranges::find(moment.run.enemies, where["corpse_id"].view(), &enemy::corpse);
    if (body != moment.run.enemies.end())
        body->searched = true;
    encounter.set("phase", "loot");
    encounter.set("updated_at", moment.now);
    encounter.set({"field", "loot_open"}, true);
    moment.profile.set({"adventure", "encounter"}, encounter);
}

void finish(field_moment& moment) {
    const Value encounter = moment.profile["adventure"]["encounter"];
    if (encounter["phase"].view() != "search" || encounter["search_end"].real() > moment.now)
        return;
    if (encounter["field"]["corpse"].boolean())
        return open_body(moment, encounter);
    const std::string site = encounter["container"].text(encounter["site"].view());
    if (!is_at(moment, site)) {
        moment.profile.set({"adventure", "encounter"}, {});
        return;
    }
    Value state = area_progress::state(moment.profile, site);
    if (state.empty())
        state = area_progress::empty(site);
    if (!state["searched"].boolean() || area_progress::quest_search_needed(moment.profile, site)) {
        Value loot = found_at(moment, site);
        for (const Value& row : state["loot"].items())
            add(loot, row["id"].view(), row["count"].whole(), row["source"].view() == "quest");
        state.set("loot", loot);
        state.set("quest_spawned", state["quest_spawned"].boolean() || site == area_progress::quest_site());
        state.set("next_search_at", moment.now + FILLS_UP);
        state.set("searched", true);
        deeds::report(moment.profile, {deed::Kind::searched}, moment.now);
    }
    set_state(moment.profile, site, state);
    moment.profile.set({"adventure", "encounter", "loot"}, state["loot"]);
    moment.profile.set({"adventure", "encounter", "phase"}, "search_loot");
    moment.profile.set({"adventure", "encounter", "updated_at"}, moment.now);
}

}

Value searching::begin(field_moment& moment, std::string_view site, const Value& enemy) {
    Value made = encounters::make(moment, "search", site, enemy);
    made.set("local_search", Value::record({{"started", moment.now}}));
    made.set("search_end", moment.now + area_progress::search_seconds(moment.profile));
    return made;
}

void searching::go_on(field_moment& moment) {
    finish(moment);
    if (!moment.profile["adventure"]["encounter"].is_null())
        return;
    const Value states = area_progress::states(moment.profile);
    for (const auto& [site, state] : states.entries()) {
        const double next = state["next_search_at"].real();
        if (!state["searched"].boolean() || next <= 0 || next > moment.now)
            continue;
        Value filled = state;
        filled.set("searched", false);
        filled.set("loot", Value::list());
        set_state(moment.profile, site.view(), filled);
    }
}

Commands search_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"search", search, {"search_unavailable", "site_depleted"}},
        {"search_cancel", search_cancel, {"wrong_phase", "stale_command"}, anything},
    };
    return TABLE;
}
