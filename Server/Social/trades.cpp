/*
 * Carries a trade from the invitation to the exchange. The row in the store holds its state
 * between calls; `read` turns it into a `Deal` seen from one side, and `keep` writes it back.
 * Offers, confirmations and cancellations pass through `meant` first, so they work on a trade that
 * has been brought up to date. A changed offer raises the revision and takes back both agreements;
 * once both have agreed, a countdown starts, and the first `go_on` after its end tries the
 * exchange on copies of the profiles before storing them.
 */
#include "Server/Social/trades.h"

#include <algorithm>
#include <utility>

#include "Data/Models/checks.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_state.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/json.h"
#include "Server/Arena/duels.h"
#include "Server/Field/rivals.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Social/bargains.h"
#include "Server/Social/bots.h"
#include "Server/Social/invitations.h"
#include "Server/Social/social.h"
#include "Server/Travel/whereabouts.h"

using trades::Deal;
using trades::Offer;

namespace {

// Seconds from the second agreement to the exchange. The offers are locked meanwhile, but either
// player can still cancel.
constexpr double COUNTDOWN = 5;
// Field units from which one can begin, and how far one may step away then.
constexpr double REACH = 300, LEASH = 450;
// Seconds after which a player counts as gone. A phone may lose its net for some.
constexpr double SILENCE = 20;

// Why a trade ends by itself; both are told.
struct End {
    std::string_view code;
    const char* text;
};
// Looked up by the codes that `obstacle` and `exchange` give. A code without a row here, such as
// "player_in_duel", is told as `BUSY`.
constexpr End ENDS[] = {
    {"player_offline", "Обмен прерван: с одним из вас нет связи."},
    {"player_dead", "Обмен прерван: один из вас погиб."},
    {"player_in_fight", "Обмен прерван: один из вас в бою."},
    {"player_travelling", "Обмен прерван: один из вас отправился в путь."},
    {"trade_too_far", "Обмен прерван: вы разошлись."},
    {"trade_item_unavailable",
     "Обмен не состоялся: один из предметов уже не тот, что был предложен. Все вещи у своих хозяев."},
    {"not_enough_money", "Обмен не состоялся: обещанных рублей уже нет. Все вещи у своих хозяев."},
    {"trade_inventory_full", "Обмен не состоялся: кому-то из вас не унести всего. Все вещи у своих хозяев."},
    {"currency_limit", "Обмен не состоялся: на счёте не поместится столько рублей. Все вещи у своих хозяев."},
};
constexpr const char* BUSY = "Обмен прерван: один из вас занят другим делом.";

// --- What is kept

Value to_value(const Offer& offer) {
    return Value::record({{"rubles", offer.rubles}, {"things", offer.things}, {"ready", offer.ready}});
}

// Text that can't be parsed is taken as a null value instead of stopping the caller.
Offer read_offer(const Value& text) {
    const Value kept = json::read(text.view()).value_or(Value());
    return {kept["rubles"].whole(), kept["things"], kept["ready"].boolean()};
}

// Without a row the deal comes back with a null `own`, which is what callers test for.
Deal read(game& all, const Value& row, std::string_view own) {
    if (row.is_null())
        return {};
    Deal deal{std::to_string(row["id"].whole()),
              row["revision"].whole(),
              row["deadline"].real(),
              row["changed_at"].real(),
              all.people.by_id(row["one"].view()),
              all.people.by_id(row["other"].view()),
              read_offer(row["ones"]),
              read_offer(row["others"])};
    // Characters and offers must be swapped together, or each would answer for the other's things.
    if (deal.own->id != own) {
        std::swap(deal.own, deal.other);
        std::swap(deal.mine, deal.theirs);
    }
    return deal;
}

// Undoes the swap of `read`. If the row's `one` is A and the deal is seen by B, `one = ?5` is
// false, so `ones` gets B's `theirs`, which is A's offer.
void keep(game& all, const Deal& deal) {
    all.kept.change(
        "UPDATE trades SET revision = ?2, deadline = ?3, changed_at = ?4, ones = iif(one = ?5, ?6, ?7), "
        "others = iif(one = ?5, ?7, ?6) WHERE id = ?1",
        {deal.id, deal.revision, deal.deadline, deal.changed_at, deal.own->id, json::write(to_value(deal.mine)),
         json::write(to_value(deal.theirs))});
}

// Both have to look at it again.
void keep_changed(game& all, Deal& deal) {
    // The new revision makes a confirmation of the old offers fail in `confirm`.
    deal.revision++;
    deal.mine.ready = deal.theirs.ready = false;
    deal.changed_at = all.now();
    keep(all, deal);
}

// Ends a trade without exchanging anything. Both are told, whoever caused it.
void end(game& all, const Deal& deal, std::string_view code) {
    all.trades.end(deal.id);
    const auto* why = std::ranges::find(ENDS, code, &End::code);
    for (const character* who : {deal.own, deal.other})
        social::notify(all, who->id, "declined", why == std::end(ENDS) ? BUSY : why->text, deal.id);
}

// --- Who may trade

bool is_silent(game& all, character& who) {
    // Bots send no commands of their own from a phone, so silence says nothing about them.
    if (bots::is_one(who.id))
        return false;
    // After a start of the server everybody gets a fresh chance.
    if (who.used_at <= 0)
        who.used_at = all.now();
    // Last heard at 100, he still counts as there at 120 and is gone after that.
    return !social::is_present(all, who) || who.used_at + SILENCE < all.now();
}

// Why they can't trade just now; null when they can.
const char* obstacle(game& all, const Deal& deal, double reach) {
    // What hinders one of them is found before the distance is measured, so a dead partner far
    // away is reported as dead and not as too far.
    for (character* who : {deal.own, deal.other}) {
        if (is_silent(all, *who))
            return "player_offline";
        if (const char* busy = invitations::occupation(who->profile))
            return busy;
        if (rivals::is_shot_at(*who, all.now()))
            return "player_in_fight";
        if (duels::active(all, who->id))
            return "player_in_duel";
    }
    return social::are_near(deal.own->profile, deal.other->profile, reach) ? nullptr : "trade_too_far";
}

// --- What changes hands

// So many pieces of a thing, as they are by now; null for what he can't give, or not so many of.
Value pieces(const Value& profile, const Value& instance, int64_t count) {
    // A thing without a quantity counts as one. From a stack of 5, asking for 3 gives a copy that
    // says 3, while asking for 6 gives null; the profile itself stays as it is.
    Value item = backpack::find(profile, instance.view());
    if (item.is_null() || !item_state::may_leave(profile, item) || count > item["quantity"].whole(1))
        return {};
    if (item.has("quantity"))
        item.set("quantity", count);
    return item;
}

// The offer as far as it still holds.
Offer present(const Value& profile, const Offer& offer) {
    // Rubles shrink to what he still has, but a stack that no longer covers the offered count
    // drops out whole. An offer of 3 from a stack that fell to 2 leaves nothing, not 2.
    Offer left{std::min(offer.rubles, profile["rubles"].whole()), Value::list(), offer.ready};
    for (const Value& thing : offer.things.items())
        if (const Value now = pieces(profile, thing["instance_id"], thing["quantity"].whole(1)); !now.is_null())
            left.things.add(now);
    return left;
}

// Takes out of the profile what was offered, as the other will have it.
const char* hand_out(Value& profile, const Offer& offer, Value& things) {
    // Compares whole items, not just their ids, so a thing that has changed since it was offered
    // is refused too. Both tests come before the first removal: a refusal leaves the profile
    // untouched.
    const Offer now = present(profile, offer);
    if (now.things != offer.things)
        return "trade_item_unavailable";
    if (now.rubles != offer.rubles)
        return "not_enough_money";
    for (const Value& thing : offer.things.items())
        things.add(backpack::hand_out(profile, thing["instance_id"].view(), thing["quantity"].whole(1)));
    profile.set("rubles", profile["rubles"].whole() - offer.rubles);
    return nullptr;
}

// `before` is what he carried before the trade: who is overloaded may still become lighter.
const char* receive(Value& profile, const Value& things, int64_t rubles, int64_t before, double now) {
    // The limit is lowered by the incoming sum instead of adding that sum to the balance, so the
    // test itself can't overflow.
    if (profile["rubles"].whole() > checks::MOST_MONEY - rubles)
        return "currency_limit";
    profile.set("rubles", profile["rubles"].whole() + rubles);
    // Each thing received is also reported to the deeds, with its count.
    for (const Value& thing : things.items()) {
        backpack::put(profile, thing);
        deeds::report(
            profile,
            {deed::Kind::regained, thing["definition_id"].view(), static_cast<double>(thing["quantity"].whole(1))},
            now);
    }
    // Being overloaded is refused only if he now carries more than before: with room for 50, going
    // from 60 to 55 passes, from 60 to 65 doesn't. The profile has been changed by then, so
    // callers must pass a copy and drop it on refusal.
    return inventory_capacity::overloaded(profile) && inventory_capacity::used(profile) > before
               ? "trade_inventory_full"
               : nullptr;
}

// Whether he could give his and take the other's.
const char* try_out(const Deal& deal, double now) {
    // Works on a copy and looks at this side alone; the other's room and money are tried when he
    // confirms. What is handed out here is thrown away.
    Value profile = deal.own->profile, given = Value::list();
    const int64_t before = inventory_capacity::used(profile);
    if (const char* refused = hand_out(profile, deal.mine, given))
        return refused;
    return receive(profile, deal.theirs.things, deal.theirs.rubles, before, now);
}

// Both give before either receives, so the room and the money that one frees count for what he
// gets. Nothing reaches the characters until all four steps have passed; then both profiles are
// stored in one call.
const char* exchange(game& all, const Deal& deal) {
    Value own = deal.own->profile, other = deal.other->profile, mine = Value::list(), theirs = Value::list();
    const int64_t owns = inventory_capacity::used(own), others = inventory_capacity::used(other);
    const char* refused = hand_out(own, deal.mine, mine);
    if (!refused)
        refused = hand_out(other, deal.theirs, theirs);
    if (!refused)
        refused = receive(own, theirs, deal.theirs.rubles, owns, all.now());
    if (!refused)
        refused = receive(other, mine, deal.mine.rubles, others, all.now());
    if (refused)
        return refused;
    return all.people.put_all({{*deal.own, own}, {*deal.other, other}}) ? nullptr : "trade_item_unavailable";
}

// The trade is over either way: a refused exchange ends it with its reason instead of going back
// to the offers.
void finish(game& all, const Deal& deal) {
    if (const char* refused = exchange(all, deal))
        return end(all, deal, refused);
    all.trades.end(deal.id);
    const auto tell = [&](const character& who, const character& with) {
        social::notify(all, who.id, "trade_result",
                       "Обмен состоялся: " + with.profile["display_name"].text() + " и вы в расчёте.", deal.id);
    };
    tell(*deal.own, *deal.other);
    tell(*deal.other, *deal.own);
}

// A deadline that has passed is settled before anything else, so walking off or losing the net
// after it no longer stops the exchange. Agreed at 100, the trade is due at 105 and carried out by
// the first call from then on.
void bring_up(game& all, Deal deal) {
    if (deal.deadline > 0 && deal.deadline <= all.now())
        return finish(all, deal);
    if (const char* why = obstacle(all, deal, LEASH))
        return end(all, deal, why);
    const Offer mine = present(deal.own->profile, deal.mine), theirs = present(deal.other->profile, deal.theirs);
    if (mine.things == deal.mine.things && theirs.things == deal.theirs.things && mine.rubles == deal.mine.rubles &&
        theirs.rubles == deal.theirs.rubles)
        return;
    // During the countdown both have agreed to exactly these offers, so a missing part ends the
    // trade rather than shrinking it.
    if (deal.deadline > 0) {
        const bool has_things = mine.things == deal.mine.things && theirs.things == deal.theirs.things;
        return end(all, deal, has_things ? "not_enough_money" : "trade_item_unavailable");
    }
    // Something was eaten, dropped or put on.
    deal.mine = mine;
    deal.theirs = theirs;
    // The shrunken offers need fresh agreement from both.
    keep_changed(all, deal);
}

// --- The actions

const char* request(social_turn& now) {
    if (trades::active(now.all, now.who.id))
        return "trade_active";
    // An unknown target skips the distance test and is left to `invitations::ask`.
    if (const character* other = now.all.people.by_id(now.target);
        other && !social::are_near(now.who.profile, other->profile, REACH))
        return "trade_too_far";
    return invitations::ask(now.all, now.who, now.target, "trade");
}

const char* accept(social_turn& now) {
    const Value invitation = invitations::find(now.all, now.who, "trade", now.target);
    character* asking = now.all.people.by_id(invitation["asking"].view());
    if (!asking)
        return "invite_expired";
    // Neither may have another trade, since `trades::of` reads a single row for a character.
    if (trades::active(now.all, now.who.id))
        return "trade_active";
    if (trades::active(now.all, asking->id))
        return "player_trading";
    // He may come nearer and answer then.
    Deal deal;
    // This deal exists only to hand the pair to `obstacle`; it is never stored.
    deal.own = &now.who;
    deal.other = asking;
    if (const char* refused = obstacle(now.all, deal, REACH))
        return refused;
    // Taken only after every refusal has been ruled out, so a failed attempt leaves the invitation
    // standing.
    invitations::take(now.all, now.who, "trade", now.target);
    now.all.trades.begin(asking->id, now.who.id, now.all.now(), json::write(to_value({})));
    return nullptr;
}

const char* decline(social_turn& now) {
    return invitations::decline(now.all, now.who, "trade", now.target);
}

// The trade that the action is about, as it is by now; without `own` when it isn't the character's.
Deal meant(const social_turn& now) {
    // Bringing the trade up to date may end it or change its offers, so it is read again
    // afterwards. The id is compared as well, lest an action meant for an earlier trade hit the
    // current one.
    trades::go_on(now.all, now.who);
    Deal deal = trades::of(now.all, now.who.id);
    return deal.own && deal.id == now.target ? deal : Deal();
}

// Whether the player speaks of the two offers that lie there now.
bool is_present(const Deal& deal, const Value& told) {
    // A range with equal ends: only the very revision passes, unlike in `lay_down`, where older
    // ones do.
    return told["revision"].is_whole(deal.revision, deal.revision);
}

const char* lay_down(social_turn& now) {
    Deal deal = meant(now);
    const Value told = now.told(), things = told["items"];
    if (!deal.own)
        return "trade_missing";
    if (deal.deadline > 0)
        return "trade_locked";
    // His side is his own: both may lay something down at once. Whoever has agreed will be asked again anyway.
    if (!told["revision"].is_whole(0, deal.revision))
        return "trade_changed";
    if (!told["rubles"].is_whole(0, social_limits::TRADED_RUBLES))
        return "trade_amount";
    if (told["rubles"].whole() > now.who.profile["rubles"].whole())
        return "not_enough_money";
    if (things.size() > social_limits::TRADED_STACKS)
        return "trade_slots";
    if (!things.is_list())
        return "trade_item_unavailable";
    // The new offer replaces his whole side; nothing of the former one is carried over. It is
    // stored only once every thing has passed.
    Offer offer{told["rubles"].whole(), Value::list(), false};
    for (const Value& thing : things.items()) {
        const Value &instance = thing["instance_id"], item = backpack::find(now.who.profile, instance.view());
        if (!item.is_null() && item_state::personal(item))
            return "personal_item";
        const Value offered = thing["quantity"].is_whole(1, item["quantity"].whole(1))
                                  ? pieces(now.who.profile, instance, thing["quantity"].whole())
                                  : Value();
        // The same stack may not be named twice. Each entry is checked by itself, so 3 and 3 from
        // a stack of 5 would both pass.
        if (offered.is_null() || !rows::find(offer.things, "instance_id", instance).is_null())
            return "trade_item_unavailable";
        offer.things.add(offered);
    }
    deal.mine = offer;
    keep_changed(now.all, deal);
    return nullptr;
}

const char* confirm(social_turn& now) {
    Deal deal = meant(now);
    if (!deal.own)
        return "trade_missing";
    if (deal.deadline > 0)
        return "trade_locked";
    if (!is_present(deal, now.told()))
        return "trade_changed";
    // A gift is allowed: one side may stay empty, but not both.
    if (deal.mine.things.empty() && deal.theirs.things.empty() && deal.mine.rubles + deal.theirs.rubles == 0)
        return "trade_empty";
    if (const char* refused = try_out(deal, now.all.now()))
        return refused;
    deal.mine.ready = true;
    // Whoever agrees second starts the countdown. Plain `keep` leaves the revision alone, so the
    // first agreement doesn't outdate what the partner sees.
    if (deal.theirs.ready)
        deal.deadline = now.all.now() + COUNTDOWN;
    keep(now.all, deal);
    return nullptr;
}

// Has no test for the deadline, so one can back out during the countdown. Only the partner is
// notified.
const char* cancel(social_turn& now) {
    const Deal deal = meant(now);
    if (!deal.own)
        return "trade_missing";
    now.all.trades.end(deal.id);
    social::notify(now.all, deal.other->id, "declined",
                   "Обмен отменён: " + now.who.profile["display_name"].text() + " выходит из сделки.", deal.id);
    return nullptr;
}

// `items` has the shape that `lay_down` reads, ids and counts; `display_items` carries the full
// things for showing.
Value shown_offer(const Offer& offer) {
    Value stacks = Value::list();
    for (const Value& thing : offer.things.items())
        stacks.add(Value::record({{"instance_id", thing["instance_id"]}, {"quantity", thing["quantity"].whole(1)}}));
    return Value::record({{"rubles", offer.rubles}, {"items", stacks}, {"display_items", offer.things}});
}

}

