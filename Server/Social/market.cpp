#include "Server/Social/market.h"

#include <algorithm>
#include <string>

#include "Data/Models/checks.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/market_model.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Server/Field/rivals.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/bots.h"
#include "Server/Social/hawkers.h"
#include "Server/Social/letters.h"
#include "Server/Social/social.h"

namespace {

using social_limits::PAGE;
constexpr double DAY = 24 * 3600;

Value thing_of(const Value& lot) {
    return json::read(lot["item"].view()).value_or(Value());
}

// "Щука × 3 за 63 ₽."; the mail page reads the name out of it.
std::string told(const Value& thing, int64_t count, int64_t rubles) {
    return worded("%s × %d за %d ₽.", item_catalog::definition_of(thing)["name"].text(), count, rubles);
}

Value find(game& all, const character& who, std::string_view id) {
    return all.kept.row("SELECT id, seller, item, unit_price FROM lots WHERE world = ? AND id = ?", {who.world, id});
}

void send_back(game& all, const Value& lot, const char* subject, const char* why) {
    all.kept.change("DELETE FROM lots WHERE id = ?", {lot["id"]});
    // What the server's people don't sell is gone.
    if (!bots::is_one(lot["seller"].view()))
        letters::send(all, lot["seller"].view(), letter{subject, why, Value::list({thing_of(lot)})});
}

// So many pieces leave the lot.
Value take_out(game& all, const Value& lot, int64_t count) {
    Value thing = thing_of(lot);
    const int64_t left = thing["quantity"].whole(1) - count;
    if (left <= 0) {
        all.kept.change("DELETE FROM lots WHERE id = ?", {lot["id"]});
        return thing;
    }
    thing.set("quantity", left);
    all.kept.change("UPDATE lots SET item = ? WHERE id = ?", {json::write(thing), lot["id"]});
    thing.set("quantity", count);
    thing.set("instance_id", random_hex(8));
    return thing;
}

// The money is on the seller's account already.
void tell_seller(game& all, std::string_view seller, const Value& thing, int64_t rubles, const std::string& buyer) {
    const std::string sold = told(thing, thing["quantity"].whole(1), rubles);
    letters::send(all, seller, letter{"Продажа на рынке", sold + " Покупатель: " + buyer + "."});
    social::notify(all, seller, "auction_sale", "Продано: " + sold, std::to_string(all.kept.last_number()));
}

Value page(game& all, const character& who, const Value& told) {
    const Value &category = told["category"], &offset = told["offset"];
    if (told["mine"].boolean())
        return all.kept.rows(
            "SELECT id, seller, item, unit_price, expires FROM lots "
            "WHERE seller = ?1 AND (?2 = '' OR category = ?2) ORDER BY id DESC LIMIT ?3 OFFSET ?4",
            {who.id, category, PAGE + 1, offset});
    if (category.view().empty())
        return all.kept.rows(
            "SELECT id, seller, item, unit_price, expires FROM lots WHERE world = ? ORDER BY id DESC LIMIT ? OFFSET ?",
            {who.world, PAGE + 1, offset});
    return all.kept.rows(
        "SELECT id, seller, item, unit_price, expires FROM lots WHERE world = ? AND category = ? "
        "ORDER BY id DESC LIMIT ? OFFSET ?",
        {who.world, category, PAGE + 1, offset});
}

int64_t on_sale(game& all, const character& who) {
    return all.kept.row("SELECT count(*) AS count FROM lots WHERE seller = ?", {who.id})["count"].whole();
}

const char* show(social_turn& now) {
    const Value told = now.told();
    if (!told["category"].is_text() || !told["mine"].is_boolean() || !told["offset"].is_whole(0, checks::MOST_MONEY))
        return "invalid_payload";
    market::go_on(now.all);
    const Value rows = page(now.all, now.who, told);
    Value listings = Value::list();
    for (int64_t i = 0; i < std::min<int64_t>(std::ssize(rows), PAGE); i++) {
        Value lot = rows[i];
        const Value thing = thing_of(lot);
        lot.set("id", std::to_string(lot["id"].whole()));
        lot.set("item", thing);
        lot.set("name", now.all.people.section(lot["seller"].view(), "display_name"));
        lot.set("price", lot["unit_price"].whole() * thing["quantity"].whole(1));
        listings.add(lot);
    }
    const Value& profile = now.who.profile;
    now.reply.set("market", Value::record({{"offset", told["offset"]},
                                           {"category", told["category"]},
                                           {"mine", told["mine"]},
                                           {"listings", listings},
                                           {"more", std::ssize(rows) > PAGE},
                                           {"balance", profile["rubles"]},
                                           {"slots_used", on_sale(now.all, now.who)},
                                           {"slots_limit", market_model::slots(profile, now.all.now())},
                                           {"inventory", item_state::giveable(profile)},
                                           {"self", now.who.id},
                                           {"server_time", now.all.now()}}));
    return nullptr;
}

bool is_offer(const Value& told) {
    const int64_t count = told["quantity"].whole(), one = told["unit_price"].whole();
    return told["quantity"].is_whole(1, market_model::MOST_TOTAL) &&
           told["unit_price"].is_whole(1, market_model::most_price(count)) &&
           told["price"].is_whole(one * count, one * count) && market_model::is_term(told["days"]);
}

const char* sell(social_turn& now) {
    const Value told = now.told();
    if (!is_offer(told))
        return "auction_amount";
    const double time = now.all.now();
    Value profile = characters::present(now.who, time);
    const std::string instance = told["instance_id"].text();
    const Value item = backpack::find(profile, instance);
    const int64_t count = told["quantity"].whole(), fee = market_model::fee(told["price"].whole());
    // Nobody saves his things from robbers by a price tag.
    if (rivals::is_shot_at(now.who, time))
        return "finder_fight_first";
    if (item_state::personal(item))
        return "personal_item";
    if (item.is_null() || !item_state::may_leave(profile, item) || count > item["quantity"].whole(1))
        return "trade_item_unavailable";
    if (!market_model::fit(item))
        return "auction_condition";
    if (on_sale(now.all, now.who) >= market_model::slots(profile, time))
        return "auction_full";
    if (profile["rubles"].whole() < fee)
        return "auction_fee";
    const Value thing = backpack::hand_out(profile, instance, count);
    backpack::earn(profile, -fee);
    if (!now.all.people.put(now.who, profile))
        return "invalid_profile";
    const int64_t one = told["unit_price"].whole();
    market::list(now.all, now.who.id, now.who.world, thing, one, time + told["days"].real() * DAY,
                 hawkers::wants_at(thing, one, time));
    now.reply.set("inventory_changed", true);
    return nullptr;
}

const char* buy(social_turn& now) {
    market::go_on(now.all);
    const Value lot = find(now.all, now.who, now.target), told = now.told();
    // Nobody pays for what doesn't exist any more.
    if (lot.is_null() || item_catalog::definition_of(thing_of(lot)).empty())
        return "auction_missing";
    if (lot["seller"].view() == now.who.id)
        return "auction_self";
    if (!told["quantity"].is_whole(1, thing_of(lot)["quantity"].whole(1)))
        return "auction_quantity";
    const int64_t count = told["quantity"].whole(), total = market_model::total(lot, count);
    if (told["expected_unit_price"] != lot["unit_price"] || told["expected_total"] != Value(total))
        return "auction_changed";
    Value buyers = characters::present(now.who, now.all.now());
    if (buyers["rubles"].whole() < total)
        return "not_enough_money";
    std::vector<changed_character> changed;
    backpack::earn(buyers, -total);
    changed.push_back({now.who, buyers});
    character* seller = now.all.people.by_id(lot["seller"].view());
    const bool is_player = seller && !bots::is_one(seller->id);
    if (is_player) {
        if (seller->profile["rubles"].whole() > checks::MOST_MONEY - total)
            return "auction_balance";
        changed.push_back({*seller, seller->profile});
        backpack::earn(changed.back().profile, total);
    }
    if (!now.all.people.put_all(std::move(changed)))
        return "invalid_profile";
    const Value thing = take_out(now.all, lot, count);
    letters::send(now.all, now.who.id, letter{"Покупка на рынке", ::told(thing, count, total), Value::list({thing})});
    if (is_player)
        tell_seller(now.all, seller->id, thing, total, now.who.profile["display_name"].text());
    now.reply.set("inventory_changed", true);
    return nullptr;
}

const char* cancel(social_turn& now) {
    const Value lot = find(now.all, now.who, now.target);
    if (lot.is_null())
        return "auction_missing";
    if (lot["seller"].view() != now.who.id)
        return "auction_owner";
    send_back(now.all, lot, "Лот снят с продажи", "Вещи возвращаются к вам. Комиссия остаётся рынку.");
    return nullptr;
}

// One of the server's people takes a player's whole lot.
void sell_to_neighbour(game& all, const Value& lot) {
    character* seller = all.people.by_id(lot["seller"].view());
    const int64_t count = thing_of(lot)["quantity"].whole(1), total = market_model::total(lot, count);
    Value profile = seller ? seller->profile : Value();
    // Whoever has no room for the money keeps his things.
    all.kept.change("UPDATE lots SET wanted_at = 0 WHERE id = ?", {lot["id"]});
    if (!seller || profile["rubles"].whole() > checks::MOST_MONEY - total)
        return;
    backpack::earn(profile, total);
    if (all.people.put(*seller, profile))
        tell_seller(all, seller->id, take_out(all, lot, count), total, hawkers::buyer(all, seller->world));
}

}

