// Buying and making give what an item costs at least; selling and taking apart give what it is worth at most. Where
// the second exceeds the first, money grows by itself.
#include <cmath>
#include <map>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/market_model.h"
#include "Data/Models/merchant_definition.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/profession_model.h"
#include "Tools/Definitions/special_rules.h"

namespace {

constexpr double NEVER = INFINITY;

struct Making {
    std::string product;
    double count;
    Value ingredients;
};

// Everybody's dearest friend, a master of all trades, and as experienced as anybody gets.
Value best_customer() {
    const Value& levels = game_data::parsed("reputation.json")["levels"];
    const Value most = levels[levels.size() - 1]["points"];
    Value npcs = Value::record();
    for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items())
        npcs.set(merchant["id"].view(), Value::record({{"met", true}, {"trade_points", most}, {"met_at", 1}}));
    Value professions = Value::record();
    for (const Entry& profession : profession_model::data()["professions"].entries()) {
        Value talents = Value::record();
        for (const Value& talent : profession.value["talents"].items())
            talents.set(talent["id"].view(), talent["ranks"]);
        professions.set(profession.name(), Value::record({{"level", 100}, {"rank", 3}, {"talents", talents}}));
    }
    return Value::record({{"level", game_data::parsed("adventure.json")["progression"]["max_level"]},
                          {"reputation", Value::record({{"schema", 1}, {"npcs", npcs}})},
                          {"professions", professions}});
}

std::vector<Making> makings() {
    std::vector<Making> found;
    for (const Value& recipe : game_data::parsed("crafting.json")["recipes"].items())
        found.push_back({recipe["item_id"].text(), 1, recipe["ingredients"]});
    for (const Value& recipe : profession_model::data()["recipes"].items()) {
        const double count = recipe["count"].real(1);
        if (recipe.has("product"))
            found.push_back({recipe["product"].text(), count, recipe["ingredients"]});
        for (const Value& variant : recipe["variants"].items())
            found.push_back({variant["product"].text(), count, variant["ingredients"]});
    }
    return found;
}

class Market {
public:
    Market() {
        const Value customer = best_customer();
        for (const Value& item : item_catalog::all_items().items())
            price(item["id"].text(), customer);
        // Chains of making and of taking apart are short.
        for (int round = 0; round < 6; round++)
            settle(customer);
    }

    void report(Faults& faults) const {
        for (const Making& making : _makings)
            if (const double worth = _made_worth(making.product); worth > _materials(making) / making.count + 1e-6)
                faults.push_back({"professions.json", making.product,
                                  "is made for " + std::to_string(_materials(making) / making.count) + " and brings " +
                                      std::to_string(worth)});
        for (const auto& [id, cost] : _cost)
            if (const double worth = _worth.at(id); worth > cost + 1e-6)
                faults.push_back(
                    {"merchants.json", id, "costs " + std::to_string(cost) + " and brings " + std::to_string(worth)});
    }

private:
    double _materials(const Making& making) const {
        double cost = 0;
        for (const Entry& ingredient : making.ingredients.entries())
            cost += _cost.at(std::string(ingredient.name())) * ingredient.value.real();
        return cost;
    }
    // The best that one can do with what one has made.
    double _made_worth(const std::string& id) const {
        return item_catalog::stack_limit(id) > 1 ? _worth.at(id) : std::max(_crafted.at(id), _parts.at(id));
    }

    void price(const std::string& id, const Value& customer) {
        Value item = item_catalog::make_instance(id, "one");
        Value made = item;
        made.set("crafted", true);
        double cost = NEVER, worth = 0, crafted = 0;
        for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items()) {
            const std::string_view seller = merchant["id"].view();
            const Value offer = merchant_model::offer(seller, id);
            if (offer["can_buy"].boolean() && merchant_model::retail_item(id))
                cost = std::min(cost, double(merchant_model::purchase_price(customer, seller, id)) /
                                          std::max(1.0, offer["pack"].real(1)));
            worth = std::max(worth, double(merchant_model::sale_price(seller, item, customer)));
            crafted = std::max(crafted, double(merchant_model::sale_price(seller, made, customer)));
        }
        // The Sector's people buy and sell, too.
        if (const int64_t asked = market_model::asked(id); asked > 0)
            cost = std::min(cost, double(asked));
        worth = std::max(worth, double(market_model::given(item)));
        crafted = std::max(crafted, double(market_model::given(made)));
        _crafted[id] = crafted;
        _cost[id] = cost;
        _worth[id] = worth;
    }

    void settle(const Value& customer) {
        for (const Making& making : _makings) {
            double& cost = _cost[making.product];
            // A single thing is sold for less when it was made by hand.
            if (item_catalog::stack_limit(making.product) > 1)
                cost = std::min(cost, _materials(making) / making.count);
        }
        const Value& rules = game_data::parsed("professions.json")["dismantle"];
        // A technician needs no kit.
        const double toolkit = profession_model::dismantle_free(customer) ? 0 : _cost[rules["toolkit"].text()];
        for (auto& [id, worth] : _worth) {
            const std::string master =
                profession_model::dismantle_category(item_catalog::peek(id))["profession"].text();
            double parts =
                -toolkit + profession_model::salvage_chance(customer, id) * _worth[rules["salvage"][master].text()];
            for (const Entry& part :
                 profession_model::dismantle_parts(customer, item_catalog::make_instance(id, "one")).entries())
                parts += part.value.real() * _worth[std::string(part.name())];
            _parts[id] = parts;
            worth = std::max(worth, parts);
        }
    }

    const std::vector<Making> _makings = makings();
    std::map<std::string, double> _cost;
    std::map<std::string, double> _worth;
    // The same for one that the player has made, and for what it gives when it is taken apart.
    std::map<std::string, double> _crafted;
    std::map<std::string, double> _parts;
};

}

void special_rules::money(Faults& faults) {
    for (Value merchant : game_data::parsed("merchants.json")["merchants"].items()) {
        const std::string id = merchant["id"].text();
        // The form has looked at the portrait's path; the picture itself may come later.
        merchant.set("portrait_path", "");
        if (const std::string error = MerchantDefinition::validate_record(merchant); !error.empty())
            faults.push_back({"merchants.json", id, error});
        if (merchant["location_id"] != game_data::parsed("campaign.json")["npcs"][id]["map"])
            faults.push_back({"merchants.json", id, "stands elsewhere"});
    }
    Market().report(faults);
}
