#include "Bench/Crowd/player.h"

#include "Bench/Crowd/duellist.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Network/http_request.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"

namespace {

constexpr const char* PASSWORD = "12345678";
constexpr const char* WORLD = "oparino";
constexpr int CARTRIDGES = 500;
// Seconds.
constexpr double STEP = 0.2, FIGHTING_STEP = 0.103;
// A command leaves with a frame of the game: so nobody keeps time with others for long.
constexpr double FRAME = 1.0 / 60;
constexpr double WALKS = 9;
constexpr double STANDS = 3;
constexpr double THROWS_EVERY = 5;

// Between two bands, nine bodies in all, and hard to kill.
constexpr const char* AMONG_ENEMIES = R"([
    [["location"], "burned_ozerki"], [["travel", "map_id"], "burned_ozerki"],
    [["travel", "cordon"], {"room": "yard", "point": [2700, 2170], "seq": 0}],
    [["base_stats", "health"], 9999], [["base_stats", "armor"], 9999], [["health"], 9999]])";
// A rifle and grenades, in place of what there is to eat.
constexpr const char* ARMED = R"([
    [["level"], 10],
    [["inventory", 0], {"instance_id": "rifle", "definition_id": "sks", "condition": 100.0}],
    [["equipment", "primary_weapon"], {"instance_id": "rifle", "definition_id": "sks", "condition": 100.0}],
    [["inventory", 1], {"instance_id": "grenades", "definition_id": "rgd", "quantity": 2}],
    [["equipment", "grenade"], {"instance_id": "grenades", "definition_id": "rgd", "quantity": 2}]])";

Value cartridges(const Value& profile) {
    return rows::find(profile["inventory"], "definition_id", "ammo_rifle");
}

}

Player::Player(std::string address, int number, Pastime pastime, Score& score, Player* leader)
    : _pastime(pastime),
      _fights(pastime == Pastime::hunts),
      _address(std::move(address)),
      _name("Прохожий-" + std::to_string(number)),
      _leader(leader),
      _score(score),
      _random(static_cast<uint64_t>(number)) {
    set_updating(true);
}

void Player::assemble() {
    _auth = add<auth_service>();
    _auth->configure_server(_address);
    _auth->registration_succeeded.connect(this, [this] { _auth->login(_name, PASSWORD); });
    _auth->login_succeeded.connect(this, [this] {
        if (_auth->seat_lost)
            _score.fault("the seat was lost");
        _get_cartridges();
    });
    _auth->server_entered.connect(this, [this](const Value& profile) {
        _profile = profile;
        _least = _most = cartridges(profile)["quantity"].whole();
        _auth->set_world_polling(true);
        _ready = !_leader || _pastime == Pastime::duels;
        if (!_ready)
            _leader->_auth->social->act("invite_group", profile["id"].text());
    });
    _auth->social->changed.connect(this, [this] { _join(); });
    _auth->session_ended.connect(this, [this] { _score.fault("the login was lost"); });

    _auth->profile_updated.connect(this, [this](const Value& profile, int request) {
        if (request && request == _request)
            _end(true);
        _compare(profile);
    });
    const auto fail = [this](const request_failure& failure) {
        // So many throw away so much that the place is full: that is an answer, too.
        if (failure.code == "too_many_bags")
            return _end(true);
        _score.fault(_asked + ": " + failure.reason() + " " + failure.message);
        _end(false);
    };
    for (auto* failed : {&_auth->login_failed, &_auth->registration_failed, &_auth->servers_failed,
                         &_auth->world_action_failed, &_auth->inventory_action_failed})
        failed->connect(this, fail);
    _auth->social->response.connect(this, [this](const Value& response) {
        if (_acts && !Duellist::counts(response))
            _score.took("social", _auth->social->last_ping_ms() / 1000.0);
    });
    _auth->register_account(_name + "@example.org", _name, PASSWORD, true, true);
}

void Player::_join() {
    const Value seen = _auth->social->snapshot();
    if (_ready || !_leader)
        return;
    _ready = !seen["group"]["members"].empty();
    if (!_ready && !seen["invites"].empty() && !_auth->social->busy())
        _auth->social->act("accept_invite", seen["invites"][0]["id"].text());
}

void Player::_get_cartridges() {
    auto* request = add<HttpRequest>();
    request->done.connect(this, [this] { _auth->request_servers(WORLD); });
    Value gift = Value::record({{"player", _name}, {"give", Value::record({{"ammo_rifle", CARTRIDGES}})}});
    if (_pastime != Pastime::strolls)
        gift.set("set", json::read(_fights ? AMONG_ENEMIES : ARMED).value_or(Value()));
    request->start(_address + "/test", {}, "POST", json::write(gift));
}

// Not all in the same moment.
void Player::begin() {
    const double now = Clock::now();
    if (_pastime == Pastime::duels)
        add<Duellist>(*_auth->social, _leader ? _leader->_profile["id"].text() : "", _score, _random);
    _walk_due = now + _random.real(0, STEP);
    _stand_until = _fights ? 0 : now + _random.real(0, STANDS);
    _throw_due = now + _random.real(0, THROWS_EVERY);
    _acts = true;
}

void Player::update(double) {
    const double now = Clock::now();
    if (!_acts || !_asked.empty() || _pastime == Pastime::duels)
        return;
    if (now > _throw_due && !_fights) {
        _throw_due = now + THROWS_EVERY;
        _throw_away();
    } else if (now > _walk_due && now > _stand_until) {
        _walk_due = now + (_fights ? FIGHTING_STEP : STEP) + _random.real(0, FRAME);
        _walk();
        if (!_fights && _random.chance(STEP / WALKS))
            _stand_until = now + STANDS;
    }
}

void Player::_begin(const std::string& what) {
    _asked = what;
    _asked_at = Clock::now();
    _request++;
}

void Player::_end(bool answered) {
    if (answered)
        _score.took(_asked, Clock::now() - _asked_at);
    _asked.clear();
}

void Player::_walk() {
    if (!_auth->prepare_user_action(true))
        return;
    const Value steps = Value::list({Value::list({_random.whole(0, 7), _fights ? FIGHTING_STEP : STEP, false})});
    if (_fights && _profile["adventure"]["encounter"]["phase"].view() != "field")
        _score.peaceful++;
    _begin("walking");
    _auth->travel_action("cordon_move",
                         Value::record({{"seq", _profile["travel"]["cordon"]["seq"].whole() + 1},
                                        {"steps", steps},
                                        {"fire", _fights},
                                        {"facing", 0},
                                        {"aim", _random.real(-3, 3)},
                                        {"running", false},
                                        {"view", "3d"}}),
                         _request);
}

// One cartridge less each time: the number tells what the server remembers.
void Player::_throw_away() {
    if (!_auth->prepare_user_action())
        return;
    _begin("backpack");
    _least--;
    _auth->inventory_action("discard", cartridges(_profile)["instance_id"].text(), "1", _request);
}

void Player::_compare(const Value& profile) {
    const Value was = std::exchange(_profile, profile)["travel"], is = profile["travel"];
    if (is["cordon"]["seq"].whole() < was["cordon"]["seq"].whole() ||
        is["updated_at"].real() < was["updated_at"].real())
        _score.faults["the server forgot where they were"]++;
    const int64_t left = cartridges(profile)["quantity"].whole();
    if (left < _least || left > _most)
        _score.faults["the server forgot what they had"]++;
    _most = left;
    if (_asked != "backpack")
        _least = left;
}
