#include "Data/Models/merchant_model.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "Data/Models/game_data.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/number.h"

namespace {

constexpr int SCHEMA = 1;

const std::unordered_map<std::string_view, const char*> MESSAGES = {
    {"purchase_cooldown", "Этот товар пока не пополнен. Дождитесь срока в карточке."},
    {"level_required", "Для покупки этого предмета нужен более высокий уровень."},
    {"invalid_quantity", "Количество предметов изменилось. Выберите его заново."},
    {"merchant_unavailable", "Подойдите к торговцу и завершите перемещение."},
    {"insufficient_funds", "Недостаточно рублей."},
    {"backpack_full", "Освободите место перед продажей рюкзака."},
    {"inventory_full", "В инвентаре больше нет места."},
    {"item_not_owned", "Предмет больше не находится в инвентаре."},
    {"item_not_tradable", "Торговец не принимает этот предмет."},
    {"personal_item", "Персональный расходник нельзя продать или передать."},
    {"currency_limit", "Достигнут предел количества рублей."},
};

// Nothing of a price list of another schema is read.
const Value& catalogue() {
    static const Value& parsed = game_data::parsed("merchants.json");
    static const Value nothing;
    return parsed["schema_version"] == SCHEMA ? parsed : nothing;
}

const Value& buyback() {
    return catalogue()["buyback"];
}

// Over all merchants, by item.
struct Prices {
    // The most that anybody pays for one, and the least for which one can be bought.
    Value sell = Value::record();
    Value buy = Value::record();
};

Prices make_prices() {
    Prices prices;
    for (const Value& merchant : catalogue()["merchants"].items())
        for (const Value& offer : merchant["offers"].items()) {
            const std::string id = offer["definition_id"].text();
            const double sell = offer["sell_price"].real();
            const double buy = offer["buy_price"].real() / std::max(1.0, offer["pack"].real(1));
            if (offer["can_sell"].boolean() && sell > 0)
                prices.sell.set(id, std::max(sell, prices.sell[id].real()));
            if (offer["can_buy"].boolean() && buy > 0)
                prices.buy.set(id, std::min(buy, prices.buy[id].real(buy)));
        }
    return prices;
}

const Prices& prices() {
    static game_data::Prepared<Prices> prepared(make_prices);
    return prepared.get();
}

bool any_flag(const Value& definition, std::initializer_list<const char*> flags) {
    return std::ranges::any_of(flags, [&](const char* flag) { return definition[flag].boolean(); });
}

double buyback_price(std::string_view item_id) {
    const double known = prices().sell[item_id].real();
    const Value& item = item_catalog::peek(item_id);
    if (known > 0)
        return known;
    if (item.has("value"))
        return item["value"].real() * buyback()["value_ratio"].real();
    return buyback()["level_price"].real() * std::max(1.0, item["required_level"].real(1));
}

// The share of its price that this very item still has.
double filling(double price, double vessel, double left, double full) {
    return full > 0 ? vessel + (price - vessel) * left / full : price;
}

double full_or_empty(double price, std::string_view merchant_id, const Value& item, int64_t rank) {
    const Value& definition = item_catalog::definition_of(item);
    if (const double tank = definition["fuel_liters"].real(); tank > 0)
        return filling(price, 0, transport_model::can_liters(item), tank);
    if (!definition.has("servings_max"))
        return price;
    const double full = definition["servings_max"].real();
    const std::string vessel = definition["returns_item"].text();
    const double empty =
        item_catalog::peek(vessel).empty() ? 0 : merchant_model::quoted_price(merchant_id, vessel, rank);
    return filling(price, std::min(price, empty), item["servings"].real(full), full);
}

int64_t price_at_rank(std::string_view merchant_id, const Value& item, int64_t rank) {
    const std::string id = item["definition_id"].text();
    double price = full_or_empty(merchant_model::quoted_price(merchant_id, id, rank), merchant_id, item, rank);
    if (item_catalog::durable(id)) {
        const double worn = buyback()["worn_floor"].real();
        price *= worn + (1 - worn) * item["condition"].real(100) / 100;
    }
    if (item["crafted"].boolean())
        price = std::min(price, profession_model::data()["crafted_sale"].real() * merchant_model::material_cost(id));
    // Nobody gets more for a thing than it costs somewhere.
    price = std::min(price, merchant_model::cheapest_purchase(id));
    return cut(std::floor(price + 0.000001));
}

}

