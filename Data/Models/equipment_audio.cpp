#include "Data/Models/equipment_audio.h"

#include <algorithm>

namespace {

constexpr size_t MOST = 3;

std::string cue(std::string_view slot, bool taken_off) {
    if (slot == "primary_weapon" || slot == "secondary_weapon" || slot == "melee")
        return taken_off ? "gear67_weapon_off" : "gear67_weapon_on";
    if (slot == "armor" || slot == "head")
        return "gear67_" + std::string(slot);
    return "gear67_cloth";
}

}

std::vector<std::string> equipment_audio::cues(const Value& before, const Value& after) {
    std::vector<std::string> heard;
    for (const Entry& slot : after["equipment"].entries()) {
        const std::string worn = slot.value["instance_id"].text();
        if (worn == before["equipment"][slot.name()]["instance_id"].text())
            continue;
        const std::string key = cue(slot.name(), worn.empty());
        if (std::ranges::find(heard, key) == heard.end())
            heard.push_back(key);
        if (heard.size() == MOST)
            break;
    }
    return heard;
}
