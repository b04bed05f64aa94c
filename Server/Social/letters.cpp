#include "Server/Social/letters.h"

#include <algorithm>
#include <vector>

#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/rows.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/json.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Social/social.h"

namespace {

using social_limits::PAGE;

// In his state: the quests for which he has been called.
constexpr std::string_view CALLED = "called_for";

// One thing stands for itself, several are a bundle; null for mere words.
Value parcel(const letter& its) {
    if (its.things.empty() && its.rubles == 0 && its.zps == 0)
        return {};
    Value made = its.things.size() == 1 ? its.things[0] : Value::record({{"bundle", its.things}});
    if (its.rubles > 0)
        made.set("rubles", its.rubles);
    if (its.zps > 0)
        made.set("zps", its.zps);
    return made;
}

Value read_parcel(const Value& row) {
    return json::read(row["item"].view()).value_or(Value());
}

// None where there is only money.
Value things_in(const Value& parcel) {
    return parcel.has("definition_id") ? Value::list({parcel}) : parcel["bundle"];
}

int64_t mass_of(const Value& parcel) {
    int64_t mass = 0;
    for (const Value& thing : things_in(parcel).items())
        mass += inventory_capacity::item_mass(thing);
    return mass;
}

// Puts a parcel into the backpack. Money or weight may forbid it; then the profile is of no use any more.
const char* unpack(Value& profile, Value parcel, double now) {
    for (const char* money : {"rubles", "zps"}) {
        const int64_t sum = profile[money].whole() + parcel[money].whole();
        if (sum > checks::MOST_MONEY)
            return "currency_limit";
        profile.set(money, sum);
        parcel.remove(money);
    }
    const int64_t mass = mass_of(parcel);
    if (!inventory_capacity::can_add_mass(profile, mass) && !backpack::is_too_heavy(profile, mass))
        return "mail_inventory_full";
    for (const Value& thing : things_in(parcel).items()) {
        backpack::put(profile, thing);
        deeds::report(
            profile,
            {deed::Kind::received, thing["definition_id"].view(), static_cast<double>(thing["quantity"].whole(1))},
            now);
    }
    return nullptr;
}

// All of it, or nothing.
const char* take_parcels(social_turn& now, const Value& rows) {
    std::vector<Value> waiting;
    for (const Value& row : rows.items())
        if (const Value parcel = row["claimed"].whole() ? Value() : read_parcel(row); !parcel.is_null())
            waiting.push_back(parcel);
    // The heaviest last: beside a stove nothing else would fit.
    std::ranges::stable_sort(waiting, {}, mass_of);
    Value profile = characters::present(now.who, now.all.now());
    for (const Value& parcel : waiting)
        if (const char* refused = unpack(profile, parcel, now.all.now()))
            return refused;
    if (!waiting.empty() && !now.all.people.put(now.who, profile))
        return "invalid_profile";
    now.reply.set("inventory_changed", !waiting.empty());
    now.reply.set("attachments_claimed", waiting.size());
    return nullptr;
}

Value own_letter(const social_turn& now) {
    return now.all.kept.rows("SELECT id, item, claimed FROM letters WHERE character = ? AND id = ?",
                             {now.who.id, now.target});
}

const char* list(social_turn& now) {
    const Value told = now.told()["offset"];
    // However large a number is told, the store takes only what fits.
    const int64_t offset = told.whole(-1);
    if (!told.is_whole() || offset < 0)
        return "invalid_payload";
    // One more than is shown tells whether others follow.
    const Value rows = now.all.kept.rows(
        "SELECT id, subject, body, item, at, seen, claimed, sender FROM letters WHERE character = ? "
        "ORDER BY id DESC LIMIT ? OFFSET ?",
        {now.who.id, PAGE + 1, offset});
    Value shown = Value::list();
    for (size_t i = 0; i < std::min<size_t>(rows.size(), PAGE); i++) {
        Value row = rows[i];
        row.set("id", std::to_string(row["id"].whole()));
        row.set("item", read_parcel(row));
        row.set("seen", row["seen"].whole() != 0);
        row.set("claimed", row["claimed"].whole() != 0);
        shown.add(row);
    }
    now.reply.set("mail", Value::record({{"offset", offset}, {"more", rows.size() > PAGE}, {"letters", shown}}));
    return nullptr;
}

const char* read(social_turn& now) {
    if (own_letter(now).empty())
        return "mail_missing";
    now.all.kept.change("UPDATE letters SET seen = 1 WHERE id = ?", {now.target});
    return nullptr;
}

const char* claim(social_turn& now) {
    const Value rows = own_letter(now);
    if (rows.empty())
        return "mail_missing";
    if (const char* refused = take_parcels(now, rows))
        return refused;
    now.all.kept.change("UPDATE letters SET claimed = 1, seen = 1 WHERE id = ?", {now.target});
    return nullptr;
}

// Nothing is thrown away with a letter: what is in it is taken first.
const char* remove(social_turn& now, const Value& rows) {
    if (const char* refused = take_parcels(now, rows))
        return refused;
    for (const Value& row : rows.items())
        now.all.kept.change("DELETE FROM letters WHERE id = ?", {row["id"]});
    now.reply.set("mail_deleted", rows.size());
    return nullptr;
}

const char* remove_one(social_turn& now) {
    const Value rows = own_letter(now);
    return rows.empty() ? "mail_missing" : remove(now, rows);
}

const char* remove_all(social_turn& now) {
    return remove(now, now.all.kept.rows("SELECT id, item, claimed FROM letters WHERE character = ?", {now.who.id}));
}

}