Value merchant_model::definition(std::string_view merchant_id) {
    return rows::find(catalogue()["merchants"], "id", merchant_id);
}

Value merchant_model::offer(std::string_view merchant_id, std::string_view item_id) {
    return rows::find(definition(merchant_id)["offers"], "definition_id", item_id);
}

bool merchant_model::buyback_item(std::string_view item_id) {
    const Value& item = item_catalog::peek(item_id);
    return !item["slots"].empty() && !item.has("vehicle") &&
           !any_flag(item, {"quest_item", "protected", "development_only", "virtual", "bound"});
}

Value merchant_model::sale_offer(std::string_view merchant_id, std::string_view item_id) {
    const Value listed = offer(merchant_id, item_id);
    if (!listed.is_null())
        return listed["can_sell"].boolean() ? listed : Value();
    if (definition(merchant_id).is_null() || !buyback_item(item_id))
        return {};
    return Value::record({{"definition_id", item_id},
                          {"can_buy", false},
                          {"can_sell", true},
                          {"buy_price", 0},
                          {"sell_price", buyback_price(item_id)},
                          {"buyback", true}});
}

double merchant_model::purchase_remaining(const Value& profile, std::string_view merchant_id, std::string_view item_id,
                                          double elapsed) {
    const std::string key = std::string(merchant_id) + "/" + std::string(item_id);
    return std::max(0.0, profile["trade_cooldowns"][key].real() - profile["travel"]["updated_at"].real() - elapsed);
}

bool merchant_model::retail_item(std::string_view item_id) {
    const Value& item = item_catalog::peek(item_id);
    return !item.empty() && item["rarity"].view() != "legendary" &&
           !any_flag(item, {"quest_item", "regional_reward_only", "season_reward_only", "development_only", "virtual"});
}

int64_t merchant_model::pack(std::string_view merchant_id, std::string_view item_id) {
    return std::max<int64_t>(1, offer(merchant_id, item_id)["pack"].whole(1));
}

const char* merchant_model::purchase_refusal(const Value& profile, std::string_view merchant_id,
                                             std::string_view item_id, int64_t count, double elapsed) {
    const Value listed = offer(merchant_id, item_id);
    if (!travel_model::can_trade(profile, merchant_id))
        return "merchant_unavailable";
    if (!listed["can_buy"].boolean() || !retail_item(item_id))
        return "item_not_tradable";
    // What runs short is sold one at a time.
    const int64_t most = listed["cooldown_seconds"].whole() > 0 ? 1 : item_catalog::stack_limit(item_id);
    if (count < 1 || count > std::max<int64_t>(1, most))
        return "invalid_quantity";
    if (profile["level"].whole() < item_catalog::peek(item_id)["required_level"].whole(1))
        return "level_required";
    if (purchase_remaining(profile, merchant_id, item_id, elapsed) > 0)
        return "purchase_cooldown";
    if (purchase_price(profile, merchant_id, item_id) * count > profile["rubles"].whole())
        return "insufficient_funds";
    return item_state::can_add(profile, item_id, count * pack(merchant_id, item_id)) ? nullptr : "inventory_full";
}

