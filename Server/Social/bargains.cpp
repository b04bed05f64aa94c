#include "Server/Social/bargains.h"

#include <algorithm>

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/market_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/hawkers.h"
#include "Server/Social/social.h"

using trades::Deal;

namespace {

// Seconds in which he looks at what was changed, and after which he shows something else.
constexpr double THINKS = 3, PATIENCE = 25;
constexpr double WAITS = 30;
// His bag and his purse are as full as ever after so long.
constexpr double RESTS = 6 * 3600;
constexpr int THINGS = 6;
constexpr int64_t RUBLES_A_LEVEL = 120;
// Of his purse: nobody carries a fortune around.
constexpr int64_t DEAREST = 3;

// What a thing is worth to him, by the piece.
template <class Worth>
int64_t sum(const Value& things, Worth worth) {
    int64_t all = 0;
    for (const Value& thing : things.items())
        all += worth(thing) * thing["quantity"].whole(1);
    return all;
}

int64_t asked(const Value& things) {
    return sum(things, [](const Value& thing) { return market_model::asked(thing["definition_id"].view()); });
}

void say(game& all, const Deal& deal, const std::string& words) {
    social::notify(all, deal.other->id, "trade_talk", deal.own->profile["display_name"].text() + ": " + words, deal.id);
}

void restock(game& all, character& bot) {
    if (bot.state["restocked_at"].real() + RESTS > all.now())
        return;
    Value profile = bot.profile;
    for (const Value& old : item_state::giveable(profile).items())
        backpack::take(profile, old["instance_id"].view(), old["quantity"].whole(1));
    const int64_t purse = profile["level"].whole() * RUBLES_A_LEVEL;
    int things = 0;
    for (int tries = 0; tries < 20 * THINGS && things < THINGS; tries++) {
        const Value ware = hawkers::ware();
        if (ware.is_null() || asked(Value::list({ware})) > DEAREST * purse ||
            !inventory_capacity::can_add_mass(profile, inventory_capacity::item_mass(ware)))
            continue;
        backpack::put(profile, ware);
        things++;
    }
    profile.set("rubles", purse);
    if (all.people.put(bot, profile))
        all.people.put_state(bot, "restocked_at", all.now());
}

// The thing behind the one that lies there, or the first; null when he has nothing.
Value next_thing(const character& bot, const Value& shown) {
    const Value things = item_state::giveable(bot.profile);
    size_t next = 0;
    for (size_t i = 0; i < things.size(); i++)
        if (things[i]["instance_id"] == shown["instance_id"])
            next = (i + 1) % things.size();
    return things[next];
}

const char* lay_down(game& all, const Deal& deal, const Value& things, int64_t rubles) {
    Value stacks = Value::list();
    for (const Value& thing : things.items())
        stacks.add(Value::record({{"instance_id", thing["instance_id"]}, {"quantity", thing["quantity"].whole(1)}}));
    const Value offer = Value::record({{"revision", deal.revision}, {"items", stacks}, {"rubles", rubles}});
    return social::perform(all, *deal.own, "trade_offer", deal.id, json::write(offer));
}

void show_something(game& all, const Deal& deal) {
    restock(all, *deal.own);
    const Value thing = next_thing(*deal.own, deal.mine.things[0]);
    if (thing.is_null())
        return say(all, deal, "Мне отдать нечего, а твоё посмотрю.");
    if (!lay_down(all, deal, Value::list({thing}), 0))
        say(all, deal,
            worded("%s — за %d ₽ или за вещи на столько же.",
                   item_catalog::definition_of(thing)["name"].text(), asked(Value::list({thing}))));
}

}

void bargains::wait(game& all, character& bot) {
    bot.stays_until = all.now() + WAITS;
}

void bargains::go_on(game& all, const Deal& deal) {
    wait(all, *deal.own);
    const double thought = all.now() - deal.changed_at;
    if (deal.deadline > 0 || deal.mine.ready || thought < THINKS)
        return;
    const int64_t worth = sum(deal.theirs.things, market_model::given), price = asked(deal.mine.things);
    const bool gets_nothing = deal.theirs.things.empty() && deal.theirs.rubles == 0;
    if ((deal.mine.things.empty() && worth == 0) || (gets_nothing && thought > PATIENCE))
        return show_something(all, deal);
    if (gets_nothing)
        return;
    const int64_t change =
        deal.theirs.rubles > 0 ? 0 : std::clamp<int64_t>(worth - price, 0, deal.own->profile["rubles"].whole());
    if (change != deal.mine.rubles) {
        lay_down(all, deal, deal.mine.things, change);
        return;
    }
    if (const int64_t missing = price - worth - deal.theirs.rubles; missing > 0)
        return say(all, deal, worded("Маловато. Ещё бы %d ₽.", missing));
    if (social::perform(all, *deal.own, "trade_confirm", deal.id,
                        json::write(Value::record({{"revision", deal.revision}}))))
        say(all, deal, "Столько мне не унести.");
}
