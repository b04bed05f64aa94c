// Who belongs to a gang: founding one, calling, coming and going, ranks.
#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Gangs/gang_actions.h"
#include "Server/Gangs/gangs.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/letters.h"
#include "Server/Social/social.h"

namespace {

constexpr double CALL_HOLDS = 2 * gang_record::DAY;
// Of one gang. Whoever has declined counts as well, until his call would have ended.
constexpr int64_t MOST_CALLS = 50;
constexpr std::string_view BOSS = "boss";

// --- Founding

bool is_taken(game& all, std::string_view world, std::string_view name) {
    const std::string wanted = text::lower(name);
    return std::ranges::any_of(all.gangs.in(world), [&](const std::string& gang) {
        return text::lower(all.gangs.find(gang)["name"].view()) == wanted;
    });
}

const char* found(gang_turn& now) {
    const Value &rules = gang_model::rules(), &wanted = now.payload;
    const std::string name = wanted["name"].text();
    if (!now.gang.is_null())
        return "gang_already_member";
    if (!gangs::stands_before(now.profile, "gang_registrar"))
        return "gang_registrar_far";
    if (now.profile["level"].whole() < rules["register"]["level"].whole())
        return "gang_level_required";
    if (!wanted["color"].is_whole(0, std::ssize(rules["colors"]) - 1) ||
        !wanted["emblem"].is_whole(0, rules["emblems"].whole() - 1))
        return "invalid_payload";
    if (!gang_record::is_name(name, rules["register"]["name_min"].whole(), rules["register"]["name_max"].whole()))
        return "gang_name_invalid";
    if (is_taken(now.all, now.who.world, name))
        return "gang_name_taken";
    const int64_t price = rules["register"]["price"].whole();
    if (now.profile["rubles"].whole() < price)
        return "insufficient_funds";
    backpack::earn(now.profile, -price);
    now.gang = gang_record::make(random_hex(8), now.who.world, name, wanted["color"].whole(), wanted["emblem"].whole(),
                                 now.now);
    gang_record::add_member(now.gang, now.who.id, BOSS);
    gang_record::note(now.gang, std::string(now.name()) + " основывает банду. С этого дня виноваты все вместе.",
                      now.now);
    return nullptr;
}

// --- Calling and coming

const char* invite(gang_turn& now) {
    const std::string name = text::lower(text::trim(now.payload["name"].view()));
    const Value row =
        now.all.kept.row("SELECT id FROM characters WHERE world = ? AND name_key = ?", {now.who.world, name});
    const std::string other = row["id"].text();
    if (other.empty())
        return "player_not_found";
    if (other == now.who.id)
        return "self_action";
    if (!now.all.gangs.of(other).empty())
        return "gang_target_in_gang";
    if (gang_record::is_full(now.gang))
        return "gang_full";
    const auto calls = now.gang["invited"].items();
    const auto holds = [&now](const Value& one) { return one["until"].real() > now.now; };
    const auto* same =
        std::ranges::find_if(calls, [&](const Value& one) { return one["id"].view() == other && holds(one); });
    if (same != calls.end())
        return (*same)["declined"].boolean() ? "gang_call_declined" : nullptr;
    if (std::ranges::count_if(calls, holds) >= MOST_CALLS)
        return "gang_calls_full";
    gangs::call(now.all, now.gang, other, now.name());
    return nullptr;
}

// The place of the gang's call to this player among all that it has made; -1 when there is none.
int64_t call_to(const gang_turn& now, const Value& gang) {
    const auto calls = gang["invited"].items();
    const auto found = std::ranges::find_if(calls, [&](const Value& one) {
        return one["id"].view() == now.who.id && one["until"].real() > now.now && !one["declined"].boolean();
    });
    return found == calls.end() ? -1 : found - calls.begin();
}

const char* accept(gang_turn& now) {
    if (!now.gang.is_null())
        return "gang_already_member";
    Value gang = now.all.gangs.find(now.payload["gang"].view());
    const int64_t call = call_to(now, gang);
    if (call < 0)
        return "gang_invite_expired";
    if (gang_record::is_full(gang))
        return "gang_full";
    gang.remove({"invited", call});
    now.gang = gang;
    gang_record::add_member(now.gang, now.who.id, gang_record::lowest_rank());
    gang_record::note(now.gang, std::string(now.name()) + " теперь с нами.", now.now);
    bot_gangs::remark(now.gang, "came");
    return nullptr;
}

const char* decline(gang_turn& now) {
    Value gang = now.all.gangs.find(now.payload["gang"].view());
    const int64_t call = call_to(now, gang);
    if (call < 0)
        return nullptr;
    gang.set({"invited", call, "declined"}, true);
    now.all.gangs.put(gang);
    if (gang.has("played"))
        bot_gangs::hear_no(now.all, now.who);
    return nullptr;
}

// --- Going

// Nobody else is left to take what the gang had.
void bequeath(const gang_turn& now) {
    const auto post = [&](const Value& things, int64_t rubles) {
        letters::send(now.all, now.who.id,
                      letter{.subject = "Банда «" + now.gang["name"].text() + "»",
                             .body = "Своих в банде не осталось, и её больше нет. Общаг теперь ваш.",
                             .things = things,
                             .rubles = rubles,
                             .sender = letters::POST});
    };
    if (const int64_t rubles = now.gang["treasury"].whole(); rubles > 0)
        post(Value::list(), rubles);
    Value cells = Value::record();
    for (const Value& row : now.gang["vault"].items())
        cells.add(Path{std::to_string(row["cell"].whole())}, row["item"]);
    for (const Entry& cell : cells.entries())
        post(cell.value, 0);
}

const char* leave(gang_turn& now) {
    if (now.rank() == BOSS)
        return "gang_boss_must_transfer";
    gangs::part(now.all, now.who.id, std::string(now.name()) + " уходит из банды.");
    if (now.all.gangs.find(now.gang["id"].view()).is_null())
        bequeath(now);
    now.gang = {};
    return nullptr;
}

const char* disband(gang_turn& now) {
    if (now.rank() != BOSS)
        return "gang_no_right";
    if (now.gang["treasury"].whole() > 0 || !now.gang["vault"].empty())
        return "gang_not_empty";
    if (std::ranges::any_of(now.gang["stock"].entries(), [](const Entry& one) { return one.value.whole() > 0; }))
        return "gang_stock_not_empty";
    for (const Value& member : now.gang["members"].items())
        gangs::inform(now.all, now.gang, member["id"].view(),
                      "Банда «" + now.gang["name"].text() + "» распущена. С этого дня каждый виноват сам за себя.");
    gangs::dissolve(now.all, now.gang);
    now.gang = {};
    return nullptr;
}

// --- Ranks

// Why the player has no say over this member; null when he has.
const char* over(const gang_turn& now, std::string_view user) {
    const Value other = gang_record::member(now.gang, user);
    if (other.is_null())
        return "gang_not_your_member";
    return gang_record::height(other["rank"].view()) > gang_record::height(now.rank()) ? nullptr : "gang_rank_too_high";
}

std::string name_of(const gang_turn& now, std::string_view user) {
    return now.all.people.section(user, "display_name").text();
}

const char* set_rank(gang_turn& now) {
    const std::string user = now.payload["user"].text(), rank = now.payload["rank"].text();
    if (const char* refused = over(now, user))
        return refused;
    if (gang_record::height(rank) <= gang_record::height(now.rank()))
        return gang_record::height(rank) < 0 ? "invalid_payload" : "gang_rank_too_high";
    now.gang.set({"members", gang_record::place(now.gang, user), "rank"}, rank);
    gang_record::note(now.gang, name_of(now, user) + ": новый ранг — " + gang_model::rank_name(rank) + ".", now.now);
    social::notify(now.all, user, "gang", "Ваш новый ранг в банде: " + gang_model::rank_name(rank) + ".",
                   now.gang["id"].view());
    return nullptr;
}

const char* kick(gang_turn& now) {
    const std::string user = now.payload["user"].text();
    if (const char* refused = over(now, user))
        return refused;
    gang_record::remove_member(now.gang, user);
    gang_record::note(now.gang, std::string(now.name()) + " выгоняет из банды: " + name_of(now, user) + ".", now.now);
    gangs::inform(now.all, now.gang, user, "Банда «" + now.gang["name"].text() + "» прощается с вами. Без оркестра.");
    return nullptr;
}

const char* transfer(gang_turn& now) {
    const std::string user = now.payload["user"].text();
    if (now.rank() != BOSS)
        return "gang_no_right";
    if (const char* refused = over(now, user))
        return refused;
    now.gang.set({"members", gang_record::place(now.gang, now.who.id), "rank"}, gang_model::rules()["ranks"][1]["id"]);
    now.gang.set({"members", gang_record::place(now.gang, user), "rank"}, BOSS);
    gang_record::note(now.gang, std::string(now.name()) + " передаёт банду: теперь босс — " + name_of(now, user) + ".",
                      now.now);
    gangs::inform(now.all, now.gang, user,
                  std::string(now.name()) + " передаёт вам банду «" + now.gang["name"].text() + "». Теперь босс — вы.");
    return nullptr;
}

}