const char* merchant_model::sale_refusal(const Value& profile, std::string_view merchant_id, const Value& item,
                                         int64_t count) {
    const std::string_view id = item["definition_id"].view();
    if (!travel_model::can_trade(profile, merchant_id))
        return "merchant_unavailable";
    if (item.is_null())
        return "item_not_owned";
    if (item_state::personal(item))
        return "personal_item";
    if (count < 1 || count > item["quantity"].whole(1))
        return "invalid_quantity";
    const int64_t price = sale_price(merchant_id, item, profile);
    if (sale_offer(merchant_id, id).is_null() || price <= 0)
        return "item_not_tradable";
    if (price * count > MAX_RUBLES - profile["rubles"].whole())
        return "currency_limit";
    // Whoever takes off his backpack must be able to carry what is left.
    const bool is_backpack = profile["equipment"]["backpack"]["instance_id"] == item["instance_id"];
    if (is_backpack && !inventory_capacity::overloaded(profile) &&
        inventory_capacity::overloaded(after_sale(profile, item, count)))
        return "backpack_full";
    return nullptr;
}

Value merchant_model::after_sale(const Value& profile, const Value& item, int64_t count) {
    const Value& instance = item["instance_id"];
    const int64_t left = item["quantity"].whole(1) - count;
    Value after = profile, kept = Value::list();
    for (Value one : profile["inventory"].items()) {
        if (one["instance_id"] == instance) {
            if (left <= 0)
                continue;
            one.set("quantity", left);
        }
        kept.add(one);
    }
    after.set("inventory", kept);
    for (const Entry& slot : profile["equipment"].entries())
        if (left <= 0 && slot.value["instance_id"] == instance)
            after.set({"equipment", slot.name()}, Value());
    return after;
}

std::string merchant_model::error_message(std::string_view code) {
    const auto found = MESSAGES.find(code);
    return found == MESSAGES.end() ? "Не удалось выполнить сделку. Повторите попытку." : found->second;
}

int64_t merchant_model::purchase_price(const Value& profile, std::string_view merchant_id, std::string_view item_id) {
    const bool goods = reputation_model::goods(item_catalog::peek(item_id));
    return reputation_model::purchase_price(profile, merchant_id, offer(merchant_id, item_id)["buy_price"].whole(),
                                            goods);
}

double merchant_model::quoted_price(std::string_view merchant_id, std::string_view item_id, int64_t rank) {
    const Value row = sale_offer(merchant_id, item_id);
    const double price = row["sell_price"].real();
    if (row.empty() || (!row["buyback"].boolean() && price <= 0))
        return 0;
    const Value& item = item_catalog::peek(item_id);
    const Value& levels = reputation_model::rules()["levels"];
    if (item["slots"].empty())
        return price * (100 + levels[rank]["sell_bonus"].real()) / 100;
    const double share = levels[rank]["sell_share"].real();
    if (prices().buy.has(item_id))
        return prices().buy[item_id].real() * share / 100;
    const double rarity = buyback()["rarity"][item["rarity"].text("common")].real(1);
    return price * share / std::max(1.0, levels[0]["sell_share"].real()) * rarity;
}

int64_t merchant_model::sale_price(std::string_view merchant_id, const Value& item, const Value& profile) {
    return price_at_rank(merchant_id, item, profile.empty() ? 0 : reputation_model::level(profile, merchant_id));
}

int64_t merchant_model::highest_sale(const Value& item) {
    const auto dearest = static_cast<int64_t>(reputation_model::rules()["levels"].size()) - 1;
    int64_t highest = 0;
    for (const Value& merchant : catalogue()["merchants"].items())
        highest = std::max(highest, price_at_rank(merchant["id"].view(), item, dearest));
    return highest;
}

double merchant_model::cheapest_purchase(std::string_view item_id) {
    if (!prices().buy.has(item_id))
        return INFINITY;
    const bool goods = reputation_model::goods(item_catalog::peek(item_id));
    double discount = 0;
    for (const Value& rank : reputation_model::rules()["levels"].items()) {
        const double common = rank["buy_discount"].real();
        discount = std::max(discount, goods ? rank["goods_discount"].real(common) : common);
    }
    return prices().buy[item_id].real() * (100 - discount) / 100;
}

double merchant_model::material_cost(std::string_view item_id) {
    return profession_model::material_cost(item_id, prices().buy, prices().sell);
}
