#include "Systems/Retro/Figures/wear_layers.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <vector>

#include "Data/Models/game_data.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Systems/Retro/Figures/retro_actor.h"

namespace {

using wear_layers::LookParts;

constexpr std::string_view TABLE = "wear_layers.json";
// A drawing of a body is no larger, and its joints lie no further outside of it.
constexpr int64_t LARGEST = 1024, OUTSIDE = 64;

// The drawn table, checked -------------------------------------------------------------------------------------------

bool within(const Value& number, int64_t least, int64_t most) {
    return number.is_whole() && number.whole() >= least && number.whole() <= most;
}

// x, y, width, height of a picture, then where its joints are.
bool is_sound_frame(const Value& frame) {
    if (frame.size() != 11 || !within(frame[0], 0, 1 << 16) || !within(frame[1], 0, 1 << 16) ||
        !within(frame[2], 1, LARGEST) || !within(frame[3], 1, LARGEST))
        return false;
    for (size_t i = 4; i < frame.size(); i++)
        if (!within(frame[i], -OUTSIDE, std::max(frame[2].whole(), frame[3].whole()) + OUTSIDE))
            return false;
    return true;
}

bool is_sound_source(const Value& source) {
    const Value& walk = source["walk"];
    if (walk.size() != 3)
        return false;
    for (const Value& row : walk.items())
        if (row.size() != 5 || !std::ranges::all_of(row.items(), is_sound_frame))
            return false;
    const Value& action = source["action"]["upright"];
    return action.is_null() || (action.size() == 4 && std::ranges::all_of(action.items(), is_sound_frame));
}

Value read_table() {
    const Value& read = game_data::parsed(TABLE);
    Value sources = Value::record();
    for (const auto& [key, source] : read["sources"].entries())
        if (is_sound_source(source))
            sources.set(key.view(), source);
    if (!sources.has(read["base"].view())) {
        std::fprintf(stderr, "%.*s: nobody can be dressed, all wear ready clothes\n", static_cast<int>(TABLE.size()),
                     TABLE.data());
        return Value::record();
    }
    Value checked = read;
    checked.set("sources", std::move(sources));
    return checked;
}

// Things and weapons -------------------------------------------------------------------------------------------------

struct Thing {
    std::string alias = {}, set = {}, family = {};
    bool shoots_energy = false;
};

std::map<std::string, Thing, std::less<>> read_things() {
    std::map<std::string, Thing, std::less<>> all;
    for (const Value& item : game_data::parsed("items.json")["items"].items()) {
        Thing own = {item["visual_alias"].text(), item["equipment_set"].text(), item["weapon_family"].text()};
        const auto fits = [&item](std::string_view slot) { return item["slots"].contains(slot); };
        if (own.family.empty() && fits("grenade"))
            own.family = "grenade";
        for (const Value& damage : item["damage"].items())
            own.shoots_energy |= damage["type"].view() == "energy";
        all.emplace(item["id"].text(), std::move(own));
    }
    return all;
}

const Thing& thing(std::string_view id) {
    static game_data::Prepared<std::map<std::string, Thing, std::less<>>> things(read_things);
    static const Thing none;
    const auto found = things.get().find(id);
    return found == things.get().end() ? none : found->second;
}

std::string id_of(const Value& worn) {
    return worn.is_text() ? worn.text() : worn["definition_id"].text(worn["id"].text());
}

// Sets of the arena's other side are drawn as their twins.
std::string drawn_id(const Value& worn) {
    const std::string id = id_of(worn);
    return id.starts_with("pvp_") ? text::replace(id, "_g_", "_b_") : id;
}

std::string in_hand(const Value& equipment, std::string_view weapon) {
    if (!weapon.empty())
        return std::string(weapon);
    for (const std::string_view slot : {"primary_weapon", "secondary_weapon", "melee"})
        if (std::string id = drawn_id(equipment[slot]); !id.empty())
            return id;
    return {};
}

using Names = std::pair<std::string_view, std::string_view>;

template <size_t COUNT>
std::string_view named(const Names (&names)[COUNT], std::string_view name, std::string_view otherwise) {
    const Names* found = std::ranges::find(names, name, &Names::first);
    return found == std::end(names) ? otherwise : found->second;
}

constexpr Names OF_KIND[] = {{"rifle", "carbine"},         {"smg", "smg"},         {"lmg", "lmg"},
                             {"sniper", "sniper"},         {"shotgun", "shotgun"}, {"energy", "energy"},
                             {"pistol", "pistol"},         {"knife", "knife"},     {"axe", "axe"},
                             {"energy_pistol", "blaster"}, {"blunt", "blunt"},     {"fists", "fists"},
                             {"grenade", "grenade"}};
constexpr Names OF_FAMILY[] = {{"pistol", "pistol"},   {"starter", "pistol"}, {"automatic", "carbine"},
                               {"longgun", "carbine"}, {"melee", "knife"},    {"grenade", "grenade"},
                               {"unarmed", "fists"}};
// What looks alike where nobody drew it. Without hands arms would end at the elbows: so all end with one that is always
// there, long guns with the carbine.
constexpr Names INSTEAD[] = {{"rifle", "carbine"},  {"lmg", "carbine"}, {"sniper", "carbine"}, {"shotgun", "carbine"},
                             {"energy", "carbine"}, {"smg", "carbine"}, {"carbine", "smg"},    {"blaster", "pistol"},
                             {"blunt", "axe"},      {"knife", "fists"}, {"grenade", "fists"}};

std::string kind_of(const std::string& weapon) {
    const Value& known = wear_layers::table()["weapons"][weapon];
    if (known.is_text())
        return known.text();
    const Value& table = game_data::parsed("fp_weapons.json");
    if (table["ak_items"].contains(weapon))
        return "rifle";
    if (const Value& kind = table["item_class"][weapon]; kind.is_text())
        return std::string(named(OF_KIND, kind.view(), "carbine"));
    const Thing& own = thing(weapon);
    const std::string_view kind = named(OF_FAMILY, own.family, "carbine");
    return own.shoots_energy && kind == "carbine"  ? "energy"
           : own.shoots_energy && kind == "pistol" ? "blaster"
                                                   : std::string(kind);
}

// Shown by its icon, which everybody knows from his bag.
std::string held_item(const std::string& weapon, std::string_view kind) {
    const bool is_blade = kind == "blunt" || kind == "axe" || kind == "knife";
    if (!is_blade || weapon.empty() || weapon == "unarmed")
        return {};
    const std::string icon = packaged::path("Data/Art/Retro/icons/", weapon, ".png");
    return !icon.empty() && packaged::exists(icon) ? weapon : "";
}

// Things that are drawn over the body: their layer, part of the table, and place among the parts of a look.
struct Overlay {
    std::string_view layer, part;
    std::string LookParts::*item;
};
constexpr Overlay OVERLAYS[] = {{"faces", "face", &LookParts::face},      {"packs", "back", &LookParts::pack},
                                {"hats", "head", &LookParts::hat},        {"boots", "feet", &LookParts::boots},
                                {"vests", "vest", &LookParts::vest},      {"nvgs", "nv", &LookParts::nv},
                                {"devices", "device", &LookParts::device}};

}

