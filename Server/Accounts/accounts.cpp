#include "Server/Accounts/accounts.h"

#include <algorithm>

#include "Data/Models/game_data.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Platform/Files/digest.h"
#include "Server/Accounts/codes.h"
#include "Server/Worlds/worlds.h"

namespace {

// Wrong passwords from one address in a minute: for one login, and for all. And the codes that people get there who
// have no login yet, or have forgotten it.
constexpr int64_t MOST_ATTEMPTS = 10, MOST_FOR_ALL = 60, MOST_CODES = 30;
// Bytes.
constexpr size_t LONGEST_ADDRESS = 254;
// Of one account that are good at the same time: the oldest end.
constexpr int64_t MOST_LOGINS = 100;

Value recent_attempts(game& all, const std::string& name, const std::string& from) {
    return all.kept.row(
        "SELECT count(*) AS count, coalesce(sum(username = ?1), 0) AS own FROM attempts "
        "WHERE at > ?2 AND substr(username, -length(?3)) = ?3",
        {name, all.now() - 60, from});
}

void note_attempt(game& all, const std::string& name) {
    all.kept.change("DELETE FROM attempts WHERE at < ?", {all.now() - 60});
    all.kept.change("INSERT INTO attempts (username, at) VALUES (?, ?)", {name, all.now()});
}

bool asks_for_too_many_codes(game& all, const call& request) {
    const std::string name = "code for " + request.from;
    if (recent_attempts(all, name, name)["own"].whole() >= MOST_CODES)
        return true;
    note_attempt(all, name);
    return false;
}

Value verification(const codes::Sent& sent, std::string_view shown_email = {}) {
    Value body = Value::record({{"verification", "email"}, {"request", sent.request}, {"resend_in", 60}});
    if (!shown_email.empty())
        body.set("email", codes::masked(shown_email));
    return body;
}

std::string refusal_to_enlist(game& all, std::string_view email, std::string_view username) {
    if (!accounts::is_email(email))
        return "invalid_email";
    if (!accounts::is_username(username))
        return "invalid_username";
    if (!all.kept.row("SELECT id FROM accounts WHERE username_key = ?", {text::lower(username)}).is_null())
        return "username_taken";
    if (!all.kept.row("SELECT id FROM accounts WHERE email_key = ?", {text::lower(email)}).is_null())
        return "email_taken";
    return all.people.is_name_taken(worlds::first(), username) ? "name_taken" : "";
}

answer registered(const Value& username) {
    return {200, Value::record({{"registered", true}, {"username", username}})};
}

// The account with its first character.
answer open_account(game& all, const Value& given, bool has_verified_email) {
    const std::string username = given["username"].text(), email = given["email"].text();
    if (const std::string error = refusal_to_enlist(all, email, username); !error.empty())
        return refusal(error);
    all.kept.change(
        "INSERT INTO accounts (username, username_key, email, email_key, email_verified, password, created_at) "
        "VALUES (?, ?, ?, ?, ?, ?, ?)",
        {username, text::lower(username), email, text::lower(email), has_verified_email ? all.now() : 0.0,
         given["password"], all.now()});
    const bool is_there = all.people.make(all.kept.last_number(), worlds::first(), username, all.now(), all.now());
    return is_there ? registered(username) : unsound_profile();
}

// The reason why an account is blocked is what its owner reads.
answer refuse_blocked(std::string_view reason) {
    return reason.empty() ? answer() : refusal("player_blocked", 403, reason);
}

bool is_consent(const Value& body) {
    const Value& version = game_data::parsed("personal_consent.json")["version"];
    return body["adult"].boolean() && body["consent"].text() == std::to_string(version.whole());
}

}

std::string accounts::token_digest(std::string_view token) {
    return sha256(token);
}

answer accounts::recognise(game& all, call& request) {
    const login_book::Login login = all.logins.find(request.token);
    if (login.account == 0 || login.begun_at < all.now() - accounts::LOGIN_LASTS)
        return refusal("unauthorized", 401);
    request.account = login.account;
    request.world = login.world;
    return refuse_blocked(login.blocked);
}

bool accounts::is_email(std::string_view text) {
    const size_t at = text.find('@');
    const auto is_plain = [](unsigned char c) {
        return c > ' ' && c != 127 && c != '<' && c != '>' && c != ',' && c != ';';
    };
    return text.size() <= LONGEST_ADDRESS && std::ranges::all_of(text, is_plain) && at != text.npos && at > 0 &&
           text.find('@', at + 1) == text.npos && text.find('.', at + 2) != text.npos && text.back() != '.';
}

bool accounts::is_username(std::string_view text) {
    const size_t length = text::length(text);
    return length >= 3 && length <= 24 && std::ranges::all_of(text::characters(text), [](char32_t c) {
               return text::is_letter(c) || text::is_numeric(c) || c == U'-' || c == U'_';
           });
}

bool accounts::is_password(std::string_view text) {
    const size_t length = text::length(text);
    return length >= 8 && length <= social_limits::PASSWORD;
}

std::string accounts::password_of_username(game& all, const call& request) {
    return all.kept
        .row("SELECT password FROM accounts WHERE username_key = ?",
             {text::lower(text::trim(request.body["username"].view()))})["password"]
        .text();
}

std::string accounts::password_of_caller(game& all, const call& request) {
    return all.kept.row("SELECT password FROM accounts WHERE id = ?", {request.account})["password"].text();
}