bool trades::active(game& all, std::string_view character) {
    return all.trades.has(character);
}

// The set in memory is asked first, which spares the query for everybody who isn't trading.
Deal trades::of(game& all, std::string_view character) {
    if (!active(all, character))
        return {};
    return read(all, all.kept.row("SELECT * FROM trades WHERE one = ?1 OR other = ?1", {character}), character);
}

void trades::go_on(game& all, const character& who) {
    const Deal deal = of(all, who.id);
    if (!deal.own)
        return;
    bring_up(all, deal);
    // A bot's own actions come by here, too.
    if (!bots::is_one(deal.other->id) || bots::is_one(who.id))
        return;
    // Read anew from the bot's side, since `bring_up` may have ended the trade or changed its
    // offers.
    if (const Deal seen = of(all, deal.other->id); seen.own)
        bargains::go_on(all, seen);
}

// Moves on trades whose players send nothing, so countdowns run out and silent partners are
// noticed without a command.
void trades::go_on(game& all) {
    for (const Value& row : all.kept.rows("SELECT * FROM trades").items())
        bring_up(all, read(all, row, row["one"].view()));
}

void trades::part(game& all, std::string_view character) {
    if (const Deal deal = of(all, character); deal.own)
        end(all, deal, "player_offline");
}

// An empty record means no trade. Offers, readiness and looks are keyed by character id, so both
// players get the same layout and find their own side through `self`.
Value trades::shown(game& all, const character& who) {
    const Deal deal = of(all, who.id);
    if (!deal.own)
        return Value::record();
    const bool is_closed = deal.deadline > 0;
    Value shown = Value::record({{"id", deal.id},
                                 {"self", who.id},
                                 {"players", Value::list({who.id, deal.other->id})},
                                 {"phase", is_closed ? "countdown" : "offer"},
                                 {"revision", deal.revision},
                                 {"balance", who.profile["rubles"]},
                                 {"inventory", item_state::giveable(who.profile)},
                                 {"server_time", all.now()}});
    if (is_closed)
        shown.set("deadline", deal.deadline);
    const auto add = [&shown](character& one, const Offer& offer) {
        const Value look = social::look(one);
        shown.set({"ready", one.id}, offer.ready);
        shown.set({"offers", one.id}, shown_offer(offer));
        shown.set({"actors", one.id},
                  Value::record(
                      {{"name", look["name"]}, {"equipment", look["equipment"]}, {"weapon", look["field"]["weapon"]}}));
    };
    add(*deal.own, deal.mine);
    add(*deal.other, deal.theirs);
    return shown;
}