void market::list(game& all, std::string_view seller, std::string_view world, const Value& item, int64_t unit_price,
                  double expires, double wanted_at) {
    // Of the server's people somebody may not have come yet.
    all.kept.change(
        "INSERT INTO lots (world, seller, category, item, unit_price, listed_at, expires, wanted_at) "
        "SELECT ?, id, ?, ?, ?, ?, ?, ? FROM characters WHERE id = ?",
        {world, market_model::category(item_catalog::definition_of(item)), json::write(item), unit_price, all.now(),
         expires, wanted_at, seller});
}

void market::go_on(game& all) {
    for (const Value& lot :
         all.kept
             .rows("SELECT id, seller, item, unit_price FROM lots WHERE wanted_at > 0 AND wanted_at <= ?", {all.now()})
             .items())
        sell_to_neighbour(all, lot);
    for (const Value& lot : all.kept.rows("SELECT id, seller, item FROM lots WHERE expires <= ?", {all.now()}).items())
        send_back(all, lot, "Возврат с рынка", "Срок вышел, а покупателя не нашлось.");
    hawkers::offer(all);
}

SocialCommands market_actions() {
    static const SocialCommand TABLE[] = {
        {"auction_list", show, {"invalid_payload"}, SocialCommand::Repeated::asks_anew},
        {"auction_sell",
         sell,
         {"auction_amount", "finder_fight_first", "personal_item", "trade_item_unavailable", "auction_condition",
          "auction_full", "auction_fee", "invalid_profile"}},
        {"auction_buy",
         buy,
         {"auction_missing", "auction_self", "auction_quantity", "auction_changed", "not_enough_money",
          "auction_balance", "invalid_profile"}},
        {"auction_cancel", cancel, {"auction_missing", "auction_owner"}},
    };
    return TABLE;
}
