#include "Tools/Sounds/sound_check.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <set>
#include <thread>

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Tools/Sounds/sound_facts.h"

namespace {

constexpr const char* ROOT = "Data/Audio/";

// How many there are of a key, numbered from 0; 0 stands for the bare key.
struct Needed {
    const char* keys;
    int count;
};
constexpr Needed NEEDED[] = {
    {"click vovezev_open vovezev_tap notice loot quest level_up critical_crunch door_wood dismantle_metal", 0},
    {"device_on device_off device_battery device_depleted", 0},
    {"automatic shotgun suppressed energy toxic explosion explosion102_far_0", 0},
    {"melee_ human_attack_ dog_hurt_ dog_growl_ dog_bite_ bear_hurt_ rat_hurt_ rat_attack_ rat_bite_", 2},
    {"player_hurt_ human_hurt_ metal_ flesh_ search_ explosion102_", 3},
    {"machine_death animal_death kolos_attack kolos_death hut_attack hut_death", 0},
    {"weapon67_pistol_ weapon67_pistol_far_", 4},
    {"weapon67_automatic_ weapon67_automatic_far_ weapon67_shotgun_ weapon67_shotgun_far_", 3},
    {"weapon67_suppressed_ weapon67_suppressed_far_ weapon102_automatic_", 3},
    {"weapon67_smg_ weapon67_smg_far_ weapon67_rifle_ weapon67_rifle_far_ weapon67_energy_ weapon67_energy_far_", 2},
    {"reload69_pistol reload69_shotgun reload69_rifle weapon102_automatic_far_0", 0},
    {"combat_music world_travel_music duel_music beken_radio_music", 0},
    {"amb_village amb_forest amb_swamp amb_industrial amb_ruins amb_wind amb_sector amb_night amb_underground", 0},
    {"amb_outpost amb_hospital amb_workshop amb_fishing amb_shop amb_rain amb_drip amb_clock shelter_place", 0},
    {"camp_fire drone_rotor drone_buzz water_fill craft_work kometa_drive", 0},
    {"step_wet_ step_forest_ step_dirt_ step_gravel_ step_wood_ step_grass_ step_concrete_", 5},
    {"gear67_weapon_on gear67_weapon_off gear67_armor gear67_head gear67_cloth", 0},
    {"use_drink use_can use_eat use_bandage use_injection use_pills", 0},
    {"anomaly_reveal anomaly_warning anomaly_laugh capture_press capture_step capture_success capture_fail", 0},
    {"geiger_1 geiger_2 geiger_3 rift_open rift_close rift_hum", 0},
    {"vovoz_discharge vovoz_strike_1 vovoz_strike_2 vovoz_strike_3", 0},
    {"fishing_reel fishing_cast fishing_bite fishing_catch fishing_junk fishing_escape", 0},
    {"casino_accept casino_cascade casino_reserve casino_payout", 0},
    {"arena_found arena_accept arena_tick arena_go arena_win arena_lose arena_draw arena_rank duel_intro", 0},
};

// These join their own beginning. Music of the road plays once, and rests.
constexpr std::string_view LOOPS[] = {"amb_",          "camp_fire",        "drone_",        "water_fill",
                                      "craft_work",    "kometa_",          "rift_hum",      "anomaly_forest",
                                      "anomaly_field", "anomaly_road",     "anomaly_shore", "combat_music",
                                      "duel_music",    "beken_radio_music"};
constexpr std::string_view BANGS[] = {"weapon", "explosion", "automatic", "shotgun", "suppressed", "energy"};

// In LUFS.
constexpr double USUAL = -16, BANG = -10;
// Soft are those that would drown the fight beside them, or the warnings in it. An engine is heard over its road, and
// whoever growls or is hit through one's own fire.
constexpr std::pair<std::string_view, double> OTHERS[] = {
    {"vovoz_discharge", -24}, {"rift_open", -24},    {"rift_close", -24},  {"rift_hum", -24},
    {"combat_music", -20},    {"kometa_drive", -10}, {"human_hurt_", -12}, {"bear_hurt_", -12},
    {"dog_hurt_", -12},       {"dog_growl_", -12},   {"rat_hurt_", -12},   {"metal_", -12}};

// Kinds that one tells apart in the midst of a fight.
constexpr const char* TOLD_APART[] = {
    "weapon67_pistol weapon67_automatic weapon67_smg weapon67_rifle weapon67_shotgun weapon67_suppressed "
    "weapon67_energy",
    "weapon67_pistol_far weapon67_automatic_far weapon67_smg_far weapon67_rifle_far weapon67_shotgun_far "
    "weapon67_suppressed_far weapon67_energy_far",
    "player_hurt human_hurt"};

std::string name_of(std::string_view path) {
    const size_t name = path.rfind('/') + 1;
    return std::string(path.substr(name, path.rfind('.') - name));
}

template <size_t Count>
bool begins_with_one_of(std::string_view name, const std::string_view (&beginnings)[Count]) {
    return std::ranges::any_of(beginnings, [name](std::string_view one) { return name.starts_with(one); });
}

bool are_told_apart(const std::string& path, const std::string& other) {
    const auto kind = [](const std::string& of) { return name_of(of).substr(0, name_of(of).rfind('_')); };
    const std::string one = kind(path), another = kind(other);
    return one != another && std::ranges::any_of(TOLD_APART, [&](const char* kinds) {
               const auto all = text::split(kinds, " ");
               return std::ranges::count(all, one) > 0 && std::ranges::count(all, another) > 0;
           });
}

// The values of a key wherever it stands in a record.
void collect(const Value& from, std::string_view key, std::set<std::string>& into) {
    for (const Entry& entry : from.entries()) {
        if (entry.name() == key && entry.value.is_text())
            into.insert(entry.value.text());
        collect(entry.value, key, into);
    }
    for (const Value& item : from.items())
        collect(item, key, into);
}

// What the definitions add to the list above.
std::set<std::string> named_by_definitions() {
    std::set<std::string> keys, surfaces;
    collect(game_data::parsed("local_scenes.json"), "surface", surfaces);
    for (const std::string& surface : surfaces)
        for (int take = 0; take < 5; take++)
            keys.insert(worded("step_%s_%d", surface, take));
    for (const Value& item : game_data::parsed("items.json")["items"].items())
        if (const std::string style = item["detector"]["style"].text(); !style.empty())
            keys.insert("radar_" + style);
    for (const Entry& kind : game_data::parsed("anomalies.json")["kinds"].entries())
        keys.insert("anomaly_" + std::string(kind.name()));
    for (const std::string& file : packaged::list(game_data::DEFINITIONS))
        if (file.ends_with(".json"))
            collect(game_data::parsed(file), "sound", keys);
    return keys;
}

struct Measured {
    std::string path;
    bool sound = false;
    SoundFacts facts;
};

std::vector<Measured> measured() {
    std::vector<Measured> sounds;
    for (const std::string& path : sound_check::all()) {
        Measured& one = sounds.emplace_back(Measured{path, false, {}});
        one.facts.loops = begins_with_one_of(name_of(path), LOOPS);
        one.facts.bangs = begins_with_one_of(name_of(path), BANGS);
    }
    std::atomic<size_t> next = 0;
    std::vector<std::thread> hands;
    for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency(), 1u, 6u); i++)
        hands.emplace_back([&] {
            for (size_t one; (one = next++) < sounds.size();)
                sounds[one].sound = SoundFacts::measure(sounds[one].path, sounds[one].facts);
        });
    for (std::thread& hand : hands)
        hand.join();
    return sounds;
}

