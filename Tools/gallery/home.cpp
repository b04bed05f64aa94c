// Living off the Sector: the fire, the well, the house, and what comes out of the dark.
#include "Data/Models/adventure_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/shelter_model.h"
#include "Systems/Combat/landscape_combat.h"
#include "Systems/Crafting/landscape_camp.h"
#include "Systems/Crafting/landscape_well.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Shelter/landscape_shelter.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

// Adds instances to the inventory under ids built from the item, such as "home_nails". The id
// depends on nothing else, so carrying one thing twice in a profile would give two entries with
// the same id; ask for a larger count instead. A count of 1 leaves the quantity as make_instance
// had it.
void carry(Value& profile, std::initializer_list<std::pair<const char*, int>> things) {
    for (const auto& [id, count] : things) {
        Value item = item_catalog::make_instance(id, std::string("home_") + id);
        if (count > 1)
            item.set("quantity", count);
        profile.add("inventory", item);
    }
}

// Replaces the whole "cordon" record, so anything else kept in it has to be set after this call,
// as camper() does with camp_id.
void stand(Value& profile, const char* map, const char* room, Point point) {
    profile.set({"travel", "map_id"}, map);
    profile.set({"travel", "cordon"},
                Value::record({{"room", room}, {"point", Value::list({point.x, point.y})}, {"seq", 0}}));
}

// At the fire of his own camp.
Value camper(const Value& camp) {
    Value profile = gallery_device::owner();
    // Times are counted from the profile's own last update and not from the clock, so they agree
    // with the rest of the profile.
    const double now = profile["travel"]["updated_at"].real();
    stand(profile, "world", "camp", {1152, 740});
    profile.set({"travel", "cordon", "camp_id"}, "camp_1");
    // These are the defaults, and the caller's record is merged over them: {"fuel": 3} keeps the
    // phase "unlit", while burning() replaces it.
    Value its = Value::record(
        {{"id", "camp_1"}, {"position", profile["travel"]["position"]}, {"phase", "unlit"}, {"expires_at", now + 200}});
    its.merge(camp);
    // Checked after the merge, because the phase may have come from the caller. The fire ends 148
    // seconds on, 52 before the camp itself expires.
    if (its["phase"].view() == "burning")
        its.set("burn_end", now + 148);
    // The id "camp_1" appears in the player's place, in this list and in open_camp()'s selection;
    // the three must stay equal.
    profile.set({"workshop", "camps"}, Value::list({its}));
    carry(profile, {{"branches", 7},
                    {"matches", 1},
                    {"saucepan", 1},
                    {"raw_pork", 2},
                    {"raw_game", 1},
                    {"dirty_water", 3},
                    {"clean_water", 2}});
    return profile;
}

void open_camp(Control& window, const Value& camp, const char* slot) {
    const Value profile = camper(camp);
    landscape_screen* screen = gallery_device::open(window, "character", profile);
    // The camp is chosen before its tab is selected, so the tab is built for this camp.
    screen->selected_camp = "camp_1";
    screen->select_tab("camp");
    // An empty slot leaves the camp page with nothing pressed. Otherwise the name completes a
    // button's, as "fuel" does CampSlot_fuel.
    if (*slot)
        screen->page()->find<Button>(std::string("CampSlot_") + slot)->click();
}

// Shows the well either with a vessel chosen or with water already running.
void open_well(Control& window, bool fills) {
    Value profile = gallery_device::owner();
    const double now = profile["travel"]["updated_at"].real();
    stand(profile, "topi", "yard", {1130, 1540});
    carry(profile, {{"empty_bottle", 3}, {"canteen", 1}});
    // The job is caught midway: begun 3 seconds ago and ending in 5, it stands at 3 of 8 seconds,
    // with the hold lasting 2 seconds past the end.
    if (fills)
        profile.set({"workshop", "well_job"},
                    Value::record({{"id", "well_1"}, {"start", now - 3}, {"end", now + 5}, {"hold_until", now + 7}}));
    landscape_screen* screen = gallery_device::open(window, "character", profile);
    screen->selected_well = "bog_well";
    screen->select_tab("well");
    // A vessel is pressed just when no job runs; the button's name comes from the empty_bottle
    // carried above.
    if (!fills)
        screen->page()->find<Button>("Vessel_empty_bottle")->click();
}