const Value& wear_layers::table() {
    static game_data::Prepared<Value> checked(read_table);
    return checked.get();
}

wear_layers::LookParts wear_layers::parts(const Value& equipment, std::string_view weapon) {
    const Value& all = table();
    const Value &sources = all["sources"], &pack = all["pack"];
    LookParts made;
    std::string armour_set;
    std::map<std::string, std::string, std::less<>> bodies;
    for (const Entry& worn : equipment.entries()) {
        const std::string id = drawn_id(worn.value);
        const Value& entry = all["items"][id];
        const std::string layer = entry["layer"].text(), slot = entry["slot"].text(), set = entry["set_sheet"].text();
        if (slot == "armor")
            armour_set = set;
        const Overlay* over = std::ranges::find(OVERLAYS, layer, &Overlay::layer);
        if (over != std::end(OVERLAYS) && all["overlays"][over->part]["items"].has(id))
            made.*over->item = id;
        else if (layer == "gloves")
            made.gloves = all["gloves"].has(id) ? id : "";
        else if (!layer.empty() && (sources.has(layer) || (pack.is_record() && pack["sheet"].text("-") == layer)))
            bodies[slot] = layer;
        else if (entry["fallback"].view() == "with_head_of_set" && sources.has(set))
            bodies["face_head"] = set;
    }
    const auto first = [&bodies](std::initializer_list<std::string_view> slots, const std::string& otherwise) {
        for (const std::string_view slot : slots)
            if (const auto found = bodies.find(slot); found != bodies.end())
                return found->second;
        return otherwise;
    };
    const std::string base = all["base"].text();
    made.torso = first({"armor", "chest"}, base);
    made.legs = first({"legs", "feet"}, base);
    made.head = first({"head", "face_head"}, base);
    made.back = first({"backpack"}, "");
    made.weapon = weapon_class(equipment, weapon);
    made.item = held_item(in_hand(equipment, weapon), made.weapon);
    // Some jackets are drawn with the armour of their set, and once more without.
    if (sources.has("jacket/" + made.torso)) {
        if (armour_set == made.torso)
            made.vest.clear();
        else
            made.torso = "jacket/" + made.torso;
    }
    for (std::string* key : {&made.torso, &made.legs, &made.head})
        if (sources.has("unarmed/" + *key))
            *key = "unarmed/" + *key;
    return made;
}

