#include "Server/Frame/up_to_date.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "Data/Models/achievement_model.h"
#include "Data/Models/adventure_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/bank_model.h"
#include "Data/Models/battle_pass_model.h"
#include "Data/Models/black_market_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/casino_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/field_record.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/ordnance_model.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/talent_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Progress/season.h"
#include "Server/Travel/whereabouts.h"

namespace {

// For the log.
using News = std::vector<std::string>;

// A slip in a definition may last a day: what is gone lies here, and comes back when it exists again.
constexpr std::string_view ASIDE = backpack::ASIDE;

// --- What is known by its id

// Lists of ids, and records with ids for keys.
struct Ids {
    std::string_view section;
    // Empty for the section itself.
    std::string_view key;
    bool (*exists)(std::string_view id);
};

bool is_gate(std::string_view id) {
    return !rows::find(travel_model::map_definition("world")["regions"], "id", id).is_null();
}

const Ids ALL_IDS[] = {
    {"talents", "", [](auto id) { return !rows::find(talent_model::data()["nodes"], "id", id).is_null(); }},
    {"professions", "", [](auto id) { return !profession_model::definition(id).is_null(); }},
    {"workshop", "xp_recipes", [](auto id) { return !workshop_model::recipe(id).empty(); }},
    {"campaign", "tracked", [](auto id) { return !campaign_model::quest(id).empty(); }},
    {"achievements", "earned", [](auto id) { return !achievement_model::card(id).empty(); }},
    {"field_record", "entries", [](auto id) { return field_record::catalog()["entries"].has(id); }},
    {"reputation", "npcs", [](auto id) { return campaign_model::data()["npcs"].has(id); }},
    {"radio", "repaired", [](auto id) { return !radio_model::tower(id).empty(); }},
    {"pets", "owned", [](auto id) { return !pet_model::definition(id).empty(); }},
    {"travel", "discovered_regions", is_gate},
    {"adventure", "areas", [](auto id) { return !area_progress::definition(id).empty(); }},
    {"adventure", "container_areas", [](auto id) { return !area_progress::definition(id).empty(); }},
};

// Takes those that exist, or those that don't, out of a list or a record and gives them.
Value take(Value& from, const Ids& ids, bool existing) {
    Value taken;
    const Value before = from;
    for (const Entry& entry : before.entries())
        if (ids.exists(entry.name()) == existing) {
            taken.set(entry.name(), entry.value);
            from.remove(entry.name());
        }
    for (size_t i = before.is_list() ? before.size() : 0; i-- > 0;)
        if (ids.exists(before[i].view()) == existing) {
            taken.add(before[i]);
            from.remove(i);
        }
    return taken;
}

void put_back(Value& to, const Value& taken) {
    for (const Entry& entry : taken.entries())
        to.set(entry.name(), entry.value);
    for (const Value& id : taken.items())
        if (!to.contains(id))
            to.add(id);
}

void tell_ids(News& news, const std::string& name, const Value& ids, const char* what) {
    for (const Entry& entry : ids.entries())
        news.push_back(name + " " + entry.key.text() + what);
    for (const Value& id : ids.items())
        news.push_back(name + " " + id.text() + what);
}

void keep_known(Value& profile, const Ids& ids, News& news) {
    const Step steps[] = {ids.section, ids.key};
    const Path path(std::span<const Step>(steps, ids.key.empty() ? 1 : 2));
    const std::string name(ids.key.empty() ? ids.section : ids.key);
    Value here = profile.at(path), aside = profile[ASIDE][name];
    const Value gone = take(here, ids, false), known = take(aside, ids, true);
    if (gone.empty() && known.empty())
        return;
    put_back(aside, gone);
    put_back(here, known);
    profile.set(path, here);
    profile.set({ASIDE, name}, aside);
    tell_ids(news, name, gone, " gone");
    tell_ids(news, name, known, " back");
}

// --- Things

bool exists(const Value& item) {
    return !item_catalog::definition_of(item).empty();
}

// The things themselves, unless one of them fits no more.
Value fitted(Value& profile, const Value& things, News& news) {
    const auto all = things.items();
    if (std::ranges::all_of(all, [](const Value& item) { return exists(item) && item_state::valid(item); }))
        return things;
    Value kept = Value::list();
    for (const Value& item : all) {
        if (!exists(item)) {
            news.push_back(item["definition_id"].text() + " gone");
            backpack::put_aside(profile, item);
        } else if (item_state::valid(item)) {
            kept.add(item);
        } else {
            // In as many stacks as it takes.
            backpack::stack(kept, item);
        }
    }
    return kept;
}

void wear_what_fits(Value& profile) {
    const Value before = profile["equipment"];
    Value worn = Value::record();
    for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS) {
        const Value item =
            before[slot].is_null() ? Value() : backpack::find(profile, before[slot]["instance_id"].view());
        const bool fits = item["condition"].real(100) > 0 && player_profile::fits(before, item, slot);
        worn.set(slot, fits ? item : Value());
    }
    if (worn != before)
        profile.set("equipment", worn);
}

