/*
 * Brings the played members of a group up to the present, so that they follow their leader, fight
 * beside him and talk. Each gets a short-lived follower_moment, which first settles falls and
 * hospital, then has bot_body cut the elapsed time into beats, and ends with a warning if there is
 * cause. Within a beat he catches up, picks a hunter, bandages and walks; then the field goes on,
 * and only after that he shoots. What must outlast the call stands in bot_body's record, but the
 * times of warnings stand in the leader's state, where the followers share them.
 */
#include "Server/Social/followers.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/vision_model.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Server/Arena/duels.h"
#include "Server/Field/ways.h"
#include "Server/Social/bot_body.h"
#include "Server/Social/bots.h"
#include "Server/Social/groups.h"
#include "Server/Social/social.h"
#include "Server/Travel/whereabouts.h"

namespace {

// Seconds until he has come after somebody who went through a door or along a road.
constexpr double COMES_AFTER = 2.5;
// How long they keep him in the hospital.
constexpr double RECOVERS = 180;
// Seconds that must pass after a windup starts before he dodges it, and after an enemy's `since`
// before he fires at it.
constexpr double REACTION = 0.35;
// Room that one person takes up: added to the reach of a blow on a circle, and kept free around
// friends in the line of fire.
constexpr double BODY = 36;

bool can_be_followed(const Value& profile) {
    return field::lives(profile) && geometry::active(profile["travel"]["map_id"].view()) &&
           !shelter_model::inside(profile) && !profile["anomaly"]["inside"].boolean();
}

// Seconds between two things that one of them says.
constexpr double BETWEEN_WORDS = 5;
// So long a warning holds, of those who attack and of those who haven't noticed anybody; and how far off somebody is
// worth one.
constexpr double ATTACKED = 25, WARNED = 180, WORTH_A_WORD = 480;

// Told from the listener's side, by the angle between his aim and the way there. With an aim of 0,
// an enemy at 0.5 is ahead, at 1.5 on the right, at -1.5 on the left and at 3 behind.
const char* where_from(const Value& profile, Point there) {
    const Point way = there - geometry::position(profile);
    const double turned = wrapped(way.angle() - profile["travel"]["cordon"]["aim"].real());
    return std::abs(turned) < 0.7 ? "Впереди" : std::abs(turned) > 2.3 ? "Сзади" : turned > 0 ? "Справа" : "Слева";
}

// It hits a whole circle, not whoever stands in its way.
bool comes_down(const enemy& one) {
    return one.its->way == habit::Way::leap || one.its->way == habit::Way::lurk;
}

// One of them at one moment.
class follower_moment {
public:
    follower_moment(game& all, character& who, character& guide, int place)
        : _all(all), _who(who), _guide(guide), _body(all, who), _place(place), _side(place % 2 ? 1 : -1) {}

    void go_on(double now);

private:
    bool _comes_after(double now);
    void _beat(double now, double seconds);

    const enemy* _hunter() const;
    const enemy* _attack(double now) const;
    Point _goal(const enemy* hunter, double now) const;
    Point _beside(const enemy& hunter, double now) const;
    void _walk(const enemy* hunter, double now, double seconds);
    void _shoot(field_moment& moment, bool may);
    bool _hides_behind_friends(Point target) const;

    void _warn(double now);
    void _say(std::string words, double now);
    void _say_something(std::string_view occasion, double now);

    Point _here() const { return _body.here(); }
    Point _his() const { return geometry::position(_guide.profile); }

