#include "Systems/Audio/profile_sounds.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/attack_kinds.h"
#include "Data/Models/creature_rig.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/encounter_targets.h"
#include "Data/Models/equipment_audio.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/strike_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Audio/soundscape.h"

namespace {

constexpr double USUAL = game_audio::USUAL;
// Seconds between two sounds of a group.
constexpr double PAUSE = 0.28;

// How an enemy cries that isn't a machine.
struct Voice {
    std::string_view kind;
    std::string_view hurt;
    int64_t hurts;
    double level;
};
constexpr Voice VOICES[] = {{"wild_dog", "dog_hurt_", 2, -13}, {"rat_swarm", "rat_hurt_", 2, -16}};
constexpr Voice HUMAN = {"", "human_hurt_", 3, -13};
// Bears, boars, moose and what crawls in the swamp.
constexpr Voice BEAST = {"", "bear_hurt_", 2, -12};

// No beast shoots.
bool is_person(std::string_view kind) {
    return ecology_model::human(kind) || attack_kinds::of_enemy(kind).shoots;
}

const Voice& voice_of(std::string_view kind) {
    const auto known = std::ranges::find(VOICES, kind, &Voice::kind);
    if (known != std::end(VOICES))
        return *known;
    return is_person(kind) ? HUMAN : BEAST;
}

bool is_machine(const Value& enemy) {
    return enemy["material"].view() == "metal" || enemy["material"].view() == "hybrid";
}

// "kolos" or "hut" where a boss of its own stands.
std::string boss(const Value& encounter) {
    const std::string_view site = encounter["site"].view();
    return site == "kolos/field" ? "kolos" : site == "topi/izbushka" ? "hut" : "";
}

std::string kind(const Value& enemy) {
    return std::string(ecology_model::kind(enemy["id"].text("wild_dog")));
}

Value enemy_of(const Value& profile, const Value& event, bool attacker) {
    const std::string_view id = event[attacker ? "attacker_id" : "target_id"].view();
    if (!id.empty())
        return encounter_targets::definition(soundscape::encounter(profile), adventure_model::enemy(profile), id);
    return attacker ? adventure_model::attacking_enemy(profile) : adventure_model::target_enemy(profile);
}

}

profile_sounds::Cue profile_sounds::death_of(const Value& enemy) {
    const std::string id = kind(enemy);
    if (id == "kolos_773" || id == "izbushka_1376")
        return {id == "kolos_773" ? "kolos_death" : "hut_death", -7};
    if (is_machine(enemy))
        return {"machine_death", -13};
    return is_person(id) ? Cue{"player_hurt_2", -13, 0.85} : Cue{"animal_death", -13};
}

void profile_sounds::hear(const Value& before, const Value& after) {
    for (const std::string& key : equipment_audio::cues(before, after))
        _audio->play(key, -18);
    if (after["level"].whole(1) > before["level"].whole(1))
        _audio->play("level_up", -8);
    _hear_blows(before, after);
    _hear_rest(before, after);
}

void profile_sounds::_hear_blows(const Value& before, const Value& after) {
    const Value &now = soundscape::encounter(after), &old = soundscape::encounter(before);
    const bool goes_on = now["id"] == old["id"];
    // A fight in the field begins with a blow.
    if (now.is_null() || (!goes_on && now["phase"].view() != "field"))
        return;
    const int64_t heard = goes_on ? old["event_seq"].whole() : 0, last = now["event_seq"].whole();
    // After a gap only the latest blow is worth a sound.
    const int64_t from = last - heard > 2 ? last : heard + 1;
    for (const Value& event : now["damage_events"].items())
        if (event["seq"].whole() >= from)
            _hear_blow(after, event);
    if (now["phase"].view() == "loot" && old["enemy_health"].real() > 0)
        _hear_defeat(after);
}

void profile_sounds::_hear_blow(const Value& profile, const Value& event) {
    const Value& encounter = soundscape::encounter(profile);
    // In the field, shots and blows are heard when they are seen.
    const bool seen = encounter.has("field");
    const bool hurts = event["damage"].real() > 0;
    if (event["critical"].boolean())
        _audio->play("critical_crunch", -7);
    if (event["target"].view() == "enemy") {
        if (!seen)
            _audio->play(_weapon(event["weapon_id"].view()));
        if (hurts)
            _enemy_suffers(enemy_of(profile, event, false));
        return;
    }
    if (const std::string name = boss(encounter); !seen && !name.empty())
        _audio->play(name + "_attack");
    else if (!seen)
        _enemy_strikes(enemy_of(profile, event, true));
    if (hurts)
        _react("player", "player_hurt_", 3, -12);
}

