/*
 * Makes the server's people sell and buy on the market. offer fills each world's lots up to a
 * fixed number, drawing goods from two prepared lists and a price for each; ware also hands out
 * single goods by itself. wants_at sets the time at which a player's lot finds a buyer, and buyer
 * gives that buyer a name. All draws come from one shared generator.
 */
#include "Server/Social/hawkers.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/market_model.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/number.h"
#include "Platform/Core/random.h"
#include "Server/Social/bots.h"
#include "Server/Social/market.h"

namespace {

constexpr double MINUTE = 60, HOUR = 3600;
// Of all their lots in one world.
constexpr int64_t LOTS = 40;
// Of these, things that some merchant has.
constexpr double COMMON = 0.15;
constexpr double SHORTEST = 2 * HOUR, LONGEST = 16 * HOUR;

Random& chance() {
    static Random free = Random::free();
    return free;
}

template <class Type>
const Type& any(const std::vector<Type>& all) {
    // Both bounds can be drawn, hence the minus one. The list must not be empty.
    return all[static_cast<size_t>(chance().whole(0, std::ssize(all) - 1))];
}

struct Wares {
    std::vector<std::string> rare;
    std::vector<std::string> common;
};

// What no merchant sells has an infinite cheapest purchase and counts as rare. Things without a
// positive price are left out, and count_of relies on that when it divides by the price.
Wares make_wares() {
    Wares wares;
    for (const Value& kind : item_catalog::all_items().items()) {
        const std::string id = kind["id"].text();
        if (kind["bound"].boolean() || !merchant_model::retail_item(id) || market_model::asked(id) <= 0)
            continue;
        (std::isfinite(merchant_model::cheapest_purchase(id)) ? wares.common : wares.rare).push_back(id);
    }
    return wares;
}

const Wares& wares() {
    static game_data::Prepared<Wares> prepared(make_wares);
    return prepared.get();
}

// Nobody has many treasures.
int64_t count_of(std::string_view id) {
    // The dearer the thing, the smaller the pile. For a stack limit of 20, a price of 10 allows 1
    // to 12 pieces, a price of 100 allows 1 to 4, and one of 1000 a single piece.
    constexpr double PURSE = 400;
    const int64_t most = std::min<int64_t>(item_catalog::stack_limit(id), 12);
    return chance().whole(1, std::clamp<int64_t>(cut(PURSE / static_cast<double>(market_model::asked(id))), 1, most));
}

// Dear things have round prices.
int64_t price_of(std::string_view id) {
    // Rounding goes up, so the price doesn't drop below what the market model asks. 66 becomes 70
    // in steps of 5, and 1010 becomes 1050 in steps of 50.
    const double price = static_cast<double>(market_model::asked(id)) * chance().real(1, 1.35);
    const double step = price < 50 ? 1 : price < 1000 ? 5 : 50;
    return cut(std::ceil(price / step) * step);
}

void offer_one(game& all, std::string_view world, const std::string& seller) {
    const Value item = hawkers::ware();
    if (item.is_null())
        return;
    market::list(all, seller, world, item, price_of(item["definition_id"].view()),
                 all.now() + chance().real(SHORTEST, LONGEST), 0);
}

}

Value hawkers::ware() {
    const Wares& its = wares();
    // If one list is empty the other is used; the chance is drawn only when both have something.
    // With both empty the result is null, and offer_one lists nothing.
    const bool is_common = its.rare.empty() || (!its.common.empty() && chance().chance(COMMON));
    const std::vector<std::string>& choice = is_common ? its.common : its.rare;
    if (choice.empty())
        return {};
    const std::string& id = any(choice);
    Value item = item_catalog::make_instance(id, random_hex(8));
    if (item_catalog::stack_limit(id) > 1)
        item.set("quantity", count_of(id));
    else if (!profession_model::ways()[id].empty())
        item.set("crafted", true);
    return item;
}

void hawkers::offer(game& all) {
    // They are the ones without an account.
    for (const Value& here :
         all.kept
             .rows("SELECT characters.world AS world, count(lots.id) AS count, max(lots.listed_at) AS latest "
                   "FROM characters LEFT JOIN lots ON lots.seller = characters.id "
                   "WHERE characters.account IS NULL GROUP BY characters.world")
             .items()) {
        // Whole hours are compared, not the time between. With the latest lot at second 7100,
        // second 7300 is in the next hour and brings new lots; with one at 7300, second 7900
        // brings none. The left join keeps worlds without lots in the result, with a count of 0.
        if (std::floor(here["latest"].real() / HOUR) >= std::floor(all.now() / HOUR))
            continue;
        const std::vector<std::string> people = bots::everybody(here["world"].view());
        for (int64_t count = here["count"].whole(); count < LOTS; count++)
            offer_one(all, here["world"].view(), any(people));
    }
}

double hawkers::wants_at(const Value& thing, int64_t unit_price, double now) {
    const int64_t worth = market_model::given(thing);
    if (unit_price > worth)
        return 0;
    // A bargain is seen soon.
    const double dear = static_cast<double>(unit_price) / static_cast<double>(worth);
    // Squaring makes cheap lots go much sooner: half of the worth counts as a quarter of the way
    // from four minutes to four hours. At the full worth it takes two to four hours, after the
    // random factor.
    return now + mix(4 * MINUTE, 4 * HOUR, dear * dear) * chance().real(0.5, 1);
}

std::string hawkers::buyer(game& all, std::string_view world) {
    return all.people.section(any(bots::everybody(world)), "display_name").text();
}