// Returns the owner untouched when locked; otherwise furnishes the house far enough for each panel
// to have something to show.
Value householder(bool unlocked) {
    Value profile = gallery_device::owner();
    if (!unlocked)
        return profile;
    // The quest that the rules name as the key is marked done, and the player put inside, before
    // the shelter's state is taken from the profile.
    profile.set({"campaign", "quests", shelter_model::rules()["unlock_quest"].view()}, Value::record({{"done", true}}));
    stand(profile, "shelter", "house", {331, 392});
    // A working copy: the pieces placed below reach the profile when it is written back.
    Value shelter = shelter_model::state(profile);
    // The model tells which place a piece belongs to, so these need no place names here. The
    // weaponsmith's bench after them is put into "bench_a" by name.
    for (const char* piece :
         {"shelter_workbench", "shelter_stove_1", "shelter_dresser_1", "shelter_pet_bed", "shelter_repair"})
        shelter.set({"placed", shelter_model::item_piece(piece)}, piece);
    shelter.set({"placed", "bench_a"}, "shelter_bench_weaponsmith");
    profile.set("shelter", shelter);
    // Two professions far apart, level 12 and level 3, so both a practised and a beginning
    // craftsman are on view.
    profile.set({"professions", "weaponsmith"}, Value::record({{"level", 12}, {"xp", 3}, {"rank", 0}}));
    profile.set({"professions", "cook"}, Value::record({{"level", 3}, {"xp", 3}, {"rank", 0}}));
    profile.set(
        "pets",
        Value::record({{"owned", Value::list({"chap", "zhuchka", "barsik"})}, {"active", "chap"}, {"revision", 1}}));
    // Must follow the write of the shelter above, which would otherwise replace it. The pet at
    // home is one of the owned, and not the active one.
    profile.set({"shelter", "pet"}, "zhuchka");
    carry(profile, {{"boards", 12}, {"nails", 30}, {"cloth", 14}, {"metal_plate", 9}, {"shelter_bed_1", 1}});
    // Paintings are found by their "painting" key, so new ones in the catalog appear by
    // themselves. The pointer from c_str() belongs to a temporary string that lives until the end
    // of the statement, which covers the whole call to carry().
    for (const Value& item : item_catalog::all_items().items())
        if (item.has("painting"))
            carry(profile, {{item["id"].text().c_str(), 1}});
    return profile;
}

void open_house(Control& window, const char* panel, const char* tab = "", bool unlocked = true) {
    landscape_screen* screen = gallery_device::open(window, "character", householder(unlocked));
    // The panel is set before the tab is selected, since the shelter page is made from it. A tab
    // name, if given, is then pressed on that page, so it must be one the panel offers.
    screen->shelter_panel = panel;
    screen->select_tab("shelter");
    if (*tab)
        screen->page()->find<Button>(std::string("ShelterTab_") + tab)->click();
}

void open_encounter(Control& window, const char* phase) {
    Value profile = gallery_device::owner();
    const double now = profile["travel"]["updated_at"].real();
    // The spec is taken from the rules and its health is copied as the current health, so the bear
    // is shown unhurt and follows any change to the rules.
    const Value enemy = adventure_model::rules()["enemies"]["wild_bear"];
    // One record serves the three phases. Both times are present whichever phase is asked for: 19
    // seconds to the deadline and 14 to the end of the search.
    profile.set(
        {"adventure", "encounter"},
        Value::record({{"id", "field_1"},
                       {"phase", phase},
                       {"site", "world/roaming"},
                       {"enemy_spec", enemy},
                       {"enemy_health", enemy["health"]},
                       {"deadline", now + 19},
                       {"search_end", now + 14},
                       {"weapons", Value::list({Value::record(
                                       {{"slot", "primary_weapon"}, {"definition_id", "sks"}, {"damage", 14}})})},
                       {"loot", Value::list()}}));
    // No tab is selected and nothing is pressed: the encounter in the profile is all that sets
    // this apart from an ordinary map.
    gallery_device::open(window, "map", profile);
}

// Laid over camper()'s defaults, which then add burn_end. One raw piece is in the tin and one stew
// is an empty record. The food and water screens share this fire and differ in the slot pressed.
Value burning() {
    return Value::record({{"phase", "burning"},
                          {"cookware", "mess_tin"},
                          {"raw", 1},
                          {"raw_id", "raw_pork"},
                          {"stews", Value::list({Value::record()})}});
}

}

// Every row makes its own profile when opened, so what is done on one screen does not carry over
// to the next. The lambdas capture nothing; phases, panels and slots are passed as names that the
// opened pages must know.
std::vector<GalleryScreen> home_screens() {
    return {
        {"camp_unlit", "Костёр: не разожжён",
         [](Control& window) {
             open_camp(window, Value::record({{"fuel", 3}}), "fuel");
         }},
        {"camp_food", "Костёр: еда", [](Control& window) { open_camp(window, burning(), "food"); }},
        {"camp_water", "Костёр: вода", [](Control& window) { open_camp(window, burning(), "water"); }},
        {"well", "Колодец", [](Control& window) { open_well(window, false); }},
        {"well_fills", "Колодец: набор", [](Control& window) { open_well(window, true); }},
        {"house_locked", "Убежище: закрыто", [](Control& window) { open_house(window, "home", "", false); }},
        {"house", "Убежище", [](Control& window) { open_house(window, "home"); }},
        {"house_level", "Верстак: дом", [](Control& window) { open_house(window, "workbench", "house"); }},
        {"house_furniture", "Верстак: мебель", [](Control& window) { open_house(window, "workbench", "furniture"); }},
        {"house_benches", "Верстак: станки", [](Control& window) { open_house(window, "workbench", "benches"); }},
        {"house_painting", "Картина", [](Control& window) { open_house(window, "painting"); }},
        {"house_pet", "Лежанка", [](Control& window) { open_house(window, "pet"); }},
        {"house_repair", "Ремонтный верстак", [](Control& window) { open_house(window, "repair"); }},
        {"house_stash", "Комод в убежище", [](Control& window) { open_house(window, "stash"); }},
        {"attack_warning", "Нападение", [](Control& window) { open_encounter(window, "warning"); }},
        {"attack_search", "Обыск местности", [](Control& window) { open_encounter(window, "search"); }},
        {"attack_death", "Гибель", [](Control& window) { open_encounter(window, "defeat"); }}};
}
