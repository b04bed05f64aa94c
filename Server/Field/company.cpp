#include "Server/Field/company.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

#include "Data/Models/adventure_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Server/Arena/duels.h"
#include "Server/Field/news.h"
#include "Server/Field/rivals.h"
#include "Server/Social/bots.h"
#include "Server/Social/groups.h"
#include "Server/Social/social.h"

namespace {

// The longest time for which a fight waits to hear where somebody is.
constexpr double WAITS = 0.25;

// The enemies as another one leaves them.
Value left_there(const field_run& run) {
    field_run left;
    static_cast<shared_room&>(left) = run;
    Value row = left.to_value();
    row.set("kind", "room");
    return row;
}

// Whoever falls still has his share of what the others end within three minutes, as long as a great boss may last.
bool has_fallen_lately(const Value& profile, const field_run& there, double now) {
    constexpr double LATELY = 180;
    const Value& fell = profile["adventure"]["death_marker"];
    return fell["map_id"].view() == there.map && fell["room"].view() == there.room && now <= fell["at"].real() + LATELY;
}

// What lies on the body was somebody else's share.
void leave_nothing(enemy& one) {
    one.corpse.clear();
    one.loot = {};
    one.searched = false;
    one.earned = 0;
}

// One of a flag's guards, as somebody else has left him. Whoever fought him, too, has his share.
void meet_as_left(field_moment& moment, enemy& one, const field_run& there) {
    const enemy* theirs = there.find(one.id);
    const double back_at = there.back[one.id].real();
    if (back_at <= moment.now) {
        one.health = theirs && theirs->alive() ? std::min(one.health, theirs->health) : one.health;
        return;
    }
    const bool fought = one.hunts();
    moment.run.back.set(one.id, back_at);
    if (theirs)
        one = *theirs;
    else
        one.died_at = moment.now - enemy::LIES;
    one.mood = enemy::Mood::dead;
    leave_nothing(one);
    if (fought && one.ended_band)
        field::gain(moment, one);
}

// What he had killed before he came lies where it fell, also when it still lives for the others.
void keep_bodies(field_run& own, std::vector<enemy> before) {
    for (enemy& body : before) {
        if (body.corpse.empty() || std::ranges::find(own.enemies, body.corpse, &enemy::corpse) != own.enemies.end())
            continue;
        while (own.find(body.id))
            body.id += "_1";
        own.enemies.push_back(std::move(body));
    }
}

bool is_living_boss(const enemy& one) {
    return one.alive() && one.spec["world_boss"].boolean();
}

// Whoever meets others while he fights a great boss goes on with it, and they with him.
void bring_boss(field_run& own, const std::vector<enemy>& before) {
    const auto his = std::ranges::find_if(before, is_living_boss);
    if (his == before.end() || !his->hunts() || std::ranges::any_of(own.enemies, is_living_boss))
        return;
    std::erase_if(own.enemies, [&](const enemy& one) { return one.id == his->id; });
    own.enemies.push_back(*his);
}

// Whoever lies there fallen or is played by the server doesn't bring a great boss back.
bool may_bring_boss(const Value& profile) {
    return profile["health"].whole() > 0 && !bots::is_one(profile["id"].view());
}

void take_over(field_moment& moment, const field_run& from) {
    field_run& own = moment.run;
    const bool was_there = own.since == from.since;
    // As when nobody else is there.
    if (own.is_asleep(moment.now))
        for (enemy& one : own.enemies)
            if (one.alive())
                one.go_home(moment.now);
    std::vector<enemy> before = std::move(own.enemies);
    static_cast<shared_room&>(own) = from;
    for (enemy& one : own.enemies) {
        if (one.alive())
            continue;
        const auto known = std::ranges::find(before, one.id, &enemy::id);
        const bool is_new = known != before.end() && known->alive(),
                   is_his = known != before.end() && known->died_at == one.died_at;
        leave_nothing(one);
        if (is_his) {
            one.corpse = known->corpse;
            one.loot = known->loot;
            one.searched = known->searched;
            one.earned = known->earned;
        }
        const bool has_share =
            moment.profile["health"].whole() > 0 || has_fallen_lately(moment.profile, own, one.died_at);
        if (is_new && was_there && one.ended_band && has_share)
            field::gain(moment, one);
    }
    if (!was_there)
        bring_boss(own, before);
    keep_bodies(own, std::move(before));
    // Men who have left their road for the others are still there for him.
    if (!was_there)
        own.settle(moment.now);
}

}

const std::vector<character*>& company::fellows(const field_run& run) {
    const std::string where = run.map + "/" + run.room;
    if (where == _where || _foe)
        return _fellows;
    // The first question of a command.
    if (_where == "?")
        _group = groups::members(_all, _who.id);
    _where = where;
    _fellows.clear();
    for (const std::string& id : _group) {
        character* other = id == _who.id || !geometry::active(run.map) ? nullptr : _all.people.by_id(id);
        if (other && other->run.map == run.map && other->run.room == run.room && other->run.since > 0 &&
            field::lives(other->profile) && !duels::active(_all, id))
            _fellows.push_back(other);
    }
    return _fellows;
}

const std::vector<character*>& company::fellows(const field_moment& moment) {
    static const std::vector<character*> nobody;
    return moment.with ? moment.with->fellows(moment.run) : nobody;
}

std::vector<character*> company::foes(const Value& profile) {
    if (_foe)
        return {_foe};
    std::vector<character*> found;
    if (!rivals::may_hurt_people(profile))
        return found;
    _all.people.each([&](character& other) {
        if (other.world == _who.world && social::is_present(_all, other) &&
            rivals::may_hurt(_all, profile, other.profile))
            found.push_back(&other);
    });
    return found;
}