void letters::send(game& all, std::string_view to, const letter& its) {
    all.kept.change("INSERT INTO letters (character, subject, body, item, at, sender) VALUES (?, ?, ?, ?, ?, ?)",
                    {to, its.subject, its.body, json::write(parcel(its)), all.now(), its.sender});
}

void letters::send(game& all, std::string_view to, const Value& its) {
    send(all, to,
         {.subject = its["subject"].text(),
          .body = its["text"].text(),
          .rubles = its["rubles"].whole(),
          .sender = POST});
}

void letters::bring_old(game& all, character& who) {
    const Value waiting = who.state["letters"];
    if (waiting.empty())
        return;
    for (const Value& quest : campaign_model::data()["quests"].items())
        for (const Value& thanks : quest["reward_mail"].items())
            if (!rows::find(waiting, "subject", thanks["subject"]).is_null())
                send(all, who.id, thanks);
    all.people.put_state(who, "letters", {});
}

void letters::call(game& all, character& who) {
    Value called = who.state[CALLED].is_list() ? who.state[CALLED] : Value::list();
    for (const Value& quest : campaign_model::data()["quests"].items()) {
        if (!quest.has("letter") || called.contains(quest["id"]) ||
            campaign_model::state(who.profile, quest["id"].view()) != "available")
            continue;
        send(all, who.id, quest["letter"]);
        called.add(quest["id"]);
        all.people.put_state(who, CALLED, called);
    }
}

void letters::forget_calls(game& all, character& who) {
    all.people.put_state(who, CALLED, {});
}

int64_t letters::unread(game& all, const character& who) {
    return all.kept.row("SELECT count(*) AS count FROM letters WHERE character = ? AND seen = 0", {who.id})["count"]
        .whole();
}

SocialCommands letter_actions() {
    static const SocialCommand TABLE[] = {
        {"mail_list", list, {"invalid_payload"}, SocialCommand::Repeated::asks_anew},
        {"mail_read", read, {"mail_missing"}},
        {"mail_claim", claim, {"mail_missing", "mail_inventory_full", "currency_limit", "invalid_profile"}},
        {"mail_delete", remove_one, {"mail_missing", "mail_inventory_full", "currency_limit", "invalid_profile"}},
        {"mail_delete_all", remove_all, {"mail_inventory_full", "currency_limit", "invalid_profile"}},
    };
    return TABLE;
}
