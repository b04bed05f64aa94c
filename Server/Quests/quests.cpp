// Story quests: taking one, answering, handing in, following and giving up; and fuses for those about the radio.
#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/radio_model.h"
#include "Server/Field/encounters.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Social/letters.h"
#include "Server/areas.h"

namespace {

// All decisions of today's story are far fewer.
constexpr size_t MOST_FLAGS = 200;

void hand_over(turn& now, std::string_view thing, int64_t count) {
    backpack::deliver(now.profile, thing, count);
    deeds::report(now.profile, {deed::Kind::received, thing, static_cast<double>(count)}, now.now);
}

void bring_pet(Value& profile, const Value& pet) {
    Value pets = pet_model::state(profile);
    if (pet.is_null() || pets["owned"].contains(pet))
        return;
    pets.add(Path{"owned"}, pet);
    pets.set("revision", pets["revision"].whole() + 1);
    profile.set("pets", pets);
}

// The quest that a command is about, as it stands for the character.
class asked_quest {
public:
    explicit asked_quest(turn& now) : id(now.payload["quest_id"].text()), its(campaign_model::quest(id)), _now(now) {}

    const std::string id;
    const Value& its;

    const Value& operator[](std::string_view key) const { return _now.profile["campaign"]["quests"][id][key]; }
    void set(std::string_view key, const Value& value) { _now.profile.set({"campaign", "quests", id, key}, value); }

    // Taken anew, or after it was given up: all that was done stays done.
    void take_up() {
        if (!(*this)["accepted_at"].is_number())
            set("accepted_at", _now.now);
        set("done", false);
        set("abandoned", false);
        enter((*this)["stage"].whole());
        Value followed = campaign_model::tracked(_now.profile);
        if (followed.size() < campaign_model::MAX_TRACKED && !followed.contains(id))
            followed.add(id);
        _now.profile.set({"campaign", "tracked"}, followed);
    }

    void leave() {
        set("abandoned", true);
        _forget();
    }

    // What somebody hands over for a stage, he hands over once.
    void enter(int64_t stage) {
        set("stage", stage);
        const Value& gifts = its["stages"][stage]["gives"];
        if (gifts.empty() || (*this)["given"].contains(stage))
            return;
        for (const Entry& gift : gifts.entries())
            hand_over(_now, gift.name(), gift.value.whole());
        _now.profile.add({"campaign", "quests", id, "given"}, stage);
    }

    // Those whom he has beaten before the talk came to that needn't come back for it.
    void count_the_fallen() {
        const int64_t stage = (*this)["stage"].whole();
        for (const Value& target : its["stages"][stage]["kills"].items())
            if (encounters::is_beaten(_now.run, target["site"].view(), target["enemy"].view()))
                _now.profile.set({"campaign", "quests", id, "kills", campaign_model::kill_key(stage, target)},
                                 target["count"]);
    }

    void finish(int64_t stage) {
        if (its["stages"][stage].has("ending"))
            set("ending", its["stages"][stage]["ending"]);
        set("end_stage", stage);
        set("done", true);
        _forget();
        const Value prize = campaign_model::prize(its, (*this)["ending"].view());
        backpack::earn(_now.profile, prize["rubles"].whole());
        for (const Entry& thing : prize["rewards"].entries())
            hand_over(_now, thing.name(), thing.value.whole());
        bring_pet(_now.profile, its["reward_pet"]);
        for (const Value& thanks : its["reward_mail"].items())
            letters::send(_now.all, _now.who.id, thanks);
        deeds::earn_experience(_now.profile, its["xp"].whole());
        deeds::report(_now.profile, {deed::Kind::finished, id}, _now.now);
    }

private:
    // The tracker keeps what is still under way.
    void _forget() { _now.profile.set({"campaign", "tracked"}, campaign_model::tracked(_now.profile)); }