void keep_things(Value& profile, News& news) {
    const Value before = profile["inventory"];
    const Value carried = fitted(profile, before, news);
    if (!same(carried, before)) {
        profile.set("inventory", carried);
        if (backpack::find(profile, profile["medicine_slot"].view()).is_null())
            profile.set("medicine_slot", field_loadout::next_medicine(profile, ""));
    }
    wear_what_fits(profile);
    if (const Value stash = profile["shelter"]["stash"]; !stash.empty())
        profile.set({"shelter", "stash"}, fitted(profile, stash, news));
}

// What it can't hold any more he carries, as far as he can by now.
void keep_bank(Value& profile, News& news) {
    if (!profile.has("bank"))
        return;
    const Value stored = fitted(profile, profile["bank"]["items"], news);
    const auto places = static_cast<size_t>(bank_model::slots(profile));
    Value left = Value::list();
    for (size_t i = 0; i < std::min(places, stored.size()); i++)
        left.add(stored[i]);
    profile.set({"bank", "items"}, stored.size() > places ? left : stored);
    for (size_t i = places; i < stored.size(); i++)
        backpack::give_back(profile, stored[i]);
}

void give_back_what_exists_again(Value& profile, News& news) {
    const Value aside = profile[ASIDE]["things"];
    if (std::ranges::none_of(aside.items(), exists))
        return;
    profile.set({ASIDE, "things"}, Value::list());
    for (const Value& item : aside.items()) {
        if (!exists(item)) {
            backpack::put_aside(profile, item);
            continue;
        }
        news.push_back(item["definition_id"].text() + " back");
        backpack::give_back(profile, item);
    }
}

// --- What he is and can

void keep_stats(Value& profile) {
    const Value before = profile["base_stats"];
    if (character_stats::valid_values(before))
        return;
    Value base = Value::record();
    for (const Value& row : character_stats::definitions().items()) {
        const int64_t value = before[row["id"].view()].whole(row["base"].whole());
        base.set(row["id"].view(), std::clamp(value, row["min"].whole(), row["max"].whole(INT64_MAX)));
    }
    profile.set("base_stats", base);
}

// Where levels cost less now, he has reached the next; and above the last one nobody stands, as long as it is the last.
void keep_level(Value& profile) {
    const int64_t most = adventure_model::rules()["progression"]["max_level"].whole();
    const int64_t now = profile["level"].whole(), had = std::max(now, profile[ASIDE]["level"].whole());
    if (had > most)
        profile.set({ASIDE, "level"}, had);
    else if (profile[ASIDE].has("level"))
        profile.remove({ASIDE, "level"});
    if (const int64_t level = std::max<int64_t>(1, std::min(had, most)); level != now) {
        profile.set("level", level);
        profile.set("xp", 0);
    }
    if (profile["xp"].whole() >= adventure_model::xp_required(profile["level"].whole()))
        deeds::earn_experience(profile, 0);
}

// Points above the ranks of a talent come back by themselves.
void keep_talents(Value& profile) {
    if (talent_model::valid(profile))
        return;
    int64_t points = profile["level"].whole();
    const Value talents = profile["talents"];
    for (const Entry& learnt : talents.entries()) {
        const Value node = rows::find(talent_model::data()["nodes"], "id", learnt.key);
        const int64_t rank = std::clamp<int64_t>(learnt.value.whole(), 0, std::min(node["ranks"].whole(), points));
        profile.set({"talents", learnt.name()}, rank);
        points -= rank;
    }
}

void keep_needs(Value& profile) {
    const auto is_known = [](const Value& effect) {
        return survival_model::definitions()["effects"].has(effect["id"].view());
    };
    const Value effects = profile["needs"]["effects"];
    if (std::ranges::all_of(effects.items(), is_known))
        return;
    Value left = Value::list();
    for (const Value& effect : effects.items())
        if (is_known(effect))
            left.add(effect);
    profile.set({"needs", "effects"}, left);
}

// --- What he has begun

