/*
 * Carries out what a player asks for on the account page: codes by mail, a new address or
 * password, PvP, reset, deletion, promo codes, a change of character and a new name. Most commands
 * come through account_page::act, which finds the handler by name in a table and adds a fresh
 * account record to a good answer; renaming has its own entry. Handlers check first and write
 * last, and an error text that is empty means that a check passed. Reset and deletion only note a
 * time, and carry_out_due does the work once that time has come, so it has to be called again and
 * again.
 */
#include "Server/Accounts/account_page.h"

#include <algorithm>

#include "Data/Models/item_catalog.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/text.h"
#include "Server/Accounts/accounts.h"
#include "Server/Accounts/codes.h"
#include "Server/Accounts/promocodes.h"
#include "Server/Arena/arena.h"
#include "Server/Frame/once.h"
#include "Server/Gangs/gangs.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/groups.h"
#include "Server/Social/letters.h"
#include "Server/Social/trades.h"
#include "Server/Worlds/worlds.h"

namespace {

// Seconds in which a reset or a deletion can be taken back.
constexpr double REGRET = 3600;
// Seconds for which PvP stays on at least, counted from the last switch.
constexpr double PVP_LEAST = 300;

Value row_of(game& all, int64_t account) {
    return all.kept.row("SELECT * FROM accounts WHERE id = ?", {account});
}

// The later of two times: the least stay and the end of combat. Switched on at 1000 with combat
// until 1200 gives 1300; with combat until 1500 it gives 1500.
double off_at(const Value& profile) {
    const Value pvp = pvp_model::state(profile);
    return std::max(pvp["since"].real() + PVP_LEAST, pvp["combat_until"].real());
}

// An account without a played character gets a record too, built on an empty profile, with
// reset_at 0 and no second character. It reads the present state, so it must be built after an
// action has written its changes.
Value account_record(game& all, const call& request) {
    const Value account = row_of(all, request.account);
    const character* who = worlds::played(all, request);
    const Value profile = who ? who->profile : Value();
    const Value pvp = pvp_model::state(profile);
    const bool fights = pvp["enabled"].boolean();
    Value record = Value::record({
        {"nickname", profile["display_name"]},
        {"username", account["username"]},
        {"email", account["email"]},
        {"server_time", all.now()},
        {"codes_required", all.settings.codes},
        {"email_verified", account["email_verified"]},
        {"pvp", Value::record({{"enabled", fights},
                               {"off_at", fights ? off_at(profile) : 0.0},
                               {"respawn_at", pvp_model::death(profile)["until"].real()}})},
        {"reset_at", who ? all.people.reset_at(*who) : 0.0},
        {"delete_at", account["delete_at"]},
        {"promos", promocodes::used(all, request.account)},
    });
    if (const character* other = who ? all.people.second(*who) : nullptr)
        record.set("second_character",
                   Value::record({{"name", other->profile["display_name"]}, {"level", other->profile["level"]}}));
    return record;
}

// --- What the page asks for

// Where codes are in use, the one that came with the command must be right.
std::string code_error(game& all, const call& request, std::string_view purpose, codes::Letter* letter = nullptr) {
    // Where codes are off everything passes and the letter stays untouched, so change_email looks
    // at the setting again before it reads the letter.
    if (!all.settings.codes)
        return "";
    const codes::Checked checked =
        codes::check(all, purpose, request.body["code_request"].view(), request.body["code"].view());
    // A code that is right but was sent for another account gets the same answer as a wrong one.
    if (checked.error.empty() && checked.letter.account != request.account)
        return "code_invalid";
    // Filled in even when the check failed, so callers look at the error first.
    if (letter)
        *letter = checked.letter;
    return checked.error;
}

// The username comes from the account's row, not from the request's body.
std::string password_error(game& all, const call& request) {
    return accounts::password_error(all, request, row_of(all, request.account)["username"].text());
}

// Compares in lower case, as change_email writes email_key. The asker's own address counts as
// taken, too.
bool is_taken(game& all, std::string_view email) {
    return !all.kept.row("SELECT id FROM accounts WHERE email_key = ?", {text::lower(email)}).is_null();
}

answer request_code(game& all, const call& request) {
    const std::string purpose = request.body["purpose"].text();
    constexpr std::string_view GUARDED[] = {"verify_email", "change_email", "change_password", "delete_account"};
    // The purpose ties a code to one command: each handler checks with its own name, so a new
    // guarded command needs its name here as well.
    if (std::ranges::find(GUARDED, purpose) == std::end(GUARDED))
        return refusal("invalid_payload");
    std::string email = row_of(all, request.account)["email"].text();
    // This code goes to the new address, to prove that the player can read what arrives there. The
    // others go to the address on the account.
    if (purpose == "change_email") {
        email = text::trim(request.body["email"].view());
        if (!accounts::is_email(email))
            return refusal("invalid_email");
        if (is_taken(all, email))
            return refusal("email_taken");
    }
    const codes::Sent sent = codes::send(all, {purpose, email, request.account});
    if (!sent.error.empty())
        return refusal(sent.error);
    // The page sends the request's id back as code_request, together with the code that the player
    // typed. The code itself isn't part of this answer.
    const Value code =
        Value::record({{"purpose", purpose}, {"request", sent.request}, {"email", codes::masked(email)}});
    return {200, Value::record({{"code", code}})};
}

answer verify_email(game& all, const call& request) {
    if (const std::string error = code_error(all, request, "verify_email"); !error.empty())
        return refusal(error);
    // The mark is the time of the proof, not a yes or no; 0 stands for unproven.
    all.kept.change("UPDATE accounts SET email_verified = ? WHERE id = ?", {all.now(), request.account});
    return {};
}

answer change_email(game& all, const call& request) {
    const std::string email(text::trim(request.body["email"].view()));
    if (const std::string error = password_error(all, request); !error.empty())
        return refusal(error);
    if (!accounts::is_email(email))
        return refusal("invalid_email");
    // Asked again although request_code did so: somebody else may have taken the address while the
    // letter was on its way.
    if (is_taken(all, email))
        return refusal("email_taken");
    codes::Letter letter;
    if (const std::string error = code_error(all, request, "change_email", &letter); !error.empty())
        return refusal(error);
    // The code proves the address that it went to, no other.
    if (all.settings.codes && letter.email != email)
        return refusal("code_invalid");
    // Address and key change in one statement, so is_taken never sees one without the other.
    // Without codes nothing proves the new address, and the mark goes back to 0.
    all.kept.change("UPDATE accounts SET email = ?, email_key = ?, email_verified = ? WHERE id = ?",
                    {email, text::lower(email), all.settings.codes ? all.now() : 0.0, request.account});
    all.logins.end_others(request.account, request.token);
    return {};
}

answer change_password(game& all, const call& request) {
    if (const std::string error = password_error(all, request); !error.empty())
        return refusal(error);
    if (request.new_password.empty())
        return refusal("invalid_password");
    if (const std::string error = code_error(all, request, "change_password"); !error.empty())
        return refusal(error);
    all.kept.change("UPDATE accounts SET password = ? WHERE id = ?", {request.new_password, request.account});
    // The token marks the login that asked, which goes on while the others end.
    all.logins.end_others(request.account, request.token);
    return {};
}

answer pvp_mode(game& all, const call& request) {
    character* who = worlds::played(all, request);
    if (!who)
        return refusal("invalid_payload");
    Value profile = characters::present(*who, all.now());
    const bool wanted = request.body["enabled"].boolean();
    // Nothing is written when the mode is already as wanted. Otherwise asking for it again would
    // move the start and lengthen the wait.
    if (wanted == pvp_model::state(profile)["enabled"].boolean())
        return {};
    if (profile["health"].whole() <= 0)
        return refusal("pvp_dead");
    if (duels::active(all, who->id) || trades::active(all, who->id))
        return refusal("pvp_busy");
    // A shot that he hasn't felt yet counts, too.
    if (!wanted && (all.now() < off_at(profile) || !who->run.news.empty()))
        return refusal("pvp_locked");
    profile.set({"pvp", "enabled"}, wanted);
    // Set at switching off as well, but off_at is asked only while PvP is on, and switching on
    // writes it anew.
    profile.set({"pvp", "since"}, all.now());
    // The profile here is only a mark that it has changed; account_page::act puts the real one in
    // its place.
    return all.people.put(*who, profile) ? answer{200, Value::record({{"profile", true}})} : unsound_profile();
}

answer reset_character(game& all, const call& request) {
    character* who = worlds::played(all, request);
    // The typed nickname confirms the wish. Case and outer spaces don't matter.
    if (!who ||
        text::lower(text::trim(request.body["nickname"].view())) != text::lower(who->profile["display_name"].view()))
        return refusal("nickname_mismatch");
    if (const std::string error = password_error(all, request); !error.empty())
        return refusal(error);
    // Asked for at 10000 it falls due at 13600. Asking again starts the hour anew.
    all.kept.change("UPDATE characters SET reset_at = ? WHERE id = ?", {all.now() + REGRET, who->id});
    return {};
}

answer cancel_reset(game& all, const call& request) {
    // 0 means that no reset is wanted, as carry_out_due looks for times above 0. Without a
    // character there is nothing to take back.
    if (const character* who = worlds::played(all, request))
        all.kept.change("UPDATE characters SET reset_at = 0 WHERE id = ?", {who->id});
    return {};
}

answer delete_account(game& all, const call& request) {
    if (const std::string error = password_error(all, request); !error.empty())
        return refusal(error);
    if (const std::string error = code_error(all, request, "delete_account"); !error.empty())
        return refusal(error);
    // Until the time comes the account stays whole and cancel_delete can clear the mark.
    all.kept.change("UPDATE accounts SET delete_at = ? WHERE id = ?", {all.now() + REGRET, request.account});
    return {};
}

answer cancel_delete(game& all, const call& request) {
    all.kept.change("UPDATE accounts SET delete_at = 0 WHERE id = ?", {request.account});
    return {};
}

answer redeem(game& all, const call& request) {
    character* who = worlds::played(all, request);
    return who ? promocodes::redeem(all, request, *who) : refusal("invalid_payload");
}

// Whoever is in the middle of something with others.
bool is_busy(game& all, const character& who) {
    // One reason is enough. Standing on a map that is marked gate_only counts as well, even with
    // nobody else involved.
    const Value& profile = who.profile;
    const std::string_view map = profile["travel"]["map_id"].view();
    return !profile["adventure"]["encounter"].is_null() || !profile["travel"]["journey"].is_null() ||
           pvp_model::fights(profile, all.now()) || !groups::members(all, who.id).empty() ||
           trades::active(all, who.id) || duels::fights(all, who.id) || arena::is_called(all, who.id) ||
           // A shot that he hasn't felt yet.
           !who.run.news.empty() || travel_model::map_definition(map)["gate_only"].boolean();
}

// The paid currency and premium time go to whoever is played next.
void take_along(const Value& from, Value& to) {
    // What the next character had is replaced, not added to: 50 here and 20 there leave 50 there.
    // A missing key is removed there, or an old amount would come back to life.
    for (const char* key : {"zps", "premium_until"}) {
        if (from.has(key))
            to.set(key, from[key]);
        else
            to.remove(key);
    }
}

answer swap_character(game& all, const call& request) {
    character* who = worlds::played(all, request);
    character* other = who ? all.people.second(*who) : nullptr;
    if (!other)
        return refusal("no_second_character");
    if (is_busy(all, *who))
        return refusal("character_busy");
    // Both profiles are brought up to the present moment before anything moves between them.
    Value from = characters::present(*who, all.now()), to = characters::present(*other, all.now());
    take_along(from, to);
    // Without this both characters would own the same currency and premium time, and each swap
    // would hand on a copy.
    from.remove("zps");
    from.remove("premium_until");
    if (!all.people.put(*who, from) || !all.people.put(*other, to))
        return unsound_profile();
    // Comes last, so that the other character is played only after both profiles were accepted.
    all.people.play(*other, all.now());
    return {};
}

// All handlers share this one shape, so that run can call whichever the table gives it.
struct Action {
    std::string_view name;
    answer (*run)(game& all, const call& request);
};
// These names are what requests carry in their action field, so they can't change without the
// page. A handler that isn't listed can't be reached.
constexpr Action ACTIONS[] = {
    {"request_code", request_code},
    {"verify_email", verify_email},
    {"change_email", change_email},
    {"change_password", change_password},
    {"pvp_mode", pvp_mode},
    {"reset_character", reset_character},
    {"cancel_reset", cancel_reset},
    {"delete_account", delete_account},
    {"cancel_delete", cancel_delete},
    {"redeem_promocode", redeem},
    {"swap_character", swap_character},
};

// An unknown or missing action finds no entry and is refused before anything is read or written.
answer run(game& all, const call& request) {
    const auto* action = std::ranges::find(ACTIONS, request.body["action"].view(), &Action::name);
    return action == std::end(ACTIONS) ? refusal("invalid_payload") : action->run(all, request);
}

// The same name and place in everybody's memory, and what was paid for; everything else as on the first day.
void start_anew(game& all, character& who) {
    Value fresh = starter_profile::make(who.id, who.profile["display_name"].view(), all.now());
    // Goes on counting across resets, 2 becoming 3, so that the new beginning can be told from the
    // life before.
    fresh.set("character_generation", who.profile["character_generation"].whole() + 1);
    // Carried over so that the count goes on instead of falling back to the starter's value.
    fresh.set({"travel", "cordon", "seq"}, who.profile["travel"]["cordon"]["seq"].whole());
    take_along(who.profile, fresh);
    // While no newcomer would be sound he stays who he is, and it is tried again.
    if (!all.people.put(who, fresh))
        return;
    // Others are told only after the new profile was accepted. The name is the same before and
    // after, so it can be read here.
    gangs::part(all, who.id, who.profile["display_name"].text() + " начинает всё сначала и уходит из банды.");
    letters::forget_calls(all, who);
    // Until this runs the row stays due, and the next carry_out_due would begin with it again.
    all.kept.change("UPDATE characters SET reset_at = 0 WHERE id = ?", {who.id});
}

// What the store doesn't take along with the account: lines and news that name him, and codes on their way to him.
void erase(game& all, const Value& account) {
    // The order matters: the earlier statements look up the characters, the email_key and the
    // username_key by the account, so its own row goes last. Attempts are matched by their
    // beginning: for the key anna those that start with anna@, but not those of annabel.
    constexpr Statement TRACES[] = {
        "DELETE FROM chat WHERE character IN (SELECT id FROM characters WHERE account = ?)",
        "DELETE FROM events WHERE target IN (SELECT id FROM characters WHERE account = ?)",
        "DELETE FROM codes WHERE email_key = (SELECT email_key FROM accounts WHERE id = ?)",
        "DELETE FROM attempts WHERE instr(username, (SELECT username_key FROM accounts WHERE id = ?) || '@') = 1",
        "DELETE FROM accounts WHERE id = ?",
    };
    codes::burn_letters(all, account["email"].view());
    // Every character of the account leaves its company, not just the one played last. This needs
    // the rows that are deleted further down.
    for (const Value& row : all.kept.rows("SELECT id FROM characters WHERE account = ?", {account["id"]}).items()) {
        gangs::part(all, row["id"].view(), "Один из нас ушёл и уже не вернётся.");
        trades::part(all, row["id"].view());
        groups::part(all, row["id"].view());
        arena::part(all, row["id"].view());
    }
    // Follows the partings, which still need the characters, and comes before their rows go.
    all.people.forget_account(account["id"].whole());
    for (const Statement trace : TRACES)
        all.kept.change(trace, {account["id"]});
    all.logins.forget();
    all.messages.forget();
}

}

