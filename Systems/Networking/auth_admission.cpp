// The way in: registration, login, the choice of a world, and the way out.
#include <algorithm>

#include "Data/Models/game_data.h"
#include "Data/Models/server_directory.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/client_identity.h"
#include "Systems/Networking/error_messages.h"
#include "Systems/Updates/client_patches.h"

namespace {

constexpr size_t LONGEST_LOGIN = 64;
// A longer token is treated as no session at all.
constexpr size_t LONGEST_TOKEN = 512;
// Upper bound for the numbers is_queue accepts.
constexpr double MOST = 10000000;
// Seconds between two questions about the queue.
constexpr double SOONEST = 1;
// _read_entrance clamps the server's interval between these two: 0 becomes 1, 300 becomes 60.
constexpr double LATEST = 60;

// What one session leaves to the next.
struct Inheritance {
    std::string server;
    std::string token;
};
// Lives outside the service, so it survives the object that filled it. restore_session empties it
// on taking, and a token is handed on once.
Inheritance inheritance;

// Five numbers must be there and within 0 to MOST. The waiting time may be null, but text in its
// place spoils the whole queue.
bool is_queue(const Value& queue) {
    const Value wait = queue["wait_seconds"];
    return std::ranges::all_of(
               std::initializer_list<const char*>{"position", "total", "online", "capacity", "poll_after"},
               [&](const char* key) { return queue[key].is_number(0, MOST); }) &&
           (wait.is_null() || wait.is_number());
}

// Perhaps it is new data that lets nobody in: then they are given up soon.
void doubt_what_is_new() {
    game_data::doubt(true);
    client_patches::doubt(true);
}

}

// Does nothing while another request runs. Otherwise the first obstacle found is reported through
// login_failed and nothing is sent: configuration, then empty fields, then lengths.
void auth_service::login(std::string_view username, std::string_view password) {
    if (busy())
        return;
    // The name loses its outer spaces; the password is sent as typed.
    const std::string_view name = text::trim(username);
    std::string obstacle = _configuration_error;
    if (obstacle.empty() && (name.empty() || password.empty()))
        obstacle = "Введите логин и пароль.";
    else if (obstacle.empty() &&
             (text::length(name) > LONGEST_LOGIN || text::length(password) > social_limits::PASSWORD))
        obstacle = "Логин или пароль слишком длинный.";
    if (!obstacle.empty())
        return login_failed.emit({obstacle});

    // The old session closes after the checks, so a mistake in the form doesn't end it. The lost
    // seat and the deletion time belong to the old account; left in place, account_deleted could
    // answer for the new one.
    _close_session();
    seat_lost = false;
    deletion_due = -1;
    _begin(LOGIN);
    const Value body = Value::record(
        {{"username", name}, {"password", password}, {"remember", remember_login}, {"server_browser", true}});
    if (!_send("/v1/auth/login", {client_identity::install_header(), client_identity::client_header()}, body))
        _fail_unsent("Не удалось начать соединение с сервером.");
}

// A login takes two requests: this answer gives the token, then _fetch_character asks for the
// character. login_succeeded waits for the second.
void auth_service::_read_login(const server_reply& reply) {
    const std::string token = reply.body["access_token"].text();
    if (token.empty() || text::length(token) > LONGEST_TOKEN)
        return _fail("Сервер не выдал действительную сессию.", reply);
    _token = token;
    _save_login();
    if (!_fetch_character())
        _fail_unsent("Не удалось загрузить персонажа.");
}

// True means that an attempt was made, even if sending failed at once; the failure is then
// reported separately. False means there was nothing to try or the service wasn't free for it.
bool auth_service::restore_session() {
    if (busy() || !_token.empty() || !_configuration_error.empty())
        return false;
    const std::string saved = saved_session_token();
    const Inheritance left = std::exchange(inheritance, {});
    // A handed over token wins over the saved one, but just for the same server. One left by
    // another address is ignored and the saved token is used.
    const std::string token = left.server == _base_url && !left.token.empty() ? left.token : saved;
    if (token.empty())
        return false;
    // A handed over token that differs from the saved one turns remembering off, and _save_login
    // then forgets the saved login too.
    remember_login = token == saved;
    // One that nothing remembers is given back when it fails.
    _restoring = remember_login;
    _token = token;
    if (!_fetch_character())
        _fail_unsent("Не удалось восстановить вход. Проверьте соединение.");
    return true;
}

// To be called while the token is still held. An empty one makes restore_session fall back to the
// saved login.
void auth_service::hand_over() {
    inheritance = {_base_url, _token};
}

// Shared by login and restore_session; _token must be set before.
bool auth_service::_fetch_character() {
    _begin(PROFILE);
    return _send("/v1/me?lobby=1",
                 {bearer_header(_token), client_identity::install_header(), client_identity::client_header()});
}

void auth_service::_read_character(const server_reply& reply) {
    // Stricter than _read_world: an overtaken answer fails here as well, since there is no earlier
    // character to go on with.
    if (_profile.take_answer(reply.body, _line->now.edition) != live_profile::Taken::yes) {
        doubt_what_is_new();
        return _fail("Сервер вернул некорректные данные персонажа.", reply);
    }
    _line->end();
    _restoring = false;
    _save_login();
    login_succeeded.emit(_profile.value());
}

// Without remembering, an earlier saved login is erased as well. Failing to save is reported but
// doesn't stop the login.
void auth_service::_save_login() {
    if (!remember_login)
        client_identity::forget_login();
    else if (!client_identity::remember(_base_url, _token))
        persistence_failed.emit("Не удалось запомнить вход на устройстве. Проверьте свободное место.");
}