void gangs::call(game& all, Value& gang, std::string_view character, std::string_view by) {
    Value invited = Value::list();
    for (const Value& row : gang["invited"].items())
        if (row["id"].view() != character && row["until"].real() > all.now())
            invited.add(row);
    invited.add(Value::record({{"id", character}, {"by", by}, {"until", all.now() + CALL_HOLDS}}));
    gang.set("invited", invited);
    social::notify(
        all, character, "gang_invite",
        std::string(by) + " зовёт вас в банду «" + gang["name"].text() + "». Ответить можно и в терминале: «Банда».",
        gang["id"].view());
}

GangActions membership_actions() {
    using enum GangAction::By;
    static const GangAction TABLE[] = {
        {"gang_register",
         found,
         {"gang_already_member", "gang_registrar_far", "gang_level_required", "invalid_payload", "gang_name_invalid",
          "gang_name_taken", "insufficient_funds"},
         "",
         anybody},
        {"gang_accept", accept, {"gang_already_member", "gang_invite_expired", "gang_full"}, "", anybody},
        {"gang_decline", decline, {}, "", anybody},
        {"gang_invite",
         invite,
         {"player_not_found", "self_action", "gang_target_in_gang", "gang_full", "gang_call_declined",
          "gang_calls_full"},
         "invite"},
        {"gang_leave", leave, {"gang_boss_must_transfer"}},
        {"gang_disband", disband, {"gang_no_right", "gang_not_empty", "gang_stock_not_empty"}},
        {"gang_rank", set_rank, {"gang_not_your_member", "gang_rank_too_high", "invalid_payload"}, "promote"},
        {"gang_kick", kick, {"gang_not_your_member", "gang_rank_too_high"}, "kick"},
        {"gang_transfer", transfer, {"gang_no_right", "gang_not_your_member", "gang_rank_too_high"}},
    };
    return TABLE;
}