    game& _all;
    character& _who;
    character& _guide;
    bot_body _body;
    const int _place;
    // -1 for even places and 1 for odd ones, so that neighbours in the count take opposite sides.
    const double _side;
    std::vector<character*> _fellows;
};

void follower_moment::go_on(double now) {
    // recovers is asked first, so he gets to the hospital even while the leader can't be followed.
    // In that case live isn't called, `at` grows old, and in the end he goes back to his own day.
    if (_body.recovers(now, RECOVERS, [&] { _say_something("fell", now); }) || !can_be_followed(_guide.profile))
        return;
    if (const bool shines = vision_model::active(_guide.profile, "flashlight");
        shines != vision_model::active(_who.profile, "flashlight"))
        bots::light(_who.profile, shines, now);
    _body.live(now, [this](double then, double seconds) { _beat(then, seconds); });
    _warn(now);
}

// True as long as he is on his way to another room.
bool follower_moment::_comes_after(double now) {
    constexpr double STRAYED = 1500, NEAR = 600;
    const Value &travel = _who.profile["travel"], &his = _guide.profile["travel"];
    const std::string map = his["map_id"].text(), room = his["cordon"]["room"].text();
    const std::string from_map = travel["map_id"].text(), from_room = travel["cordon"]["room"].text();
    const bool is_there = map == from_map && room == from_room;
    if (is_there && _here().distance(_his()) < STRAYED) {
        _body.remember("due", {});
        return false;
    }
    const double due = _body.remembers("due").real();
    // The first beat apart only sets the time, later for higher places, so that they arrive one by
    // one: place 2 after 3.7 seconds.
    if (due <= 0)
        _body.remember("due", now + COMES_AFTER + 0.6 * _place);
    // In the wrong room he skips the beat while he waits; strayed in the right one, he goes on
    // walking.
    if (due <= 0 || now < due)
        return !is_there;
    // In where the other one came in, or from behind his back: on a long way past others he would bring them along.
    const Value way = rows::find(geometry::objects(room, map), "to", map == from_map ? from_room : from_map);
    const Point behind = _his() - Point{260, 0}.turned(his["cordon"]["aim"].real());
    // Without such a door, or with one 600 or more from the leader, he comes in 260 behind him.
    // Another 70 towards the leader bring him clear of the entrance.
    const Point door = to_point(way["point"], behind), in = door.distance(_his()) < NEAR ? door : behind,
                inward = (_his() - in).direction() * 70;
    whereabouts::put(_who.profile, map, room, whereabouts::free_point(in + inward, room, map), now);
    whereabouts::face(_who.profile, inward);
    // `rests` outlives the fresh start in live, and here it tells that he comes from the hospital.
    // It is cleared so that he says so only once.
    if (_body.remembers("rests").real() > 0) {
        _body.remember("rests", {});
        _say_something("back", now);
    }
    return false;
}

// --- What he does

void follower_moment::_beat(double now, double seconds) {
    if (_comes_after(now))
        return;
    company others(_all, _who);
    field_moment moment{_who.profile, _who.run, now, {}, &others};
    const Value& travel = _who.profile["travel"];
    // After a change of place the run still belongs to the old one, enemies included. So he picks
    // no hunter and doesn't walk before field::go_on has had its turn.
    const bool is_new = _who.run.map != travel["map_id"].view() || _who.run.room != travel["cordon"]["room"].view();
    _fellows = others.fellows(_who.run);
    const enemy* hunter = is_new ? nullptr : _hunter();
    const bool is_hunted = hunter,
               bandages = _body.bandages(is_hunted, now, seconds, [&] { _say_something("hurt", now); });
    if (!is_new)
        _walk(hunter, now, seconds);
    _who.run.act();
    field::go_on(moment);
    // The hunter from above isn't handed on: field::go_on has run in between, so _shoot searches
    // the enemies again.
    _shoot(moment, is_hunted && !bandages);
    field::show(moment);
    others.deliver();
}

const enemy* follower_moment::_hunter() const {
    const enemy* nearest = nullptr;
    for (const enemy& one : _who.run.enemies)
        if (one.is_there() && one.hunts() &&
            (!nearest || one.point.distance(_here()) < nearest->point.distance(_here())))
            nearest = &one;
    return nearest;
}

// What is about to hit him, once he has seen it coming. Who has lived through more misses less.
const enemy* follower_moment::_attack(double now) const {
    constexpr double NEAR = 110, SEES = 0.45, LEARNS = 0.018;
    const double sees = SEES + LEARNS * _who.profile["level"].real();
    for (const enemy& one : _who.run.enemies) {
        if (one.mood != enemy::Mood::aiming || now < one.windup_started + REACTION)
            continue;
        // Seeded with his id and the start of the windup, so each beat gives the same verdict on
        // one attack, and he gets no new try every 0.2 seconds. At level 10 he sees one coming
        // with a chance of 0.63.
        Random chance(text_hash(_who.id, static_cast<uint32_t>(one.windup_started * 10)));
        if (chance.real() > sees)
            continue;
        const Point way = one.target - one.origin, there = _here() - one.origin;
        // The spot of the attack that counts for him: the target itself for a blow on a circle,
        // else the nearest point on the line from origin to target. With a line of 300, standing
        // 200 along it and 50 aside, he is 50 away, less than NEAR, and has to move.
        const double along = comes_down(one) ? way.length() : std::clamp(there.dot(way.direction()), 0.0, way.length());
        if (there.distance(way.direction() * along) < (comes_down(one) ? one.its->reach + BODY : NEAR))
            return &one;
    }
    return nullptr;
}

Point follower_moment::_goal(const enemy* hunter, double now) const {
    constexpr double STAYS = 160, IN_VIEW = 300, ELBOWS = 60;
    if (hunter)
        return _beside(*hunter, now);
    const Point way = _here() - _his();
    const double aim = _guide.profile["travel"]["cordon"]["aim"].real();
    const bool is_in_view = way.length() < IN_VIEW && std::abs(wrapped(way.angle() - aim)) < 0.8;
    const bool is_crowded = std::ranges::any_of(_fellows, [&](const character* other) {
        return geometry::position(other->profile).distance(_here()) < ELBOWS;
    });
    // He stays put only if he is near, leaves his fellows room and isn't in the leader's view.
    // Otherwise he makes for his own place behind him.
    if (way.length() < STAYS && !is_crowded && !is_in_view)
        return _here();
    // Places fill in pairs, since _place / 2 is a whole number: 0 and 1 stand 90 to either side, 2
    // and 3 stand 155.
    return _his() - Point{70, 0}.turned(aim) + Point{1, 0}.turned(aim + PI / 2) * _side * (90 + 65 * (_place / 2));
}

// On either side of whom he goes with, never before him, and never quite still.
Point follower_moment::_beside(const enemy& hunter, double now) const {
    constexpr double BLOW = 100, TOO_NEAR = 170;
    const double reach = _body.reach();
    const Point from_it = _here() - hunter.point;
    // With a short weapon he has to close in, to 0.7 of its reach: with 80 he goes to 56 from the
    // enemy.
    if (reach > 0 && reach < BLOW)
        return hunter.point + from_it.direction() * reach * 0.7;
    if (from_it.length() < TOO_NEAR)
        return _here() + from_it.direction().turned(_side * 0.7) * 120;
    const Point ahead = Point{1, 0}.turned(_guide.profile["travel"]["cordon"]["aim"].real()), right{-ahead.y, ahead.x};
    // On the side where he is already, so that he doesn't cross before the other's eyes.
    const Point aside = (_here() - _his()).dot(right) < 0 ? -right : right;
    const double sways = 60 * std::sin(now * 1.6 + _place);
    // Unarmed he keeps 170 back instead of 30. Place 0 sways between 60 and 180 to the side, so he
    // never crosses the leader's own line.
    return _his() - ahead * (reach > 0 ? 30 : 170) + aside * (120 + 45 * _place + sways);
}

void follower_moment::_walk(const enemy* hunter, double now, double seconds) {
    constexpr double FALLS_BACK = 350, LOST = 900, STEP = 120;
    const double behind = _here().distance(_his());
    const enemy* attack = _attack(now);
    Point goal = _goal(hunter, now);
    if (attack) {
        const Point way = (attack->target - attack->origin).direction(), aside{-way.y, way.x};
        const Point off = _here() - attack->target;
        // The dodge replaces any other goal. From a circle he runs straight away from its centre;
        // from a line he steps to the side where he already is, because crossing it would lead him
        // through the shot.
        goal = _here() + (comes_down(*attack) ? off.direction() : aside * (off.dot(aside) < 0 ? -1 : 1)) * STEP;
    }
    const bool hurries = attack || hunter || _guide.profile["travel"]["cordon"]["running"].boolean();
    // Whoever went with a vehicle is caught up with.
    _body.walk(goal, hurries || behind > FALLS_BACK, seconds, behind > LOST ? 1.8 : 1);
}

bool follower_moment::_hides_behind_friends(Point target) const {
    const Point way = target - _here();
    return std::ranges::any_of(_fellows, [&](const character* friendly) {
        const Point there = geometry::position(friendly->profile) - _here();
        // Below 0 the friend is behind the shooter, beyond the full length he is behind the
        // target, and neither is in the way. With the target at 400, a friend 200 along and 20
        // aside stops the shot, as 20 is less than BODY.
        const double along = there.dot(way.direction());
        return along > 0 && along < way.length() && there.distance(way.direction() * along) < BODY;
    });
}

void follower_moment::_shoot(field_moment& moment, bool may) {
    constexpr double FARTHEST = 620;
    const enemy* target = _hunter();
    if (!target)
        return _body.lower(moment);
    const Point there = target->point;
    // The aim follows the target even while fire is withheld. Without a weapon reach is 0, and no
    // distance is below that, so he doesn't fire.
    _body.shoot(moment, there,
                may && moment.now > target->since + REACTION &&
                    there.distance(_here()) < std::min(FARTHEST, _body.reach()) && !_hides_behind_friends(there) &&
                    ways::sees(_here(), there, geometry::walls(_who.run.room, _who.run.map)));
}

// --- What he says

void follower_moment::_warn(double now) {
    const geometry::Walls& walls = geometry::walls(_who.run.room, _who.run.map);
    for (const enemy& one : _who.run.enemies) {
        // Band 3 is noted as 3 while it is unaware and as 3! once it hunts, so the first warning
        // doesn't silence the more urgent one.
        const std::string key = std::to_string(one.band) + (one.hunts() ? "!" : "");
        if (!one.is_there() || one.point.distance(_here()) > WORTH_A_WORD ||
            now < _guide.state["warned"][key].real() + (one.hunts() ? ATTACKED : WARNED) ||
            !ways::sees(_here(), one.point, walls))
            continue;
        _guide.state.set({"warned", key}, now);
        const std::string name = adventure_model::rules()["enemies"][one.group]["name"].text(one.spec["name"].text());
        return _say(std::string(where_from(_guide.profile, one.point)) + (one.hunts() ? "! " : ": ") + name +
                        (one.hunts() ? "!" : ". Пока не заметили."),
                    now);
    }
}

void follower_moment::_say(std::string words, double now) {
    if (now < _body.remembers("said").real() + BETWEEN_WORDS)
        return;
    _body.remember("said", now);
    words = _who.profile["display_name"].text() + ": «" + words + "»";
    social::notify(_all, _guide.id, "group_attack", words, _who.id);
    // The leader has been told already, and members without an account have nobody to read it.
    for (const character* other : _fellows)
        if (other->account && other != &_guide)
            social::notify(_all, other->id, "group_attack", words, _who.id);
}

void follower_moment::_say_something(std::string_view occasion, double now) {
    const Value lines = bots::shouts()[occasion];
    // The current minute is part of the choice, so within it he keeps to one line for an occasion.
    if (!lines.empty())
        _say(lines[text_hash(_who.id, static_cast<uint32_t>(now / 60)) % lines.size()].text(), now);
}

}

void followers::go_on(game& all, const character& who) {
    const std::vector<std::string> group = groups::members(all, who.id);
    if (std::ranges::none_of(group, bots::is_one))
        return;
    character* guide = groups::leader(all, group);
    int place = 0;
    // Only those who take part use up a place, so a member in a duel leaves no gap beside the
    // leader. Without a leader nobody is looked up.
    for (const std::string& id : group)
        if (character* one = guide && bots::is_one(id) && !duels::active(all, id) ? all.people.by_id(id) : nullptr)
            follower_moment(all, *one, *guide, place++).go_on(all.now());
}