// Also the answer to a 401. _close_session gives back the token because _revoke still needs it
// afterwards. session_ended goes out even when there was no token.
void auth_service::logout() {
    client_identity::forget_login();
    const std::string token = _close_session();
    if (!token.empty())
        _revoke(token);
    session_ended.emit();
}

void auth_service::register_account(std::string_view email, std::string_view username, std::string_view password,
                                    bool consented, bool adult) {
    Value body = Value::record({{"email", email}, {"username", username}, {"password", password}});
    // Without consent neither the version nor the age goes into the body. The version is sent as
    // text even if the document holds a number.
    if (consented) {
        const Value version = consent_document()["version"];
        body.set("consent", version.is_number() ? plain(version.real()) : version.text());
        body.set("adult", adult);
    }
    _admit(REGISTRATION, "/v1/auth/register", body);
}

void auth_service::confirm_registration(std::string_view request, std::string_view code) {
    _admit(REGISTRATION, "/v1/auth/register/confirm", Value::record({{"request", request}, {"code", code}}));
}

void auth_service::resend_code(std::string_view request, bool reset) {
    // The stage decides which signals the answer reaches, so a code for a reset must not be asked
    // for as a registration.
    _admit(reset ? RESET : REGISTRATION, "/v1/auth/code/resend", Value::record({{"request", request}}));
}

void auth_service::reset_password(std::string_view login) {
    _admit(RESET, "/v1/auth/reset/start", Value::record({{"login", text::trim(login)}}));
}

void auth_service::confirm_reset(std::string_view request, std::string_view code, std::string_view new_password) {
    _admit(RESET, "/v1/auth/reset/confirm",
           Value::record({{"request", request}, {"code", code}, {"new_password", new_password}}));
}

// A missing or broken document gives an empty record, so callers can read its fields without a
// check.
Value auth_service::consent_document() {
    const auto document = json::read(game_data::text("Data/Definitions/personal_consent.json"));
    return document && document->is_record() ? *document : Value::record();
}

void auth_service::_admit(const Stage& stage, std::string_view path, const Value& body) {
    if (busy())
        return;
    if (!_configuration_error.empty()) {
        const std::string advice = "Укажите доступный сервер в настройке «Сервер».";
        // No request has begun yet, so the stage's own signal is used directly. A player who can't
        // change the server sees the real configuration error instead of advice to change it.
        return (this->*stage.failed).emit({_server_locked ? _configuration_error : advice});
    }
    _begin(stage);
    if (!_send(path, {}, body))
        _fail_unsent("Не удалось связаться с сервером.");
}

void auth_service::_read_registration(const server_reply& reply) {
    // Read before end(), while the line still holds this request.
    const bool resets = _line->now.stage == &RESET;
    const Value& body = reply.body;
    // A code is asked for by mail and needs a request id, since confirm_registration and
    // confirm_reset send that id back. An answer with none of the three outcomes fails even with a
    // good status.
    const bool wants_code = body["verification"].view() == "email" && body["request"].is_text();
    if (!reply.good() || !(body["registered"].boolean() || body["reset"].boolean() || wants_code))
        return _fail(error_messages::registration(reply.error()), reply);
    _line->end();
    if (body["registered"].boolean())
        registration_succeeded.emit(body["username"].text());
    else if (body["reset"].boolean())
        reset_succeeded.emit(body["username"].text());
    else
        (resets ? reset_code_sent : registration_code_required).emit(body);
}

// No id asks for the list, an id asks to enter and agrees to queue. A filled command replaces the
// body in both cases, while the id still chooses the stage.
bool auth_service::request_servers(std::string_view server_id, const Value& command) {
    if (busy() || _token.empty())
        return false;
    _begin(server_id.empty() ? SERVERS : SERVER_ENTER);
    Value body = command;
    if (command.empty())
        body = server_id.empty() ? Value() : Value::record({{"server_id", server_id}, {"queue", true}});
    if (_send("/v1/servers",
              {bearer_header(_token), client_identity::content_header(), client_identity::client_header()}, body))
        return true;
    _fail_unsent("Не удалось связаться с сервером.");
    return false;
}

void auth_service::_read_servers(const server_reply& reply) {
    if (reply.arrived() && reply.status == 401)
        return logout();
    if (!reply.good()) {
        if (reply.error() == "content_update_required")
            content_update_required.emit();
        if (reply.error() == "client_outdated")
            client_outdated.emit(reply.body["message"].text());
        return _fail(error_messages::servers(reply.error()), reply);
    }
    // Comes before the check of the stage, because an answer about leaving the queue carries
    // neither a list nor an entrance.
    if (reply.body["left"].boolean()) {
        _line->end();
        return server_queue_left.emit();
    }
    if (_line->now.stage == &SERVER_ENTER)
        return _read_entrance(reply);
    if (!server_directory::valid(reply.body))
        return _fail("Некорректный список серверов.", reply);
    const Request done = _line->end();
    // The whole round trip serves as the ping: 0.085 seconds gives 85.
    servers_updated.emit(reply.body, static_cast<int>(rounded((Clock::now() - done.sent) * 1000)));
}

void auth_service::_read_entrance(const server_reply& reply) {
    Value queue = reply.body["queue"];
    // The profile is taken just when there is no queue; a queued player keeps the present one.
    const bool is_sound = queue.is_record() ? is_queue(queue) : _profile.take(reply.body["profile"]);
    // A malformed queue says nothing about the game data, so doubt falls on it just for a rejected
    // profile.
    if (!is_sound && !queue.is_record())
        doubt_what_is_new();
    if (!is_sound)
        return _fail("Некорректный ответ сервера.", reply);
    _line->end();
    if (queue.is_record()) {
        queue.set("poll_after", std::clamp(queue["poll_after"].real(), SOONEST, LATEST));
        return server_queued.emit(queue);
    }
    _start_playing();
    server_entered.emit(_profile.value());
}
