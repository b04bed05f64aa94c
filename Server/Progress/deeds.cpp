#include "Server/Progress/deeds.h"

#include <algorithm>
#include <string>

#include "Data/Models/achievement_model.h"
#include "Data/Models/adventure_model.h"
#include "Data/Models/battle_pass_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/field_record.h"
#include "Data/Models/game_data.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"

namespace {

struct Trace {
    deed::Kind kind;
    // The counter that grows; what achievements and the season's tasks ask for.
    const char* metric;
    // Of the article that becomes known.
    const char* article = nullptr;
};

constexpr Trace TRACES[] = {
    {deed::Kind::walked, "distance_foot"},
    {deed::Kind::drove, "distance_drive"},
    {deed::Kind::was_taken, "distance_fast"},
    {deed::Kind::searched, "searches"},
    {deed::Kind::talked, nullptr, "npc:"},
    {deed::Kind::received, "items_received", "item:"},
    {deed::Kind::regained, nullptr, "item:"},
    {deed::Kind::earned, "trade_rubles"},
    {deed::Kind::met, "encounters"},
    {deed::Kind::killed, "kills", "enemy:"},
    {deed::Kind::beat_boss, nullptr, "enemy:"},
    {deed::Kind::hit, "damage_dealt"},
    {deed::Kind::critical, "criticals"},
    {deed::Kind::hurt, "damage_taken"},
    {deed::Kind::blocked, "damage_blocked"},
    {deed::Kind::fell, "defeats"},
    {deed::Kind::cooked, "cooked"},
    {deed::Kind::filled, "water"},
    {deed::Kind::crafted, "crafted"},
    {deed::Kind::fished, "fish", "item:"},
    {deed::Kind::captured, "shards", "item:"},
    {deed::Kind::finished, "quests_done"},
    {deed::Kind::won, "arena_wins"},
};

constexpr int64_t PASS_TASK_XP = 60;

void learn_article(Value& profile, const std::string& name);

void ensure_record(Value& profile) {
    if (profile.has("field_record"))
        return;
    profile.set(
        "field_record",
        Value::record(
            {{"revision", 1}, {"entries", Value::list()}, {"counters", Value::record()}, {"last_encounter", ""}}));
    // What he has brought along is no find.
    for (const Value& item : profile["inventory"].items())
        learn_article(profile, "item:" + item["definition_id"].text());
}

void count(Value& profile, std::string_view metric, double more) {
    ensure_record(profile);
    const Value& before = profile["field_record"]["counters"][metric];
    profile.set({"field_record", "counters", metric}, before.real() + more);
}

// The gang that he does it for isn't here: it waits in the profile until that leaves.
void count_for_gang(Value& profile, std::string_view metric, double more) {
    if (!profile["gang"].is_record() || rows::find(gang_model::rules()["tasks"], "metric", metric).is_null())
        return;
    profile.set({"gang", "deeds", metric}, profile["gang"]["deeds"][metric].real() + more);
}

void learn_article(Value& profile, const std::string& name) {
    const std::string key = field_record::article_key(name);
    if (!field_record::catalog()["entries"].has(key) || profile["field_record"]["entries"].contains(key))
        return;
    ensure_record(profile);
    profile.add({"field_record", "entries"}, key);
}

// History becomes known by a level, a place or a quest.
void learn_history(Value& profile) {
    static game_data::Prepared<Value> prepared(+[] {
        Value pages = Value::list();
        for (const Entry& entry : field_record::catalog()["entries"].entries())
            if (entry.value.has("opens"))
                pages.add(Value::record({{"key", entry.key}, {"opens", entry.value["opens"]}}));
        return pages;
    });
    for (const Value& page : prepared.get().items()) {
        const Value& opens = page["opens"];
        if (opens.has("quest") ? campaign_model::done(profile, opens["quest"].view())
            : opens.has("map") ? profile["campaign"]["visits"].has(opens["map"].view())
                               : profile["level"].whole(1) >= opens["level"].whole())
            learn_article(profile, page["key"].text());
    }
}

void advance_pass(Value& profile, std::string_view metric, double more, double now) {
    const Value pass = profile["battle_pass"];
    if (!(pass["purchased_at"].real() > 0) || !battle_pass_model::active(now))
        return;
    for (size_t i = 0; i < pass["tasks"].size(); i++) {
        const Value task = battle_pass_model::task(pass["tasks"][i]["id"].view());
        const double before = pass["tasks"][i]["progress"].real(), target = task["target"].real();
        if (task["metric"].view() != metric || before >= target)
            continue;
        profile.set({"battle_pass", "tasks", i, "progress"}, std::min(target, before + more));
        const Value& rules = battle_pass_model::data();
        const int64_t most = rules["levels"].whole() * rules["xp_per_level"].whole();
        if (before + more >= target)
            profile.set({"battle_pass", "xp"}, std::min(most, pass["xp"].whole() + PASS_TASK_XP));
    }
}

// Only what the running stage asks for counts, and only at its site.
void count_for_quests(Value& profile, const deed& done) {
    const Value quests = profile["campaign"]["quests"];
    for (const Entry& quest : quests.entries()) {
        if (!campaign_model::active(profile, quest.name()))
            continue;
        const Value stage = campaign_model::current_stage(profile, quest.name());
        for (const Value& target : stage["kills"].items()) {
            const std::string key = campaign_model::kill_key(quest.value["stage"].whole(), target);
            const bool is_here = target["site"].view().empty() || target["site"].view() == done.site;
            if (target["enemy"].view() == done.of && is_here)
                profile.set({"campaign", "quests", quest.name(), "kills", key}, quest.value["kills"][key].whole() + 1);
        }
    }
}

// By the figure that they ask for.
const Value& cards_for(std::string_view figure) {
    static game_data::Prepared<Value> prepared(+[] {
        Value cards = Value::record();
        for (const Value& card : achievement_model::data()["cards"].items()) {
            const std::string_view metric = card["metric"].view();
            cards.has(metric) ? cards.add(metric, card) : cards.set(metric, Value::list({card}));
        }
        return cards;
    });
    return prepared.get()[figure];
}

void award_achievements(Value& profile, const Value& cards, double now) {
    if (cards.empty())
        return;
    const Value values = achievement_model::values(profile);
    for (const Value& card : cards.items()) {
        const std::string_view id = card["id"].view();
        if (values[card["metric"].view()].real() < card["required"].real() || achievement_model::earned(profile, id))
            continue;
        if (!profile.has("achievements"))
            profile.set("achievements", Value::record({{"revision", 1}, {"earned", Value::record()}}));
        profile.set({"achievements", "earned", id}, now);
    }
}

}

