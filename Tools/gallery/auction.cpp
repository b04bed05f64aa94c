// The market between players: lots, one's own things, and the questions before money is spent.
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/market_model.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/social_service.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

constexpr double NOW = 1.7e9;
constexpr const char *LOTS = "", *SALE = "AuctionTabSale", *BUY = "AuctionMain", *SELL = "AuctionSell";

Value lot(int number, const Value& item, int64_t unit_price, const char* seller, const char* name) {
    const int64_t count = item["quantity"].whole(1);
    return Value::record({{"id", std::to_string(number)},
                          {"item", item},
                          {"seller", seller},
                          {"name", name},
                          {"price", (unit_price > 0 ? unit_price : 90) * count},
                          {"unit_price", unit_price},
                          {"expires", NOW + 3000 + 41000 * number}});
}

Value lots(int count) {
    constexpr const char* KINDS[] = {"fish_pike", "shard_emerald_3", "sks",          "boar_tusk", "plank_vest",
                                     "raw_game",  "cell_ruby_1",     "moose_antler", "vinyl",     "canteen_clean"};
    constexpr const char* NAMES[] = {"Ширококрылый_Журавлёнок1", "Лис", "Мама Дима", "Щ"};
    Value all = Value::list();
    for (int i = 0; i < count; i++) {
        const char* kind = KINDS[i % 10];
        Value item = item_catalog::make_instance(kind, "lot_" + std::to_string(i));
        if (item_catalog::stack_limit(kind) > 1)
            item.set("quantity", 1 + i % 7);
        if (item.has("condition"))
            item.set("condition", 87);
        all.add(lot(i, item, std::max<int64_t>(market_model::asked(kind), 40), i % 9 == 4 ? "1" : "2", NAMES[i % 4]));
    }
    return all;
}

Value answer(const Value& listings) {
    const Value owner = gallery_device::owner();
    Value things = Value::list();
    for (const Value& item : owner["inventory"].items())
        if (!item.has("bound_owner") && !item_catalog::definition_of(item)["quest_item"].boolean())
            things.add(item);
    Value market = Value::record({{"offset", 0},
                                  {"category", ""},
                                  {"mine", false},
                                  {"listings", listings},
                                  {"more", listings.size() == 30},
                                  {"balance", 12480},
                                  {"slots_used", 3},
                                  {"slots_limit", 10},
                                  {"inventory", things},
                                  {"self", "1"},
                                  {"server_time", NOW}});
    return Value::record(
        {{"social", Value::record({{"server_time", NOW}})}, {"social_revision", "1"}, {"market", market}});
}

// One after the other, as a player presses them.
std::function<void(Control&)> market(int count, const char* tab, const char* button) {
    return [=](Control& window) {
        landscape_screen* screen = gallery_device::open(window, "auction", gallery_device::owner(), answer({}));
        screen->social_service->pretend(answer(lots(count)));
        for (const char* pressed : {tab, button})
            if (*pressed)
                screen->page()->find<Button>(pressed)->click();
    };
}

}

std::vector<GalleryScreen> auction_screens() {
    return {{"market", "Рынок", market(30, LOTS, LOTS)},
            {"market_one", "Рынок: один лот", market(1, LOTS, LOTS)},
            {"market_empty", "Рынок: пусто", market(0, LOTS, LOTS)},
            {"market_purchase", "Рынок: сколько купить", market(30, LOTS, BUY)},
            {"market_sale", "Рынок: продать", market(30, SALE, LOTS)},
            {"market_offer", "Рынок: выставить?", market(30, SALE, SELL)}};
}