answer account_page::show(game& all, const call& request) {
    return {200, Value::record({{"account", account_record(all, request)}})};
}

answer account_page::act(game& all, const call& request) {
    // A repeated request gets the answer that was kept the first time. What may have changed since
    // is therefore added after this call and not by the handlers.
    answer given = once(all, request, run);
    // Refusals go out as they are, without an account record.
    if (given.status != 200)
        return given;
    given.body.set("account", account_record(all, request));
    // An action only says that the profile has changed: a repeat must not bring an old one.
    if (given.body.has("profile"))
        given.body.set("profile", worlds::played(all, request)->given.last());
    return given;
}

// Doesn't go through the guard against repeats that act uses. A repeat is known by the name, which
// is then already the wanted one, and costs no second card.
answer account_page::rename(game& all, const call& request) {
    character* who = worlds::played(all, request);
    const std::string wanted = request.body["display_name"].text();
    const Value checked = player_profile::validate_display_name(wanted);
    // Length is judged on the trimmed name, 3 to 24 characters; whatever else fails is put down to
    // the characters.
    if (!who || !checked["ok"].boolean())
        return refusal(text::length(text::trim(wanted)) < 3 || text::length(text::trim(wanted)) > 24
                           ? "invalid_name_length"
                           : "invalid_name_characters");
    const std::string name = checked["name"].text();
    Value profile = characters::present(*who, all.now());
    // Asked for again after a lost answer.
    if (name == profile["display_name"].view())
        return worlds::show(*who, request.revision);
    const auto inventory = profile["inventory"].items();
    // Found by a mark in the item's definition, so any item with that mark will do. The first one
    // is used.
    const auto card = std::ranges::find_if(
        inventory, [](const Value& item) { return item_catalog::definition_of(item)["rename_card"].boolean(); });
    if (card == inventory.end())
        return refusal("rename_card_required");
    // A change of case alone, such as anna to Anna, skips the search, which would otherwise meet
    // the player's own name.
    if (text::lower(name) != text::lower(profile["display_name"].view()) && all.people.is_name_taken(who->world, name))
        return refusal("name_taken");
    // The card goes and the name comes in the same profile, so put keeps both or neither.
    backpack::take(profile, (*card)["instance_id"].view(), 1);
    profile.set("display_name", name);
    if (!all.people.put(*who, profile))
        return unsound_profile();
    // The row's key in lower case has to follow the name in the profile, and is written only once
    // that was accepted.
    all.kept.change("UPDATE characters SET name_key = ? WHERE id = ?", {text::lower(name), who->id});
    return worlds::show(*who, request.revision);
}

void account_page::carry_out_due(game& all) {
    // A time equal to now is already due. A character that can't be found is passed over and its
    // row stays due.
    for (const Value& row :
         all.kept.rows("SELECT account, world, id FROM characters WHERE reset_at > 0 AND reset_at <= ?", {all.now()})
             .items())
        if (character* who = all.people.by_id(row["id"].view()))
            start_anew(all, *who);
    // erase reads id and email from this row, so the query has to bring both.
    for (const Value& row :
         all.kept.rows("SELECT id, email FROM accounts WHERE delete_at > 0 AND delete_at <= ?", {all.now()}).items())
        erase(all, row);
}
