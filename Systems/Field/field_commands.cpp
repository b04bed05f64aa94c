#include "Systems/Field/field_commands.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Field/field_host.h"
#include "Systems/Field/field_steps.h"
#include "Systems/Field/view.h"

using Kind = request_failure::Kind;

namespace {

// Seconds between two commands, in a fight and in peace.
constexpr double SEND_INTERVAL = 0.11, CALM_INTERVAL = 0.2;
// How old a window of steps becomes before it leaves.
constexpr double WINDOW_AGE = 0.18;
constexpr double FIRE_REPEAT = 0.18;
// How often news is asked for.
constexpr double NEWS_IN_FIGHT = 0.18, NEWS = 0.3;
constexpr double AIM_CHANGE = 0.025;
// After "slow_down" the next command waits so much longer.
constexpr double PENALTY = 0.2;
// How long a key's wish may wait.
constexpr double PATIENCE = 2;
constexpr double LONGEST_WAIT = 4;
// From so many failures in a row on, the whole profile is asked for.
constexpr int MANY_FAILURES = 3;

bool is_walked(std::string_view action) {
    return action == "cordon_move" || action == "cordon_drive";
}

// Lost without harm: the next one says it again.
bool is_repeated(std::string_view action) {
    return is_walked(action) || action == "cordon_sync" || action == "cordon_fire" || action == "radio_hold";
}

const Value& field_of(const Value& profile) {
    return profile["travel"]["cordon"];
}

}

// Sending
// -----------------------------------------------------------------------------------------------------------------

void field_commands::ask(Wish wish, std::string action, Value payload) {
    _wishes[wish] = {std::move(action), std::move(payload), Clock::now()};
}

void field_commands::drop(std::initializer_list<Wish> wishes) {
    for (const Wish wish : wishes)
        _wishes[wish].reset();
}

// What a key asks for is wanted now, not whenever a lost connection returns.
void field_commands::_forget_old_wishes() {
    for (const Wish wish : {THROW, DEVICE, MEDICINE, RELOAD, RIDE, WEAPON})
        if (_wishes[wish] && Clock::now() - _wishes[wish]->asked_at > PATIENCE)
            drop({wish});
}

bool field_commands::busy() const {
    return _number != NONE || _screen.busy();
}

std::string field_commands::state() const {
    const auto told = [](bool flag) { return flag ? "true" : "false"; };
    return worded("busy=%s halted=%s pending=%d inflight=%d operation=%s", told(busy()), told(_halted),
                  _steps.waiting().size(), _steps.under_way().size(), _action);
}

void field_commands::_send(const std::string& action, Value payload) {
    _send(action, std::move(payload), _screen.travel_requested);
}

void field_commands::_send(const std::string& action, Value payload, Way& by) {
    if (payload.has("aim"))
        _sent_aim = payload["aim"].real();
    _last = payload;
    _action = action;
    _since_sent = 0;
    // A host that can't take it says so before `emit` is over.
    _number = 0;
    by.emit(action, std::move(payload));
    if (_number == 0)
        _number = _screen.asked;
}

void field_commands::send_now(const std::string& action, const Value& payload) {
    _send(action, payload);
}

void field_commands::send(const Moment& now) {
    _since_sent += now.seconds;
    _since_news += now.seconds;
    _until_fire = std::max(0.0, _until_fire - now.seconds);
    _steps.grow_older(now.seconds);
    _forget_old_wishes();
    if (busy() || _screen.host->waits())
        return;
    if (_unsure) {
        _wait = std::max(0.0, _wait - now.seconds);
        if (_wait <= 0)
            _send("cordon_sync", Value::record({{"running", now.running}}));
        return;
    }
    const bool stands = !now.riding && !now.moving;
    const bool urgent = (stands && !_steps.waiting().empty()) || (_fire_told && !now.fire);
    if (!urgent && _since_sent < (now.fire || now.in_fight ? SEND_INTERVAL : CALM_INTERVAL))
        return;
    if (_send_wish() || _send_steps(now))
        return;
    if (!target.empty()) {
        _screen.use(std::exchange(target, {}));
        return;
    }
    if (!_send_trigger(now))
        _send_news(now);
}

