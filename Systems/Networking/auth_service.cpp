#include "Systems/Networking/auth_service.h"

#include "Data/Models/pvp_model.h"
#include "Platform/Core/clock.h"
#include "Systems/Networking/background_journey.h"
#include "Systems/Networking/client_identity.h"
#include "Systems/Networking/connection_settings.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Networking/npc_introductions.h"
#include "Systems/Networking/presence_worker.h"
#include "Systems/Networking/social_service.h"

namespace {

constexpr double REFRESH_EVERY = 1;
constexpr int64_t LONGEST_FAREWELL = 4096;

Weak<auth_service> live;

}

auth_service::auth_service() : _line(add<request_line>()), _presence(std::make_unique<presence_worker>()) {
    set_updating(true);
}

auth_service::~auth_service() = default;

auth_service* auth_service::live_session() {
    return live.get();
}

void auth_service::assemble() {
    const auto connection = connection_settings::load();
    _base_url = connection.base_url;
    _configuration_error = connection.error;
    _server_locked = connection.locked;
    _line->time_limit = connection.timeout;
    _line->answered.connect(this, &auth_service::_take);

    social = add<social_service>();
    social->game_ping = [this] { return game_ping_ms(); };
    social->game_losses = [this] { return game_losses(); };
    social->field_heard = [this] { return field_heard_ms(); };
    profile_updated.connect(this, [this](const Value& profile, int) {
        social->hurry(pvp_model::state(profile)["combat_until"].real() - profile["travel"]["updated_at"].real());
    });

    auto meetings = make<npc_introductions>();
    meetings->auth = this;
    introductions = add(std::move(meetings));
    auto journey = make<background_journey>();
    journey->auth = this;
    _journey = add(std::move(journey));
    auto gang = make<gang_service>();
    gang->auth = this;
    gangs = add(std::move(gang));
}

void auth_service::enter() {
    live = this;
}

void auth_service::leave() {
    _presence->stop();
}

void auth_service::update(double) {
    _line->timing.note_frame();
    if (_line->now.waits_for_stream)
        _dispatch();
    _watch_held();
}

void auth_service::_begin(const Stage& stage, int number) {
    _line->begin(stage, number, _profile.edition());
}

// With a body it is a POST.
bool auth_service::_send(std::string_view path, std::vector<std::string> headers, const Value& body) {
    return _line->send(_base_url + std::string(path), std::move(headers), body);
}

// Whatever is on its way gets no answer any more.
void auth_service::_cut(bool keep_stream) {
    // The page learns of it once the action that took its place is on the way.
    if (const auto dropped = _line->cut(keep_stream))
        defer([this, dropped = *dropped] {
            if (_playing)
                _refuse_unsent(dropped, "Дождитесь завершения текущего действия.");
        });
}

void auth_service::_interrupt() {
    _cut();
    if (_line->now.stage == &REFRESH)
        _line->end();
    else if (busy())
        _fail("Связь прервалась. После подключения проверим состояние на сервере.", server_reply());
}

void auth_service::_start_playing() {
    _playing = true;
    social->start(_base_url, _token);
    _presence->start(_base_url, _token);
}

void auth_service::_stop_playing(bool close_presence) {
    _playing = false;
    _world_timer.stop();
    _line->stop_stream();
    social->stop();
    gangs->stop();
    introductions->stop();
    _presence->stop(close_presence);
}

// Nothing of the account is left. Gives its token.
std::string auth_service::_close_session() {
    _line->take_held();
    _cut();
    _line->end();
    _restoring = false;
    _line->timing = {};
    _stop_playing(true);
    _profile.clear();
    _account_data = _account_code = _promo_result = {};
    last_world_error.clear();
    last_world_failure.clear();
    return std::exchange(_token, {});
}

void auth_service::_revoke(std::string_view token) {
    auto* request = add<HttpRequest>();
    request->time_limit = _line->time_limit;
    request->body_limit = LONGEST_FAREWELL;
    request->done.connect(request, [request] { request->free_later(); });
    if (request->start(_base_url + "/v1/auth/logout", {bearer_header(token)}, "POST") != HttpRequest::Started::yes)
        request->free_later();
}

// Back to the lobby, still logged in.
void auth_service::_lose_seat(const std::string& reason) {
    _line->take_held();
    _line->end();
    _stop_playing(false);
    _profile.forget_revision();
    seat_lost = true;
    seat_lost_reason = reason;
    login_succeeded.emit(_profile.value());
}

void auth_service::set_world_polling(bool enabled) {
    if (!enabled)
        _world_timer.stop();
    else if (!_world_timer.running())
        _world_timer = every(REFRESH_EVERY, [this] { _tick(); });
}

void auth_service::_tick() {
    introductions->pump();
    if (!_suspended && !busy() && !_profile.value().empty() && !_line->timing.commanded_lately())
        refresh_world();
}

bool auth_service::configure_server(std::string_view address) {
    if (_server_locked || !_profile.value().empty())
        return false;
    const std::string chosen = connection_settings::normalize_server(address);
    if (!connection_settings::valid_server(chosen)) {
        login_failed.emit({"Укажите адрес локального ПК или адрес HTTPS-сервера."});
        return false;
    }
    if (busy() && chosen == _base_url)
        return false;
    // Whoever leaves a server that doesn't answer waits for it no longer, and its definitions are no news elsewhere.
    if (busy())
        _close_session();
    _profile = {};
    _base_url = chosen;
    _configuration_error.clear();
    _fast_poll = true;
    connection_settings::remember(chosen);
    return true;
}

std::string auth_service::saved_session_token() const {
    return client_identity::remembered_token(_base_url);
}

void auth_service::suspend_offline() {
    introductions->suspend();
    if (std::exchange(_suspended, true))
        return;
    _world_timer.stop();
    _interrupt();
    social->suspend_connection();
    // The phone answers for the player from now on.
    if (_journey->watching())
        _presence->stop(false);
}

void auth_service::resume_offline() {
    if (!std::exchange(_suspended, false))
        return;
    if (_playing && !_presence->active())
        _presence->start(_base_url, _token);
    retry_connection();
    social->resume_connection();
    resumed.emit();
}

void auth_service::retry_connection() {
    if (_suspended || !_playing)
        return;
    _interrupt();
    if (!_playing)
        return;
    set_world_polling(true);
    refresh_world();
}