std::vector<Point> company::seen(const character& other, const field_moment& moment) const {
    std::vector<Point> places = _who.sees.of(other.id, moment.run.map, moment.run.room, moment.now);
    // Nobody has told his client since the server began.
    return places.empty() ? std::vector<Point>{geometry::position(other.profile)} : places;
}

Value company::shown(const field_moment& moment) {
    if (moment.profile["adventure"]["encounter"]["phase"].view() != "field" || fellows(moment.run).empty())
        return {};
    std::vector<Value> rows;
    for (character* other : fellows(moment.run))
        rows.push_back(social::look(*other));
    return Value::list(std::move(rows));
}

void company::deliver() {
    if (_foe) {
        for (auto& [id, news] : std::exchange(_news, {}))
            _foe->run.news.add(std::move(news));
        return _then.clear();
    }
    for (auto& [id, news] : std::exchange(_news, {}))
        if (character* other = _all.people.by_id(id))
            _all.people.tell(*other, std::move(news));
    for (const auto& then : std::exchange(_then, {}))
        then(_all);
}

void company::share(field_moment& moment) {
    field_run& own = moment.run;
    const std::vector<character*> others = fellows(own);
    Value later = Value::list();
    std::optional<field_run> left;
    // Whoever was away for long comes to those who are there now.
    if (own.since <= 0 || own.is_asleep(moment.now))
        own.since = moment.now;
    const field_run* best = &own;
    for (const character* other : others)
        if (!other->run.is_asleep(moment.now) && other->run.outranks(*best))
            best = &other->run;
    for (const Value& row : own.news.items()) {
        if (row["kind"].view() != "room") {
            later.add(row);
            continue;
        }
        field_run one = field_run::from_value(row);
        if (one.map == own.map && one.room == own.room && !one.is_asleep(moment.now) && one.outranks(*best)) {
            left = std::move(one);
            best = &*left;
        }
    }
    if (best != &own)
        take_over(moment, *best);
    if (later.size() != own.news.size())
        own.news = later;
    _share_guards(moment);
    _await_boss(moment);
    if (others.empty()) {
        // From here on they are his alone, whatever becomes of theirs.
        if (std::exchange(own.version, 0) > 0)
            own.since = moment.now;
        return;
    }
    own.version++;
    const int64_t fighters =
        1 + std::ranges::count_if(others, [&](const character* other) { return !other->run.is_silent(moment.now); });
    for (enemy& one : own.enemies)
        if (one.alive() && one.spec["world_boss"].boolean() && one.fighters < fighters)
            enemies::match(one, fighters);
}

// Whoever has killed a great boss keeps it from nobody who comes to him: it is back as soon as it is for one of them.
// All else that he has killed stays dead also for those: nothing rises beside him.
void company::_await_boss(field_moment& moment) {
    field_run& own = moment.run;
    if (std::ranges::any_of(own.enemies, is_living_boss))
        return;
    bool is_back = false;
    for (const Entry& killed : Value(own.back).entries()) {
        if (!enemies::is_boss(killed.name()))
            continue;
        double at = std::numeric_limits<double>::infinity();
        if (!is_absent && may_bring_boss(moment.profile))
            at = own.boss_back(killed.name());
        // Whoever hasn't heard of it yet will be paid for it.
        for (const character* other : fellows(own))
            if (other->run.back.has(killed.name()) && !other->run.is_silent(moment.now) &&
                may_bring_boss(other->profile))
                at = std::min(at, other->run.boss_back(killed.name()));
        if (std::isfinite(at))
            own.back.set(killed.name(), at);
        is_back = is_back || at <= moment.now;
    }
    if (is_back)
        own.settle(moment.now);
}

// The guards are as his comrades have left them; those of his own gang's flag as its enemies have.
void company::_share_guards(field_moment& moment) {
    field_run& own = moment.run;
    const Value flag = gang_model::guarded_from(own.map, geometry::position(moment.profile))["id"];
    const std::string gang = _all.gangs.of(_who.id);
    if (flag.is_null() || gang.empty())
        return;
    const Value lands = _all.gangs.lands(_who.world);
    const bool is_ours = lands["flags"][flag.view()]["owner"].view() == gang;
    _all.people.each([&](const character& other) {
        const bool is_there = other.id != _who.id && other.world == _who.world && other.run.map == own.map &&
                              other.run.room == own.room && !other.run.is_asleep(moment.now) &&
                              gang_model::territory_at(geometry::position(other.profile))["id"] == flag;
        if (!is_there || (!is_ours && _all.gangs.of(other.id) != gang))
            return;
        for (enemy& one : own.enemies)
            if (one.alive() && gang_model::territory_at(one.home)["id"] == flag)
                meet_as_left(moment, one, other.run);
    });
}

void company::part(field_run& run) {
    if (run.since <= 0)
        return;
    // Whoever has been away for long comes to what he finds then: told of this, he would wake up there now.
    for (const character* other : fellows(run))
        if (!other->run.is_asleep(_all.now()))
            tell(other->id, left_there(run));
    run.since = 0;
}

void company::share_with_the_fallen(const field_moment& moment, const enemy& one) {
    const std::vector<character*>& here = fellows(moment.run);
    for (const std::string& id : _group) {
        const character* other = id == _who.id ? nullptr : _all.people.by_id(id);
        if (other && std::ranges::find(here, other) == here.end() &&
            has_fallen_lately(other->profile, moment.run, moment.now))
            tell(id, news::kill(moment.run, one));
    }
}

double company::known_until(const field_run& run, double now) {
    double until = now;
    for (const character* other : fellows(run))
        if (!other->run.is_silent(now))
            until = std::min(until, std::max(other->run.heard_at, now - WAITS));
    return until;
}