bool field_commands::_send_wish() {
    const auto due = std::ranges::find_if(_wishes, [](const auto& wish) { return wish.has_value(); });
    if (due == _wishes.end())
        return false;
    Request request = *std::exchange(*due, {});
    const auto wish = due - _wishes.begin();
    if (wish == THROW)
        request.payload.set("seq", _throws + 1);
    // Whoever gets on or off stops where he is.
    if (wish == RIDE)
        _steps.drop_waiting();
    const bool furnishes = request.action.starts_with("shelter_place");
    _send(request.action, std::move(request.payload),
          wish == RADIO ? _screen.radio_action_requested
          : furnishes   ? _screen.shelter_work_requested
                        : _screen.travel_requested);
    return true;
}

Value field_commands::_stance(const Moment& now) const {
    return Value::record({{"aim", now.aim}, {"direction", now.facing}, {"running", now.running}});
}

void field_commands::_add_view(Value& payload, const Moment& now) const {
    if (!now.first_person)
        return;
    payload.set("view", "3d");
    if (now.down_the_sight)
        payload.set("ads", true);
}

bool field_commands::_send_steps(const Moment& now) {
    const bool stands = !now.riding && !now.moving;
    const bool due = _steps.age() >= WINDOW_AGE || stands || !target.empty() || now.fire != _fire_told;
    if (_steps.waiting().empty() || !due)
        return false;
    _sent_seq = _seq + 1;
    Value payload = Value::record({{"seq", _sent_seq}, {"steps", _steps.send()}});
    if (now.riding) {
        _send("cordon_drive", std::move(payload));
        return true;
    }
    payload.merge(
        Value::record({{"fire", now.fire}, {"facing", now.facing}, {"aim", now.aim}, {"running", now.running}}));
    _add_view(payload, now);
    _fire_told = now.fire;
    if (now.fire)
        _screen.shot_told();
    _send("cordon_move", std::move(payload));
    return true;
}

bool field_commands::_send_trigger(const Moment& now) {
    const bool pulls = now.fire && _steps.waiting().empty() && _until_fire <= 0;
    if (!pulls && (now.fire || !_fire_told))
        return false;
    Value payload = Value::record({{"direction", now.facing}, {"held", pulls}});
    if (pulls) {
        payload.set("aim", now.aim);
        _until_fire = FIRE_REPEAT;
        _screen.shot_told();
    }
    _add_view(payload, now);
    _fire_told = pulls;
    _send("cordon_fire", std::move(payload));
    return true;
}

void field_commands::_send_news(const Moment& now) {
    if (now.running != _running) {
        _send("cordon_sync", _stance(now));
        return;
    }
    const bool turned = !std::isfinite(_sent_aim) || std::abs(now.aim - _sent_aim) > AIM_CHANGE;
    if (!_steps.waiting().empty() || now.fire || !(now.in_fight || now.lively || turned))
        return;
    if (_since_news < (now.in_fight ? NEWS_IN_FIGHT : NEWS))
        return;
    _since_news = 0;
    _send("cordon_sync", _stance(now));
}

// Answers
// -----------------------------------------------------------------------------------------------------------------

bool field_commands::is_stale(const Value& newer, const Value& stored) {
    const Value &after = newer["travel"], &before = stored["travel"];
    const bool same_map = !before.is_null() && after["map_id"] == before["map_id"];
    return same_map && (after["cordon"]["seq"].whole() < before["cordon"]["seq"].whole() ||
                        after["updated_at"].real() < before["updated_at"].real());
}

void field_commands::take(const Value& profile, bool elsewhere) {
    const Value& field = field_of(profile);
    _seq = field["seq"].whole();
    _throws = field["throw_seq"].whole();
    _running = field["running"].boolean();
    _halted = false;
    _failures = 0;
    if (elsewhere) {
        _steps.drop_all();
        _sent_seq = -1;
        target.clear();
        drop({THROW});
    } else if (_moves_under_way() && _seq >= _sent_seq) {
        _steps.confirm();
        _sent_seq = -1;
    } else if (_unsure && _moves_under_way()) {
        // Not counted so far, though the command may still turn up.
        _steps.give_back(true);
        _sent_seq = -1;
    }
    _unsure = false;
}

