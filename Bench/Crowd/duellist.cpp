#include "Bench/Crowd/duellist.h"

#include <utility>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/json.h"
#include "Server/Field/ways.h"
#include "Systems/Networking/social_service.h"

namespace {

constexpr std::string_view INPUT = "duel_input";
// Seconds. A command leaves with a frame of the game.
constexpr double BEAT = 0.103, FRAME = 1.0 / 60;
constexpr double ASKS_EVERY = 5, THROWS_EVERY = 4;
// Nearer they don't come.
constexpr double NEAR = 200;

Point place_of_other(const Value& duel) {
    for (const Value& one : duel["profile"]["duel_members"].items())
        if (one["id"] != duel["self"])
            return to_point(one["field"]["point"]);
    return {};
}

}

Duellist::Duellist(social_service& social, std::string rival, Score& score, const Random& random)
    : _social(social), _rival(std::move(rival)), _score(score), _random(random) {
    set_updating(true);
}

bool Duellist::counts(const Value& response) {
    return response["action"].view() == INPUT;
}

void Duellist::assemble() {
    _social.response.connect(this, [this](const Value& response) {
        if (response["action"].view() != _asked)
            return;
        if (counts(response))
            _score.took("duel", Clock::now() - _asked_at);
        _asked.clear();
    });
    _social.failed.connect(this, [this](const request_failure& failure) {
        // The rival hasn't answered the last challenge yet.
        if (failure.code != "too_many_invites" && failure.code != "player_busy")
            _score.fault(_asked + ": " + failure.reason() + " " + failure.message);
        if (_social.failing()["action"] == Value(_asked) && failure.kind != request_failure::Kind::lost)
            _asked.clear();
    });
}

void Duellist::update(double) {
    const double now = Clock::now();
    if (!_asked.empty() || now < _due)
        return;
    _due = now + BEAT + _random.real(0, FRAME);
    const Value seen = _social.snapshot();
    const Value& duel = seen["duel"];
    const std::string_view phase = duel["phase"].view();
    if (phase == "finished" && _ended != duel["id"].view()) {
        _ended = duel["id"].text();
        _score.won += !duel["winner"].view().empty();
    }
    if (phase == "prepare" || phase == "field")
        _fight(duel);
    else if (phase != "intro")
        _look_for_fight(seen);
}

void Duellist::_ask(std::string_view action, std::string_view target, std::string_view text) {
    _asked = action;
    _asked_at = Clock::now();
    _social.act(action, target, text);
}

void Duellist::_look_for_fight(const Value& seen) {
    const Value& invites = seen["duel_invites"];
    if (_rival.empty() && !invites.empty())
        return _ask("duel_accept", invites[0]["id"].view());
    if (_rival.empty() || Clock::now() < _challenge_due)
        return;
    _challenge_due = Clock::now() + ASKS_EVERY;
    _ask("duel_request", _rival);
}

void Duellist::_fight(const Value& duel) {
    const Value &profile = duel["profile"], &field = profile["travel"]["cordon"], &weapon = field["weapon"];
    const double now = duel["server_time"].real();
    const Point here = to_point(field["point"]), there = place_of_other(duel);
    const bool sees = ways::sees(here, there, geometry::walls("duel", "world"));
    const double aim = (there - here).angle() + _random.real(-0.3, 0.3);
    const auto send = [&](std::string_view action, const Value& payload) {
        _ask(INPUT, duel["id"].view(), json::write(Value::record({{"action", action}, {"payload", payload}})));
    };

    const bool throws =
        sees && now > _throw_due && duel["phase"].view() == "field" && profile["equipment"]["grenade"].is_record();
    const char* slot = throws ? "grenade" : "primary_weapon";
    const bool is_ready = weapon["ready_at"].real() <= now;
    if (is_ready && field["weapon_slot"].view() != slot)
        return send("cordon_weapon", Value::record({{"slot", slot}}));
    if (is_ready && throws) {
        _throw_due = now + THROWS_EVERY;
        return send("cordon_throw",
                    Value::record(
                        {{"seq", field["throw_seq"].whole() + 1}, {"angle", aim}, {"power", _random.real(0.2, 0.6)}}));
    }
    if (is_ready && weapon["rounds"].whole() == 0 && weapon["ammo"].whole() > 0 && weapon["reload_end"].real() <= now)
        return send("cordon_reload", Value::record());
    const int way = sees && here.distance(there) < NEAR
                        ? static_cast<int>(_random.whole(0, 7))
                        : geometry::facing(ways::next(here, there, "duel", "world") - here);
    send("cordon_move", Value::record({{"seq", field["seq"].whole() + 1},
                                       {"steps", Value::list({Value::list({way, BEAT, false})})},
                                       {"fire", sees && !throws},
                                       {"aim", aim},
                                       {"running", false},
                                       {"view", "3d"}}));
}
