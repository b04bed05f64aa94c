// The people of the world, one after the other, as their visitor meets them.
#include "Data/Models/travel_model.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Trading/landscape_merchant.h"
#include "Systems/Trading/landscape_resident.h"
#include "Systems/Trading/resident_view.h"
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
        {"merchant_sell", "Торговля: продать", [](Control& window) { open_merchant(window, "sell"); }}};
    for (const Entry& map : travel_model::definitions()["maps"].entries())
        for (const Value& region : map.value["regions"].items())
            if (const Value& he = region["resident"]; !he.is_null())
                screens.push_back({"resident_" + he["npc_id"].text(), he["name"].text(),
                                   [map = map.key.text(), region](Control& window) {
                                       open_resident(window, map, region);
                                   }});
    return screens;
}
