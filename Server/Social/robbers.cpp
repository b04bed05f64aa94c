#include "Server/Social/robbers.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "Data/Models/geometry.h"
#include "Data/Models/pvp_model.h"
#include "Platform/Core/hash.h"
#include "Server/Arena/duels.h"
#include "Server/Field/rivals.h"
#include "Server/Field/ways.h"
#include "Server/Social/bot_body.h"
#include "Server/Social/bots.h"
#include "Server/Social/social.h"

namespace {

// How near one comes to them unmolested, and from where on they give up.
constexpr double SIGHT = 560, LOST = 1200;
// Seconds between the first word and the first shot, and until they go for the same man again.
constexpr double WARNS = 2.5, SPARES = 240;
constexpr double RECOVERS = 900;
constexpr std::string_view SPARED = "spared";

class robber {
public:
    robber(game& all, character& who, const character& prey) : _all(all), _who(who), _prey(prey), _body(all, who) {}

    void go_on(double now);

private:
    bool _sees() const;
    void _beat(double now, double seconds);
    Point _goal(double now) const;
    void _call(std::string_view occasion) const;
    void _let_go(double now);

    Point _his() const { return geometry::position(_prey.profile); }

    game& _all;
    character& _who;
    const character& _prey;
    bot_body _body;
};

bool robber::_sees() const {
    const Value& travel = _prey.profile["travel"];
    return ways::sees(_body.here(), _his(), geometry::walls(travel["cordon"]["room"].view(), travel["map_id"].view()));
}

void robber::go_on(double now) {
    if (_body.recovers(now, RECOVERS, [&] { _call("lost"); })) {
        // What he had on him is the other's for a while; then he has it again.
        if (!_who.profile["pvp"].has("death"))
            _all.kept.change("DELETE FROM crosses WHERE victim = ?", {_who.id});
        return;
    }
    const bool is_out = bot_body::is_out(_who, now), may = rivals::may_hurt(_all, _who.profile, _prey.profile);
    if (is_out && _body.remembers("prey").view() != _prey.id)
        return;
    const double away = _body.here().distance(_his());
    if (is_out && (!may || away > LOST))
        return _let_go(now);
    if (!is_out && (!may || away > SIGHT || now < _who.state[SPARED].real() || !_sees()))
        return;
    _body.live(now, [this](double then, double seconds) { _beat(then, seconds); });
    if (is_out)
        return;
    _body.remember("prey", _prey.id);
    _body.remember("since", now);
    _call("robs");
}

// Back to his own day.
void robber::_let_go(double now) {
    if (_prey.profile["health"].whole() <= 0)
        _call("won");
    _who.state.set("out", {});
    _who.state.set(SPARED, now + SPARES);
}

void robber::_beat(double now, double seconds) {
    company others(_all, _who);
    field_moment moment{_who.profile, _who.run, now, {}, &others};
    const bool bandages = _body.bandages(true, now, seconds, [] {});
    _body.walk(_goal(now), true, seconds);
    // The beasts that a player meets are his own: none of them is there for anybody else.
    field::follow(moment);
    _who.run.enemies.clear();
    _who.run.act();
    field::go_on(moment);
    _who.run.enemies.clear();
    const double since = _body.remembers("since").real();
    _body.shoot(
        moment, _his(),
        !bandages && since > 0 && now > since + WARNS && _body.here().distance(_his()) < _body.reach() && _sees());
    field::show(moment);
    others.deliver();
}

// Round him, not too near; away while he has to bandage himself.
Point robber::_goal(double now) const {
    constexpr double NEAR = 300, HIDES = 560, TURNS = 2.2;
    const double reach = _body.reach();
    const double wanted = _body.remembers("bandaged").real() > now ? HIDES : std::min(NEAR, reach * 0.7);
    const double side = std::sin(now / TURNS + text_hash(_who.id) % 7) > 0 ? 0.5 : -0.5;
    return _his() + (_body.here() - _his()).direction().turned(side) * wanted;
}

void robber::_call(std::string_view occasion) const {
    const Value lines = bots::shouts()[occasion];
    const std::string words = lines.empty() ? "" : lines[text_hash(_who.id) % lines.size()].text();
    social::notify(_all, _prey.id, "pvp_attack", _who.profile["display_name"].text() + ": «" + words + "»", _who.id);
}

}

void robbers::go_on(game& all, const character& who) {
    if (!who.account || !pvp_model::state(who.profile)["enabled"].boolean())
        return;
    const double now = all.now();
    for (const std::string& id : bots::robbers(who.world))
        if (character* one = all.people.by_id(id);
            one && one->profile["travel"]["map_id"] == who.profile["travel"]["map_id"] && !duels::active(all, id))
            robber(all, *one, who).go_on(now);
}
