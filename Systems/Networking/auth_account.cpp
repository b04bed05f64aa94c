// The player's account and letters to the support, as their pages show them.
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/error_messages.h"

namespace {

// The game says that the account is gone some seconds before the server forgets it.
constexpr double BEFORE_DELETION = 5;

}

// An empty payload reads the account, a filled one changes it; _consult tells them apart.
bool auth_service::request_account(const Value& payload, int request) {
    return _consult(ACCOUNT, "/v1/account", payload, request);
}

// The ticket and the position go into the path just for reading: 7 and 0 ask for
// "?ticket=7&before=0". With a letter in the payload both are left out.
bool auth_service::request_support(const Value& payload, int64_t ticket, int64_t before, int request) {
    const std::string path = "/v1/support";
    return _consult(SUPPORT, payload.empty() ? path + worded("?ticket=%d&before=%d", ticket, before) : path, payload,
                    request);
}

// The order of the checks matters: prepare_user_action may cut a running refresh, so it comes
// last, once a token and a character are there. A false from these checks comes without a signal.
bool auth_service::_consult(const Stage& stage, std::string_view path, const Value& payload, int request) {
    if (_token.empty() || _profile.value().empty() || !prepare_user_action())
        return false;
    _begin(stage, request);
    // Set after _begin, on the request just begun. It lets a later prepare_user_action drop this
    // reading in favour of the player's next action.
    _line->now.only_reads = payload.empty();
    if (_send(path, {bearer_header(_token)}, payload.empty() ? Value() : payload))
        return true;
    _fail_unsent("Не удалось связаться с сервером.");
    return false;
}

void auth_service::_read_account(const server_reply& reply) {
    if (reply.arrived() && reply.status == 401)
        return logout();
    const Value& body = reply.body;
    if (!reply.good() || !body["account"].is_record())
        return _fail(error_messages::account(reply.error()), reply);
    _promo_result = body["promo"];
    _account_code = body["code"];
    // The profile is optional, but a bad one fails the whole answer before the account data is
    // replaced.
    if (body.has("profile") && !_profile.take(body["profile"]))
        return _fail("Сервер вернул некорректные данные персонажа.", reply);
    const Request done = _line->end();
    _account_data = body["account"];
    const double due = _account_data["delete_at"].real();
    // Both times are the server's, so a wrong device clock does no harm: delete_at 1000 with
    // server_time 970 is due 30 seconds from now. Without server_time the difference is 0 and it
    // is due at once; -1 means no deletion.
    deletion_due = due > 0 ? Clock::now() + due - _account_data["server_time"].real(due) : -1;
    if (body.has("profile"))
        profile_updated.emit(_profile.value(), done.number);
    account_updated.emit(body["account"]);
}

// With 30 seconds left this turns true after 25.
bool auth_service::account_deleted() const {
    return deletion_due >= 0 && Clock::now() >= deletion_due - BEFORE_DELETION;
}

void auth_service::_read_support(const server_reply& reply) {
    if (reply.arrived() && reply.status == 401)
        return logout();
    const Value support = reply.body["support"];
    // The server's own message is preferred to the fixed text.
    if (!reply.good() || !support.is_record())
        return _fail(reply.body["message"].text("Нет ответа от сервера. Повторите отправку для проверки результата."),
                     reply);
    _line->end();
    support_updated.emit(support);
}
