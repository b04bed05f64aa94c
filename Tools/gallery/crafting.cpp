// Work by hand and at the benches, as somebody sees it who has learnt two professions and stands at home.
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/shelter_model.h"
#include "Systems/Crafting/landscape_professions.h"
#include "Systems/Crafting/teacher_view.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

constexpr double NOW = 1.7e9;

void give(Value& profile, const std::string& item, int64_t count = 1) {
    Value thing = item_catalog::make_instance(item, "own_" + item);
    if (item_catalog::stack_limit(item) > 1)
        thing.set("quantity", count);
    profile.add("inventory", thing);
}

Value craftsman(const std::string& profession, int64_t level) {
    Value profile = gallery_device::owner();
    profile.set("inventory", Value::list());
    profile.set("dust", 146);
    profile.set({"travel", "map_id"}, "shelter");
    profile.set({"travel", "cordon"},
                Value::record({{"room", "house"}, {"point", Value::list({331, 392})}, {"seq", 0}}));
    Value shelter = shelter_model::state(profile), recipes = Value::list();
    shelter.set({"placed", "bench_a"}, shelter_model::rules()["benches"][profession]["item"]);
    shelter.set({"benches", profession}, 3);
    profile.set("shelter", shelter);
    for (const Value& recipe : profession_model::recipes_of(profession).items())
        if (recipe["default"].boolean() || recipe["level"].whole() < level)
            recipes.add(recipe["id"]);
    profile.set({"professions", profession}, Value::record({{"level", level},
                                                            {"xp", 240},
                                                            {"rank", level > 25 ? 1 : 0},
                                                            {"recipes", recipes},
                                                            {"talents", Value::record()}}));
    int number = 0;
    for (const Value& item : item_catalog::all_items().items())
        if (item["tool"]["profession"].view() == profession && item["tool"]["tier"].whole() < 3 && number++ < 6)
            give(profile, item["id"].text());
    for (const char* material : {"cloth", "metal_plate", "gun_parts", "leather", "wiring", "microchip", "branches"})
        give(profile, material, 7);
    for (const char* thing : {"mosin", "obrez", "quilted_jacket", "hunting_knife", "shard_ruby_1", "shard_emerald_1",
                              "shard_amber_2", "cell_ruby_1", "cell_emerald_1", "cell_sapphire_2"})
        give(profile, thing, 3);
    return profile;
}

landscape_screen* open(Control& window, const Value& profile, const std::string& tab) {
    landscape_screen* screen = gallery_device::open(window, "character", profile);
    screen->craft_tab = tab;
    screen->select_tab("craft");
    return screen;
}

void open_tab(Control& window, const char* tab) {
    Value profile = craftsman("weaponsmith", 12);
    if (std::string_view(tab) == "camp")
        profile.set({"workshop", "job"}, Value::record({{"id", "craft_1"},
                                                        {"recipe", "bandage"},
                                                        {"start", NOW - 5},
                                                        {"end", NOW + 3},
                                                        {"phase", "working"},
                                                        {"auto", true}}));
    open(window, profile, tab);
}

void open_bench(Control& window, const std::string& profession, const char* tab, const std::string& piece, bool works) {
    Control* page = open(window, craftsman(profession, 30), profession)->page();
    page->find<Button>("OpenBench")->click();
    page->find<Button>(std::string("Stock_") + tab)->click();
    page->find<Button>("Cell_" + piece)->click();
    if (works)
        page->find<Button>("BenchWork")->click();
}

void open_lessons(Control& window) {
    Value profile = craftsman("weaponsmith", 12);
    gallery_device::open(window, "character", profile)
        ->page()
        ->add<teacher_view>("sviridov", "Свиридов", Value::list({"weaponsmith", "sapper"}), profile);
}

}

std::vector<GalleryScreen> crafting_screens() {
    std::vector<GalleryScreen> screens = {
        {"craft_camp", "Походное ремесло", [](Control& window) { open_tab(window, "camp"); }},
        {"craft_all", "Все профессии", [](Control& window) { open_tab(window, "all"); }},
        {"craft_weaponsmith", "Профессия: оружейник", [](Control& window) { open_tab(window, "weaponsmith"); }},
        {"craft_lessons", "Учитель профессий", open_lessons},
        {"bench_upgrade", "Станок: заточка",
         [](Control& window) { open_bench(window, "weaponsmith", "upgrade", "own_mosin", true); }},
        {"bench_stone", "Станок: камни",
         [](Control& window) { open_bench(window, "gemcutter", "cell", "own_cell_emerald_1", false); }}};
    constexpr std::pair<const char*, const char*> MADE[] = {
        {"gemcutter", "grind_glass"},   {"assembler", "assemble_nvg"}, {"cook", "cook_ration"},
        {"fisher", "fisher_spinning"},  {"weaponsmith", "smith_aks"},  {"outfitter", "tailor_backpack"},
        {"technician", "tech_battery"}, {"sapper", "sapper_rgd"}};
    for (const auto& [profession, recipe] : MADE)
        screens.push_back({std::string("bench_") + profession,
                           "Станок: " + profession_model::definition(profession)["name"].text(),
                           [profession, recipe](Control& window) {
                               open_bench(window, profession, "make", std::string("recipe:") + recipe, false);
                           }});
    return screens;
}
