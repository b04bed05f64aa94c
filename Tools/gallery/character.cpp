// The pages about the character: of a newcomer, and of somebody who has seen much.
#include "Data/Models/campaign_model.h"
#include "Data/Models/field_record.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/talent_model.h"
#include "Platform/Scene/timer.h"
#include "Systems/Character/pet_view.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

constexpr double NOW = 1.78e9;

Value experienced() {
    Value profile = gallery_device::owner();
    Value entries = Value::list();
    for (const Entry& entry : field_record::catalog()["entries"].entries())
        entries.add(entry.key);
    profile.set({"field_record", "entries"}, entries);
    for (const char* counter :
         {"distance_foot", "distance_drive", "kills", "damage_dealt", "criticals", "items_received"})
        profile.set({"field_record", "counters", counter}, 1234.5);
    profile.set("achievements",
                Value::record({{"revision", 1}, {"earned", Value::record({{"kills_1", NOW}, {"kills_2", NOW}})}}));
    int points = 0;
    for (const Entry& npc : campaign_model::data()["npcs"].entries())
        profile.set({"reputation", "npcs", npc.name()},
                    Value::record({{"met", true}, {"trade_points", points += 190}, {"met_at", NOW}}));
    for (const Value& node : talent_model::data()["nodes"].items())
        if (node["rank_levels"][0].whole() < 5)
            profile.set({"talents", node["id"].view()}, 1);
    profile.set("pets",
                Value::record({{"owned", Value::list({"chap", "zhuchka"})}, {"active", "chap"}, {"revision", 2}}));
    profile.set({"needs", "effects"}, Value::list({Value::record({{"id", "hydrated"}, {"expires_at", 1.7e9 + 125}})}));
    return profile;
}

}

std::vector<GalleryScreen> character_screens() {
    struct Page {
        const char* id;
        const char* title;
    };
    constexpr Page PAGES[] = {{"talents", "Таланты"},       {"stats", "Параметры"},
                              {"reputation", "Репутация"},  {"achievements", "Достижения"},
                              {"statistics", "Статистика"}, {"encyclopedia", "Энциклопедия"},
                              {"battle_pass", "Пропуск"},   {"character", "Персонаж"}};
    std::vector<GalleryScreen> screens;
    for (const Page& page : PAGES) {
        screens.push_back({std::string("rich_") + page.id, std::string(page.title) + ": бывалый",
                           [id = page.id](Control& window) { gallery_device::open(window, id, experienced()); }});
        screens.push_back(
            {std::string("new_") + page.id, std::string(page.title) + ": новичок", [id = page.id](Control& window) {
                 gallery_device::open(window, id, starter_profile::make("1", "Новый", NOW));
             }});
    }
    screens.push_back(
        {"talent_chosen", "Таланты: выбран", [](Control& window) {
             gallery_device::open(window, "talents", experienced())->page()->find<Button>("Talent_brawler")->click();
         }});
    screens.push_back({"kennel", "Питомник", [](Control& window) {
                           gallery_device::open(window, "character", experienced())
                               ->page()
                               ->add<pet_view>("kolya_ulybakha", experienced());
                       }});
    screens.push_back({"pass_purchase", "Пропуск: покупка", [](Control& window) {
                           Node& page = *gallery_device::open(window, "battle_pass", experienced())->page();
                           page.find<Button>("BuyPass")->pressed.emit();
                       }});
    screens.push_back({"pass_reward", "Пропуск: награда", [](Control& window) {
                           Node& page = *gallery_device::open(window, "battle_pass", experienced())->page();
                           page.after(0.1, [&page] { page.find<Button>("Reward_main1")->click(); });
                       }});
    screens.push_back(
        {"status_info", "Состояния", [](Control& window) {
             gallery_device::open(window, "character", experienced())->page()->find<Button>("Badge_hydrated")->click();
         }});
    return screens;
}
