#include "Data/Models/market_model.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/number.h"

namespace {

constexpr int64_t SLOTS = 10, PREMIUM_SLOTS = 30;
constexpr int64_t FEE_PERCENT = 10;

// Against the most that a merchant pays.
constexpr double ASKED = 2, GIVEN = 1.4;
// Of what one costs at a merchant's, and of what its materials cost.
constexpr double BARGAIN = 0.9, HANDWORK = 0.75;

using Worths = std::map<std::string, double, std::less<>>;

// Two old lamps make a glass for which merchants pay far more than for lamps: so the lamps are worth as much to whoever
// sells them. What merchants sell themselves counts with its price there.
void raise(Worths& worths, const Value& ingredients, double made) {
    double bought = 0, found = 0;
    for (const auto& [id, count] : ingredients.entries()) {
        const double price = merchant_model::cheapest_purchase(id.view());
        (std::isfinite(price) ? bought : found) += count.real() * (std::isfinite(price) ? price : worths[id.text()]);
    }
    if (found <= 0 || bought + found >= made)
        return;
    for (const Entry& one : ingredients.entries())
        if (!std::isfinite(merchant_model::cheapest_purchase(one.name())))
            worths[one.key.text()] *= (made - bought) / found;
}

Worths make_worths() {
    Worths worths;
    for (const Value& kind : item_catalog::all_items().items()) {
        const std::string id = kind["id"].text();
        worths[id] = static_cast<double>(merchant_model::highest_sale(item_catalog::make_instance(id, "")));
    }
    // Chains of making are short.
    for (int round = 0; round < 4; round++)
        for (const auto& [product, ways] : profession_model::ways().entries())
            for (const Value& way : ways.items())
                if (item_catalog::stack_limit(product.view()) > 1)
                    raise(worths, way["ingredients"], worths[product.text()] * way["count"].real());
    return worths;
}

// What one can make of a thing, if that is more than itself.
double worth(std::string_view id) {
    static game_data::Prepared<Worths> prepared(make_worths);
    const auto found = prepared.get().find(id);
    return found == prepared.get().end() ? 0 : found->second;
}

}

int64_t market_model::slots(const Value& profile, double now) {
    return premium_model::active(profile, now) ? PREMIUM_SLOTS : SLOTS;
}

bool market_model::is_term(const Value& days) {
    return days == Value(15) || days == Value(30);
}

bool market_model::fit(const Value& item) {
    return item["condition"].real(100) >= LEAST_CONDITION;
}

int64_t market_model::most_price(int64_t count) {
    return MOST_TOTAL / std::max<int64_t>(1, count);
}

int64_t market_model::fee(int64_t total) {
    return (total * FEE_PERCENT + 99) / 100;
}

int64_t market_model::total(const Value& lot, int64_t count) {
    const int64_t one = lot["unit_price"].whole();
    return one > 0 ? one * count : lot["price"].whole();
}

int64_t market_model::least(const Value& lot) {
    return total(lot, 1);
}

std::string market_model::category(const Value& definition) {
    const std::string own = definition["category"].text();
    return own == "ammo" ? "weapons" : own;
}

int64_t market_model::asked(std::string_view id) {
    const double shop = merchant_model::cheapest_purchase(id), needed = worth(id);
    return needed <= 0 ? 0 : cut(std::ceil(std::max(ASKED * needed, std::isfinite(shop) ? shop : 0)));
}

int64_t market_model::given(const Value& item) {
    const std::string_view id = item["definition_id"].view();
    double most = std::min(GIVEN * static_cast<double>(merchant_model::highest_sale(item)),
                           BARGAIN * merchant_model::cheapest_purchase(id));
    // What stacks bears no mark of who made it.
    const bool made = item["crafted"].boolean() || item_catalog::stack_limit(id) > 1;
    if (made && !profession_model::ways()[id].empty())
        most = std::min(most, HANDWORK * merchant_model::material_cost(id));
    return cut(most);
}