void judge(const Measured& sound, std::vector<std::string>& faults) {
    const SoundFacts& facts = sound.facts;
    const auto tell = [&](const std::string& fault) { faults.push_back(sound.path + ": " + fault); };
    if (!sound.sound)
        return tell("can't be decoded");
    const auto* other =
        std::ranges::find_if(OTHERS, [&](const auto& one) { return name_of(sound.path).starts_with(one.first); });
    const double wanted = other != std::end(OTHERS) ? other->second : facts.bangs ? BANG : USUAL;
    const double off = facts.loudness - wanted;
    constexpr double HIGHEST = -0.3, NEAR = -3;
    // Too soft is only what could be louder.
    if (off > 1.5 || (off < -1.5 && facts.peak < NEAR))
        tell(worded("%.1f dB too %s", std::abs(off), off > 0 ? "loud" : "soft"));
    if (facts.peak > HIGHEST)
        tell(worded("its peaks reach %.1f dB", facts.peak));
    if (facts.constant > 0.002)
        tell(worded("a constant part of %.4f", facts.constant));
    // What is longer may take its time.
    if (facts.silence > (facts.bangs ? 0.005 : 0.05 + 0.02 * facts.seconds) && !facts.loops)
        tell(worded("%d ms of silence before it", static_cast<int>(facts.silence * 1000)));
    if (!facts.loops && facts.end > -34)
        tell(worded("ends at %.0f dB below its peak", -facts.end));
    if (facts.jump > 1)
        tell(worded("a jump where it joins its beginning, %.1f times as large as any other", facts.jump));
    if (facts.step > std::max(4.0, facts.usual_step))
        tell(worded("%.1f dB from its end to its beginning", facts.step));
}

}

std::vector<std::string> sound_check::all() {
    std::vector<std::string> paths;
    for (const std::string& folder : packaged::list(ROOT))
        if (folder.ends_with("/"))
            for (const std::string& file : packaged::list(ROOT + folder))
                paths.push_back(ROOT + folder + file);
    return paths;
}

std::vector<std::string> sound_check::missing() {
    std::set<std::string> needed = named_by_definitions();
    for (const Needed& some : NEEDED)
        for (const std::string_view key : text::split(some.keys, " ")) {
            if (some.count == 0)
                needed.emplace(key);
            for (int i = 0; i < some.count; i++)
                needed.insert(worded("%s%d", key, i));
        }
    for (const std::string& path : all()) {
        needed.erase(name_of(path));
        needed.erase(path.substr(path.rfind('/') + 1));
    }
    return {needed.begin(), needed.end()};
}

std::vector<std::string> sound_check::faults() {
    const std::vector<Measured> sounds = measured();
    std::vector<std::string> faults;
    for (const Measured& sound : sounds)
        judge(sound, faults);
    constexpr double COPY = 3.5;
    for (size_t i = 0; i < sounds.size(); i++)
        for (size_t j = 0; j < i; j++) {
            const SoundFacts &one = sounds[i].facts, &other = sounds[j].facts;
            const bool at_once = are_told_apart(sounds[i].path, sounds[j].path);
            if (const double far = at_once ? one.difference_at_once(other) : one.difference(other); far < COPY)
                faults.push_back(worded("%s: like %s, only %.1f dB apart", sounds[i].path, sounds[j].path, far));
        }
    return faults;
}
