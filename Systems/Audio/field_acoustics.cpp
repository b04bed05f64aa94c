#include "Systems/Audio/field_acoustics.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/hash.h"
#include "Platform/Sound/bus.h"

namespace {

using field_acoustics::Profile;

constexpr std::array<Profile, 4> PROFILES = {{
    {"open", "FieldOpen", -14, 2200, 0.12, 0.84, 0.74, 0.070},
    {"room", "FieldRoom", -18, 1300, 0.13, 0.35, 0.68, 0.018},
    {"basement", "FieldBasement", -19, 1100, 0.19, 0.60, 0.60, 0.032},
    {"hangar", "FieldHangar", -17, 1800, 0.22, 0.82, 0.50, 0.032},
}};

// Weapons that players know by ear. All others take a voice by the hash of their id.
const std::map<std::string_view, int> VOICES = {
    {"pya", 0},
    {"pya_custom", 0},
    {"gyurza", 0},
    {"aps", 0},
    {"ak47_custom", 0},
    {"assault_rifle", 0},
    {"groza", 0},
    {"ppsh", 0},
    {"mosin", 0},
    {"panamar", 0},
    {"panamar_custom", 0},
    {"vss", 0},
    {"val", 0},
    {"aur_automatic_05", 0},
    {"pistol", 1},
    {"pm", 1},
    {"pm_custom", 1},
    {"psm", 1},
    {"starter_pistol", 1},
    {"ak12_vympel", 1},
    {"aks74u", 1},
    {"kedr", 1},
    {"sks", 1},
    {"sks_custom", 1},
    {"toz", 1},
    {"starter_toz", 1},
    {"obrez", 1},
    {"pb", 1},
    {"nagant", 2},
    {"rpk", 2},
    {"vepr", 2},
    {"saiga", 2},
    {"kuznechik", 2},
    {"kuznechik_custom", 2},
    {"mosin_silent", 2},
    {"tt", 3},
    {"udav", 3},
};

constexpr double SUPPRESSOR = 15;

template <size_t Count>
bool is_one_of(std::string_view id, const std::array<std::string_view, Count>& all) {
    return std::ranges::find(all, id) != all.end();
}

double fallen(double distance, double half, double most) {
    return std::min(most, 20 * std::log10(1 + std::max(0.0, distance) / half));
}

}

std::string field_acoustics::environment(std::string_view map_id, std::string_view room) {
    if (room.starts_with("underground_"))
        return "basement";
    if (map_id == "world" || room.empty() || room == "yard" || room == "camp")
        return "open";
    const Value& data = geometry::room_data(room, map_id);
    if (data["underground"].boolean())
        return "basement";
    return data["environment"].view() == "industrial" || data["template"].view() == "hangar" ? "hangar" : "room";
}

const Profile& field_acoustics::profile(std::string_view name) {
    const auto found = std::ranges::find(PROFILES, name, &Profile::name);
    return found == PROFILES.end() ? PROFILES.front() : *found;
}

std::string field_acoustics::family(const Value& weapon) {
    const std::string id = weapon["item_id"].text();
    const Value& item = item_catalog::peek(id);
    const std::string group = weapon["family"].text(item["weapon_family"].text("automatic"));
    const auto has = [&id](std::string_view part) { return id.find(part) != std::string::npos; };
    std::string_view base = id;
    if (base.ends_with("_custom"))
        base.remove_suffix(std::string_view("_custom").size());

    if (group == "grenade" || item["consumed_on_attack"].boolean())
        return "grenade";
    if (group == "melee" || group == "unarmed" || item["slots"].contains("melee"))
        return "melee";
    if (weapon["energy"].boolean() ||
        std::ranges::any_of(item["damage"].items(), [](const Value& row) { return row["type"].view() == "energy"; }))
        return "energy";
    static constexpr std::array<std::string_view, 5> SILENT = {"vss", "kuznechik", "val", "pb", "aur_automatic_05"};
    if (weapon["suppressed"].boolean() || weapon["sound"].view() == "suppressed" || has("suppress") || has("silenc") ||
        has("silent") || is_one_of(base, SILENT))
        return "suppressed";
    static constexpr std::array<std::string_view, 5> SHOTGUNS = {"panamar", "saiga", "toz", "obrez", "starter_toz"};
    if (group == "shotgun" || base.starts_with("aur_shotgun_") || is_one_of(base, SHOTGUNS))
        return "shotgun";
    if (base == "ppsh" || base == "kedr")
        return "smg";
    const bool small = item["slots"].contains("secondary_weapon") && !item["slots"].contains("primary_weapon");
    if (group == "pistol" || group == "starter" || (group == "automatic" && small))
        return "pistol";
    return group == "longgun" || group == "carbine" || group == "rifle" ? "rifle" : "automatic";
}

int field_acoustics::voice(const Value& weapon, int count) {
    const std::string id = weapon["item_id"].text();
    count = std::max(1, count);
    if (const auto known = VOICES.find(id); known != VOICES.end() && known->second < count)
        return known->second;
    return static_cast<int>(text_hash(id) % static_cast<uint32_t>(count));
}

double field_acoustics::gain(std::string_view name, double distance, bool suppressed) {
    return profile(name).gain + SHOT_GAIN_DB - (suppressed ? SUPPRESSOR : 0) - fallen(distance, 160, 32);
}

double field_acoustics::explosion_gain(std::string_view name, double distance) {
    return profile(name).gain + SHOT_GAIN_DB + 2 - fallen(distance, 240, 36);
}

double field_acoustics::blast_gain(double distance) {
    return -8 - fallen(distance, 240, 30);
}

void field_acoustics::install() {
    for (const Profile& place : PROFILES) {
        Bus& bus = Bus::get(place.bus);
        bus.set_send("Shots");
        // Over open ground a shot comes back twice, then rolls away.
        if (place.name == "open")
            bus.set("echoes", effects::Echoes{.first = {0.12, -16, -0.35},
                                              .second = {0.29, -20, 0.35},
                                              .again_after = 0.47,
                                              .again_level = -18,
                                              .again_low_pass = 2200});
        effects::Reverb reverb{.room = place.room, .damping = place.damping, .wet = place.wet, .delay = place.delay};
        if (place.name == "open") {
            reverb.high_pass = 0.22;
            reverb.feedback = 0.3;
        }
        bus.set("reverb", reverb);
    }
}
