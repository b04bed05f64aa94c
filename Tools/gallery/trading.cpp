// The people of the world, one after the other, as their visitor meets them.
#include "Data/Models/item_catalog.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/travel_model.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Trading/landscape_merchant.h"
#include "Systems/Trading/landscape_resident.h"
#include "Systems/Trading/resident_view.h"
#include "Systems/Trading/shelter_stash_view.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

void open_resident(Control& window, const std::string& map, const Value& region) {
    Value profile = gallery_device::owner();
    profile.set({"travel", "map_id"}, map);
    landscape_screen* screen = gallery_device::open(window, "character", profile);
    auto page = make<landscape_resident>();
    page->region = resident_view::presentation(region, region["resident"]["npc_id"].text());
    screen->mount(std::move(page), "map", "resident");
}

// One of his services.
void open_service(Control& window, const char* npc, const char* map, const char* room, Point point,
                  const char* service) {
    Value profile = gallery_device::owner();
    profile.set({"travel", "map_id"}, map);
    profile.set({"travel", "cordon"},
                Value::record({{"room", room}, {"point", Value::list({point.x, point.y})}, {"seq", 0}}));
    profile.set("level", 40);
    profile.set("dust", 146);
    profile.set("bank", Value::record({{"level", 2},
                                       {"revision", 3},
                                       {"items", Value::list({item_catalog::make_instance("ammo_rifle", "b1"),
                                                              item_catalog::make_instance("dozor_head", "b2"),
                                                              item_catalog::make_instance("shard_ruby_1", "b3")})}}));
    landscape_screen* screen = gallery_device::open(window, "character", profile);
    for (const Value& region : travel_model::map_definition(map)["regions"].items())
        if (region["resident"]["npc_id"].view() == npc) {
            auto page = make<landscape_resident>();
            page->region = region;
            screen->mount(std::move(page), "map", "resident");
            screen->page()->find<Button>(service)->click();
        }
}

// At home, with a few things in it.
void open_dresser(Control& window) {
    Value profile = gallery_device::owner();
    profile.set({"travel", "map_id"}, "shelter");
    profile.set({"travel", "cordon"},
                Value::record({{"room", "house"}, {"point", Value::list({331, 392})}, {"seq", 0}}));
    Value shelter = shelter_model::state(profile);
    shelter.set({"placed", "dresser"}, "shelter_dresser_1");
    for (const char* kept : {"stew", "battery", "shard_ruby_1"})
        shelter.add(Path{"stash"}, item_catalog::make_instance(kept, std::string("kept_") + kept));
    profile.set("shelter", shelter);
    auto dresser = make<shelter_stash_view>();
    dresser->profile = profile;
    gallery_device::open(window, "character", profile)->page()->add(std::move(dresser));
}

// At his counter.
void open_merchant(Control& window, const char* mode) {
    Value profile = gallery_device::owner();
    profile.set({"travel", "cordon"},
                Value::record({{"room", "shop"}, {"point", Value::list({340, 239})}, {"seq", 0}}));
    landscape_screen* screen = gallery_device::open(window, "character", profile);
    auto page = make<landscape_merchant>();
    page->merchant_id = "beken";
    page->set_mode(mode);
    screen->mount(std::move(page), "map", "merchant");
}

}

std::vector<GalleryScreen> trading_screens() {
    std::vector<GalleryScreen> screens = {
        {"merchant_buy", "Торговля: купить", [](Control& window) { open_merchant(window, "buy"); }},
        {"merchant_categories", "Торговля: категории",
         [](Control& window) {
             open_merchant(window, "buy");
             // Below its button, once that has its place.
             window.after(0.1, [&window] { window.find<Button>("MerchantCategories")->click(); });
         }},
        {"merchant_sell", "Торговля: продать", [](Control& window) { open_merchant(window, "sell"); }},
        {"service_rumors", "Слухи",
         [](Control& window) {
             open_service(window, "beken", "razdolye", "shop", {340, 239}, "Service_dialogue");
         }},
        {"service_bank", "Банк",
         [](Control& window) {
             open_service(window, "serega_shmilts", "avrorsk", "bank", {367, 249}, "Service_bank");
         }},
        {"service_dresser", "Комод", open_dresser},
        {"service_casino", "Казино",
         [](Control& window) {
             open_service(window, "matvey_brandy", "avrorsk", "casino", {447, 249}, "Service_casino");
         }},
        {"black_market", "Чёрный рынок", [](Control& window) { gallery_device::open(window, "black_market"); }},
        {"black_market_offer", "Чёрный рынок: товар",
         [](Control& window) {
             gallery_device::open(window, "black_market")->page()->find<Button>("Offer_kit_patrol")->click();
         }},
        {"service_repair", "Ремонт", [](Control& window) {
             open_service(window, "volchok", "yurga", "workshop", {335, 219}, "Service_repair");
         }}};
    for (const Entry& map : travel_model::definitions()["maps"].entries())
        for (const Value& region : map.value["regions"].items())
            if (const Value& he = region["resident"]; !he.is_null())
                screens.push_back(
                    {"resident_" + he["npc_id"].text(), he["name"].text(),
                     [map = map.key.text(), region](Control& window) { open_resident(window, map, region); }});
    return screens;
}