void keep_reputation(Value& profile) {
    const Value levels = reputation_model::rules()["levels"];
    const int64_t most = levels[levels.size() - 1]["points"].whole();
    const Value people = profile["reputation"]["npcs"];
    for (const Entry& npc : people.entries())
        if (npc.value["trade_points"].whole() > most)
            profile.set({"reputation", "npcs", npc.name(), "trade_points"}, most);
}

// A stage that is gone: the last one asks for what there is to do.
void keep_quests(Value& profile) {
    const Value quests = profile["campaign"]["quests"];
    for (const Entry& quest : quests.entries()) {
        const auto stages = static_cast<int64_t>(campaign_model::quest(quest.name())["stages"].size());
        if (stages > 0 && quest.value["stage"].whole() >= stages)
            profile.set({"campaign", "quests", quest.name(), "stage"}, stages - 1);
    }
}

// Another season begins from nothing. Should an old one go on, so does what he had there.
void change_season(Value& profile) {
    const Value& now = battle_pass_model::data()["id"];
    Value pass = profile["battle_pass"], passes = profile[ASIDE]["battle_pass"];
    // Once there was room for a single one, and nobody got what it owed him.
    if (passes.has("season")) {
        if (passes["season"] != now)
            season::hand_out(profile, passes);
        passes = Value::record({{passes["season"].view(), passes}});
        profile.set({ASIDE, "battle_pass"}, passes);
    }
    if (!pass.is_null() && pass["season"] == now)
        return;
    if (!pass.is_null())
        profile.remove("battle_pass");
    if (pass["purchased_at"].real() > 0) {
        season::hand_out(profile, pass);
        passes.set(pass["season"].view(), pass);
    }
    if (passes.has(now.view())) {
        profile.set("battle_pass", passes[now.view()]);
        passes.remove(now.view());
    }
    if (passes != profile[ASIDE]["battle_pass"])
        profile.set({ASIDE, "battle_pass"}, passes);
}

void keep_season(Value& profile) {
    change_season(profile);
    if (battle_pass_model::valid(profile))
        return;
    const Value& rules = battle_pass_model::data();
    const int64_t step = rules["xp_per_level"].whole(), levels = rules["levels"].whole();
    Value pass = profile["battle_pass"];
    int64_t reached = pass["xp"].whole();
    for (const char* track : {"claimed_main", "claimed_premium"}) {
        Value claimed = Value::list();
        for (const Value& level : pass[track].items()) {
            if (level.whole() > levels)
                continue;
            claimed.add(level);
            // Whoever was there once stays there, whatever a level costs now.
            reached = std::max(reached, level.whole() * step);
        }
        pass.set(track, claimed);
    }
    pass.set("xp", std::min(reached, levels * step));
    // Today's tasks are dealt anew.
    pass.set("day", -1);
    pass.set("tasks", Value::list());
    profile.set("battle_pass", pass);
}

// Receipts of what was paid and given long ago.
void keep_receipts(Value& profile) {
    // One may have to wait another time after a spin now.
    if (const Value spin = profile["casino"]["last"]; spin.is_record()) {
        const double next = spin["created_at"].real() + casino_model::rules()["cooldown"].real();
        if (profile["casino"]["next_spin_at"].real() != next)
            profile.set({"casino", "next_spin_at"}, next);
    }
    if (!casino_model::valid(profile))
        profile.remove("casino");
    if (!black_market_model::valid(profile))
        profile.remove("black_market");
}

void keep_way(Value& profile) {
    whereabouts::leave_walls(profile);
    if (!profile["pets"]["owned"].contains(profile["pets"]["active"]) && !pet_model::valid(profile))
        profile.set({"pets", "active"}, "");
    if (const Value& job = profile["radio"]["job"]; !job.is_null() && !radio_model::valid(profile))
        profile.set({"radio", "job"}, {});
    if (!ordnance_model::valid(profile))
        profile.remove({"travel", "cordon", "projectiles"});
    // A search, say, in a place that is gone.
    if (!profile["adventure"]["encounter"].is_null() && !adventure_model::valid_state(profile))
        profile.set({"adventure", "encounter"}, {});
}

}

void bring_up_to_date(Value& profile) {
    News news;
    for (const Ids& ids : ALL_IDS)
        keep_known(profile, ids, news);
    keep_stats(profile);
    keep_level(profile);
    keep_talents(profile);
    keep_needs(profile);
    keep_things(profile, news);
    character_stats::refresh(profile);
    keep_bank(profile, news);
    give_back_what_exists_again(profile, news);
    keep_reputation(profile);
    keep_quests(profile);
    keep_season(profile);
    keep_receipts(profile);
    keep_way(profile);
    if (!news.empty())
        tell("Definitions have changed for " + profile["display_name"].text() + ": " + text::join(news, ", "));
}