std::string accounts::password_of_code(game& all, const call& request) {
    return all.kept
        .row("SELECT password FROM accounts JOIN codes ON codes.account = accounts.id WHERE request = ? AND used = 1",
             {request.body["request"]})["password"]
        .text();
}

std::string accounts::password_error(game& all, const call& request, std::string_view username) {
    // Whoever tries passwords from elsewhere doesn't keep the owner out.
    const std::string from = '@' + request.from, name = text::lower(username) + from;
    const Value attempts = recent_attempts(all, name, from);
    if (attempts["own"].whole() >= MOST_ATTEMPTS || attempts["count"].whole() >= MOST_FOR_ALL)
        return "too_many_attempts";
    if (request.password_is_right)
        return "";
    note_attempt(all, name);
    return "invalid_current_password";
}

answer accounts::enlist(game& all, const call& request) {
    const Value& body = request.body;
    const std::string email = std::string(text::trim(body["email"].view()));
    const std::string username = std::string(text::trim(body["username"].view()));
    if (!body["email"].is_text() || !body["username"].is_text() || !body["password"].is_text())
        return refusal("invalid_payload");
    if (const std::string error = refusal_to_enlist(all, email, username); !error.empty())
        return refusal(error);
    if (!is_password(body["password"].view()))
        return refusal("invalid_password");
    if (!is_consent(body))
        return refusal("consent_required");
    const Value given = Value::record({{"email", email}, {"username", username}, {"password", request.new_password}});
    if (!all.settings.codes)
        return open_account(all, given, false);
    if (asks_for_too_many_codes(all, request))
        return refusal("too_many_attempts", 429);
    const codes::Sent sent = codes::send(all, {"register", email, 0, given});
    return sent.error.empty() ? answer{200, verification(sent, email)} : refusal(sent.error);
}

answer accounts::confirm(game& all, const call& request) {
    const codes::Checked checked =
        codes::check(all, "register", request.body["request"].view(), request.body["code"].view());
    const Value given = checked.letter.given;
    if (checked.error.empty())
        return open_account(all, given, true);
    const bool is_repeat = !all.kept
                                .row("SELECT id FROM accounts WHERE username_key = ? AND email_key = ?",
                                     {text::lower(given["username"].view()), text::lower(given["email"].view())})
                                .is_null();
    return is_repeat ? registered(given["username"]) : refusal(checked.error);
}

answer accounts::resend_code(game& all, const call& request) {
    if (asks_for_too_many_codes(all, request))
        return refusal("too_many_attempts", 429);
    codes::Letter letter;
    const codes::Sent sent = codes::resend(all, request.body["request"].view(), letter);
    if (!sent.error.empty())
        return refusal(sent.error);
    return {200, verification(sent, letter.purpose == "register" ? letter.email : "")};
}

answer accounts::start_reset(game& all, const call& request) {
    const std::string login = text::lower(text::trim(request.body["login"].view()));
    if (login.size() > LONGEST_ADDRESS)
        return refusal("invalid_payload");
    if (asks_for_too_many_codes(all, request))
        return refusal("too_many_attempts", 429);
    const Value account =
        all.kept.row("SELECT id, email FROM accounts WHERE username_key = ?1 OR email_key = ?1", {login});
    const codes::Sent sent =
        codes::send(all, {"reset", account["email"].text(login), account["id"].whole(), {}, !account.is_null()});
    return sent.error.empty() ? answer{200, verification(sent)} : refusal(sent.error);
}

answer accounts::confirm_reset(game& all, const call& request) {
    if (!is_password(request.body["new_password"].view()))
        return refusal("invalid_password");
    const codes::Checked checked =
        codes::check(all, "reset", request.body["request"].view(), request.body["code"].view());
    const int64_t account = checked.letter.account;
    const Value username = all.kept.row("SELECT username FROM accounts WHERE id = ?", {account})["username"];
    const answer done{200, Value::record({{"reset", true}, {"username", username}})};
    // Asked for again after a lost answer, with the password that holds since then.
    if (!checked.error.empty())
        return account != 0 && password_error(all, request, username.view()).empty() ? done : refusal(checked.error);
    all.kept.change("UPDATE accounts SET password = ?, email_verified = max(email_verified, ?) WHERE id = ?",
                    {request.new_password, all.now(), account});
    all.logins.end_others(account);
    return done;
}

answer accounts::log_in(game& all, const call& request) {
    if (const answer old = worlds::refuse_old_client(request); old.status != 200)
        return old;
    const std::string username = text::lower(text::trim(request.body["username"].view()));
    if (const std::string error = password_error(all, request, username); !error.empty())
        return refusal(error, error == "too_many_attempts" ? 429 : 401);
    const Value account = all.kept.row("SELECT id, blocked FROM accounts WHERE username_key = ?", {username});
    if (const answer blocked = refuse_blocked(account["blocked"].view()); blocked.status != 200)
        return blocked;
    const std::string token = random_hex(32);
    all.logins.begin(token_digest(token), account["id"].whole(), all.now(), MOST_LOGINS);
    return {200, Value::record({{"access_token", token}})};
}

answer accounts::log_out(game& all, const call& request) {
    all.places.leave(request.world, request.account, request.token);
    all.places.leave_queue(request.account);
    all.logins.end(request.token);
    return {200, Value::record({{"left", true}})};
}
