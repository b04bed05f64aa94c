#include "Tools/Definitions/record_keys.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>
#include <string_view>

#include "Platform/Core/json.h"
#include "Platform/Core/value.h"

namespace {

using Words = std::set<std::string, std::less<>>;

// Today's definitions and our own server leave these out, but records may hold them.
constexpr std::string_view FROM_OUTSIDE[] = {
    // clang-format off
    "absorbed", "actor_scale", "all_locations_access", "armed", "art_path", "atlas_cell", "attack_events",
    "awaiting_contact", "building_kind", "captive", "cell_power", "death_markers", "dx", "dy", "ends_at",
    "fallback", "fire_scale", "generation", "goods_discount", "icon_index", "icon_region",
    "landing", "lift", "movement_projection", "object_size", "pending_roll", "pixel_scale",
    "player_deaths", "reward_pending", "road_polygons", "roll_end", "roll_seed", "roll_started", "server_notice",
    "shown", "social_format", "social_partial", "squash", "texture_path", "texture_region", "tick", "tick_damage",
    "ticks",
    // clang-format on
};

bool is_letter(char sign) {
    return (sign >= 'a' && sign <= 'z') || (sign >= 'A' && sign <= 'Z') || (sign >= '0' && sign <= '9') || sign == '_';
}

std::string content(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

template <class Function>
void each_file(const std::filesystem::path& folder, std::string_view ending, const Function& call) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().extension() == ending)
            call(entry.path());
}

void collect_keys(const Value& value, Words& keys) {
    for (const Value& item : value.items())
        collect_keys(item, keys);
    for (const Entry& entry : value.entries()) {
        keys.emplace(entry.name());
        collect_keys(entry.value, keys);
    }
}

void collect_words(std::string_view text, Words& words) {
    for (size_t at = 0; at < text.size(); at++) {
        const size_t begin = at;
        while (at < text.size() && is_letter(text[at]))
            at++;
        if (at > begin)
            words.emplace(text.substr(begin, at - begin));
    }
}

// Sorts the words of all texts in the code: those in `record["key"]`, and all others. Queries and tables hold many.
void sort_words(std::string_view code, Words& read, Words& others) {
    for (size_t at = code.find('"'); at < code.size(); at = code.find('"', at + 1)) {
        const char before = at > 0 ? code[at - 1] : ' ';
        if (before == '\'')
            continue;
        const size_t begin = at + 1;
        at = before == 'R' ? code.find(")\"", begin) + 1 : code.find_first_of("\"\n", begin);
        if (at >= code.size())
            return;
        const std::string_view text = code.substr(begin, at - begin);
        if (before == '[' && code.substr(at, 2) == "\"]")
            read.emplace(text);
        else
            collect_words(text, others);
    }
}

}

std::vector<std::string> record_keys::never_written(const std::string& checkout) {
    const std::filesystem::path house(checkout);
    std::map<std::string, std::string, std::less<>> read;
    Words written(std::begin(FROM_OUTSIDE), std::end(FROM_OUTSIDE));
    for (const char* folder : {"Systems", "Server", "Data/Models", "Tools"})
        for (const char* ending : {".cpp", ".h"})
            each_file(house / folder, ending, [&](const std::filesystem::path& file) {
                Words keys;
                sort_words(content(file), keys, written);
                for (const std::string& key : keys)
                    if (folder != std::string_view("Tools"))
                        read.emplace(key, file.lexically_relative(house).string());
            });
    for (const char* folder : {"Data", "Tools"})
        each_file(house / folder, ".json", [&](const std::filesystem::path& file) {
            if (const auto value = json::read(content(file)))
                collect_keys(*value, written);
        });
    each_file(house / "Data", ".cfg",
              [&](const std::filesystem::path& file) { collect_words(content(file), written); });
    std::vector<std::string> found;
    for (const auto& [key, file] : read)
        if (!written.contains(key))
            found.push_back(key + ": " + file);
    return found;
}