field_commands::End field_commands::ended(int number, const request_failure* refusal) {
    if (_number == NONE || number != (_number == 0 ? _screen.asked : _number))
        return End::not_ours;
    _number = NONE;
    const std::string action = std::exchange(_action, {});
    if (!refusal) {
        if (!_moves_under_way() || !is_walked(action))
            return End::done;
        // A parked page doesn't hear how far the server has counted, and whoever has fallen walks no more.
        if (_screen.visible_in_tree() && _screen.profile["adventure"]["encounter"]["phase"].view() != "defeat")
            std::puts(worded("Field: the server answered move %d without it (state %d); its steps are dropped",
                             _sent_seq, _seq)
                          .c_str());
        _steps.confirm();
        _sent_seq = -1;
        return End::steps_dropped;
    }
    // The shelter's plate asks for it again by itself, and no step depends on it.
    if (action.starts_with("shelter_"))
        return End::in_vain;
    const bool shown = _last["view"].view() == "3d";
    if (shown && refusal->code == "invalid_payload" && (action == "cordon_move" || action == "cordon_fire")) {
        std::puts("Field: the server refuses \"view\":\"3d\"; first person goes on without it this session");
        Value again = _last;
        again.remove("view");
        _screen.defer([this, action, again] { _send(action, again); });
        return End::no_eyes;
    }
    if (is_repeated(action) && refusal->passing())
        return _fail_softly(refusal->kind);
    _halt();
    return End::halted;
}

double field_commands::_back_off() const {
    return std::min(LONGEST_WAIT, 0.25 * std::pow(2, _failures - 1));
}

field_commands::End field_commands::_fail_softly(Kind kind) {
    const bool fired = _last["fire"].boolean() || _last["held"].boolean();
    // Nobody knows what the server heard of the trigger. Letting go of it twice does no harm.
    _fire_told = _fire_told || _last.has("fire") || _last.has("held");
    if (kind == Kind::lost) {
        _unsure = _unsure || _moves_under_way();
        _failures++;
        _wait = _back_off();
        return _failures < MANY_FAILURES ? End::done : End::in_vain;
    }
    // It never came to be walked, nor fired.
    if (_moves_under_way() && !_unsure) {
        _steps.give_back(false);
        _sent_seq = -1;
    }
    if (fired)
        _screen.shot_returned();
    _wait = std::max(_wait, PENALTY);
    if (kind == Kind::slow_down)
        _since_sent = -PENALTY;
    return End::done;
}

void field_commands::_halt() {
    _halted = true;
    _unsure = false;
    _steps.drop_all();
    _sent_seq = -1;
    target.clear();
    drop({RADIO, THROW, DEVICE, CODE, FERRY, GUIDE, FISHING, MEDICINE, RELOAD, RIDE, WEAPON});
    _failures++;
    _wait = _back_off();
}

void field_commands::recover(double seconds, bool running) {
    _since_sent += seconds;
    _wait = std::max(0.0, _wait - seconds);
    if (_wait > 0 || busy() || _screen.host->waits())
        return;
    if (_failures >= MANY_FAILURES && _screen.host->fetch_profile())
        _wait = 1;
    else
        _send("cordon_sync", Value::record({{"running", running}}));
}

void field_commands::rest(bool parked) {
    _steps.drop_waiting();
    target.clear();
    drop({THROW, MEDICINE, RELOAD, WEAPON});
    if (!parked)
        return;
    drop({RIDE});
    if (_number != NONE)
        return;
    _steps.drop_all();
    _sent_seq = -1;
    _unsure = false;
}

void field_commands::wake() {
    _sent_aim = std::numeric_limits<double>::infinity();
    _since_news = 1;
}