std::string wear_layers::look_key(const Value& equipment, std::string_view weapon) {
    const LookParts own = parts(equipment, weapon);
    return "gear/" + text::join({own.torso, own.legs, own.head, own.back, own.weapon, own.face, own.pack, own.hat,
                                 own.boots, own.vest, own.gloves, own.nv, own.device, own.item},
                                "|");
}

std::string wear_layers::weapon_class(const Value& equipment, std::string_view weapon) {
    const std::string held = in_hand(equipment, weapon);
    if (held.empty() || held == "unarmed")
        return "fists";
    const Value& drawn = table()["held"]["classes"];
    std::string kind = kind_of(held);
    for (int i = 0; i < 4 && !drawn.has(kind); i++)
        kind = named(INSTEAD, kind, "fists");
    return kind;
}

bool wear_layers::drawn_head_worn(const LookParts& parts) {
    std::string_view jacket = parts.torso;
    for (const std::string_view prefix : {"unarmed/", "jacket/"})
        if (jacket.starts_with(prefix))
            jacket.remove_prefix(prefix.size());
    const Value& items = table()["items"];
    return items[parts.hat]["set_sheet"].view() == jacket && items[parts.face]["set_sheet"].view() == jacket;
}

std::string wear_layers::sheet_for(const Value& equipment) {
    struct Set {
        std::string id;
        int worn;
    };
    std::vector<Set> sets;
    for (const Entry& worn : equipment.entries()) {
        const std::string& id = thing(id_of(worn.value)).set;
        if (id.empty())
            continue;
        const auto known = std::ranges::find(sets, id, &Set::id);
        if (known == sets.end())
            sets.push_back({id, 1});
        else
            known->worn++;
    }
    std::ranges::stable_sort(sets, std::greater(), &Set::worn);
    for (const Set& set : sets)
        if (const std::string sheet = "wearset/set_" + set.id; set.worn >= 2 && RetroActor::has_sprite(sheet))
            return sheet;
    for (const std::string_view slot : {"armor", "chest", "head", "face", "legs"}) {
        const std::string& alias = thing(id_of(equipment[slot])).alias;
        if (const std::string sheet = "wear/wear_" + alias; !alias.empty() && RetroActor::has_sprite(sheet))
            return sheet;
    }
    return default_sheet();
}

std::string wear_layers::default_sheet() {
    return "wear/wear_field_jacket";
}
