// The warehouse, which the gang's territories fill: what one takes out of it, sells, or spends on a territory's walls.
#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/rows.h"
#include "Server/Gangs/flags.h"
#include "Server/Gangs/gang_actions.h"
#include "Server/Gangs/gangs.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"

namespace {

void spend(Value& gang, std::string_view resource, int64_t units) {
    gang.set({"stock", resource}, gang["stock"][resource].whole() - units);
}

const char* take(gang_turn& now) {
    constexpr int64_t MOST_TIMES = 100;
    const Value resource = gang_model::resource(now.payload["resource"].view());
    const Value goods = rows::find(resource["goods"], "item", now.payload["item"]);
    if (!gangs::stands_before(now.profile, "gang_vault"))
        return "gang_treasurer_far";
    const int64_t times = now.payload["times"].whole(1), cost = goods["cost"].whole() * times;
    if (goods.is_null() || !now.payload["times"].is_whole(1, MOST_TIMES) ||
        cost > now.gang["stock"][resource["id"].view()].whole())
        return "gang_stock_short";
    const std::string item = goods["item"].text();
    const int64_t count = goods["count"].whole() * times;
    if (!item_state::can_add(now.profile, item, count))
        return "inventory_full";
    spend(now.gang, resource["id"].view(), cost);
    backpack::add(now.profile, item, count);
    deeds::report(now.profile, {deed::Kind::received, item, static_cast<double>(count)}, now.now);
    gang_record::note(now.gang,
                      std::string(now.name()) + " берёт со склада: " + item_catalog::definition(item)["name"].text() +
                          " ×" + std::to_string(count) + ".",
                      now.now);
    return nullptr;
}

const char* sell(gang_turn& now) {
    const Value resource = gang_model::resource(now.payload["resource"].view());
    const std::string id = resource["id"].text();
    if (resource.empty() || !now.payload["units"].is_whole(1, now.gang["stock"][id].whole()))
        return "gang_stock_short";
    const int64_t units = now.payload["units"].whole();
    spend(now.gang, id, units);
    gang_record::earn(now.gang, units * resource["sale"].whole());
    gang_record::note(
        now.gang,
        std::string(now.name()) + " продаёт со склада за " + gang_model::money(units * resource["sale"].whole()) + ".",
        now.now);
    return nullptr;
}

const char* extend(gang_turn& now) {
    const Value& levels = gang_model::rules()["warehouse"];
    const int64_t next = now.gang["warehouse"].whole() + 1, price = levels[next - 1]["price"].whole();
    if (next > std::min(std::ssize(levels), gang_record::level_row(now.gang)["warehouse"].whole()))
        return "gang_warehouse_top";
    if (now.gang["treasury"].whole() < price)
        return "gang_treasury_short";
    gang_record::earn(now.gang, -price);
    now.gang.set("warehouse", next);
    gang_record::note(now.gang, std::string(now.name()) + " расширяет склад. Эхо довольно.", now.now);
    return nullptr;
}

const char* fortify(gang_turn& now) {
    const Value& rules = gang_model::rules()["capture"]["fortify"];
    const std::string territory = now.payload["territory"].text();
    Value lands = now.all.gangs.lands(now.who.world), flag = lands["flags"][territory];
    if (flag["owner"] != now.gang["id"])
        return "gang_not_your_territory";
    // Two have had the same thought.
    if (flag["fortified_until"].real() > now.now)
        return nullptr;
    for (const Entry& cost : rules["cost"].entries())
        if (now.gang["stock"][cost.name()].whole() < cost.value.whole())
            return "gang_stock_short";
    for (const Entry& cost : rules["cost"].entries())
        spend(now.gang, cost.name(), cost.value.whole());
    // What has been done to it up to now was done without walls.
    flag = flags::at(flag, now.now);
    flag.set("fortified_until", now.now + rules["seconds"].real());
    lands.set({"flags", territory}, flag);
    now.all.gangs.put_lands(now.who.world, lands);
    gang_record::note(now.gang,
                      std::string(now.name()) + " укрепляет: " + gang_model::territory(territory)["name"].text() + ".",
                      now.now);
    return nullptr;
}

}

GangActions stock_actions() {
    static const GangAction TABLE[] = {
        {"gang_stock_take", take, {"gang_treasurer_far", "gang_stock_short", "inventory_full"}, "stock"},
        {"gang_stock_sell", sell, {"gang_stock_short"}, "upgrade"},
        {"gang_warehouse_up", extend, {"gang_warehouse_top", "gang_treasury_short"}, "upgrade"},
        {"gang_fortify", fortify, {"gang_not_your_territory", "gang_stock_short"}, "fortify"},
    };
    return TABLE;
}