void profile_sounds::_hear_defeat(const Value& profile) {
    const Value& encounter = soundscape::encounter(profile);
    if (const std::string name = boss(encounter); !name.empty())
        return _audio->play(name + "_death");
    // They stand in no order: each takes the place of an old one.
    Value last;
    for (const Value& event : encounter["damage_events"].items())
        if (event["target"].view() == "enemy" && event["damage"].real() > 0 &&
            event["seq"].whole() >= last["seq"].whole())
            last = event;
    const Cue cue = death_of(enemy_of(profile, last, false));
    _audio->play(cue.key, cue.level, cue.pitch);
}

void profile_sounds::_hear_rest(const Value& before, const Value& after) {
    const Value &now = soundscape::encounter(after), &old = soundscape::encounter(before);
    if (!now.is_null() && now["id"] != old["id"] && now["phase"].view() == "warning")
        _audio->play("notice", -8);
    // The blow that kills ends the fight with it: nobody tells of it any more.
    if (now["phase"].view() == "defeat" && old["phase"].view() != "defeat")
        _react("player", "player_hurt_", 3, -12);
    if (now.is_null() && after["health"].real(100) < before["health"].real(100))
        _react("player", "player_hurt_", 3, -17);
    const std::string_view phase = old["phase"].view();
    if (now.is_null() && (phase == "loot" || phase == "search_loot") && before["inventory"] != after["inventory"])
        _audio->play("loot");
    const Value& known = before["campaign"]["quests"];
    const Value::Entries quests = after["campaign"]["quests"].entries();
    if (std::any_of(quests.begin(), quests.end(), [&known](const Entry& quest) { return !known.has(quest.name()); }))
        _audio->play("quest");
    if (before["adventure"]["quest_state"].view() == "available" &&
        after["adventure"]["quest_state"].view() == "active")
        _audio->play("quest");
}

std::string profile_sounds::_weapon(std::string_view id) {
    const Value& item = item_catalog::peek(id);
    const auto has = [id](std::string_view part) { return id.find(part) != std::string_view::npos; };
    if (item.empty())
        return "";
    if (item["consumed_on_attack"].boolean()) {
        for (const Value& row : item["damage"].items())
            if (const std::string_view type = row["type"].view(); type == "energy" || type == "chemical")
                return type == "energy" ? "energy" : "toxic";
        return "explosion";
    }
    if (has("suppress") || has("silenc") || has("silent") || id == "vss" || id == "kuznechik")
        return "suppressed";
    const std::string_view family = item["weapon_family"].view();
    if (item["slots"].contains("melee") || strike_model::is_blow(family))
        return _one_of("melee_", 2);
    return family == "shotgun" || family == "carbine" || family == "longgun" ? "shotgun" : "automatic";
}

void profile_sounds::_enemy_strikes(const Value& enemy) {
    const std::string id = kind(enemy);
    if (creature_rig::flies(id)) {
        _audio->play("metal_0", -19);
    } else if (id == "wild_dog") {
        _audio->play(_one_of("dog_growl_", 2), -12);
        _audio->play(_one_of("dog_bite_", 2), -12);
    } else if (id == "rat_swarm") {
        _audio->play(_one_of("rat_attack_", 2), -16);
        _audio->play(_one_of("rat_bite_", 2), -14);
    } else if (ecology_model::human(id) && attack_kinds::of_enemy(id).shoots) {
        _audio->play("automatic", -12);
        _audio->play(_one_of("human_attack_", 2), -15);
    } else {
        _audio->play(is_machine(enemy) ? "metal_0" : "flesh_0", -13);
    }
}

void profile_sounds::_enemy_suffers(const Value& enemy) {
    if (is_machine(enemy) || enemy["world_boss"].boolean())
        return _react("impact", "metal_", 3, -12);
    _react("impact", "flesh_", 3, -15);
    const Voice& voice = voice_of(kind(enemy));
    _react("animal", voice.hurt, voice.hurts, voice.level);
}

void profile_sounds::_react(std::string_view group, std::string_view prefix, int64_t count, double level) {
    const double now = Clock::now();
    const auto last = _last.find(group);
    if (last != _last.end() && now < last->second + PAUSE)
        return;
    _last.insert_or_assign(std::string(group), now);
    _audio->play(_one_of(prefix, count), level, _random.real(0.94, 1.06));
}

std::string profile_sounds::_one_of(std::string_view prefix, int64_t count) {
    return worded("%s%d", prefix, _random.whole(0, count - 1));
}