// Ties each action's name to its function and to the codes it may refuse with. A new refusal in a
// function, or in something it calls, belongs in its row here as well.
SocialCommands trade_actions() {
    static const SocialCommand TABLE[] = {
        {"trade_request",
         request,
         {"trade_active", "trade_too_far", "too_many_invites", "player_busy", "player_not_found", "player_offline",
          "player_dead", "player_travelling", "player_searching", "player_in_fight", "player_at_well",
          "player_crafting", "player_trading", "player_in_duel"}},
        {"trade_accept",
         accept,
         {"invite_expired", "trade_active", "player_trading", "trade_too_far", "player_offline", "player_dead",
          "player_travelling", "player_searching", "player_in_fight", "player_at_well", "player_crafting",
          "player_in_duel"}},
        {"trade_decline", decline, {}},
        {"trade_offer",
         lay_down,
         {"trade_missing", "trade_locked", "trade_changed", "trade_amount", "not_enough_money", "trade_slots",
          "trade_item_unavailable", "personal_item"}},
        {"trade_confirm",
         confirm,
         {"trade_missing", "trade_locked", "trade_changed", "trade_empty", "trade_item_unavailable", "not_enough_money",
          "trade_inventory_full", "currency_limit"}},
        {"trade_cancel", cancel, {"trade_missing"}},
    };
    return TABLE;
}
