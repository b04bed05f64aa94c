// How the session reads answers: what each kind of request listens to, and what the same status means to all of them.
#include "Data/Models/merchant_model.h"
#include "Platform/Core/text.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/client_identity.h"
#include "Systems/Networking/connection_settings.h"
#include "Systems/Networking/error_messages.h"

namespace {

constexpr size_t LONGEST_NOTICE = 600;

std::string refuse_login(std::string_view) {
    return "Сервер временно не может выполнить вход.";
}

std::string shortened(std::string_view notice) {
    return std::string(text::first(notice, LONGEST_NOTICE));
}

}

using Session = auth_service;
using Kind = request_failure::Kind;
namespace says = error_messages;

const Session::Stage Session::SERVERS = {"servers", &Session::servers_failed, &Session::_read_servers};
const Session::Stage Session::SERVER_ENTER = {"server_enter", &Session::servers_failed, &Session::_read_servers};
const Session::Stage Session::REGISTRATION = {"register", &Session::registration_failed, &Session::_read_registration};
const Session::Stage Session::RESET = {"reset", &Session::reset_failed, &Session::_read_registration};
const Session::Stage Session::ACCOUNT = {"account", &Session::account_failed, &Session::_read_account};
const Session::Stage Session::SUPPORT = {"support", &Session::support_failed, &Session::_read_support};

const Session::Stage Session::LOGIN = {"login", &Session::login_failed, &Session::_read_login, refuse_login};
const Session::Stage Session::PROFILE = {"profile", &Session::login_failed, &Session::_read_character, refuse_login};
const Session::Stage Session::REFRESH = {"refresh", &Session::world_action_failed, &Session::_read_world, says::travel};
const Session::Stage Session::TRAVEL = {"travel", &Session::world_action_failed, &Session::_read_world, says::travel};
const Session::Stage Session::TRADE = {"trade", &Session::world_action_failed, &Session::_read_world,
                                       merchant_model::error_message};
const Session::Stage Session::ADVENTURE = {"adventure", &Session::world_action_failed, &Session::_read_world,
                                           says::adventure};
const Session::Stage Session::WORKSHOP = {"workshop", &Session::world_action_failed, &Session::_read_world,
                                          says::workshop};
const Session::Stage Session::INVENTORY = {"inventory", &Session::inventory_action_failed, &Session::_read_world,
                                           says::inventory, "Сервер не смог выполнить действие."};
const Session::Stage Session::RENAME = {"rename", &Session::rename_failed, &Session::_read_world, says::rename,
                                        "Сервер не смог сохранить имя."};

void auth_service::_take(const server_reply& reply) {
    if (busy())
        _judge(reply);
    if (_line->holds() && !busy())
        _command(*_line->take_held());
}

void auth_service::_judge(const server_reply& reply) {
    const Stage& stage = *_line->now.stage;
    if (&stage == &SERVERS || &stage == &SERVER_ENTER)
        return _read_servers(reply);
    if (_is_closed_to_all(reply))
        return;
    if (!stage.refusal)
        return (this->*stage.read)(reply);
    if (!reply.arrived())
        return _fail("Сервер недоступен. Проверьте подключение и повторите попытку.", reply);
    if (_is_turned_away(reply))
        return;
    if (reply.status != 200)
        return _refuse(reply);
    if (!reply.good())
        return _fail("Сервер вернул некорректный ответ.", reply);
    (this->*stage.read)(reply);
}

// The server is stopped, or this client too old for it.
bool auth_service::_is_closed_to_all(const server_reply& reply) {
    if (reply.refused(503, "maintenance")) {
        _fail("Сервер остановлен.\n" + reply.body["message"].text("Технические работы."), reply);
        return true;
    }
    if (reply.refused(426, "client_outdated")) {
        const std::string notice = shortened(reply.body["message"].text("Вышла новая версия игры. Обновите клиент."));
        _fail(notice, reply);
        client_outdated.emit(notice);
        return true;
    }
    return false;
}

// Refusals that concern the player, not the request.
bool auth_service::_is_turned_away(const server_reply& reply) {
    const Stage* stage = _line->now.stage;
    const bool comes_in = stage == &LOGIN || stage == &PROFILE;
    if (reply.status == 401) {
        client_identity::forget_login();
        if (!comes_in)
            _expire(reply);
        else
            _fail(stage == &LOGIN ? "Неверный логин или пароль." : "Сессия истекла. Войдите снова.", reply);
        return true;
    }
    if (reply.refused(403, "player_blocked")) {
        if (stage != &LOGIN)
            client_identity::forget_login();
        const std::string otherwise = "Аккаунт заблокирован. Обжаловать: " + connection_settings::support_contact();
        _fail(shortened(reply.body["message"].text(otherwise)), reply);
        return true;
    }
    if (reply.refused(409, "server_full") && !comes_in) {
        _lose_seat(shortened(reply.body["message"].text()));
        return true;
    }
    return false;
}

void auth_service::_refuse(const server_reply& reply) {
    const Stage& stage = *_line->now.stage;
    if (reply.status == 404 && &stage == &REFRESH && _fast_poll)
        return _refresh_again();
    if (reply.status == 429) {
        if (!_is_of_field(stage) || reply.error() != "slow_down")
            return _fail("Слишком много попыток. Подождите минуту и повторите вход.", reply);
        return _fail({"Сервер просит отправлять команды реже.", Kind::slow_down, _line->now.number, reply.error()});
    }
    if (stage.failed == &auth_service::world_action_failed)
        last_world_error = reply.error();
    const bool is_explained = reply.body.is_record() || !stage.unexplained;
    _fail(is_explained ? stage.refusal(reply.error()) : stage.unexplained, reply);
}

bool auth_service::_is_of_field(const Stage& stage) {
    return &stage == &TRAVEL || &stage == &REFRESH;
}

// The login has expired while the player was in the world.
void auth_service::_expire(const server_reply& reply) {
    const Request ended = _line->now;
    const bool is_deleted = account_deleted();
    _close_session();
    session_ended.emit();
    // He has just read why, and there is nothing to log into.
    if (is_deleted)
        return;
    (this->*ended.stage->failed).emit({"Сессия истекла. Войдите снова.", Kind::refused, ended.number, reply.error()});
}

void auth_service::_fail(std::string message, const server_reply& reply) {
    const Kind kind = reply.refused(503, "maintenance") ? Kind::stopped
                      : reply.unanswered()              ? Kind::lost
                                                        : Kind::refused;
    _fail({std::move(message), kind, _line->now.number, reply.error()});
}

void auth_service::_fail_unsent(std::string message) {
    _fail({std::move(message), Kind::not_sent, _line->now.number});
}

void auth_service::_fail(request_failure failure) {
    const Request ended = _line->end();
    // The command that waited behind a refresh fails with it, and its page is told why.
    if (ended.stage == &REFRESH)
        if (const auto held = _line->take_held())
            failure = {std::move(failure.message), Kind::not_sent, held->number};
    if (_is_of_field(*ended.stage))
        last_world_failure = failure.word();
    if (ended.stage == &LOGIN || ended.stage == &PROFILE) {
        const bool is_kept = std::exchange(_restoring, false) || _token == saved_session_token();
        const std::string token = _close_session();
        if (!token.empty() && !is_kept)
            _revoke(token);
    }
    (this->*ended.stage->failed).emit(std::move(failure));
}