void deeds::report(Value& profile, const deed& done, double now) {
    if (!(done.count > 0))
        return;
    const auto trace = std::ranges::find(TRACES, done.kind, &Trace::kind);
    if (trace != std::end(TRACES) && trace->metric) {
        count(profile, trace->metric, done.count);
        advance_pass(profile, trace->metric, done.count, now);
        count_for_gang(profile, trace->metric, done.count);
    }
    if (trace != std::end(TRACES) && trace->article && !done.of.empty())
        learn_article(profile, trace->article + std::string(done.of));
    // The one errand that waits for a find.
    const bool is_find = done.kind == deed::Kind::received || done.kind == deed::Kind::regained;
    if (is_find && profile["adventure"]["quest_state"].view() == "active" &&
        done.of == adventure_model::rules()["quest"]["item_id"].view())
        profile.set({"adventure", "quest_state"}, "ready");
    if (done.kind == deed::Kind::killed || done.kind == deed::Kind::helped)
        count_for_quests(profile, done);
    if (done.kind == deed::Kind::beat_boss)
        profile.set({"campaign", "bosses", done.of}, true);
    if (done.kind == deed::Kind::arrived)
        profile.set({"campaign", "visits", done.of}, now);
    learn_history(profile);
    // Quests and towers are counted by more than one figure.
    const bool is_rare = done.kind == deed::Kind::finished || done.kind == deed::Kind::repaired;
    if (is_rare)
        award_achievements(profile, achievement_model::data()["cards"], now);
    else if (trace != std::end(TRACES) && trace->metric)
        award_achievements(profile, cards_for(trace->metric), now);
}

void deeds::earn_experience(Value& profile, int64_t points) {
    const Value& limits = adventure_model::rules()["progression"];
    const int64_t most = std::min(limits["max_level"].whole(), limits["region_cap"].whole());
    int64_t level = profile["level"].whole(1), xp = profile["xp"].whole() + std::max<int64_t>(0, points);
    while (level < most && xp >= adventure_model::xp_required(level))
        xp -= adventure_model::xp_required(level++);
    // At the last level nothing grows any more.
    profile.set("xp", level < most ? xp : std::min(xp, adventure_model::xp_required(level)));
    const Value before = profile;
    profile.set("level", level);
    field_loadout::take_in_hand(profile, before);
    character_stats::refresh(profile);
    learn_history(profile);
}