    turn& _now;
};

Refusal accept(turn& now) {
    asked_quest quest(now);
    if (quest.its.empty() || campaign_model::state(now.profile, quest.id) != "available" ||
        !campaign_model::near(now.profile, quest.its["npc"].view()))
        return "quest_unavailable";
    if (!campaign_model::open_scene(now.profile, quest.id).empty())
        return "quest_talk_required";
    quest.take_up();
    return nullptr;
}

Refusal step(turn& now) {
    asked_quest quest(now);
    if (!campaign_model::active(now.profile, quest.id))
        return "quest_unavailable";
    if (!campaign_model::stage_ready(now.profile, quest.id))
        return "quest_materials";
    if (!campaign_model::open_scene(now.profile, quest.id).empty())
        return "quest_talk_required";
    const int64_t stage = quest["stage"].whole();
    const Value& its = quest.its["stages"][stage];
    for (const Entry& item : its["items"].entries())
        backpack::pay(now.profile, item.name(), item.value.whole());
    if (campaign_model::is_final(quest.its, stage))
        quest.finish(stage);
    else
        quest.enter(its["next"].whole(stage + 1));
    return nullptr;
}

// Why the character can't answer in that slot now.
Refusal silent(const turn& now, const asked_quest& quest, int64_t stage, const std::string& slot) {
    if (quest["talk"].has(slot))
        return "quest_choice_made";
    const std::string_view npc = stage < 0 ? quest.its["npc"].view() : quest.its["stages"][stage]["npc"].view();
    if (quest.its.empty() || !campaign_model::near(now.profile, npc))
        return "quest_unavailable";
    return campaign_model::open_scene(now.profile, quest.id) == slot ? nullptr : "quest_changed";
}

// Nobody is talked round whose men he has shot at.
bool has_shot_at_them(const turn& now, const Value& option) {
    const Value flags = campaign_model::outcome(option, "then")["effects"]["flags"];
    const Value& patrols = geometry::room_data(now.run.room, now.run.map)["patrols"];
    return std::ranges::any_of(now.run.angered.items(),
                               [&](const Value& band) { return flags.has(patrols[band.whole()]["lair"].view()); });
}

// Whether men of this room were at peace with him before he answered, and are no more.
bool makes_enemies(const turn& now, const Value& before) {
    const Value& camps = geometry::room_data(now.run.room, now.run.map)["camps"];
    return std::ranges::any_of(camps.items(), [&](const Value& camp) {
        const Value& lair = camp["lair"];
        return !lair.empty() && campaign_model::lair_at_peace(before, lair) &&
               !campaign_model::lair_at_peace(now.profile["campaign"], lair);
    });
}

Refusal choose(turn& now) {
    asked_quest quest(now);
    const int64_t stage = now.payload["stage"].whole(-2);
    const std::string slot = stage == -1 ? "offer" : std::to_string(stage);
    if (const Refusal refused = silent(now, quest, stage, slot))
        return refused;
    const Value option = campaign_model::answer(campaign_model::scene(quest.its, slot), now.payload["option"].view());
    if (option.is_null())
        return "quest_changed";
    if (!campaign_model::unmet(now.profile, option["requires"]).empty())
        return "quest_condition";
    const bool persuades =
        campaign_model::unmet(now.profile, option["check"]["if"]).empty() && !has_shot_at_them(now, option);
    const char* branch = !option.has("check") ? "" : persuades ? "then" : "else";
    const Value effects = campaign_model::outcome(option, branch)["effects"];
    Value story = campaign_model::story(now.profile);
    story.merge(effects["flags"]);
    if (story.size() > MOST_FLAGS)
        return "story_full";
    const Value before = now.profile["campaign"];
    now.profile.set({"campaign", "story"}, story);
    // He may first get up from the talk.
    if (makes_enemies(now, before))
        now.run.surprise(now.now);
    now.profile.set({"campaign", "quests", quest.id, "talk", slot},
                    Value::record({{"o", option["id"]}, {"r", branch}, {"at", now.now}}));
    backpack::earn(now.profile, effects["rubles"].whole());
    if (effects.has("ending"))
        quest.set("ending", effects["ending"]);
    if (effects["refuse"].boolean())
        quest.leave();
    else if (stage < 0)
        quest.take_up();
    else if (effects.has("stage")) {
        quest.enter(effects["stage"].whole());
        quest.count_the_fallen();
    }
    return nullptr;
}

Refusal track(turn& now) {
    const asked_quest quest(now);
    Value followed = campaign_model::tracked(now.profile);
    if (!campaign_model::active(now.profile, quest.id))
        return "quest_unavailable";
    if (followed.contains(quest.id))
        return nullptr;
    if (followed.size() >= campaign_model::MAX_TRACKED)
        return "quest_tracking_full";
    followed.add(quest.id);
    now.profile.set({"campaign", "tracked"}, followed);
    return nullptr;
}

Refusal untrack(turn& now) {
    Value followed = Value::list();
    for (const Value& id : campaign_model::tracked(now.profile).items())
        if (id != now.payload["quest_id"])
            followed.add(id);
    now.profile.set({"campaign", "tracked"}, followed);
    return nullptr;
}

Refusal abandon(turn& now) {
    asked_quest quest(now);
    if (!campaign_model::active(now.profile, quest.id))
        return "quest_unavailable";
    quest.leave();
    return nullptr;
}

Refusal resupply(turn& now) {
    const int64_t missing = radio_model::missing_fuses(now.profile);
    if (!radio_model::supply_near(now.profile))
        return "quest_unavailable";
    if (missing <= 0)
        return "radio_fuses_available";
    hand_over(now, radio_model::data()["fuse_id"].view(), missing);
    return nullptr;
}

}

Commands quest_commands() {
    static const Command TABLE[] = {
        {"campaign_accept", accept, {"quest_unavailable", "quest_talk_required"}},
        {"campaign_step", step, {"quest_unavailable", "quest_materials", "quest_talk_required"}},
        {"campaign_choose",
         choose,
         {"quest_unavailable", "quest_choice_made", "quest_changed", "quest_condition", "story_full"}},
        {"campaign_track", track, {"quest_unavailable", "quest_tracking_full"}},
        {"campaign_untrack", untrack, {}},
        {"campaign_abandon", abandon, {"quest_unavailable"}},
        {"radio_resupply", resupply, {"quest_unavailable", "radio_fuses_available"}},
    };
    return TABLE;
}
