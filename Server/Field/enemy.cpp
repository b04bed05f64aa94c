#include "Server/Field/enemy.h"

#include "Data/Models/adventure_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"
#include "Server/Field/kept.h"
#include "Server/Field/packed.h"

namespace {

// What each further fighter adds to a great boss's health.
constexpr double EACH_FURTHER = 0.75;

// All that is kept, in one list for both ways. It is written in this order and without names, since it is written all
// the time: what is new stands last.
constexpr auto each_field = [](auto& one, const auto& each) {
    // Its place in what was written earlier.
    double unused = 0;
    each("id", one.id);
    each("band", one.band);
    each("group", one.group);
    each("member", one.member);
    each("point", one.point);
    each("home", one.home);
    each("direction", one.direction);
    each("moving", one.moving);
    each("health", one.health);
    each("mood", one.mood);
    each("since", one.since);
    each("until", one.until);
    each("goal", one.goal);
    each("side", one.side);
    each("notice", one.notice);
    each("origin", one.origin);
    each("target", one.target);
    each("windup_started", one.windup_started);
    each("windup_end", one.windup_end);
    each("attacks", one.attacks);
    each("done", one.done);
    each("struck", one.struck);
    each("again_at", unused);
    each("watched_since", one.watched_since);
    each("died_at", one.died_at);
    each("corpse", one.corpse);
    each("loot", one.loot);
    each("earned", one.earned);
    each("prey", one.prey);
    each("ended_band", one.ended_band);
    each("fighters", one.fighters);
    each("searched", one.searched);
};
static_assert(packed::order<enemy>(each_field, 32) == 5248387317069801169u,
              "Worlds hold these fields by their place alone: what is new stands last.");

}

void enemy::go_home(double now) {
    // Whoever comes next may come alone.
    if (fighters > 1)
        enemies::match(*this, 1);
    point = goal = home;
    notice = 0;
    health = spec["health"].whole();
    windup_end = std::min(windup_end, now);
    feel(Mood::calm, now, 1);
}

bool enemies::is_boss(std::string_view id) {
    return adventure_model::rules()["enemies"][ecology_model::kind(id)]["world_boss"].boolean();
}

std::vector<Value> enemies::members(std::string_view enemy) {
    const Value group = adventure_model::rules()["enemies"][enemy];
    if (group["targets"].empty())
        return {group};
    std::vector<Value> found;
    for (const Value& row : group["targets"].items()) {
        Value member = group;
        member.remove("targets");
        member.remove("merge");
        member.merge(row);
        found.push_back(member);
    }
    return found;
}

Value enemies::to_value(const enemy& one) {
    std::vector<Value> row;
    row.reserve(32);
    each_field(one, [&](const char*, const auto& field) { row.push_back(kept::written(field)); });
    return Value::list(std::move(row));
}

enemy enemies::from_value(const Value& row) {
    enemy one;
    size_t place = 0;
    // Older ones have names.
    each_field(one, [&](const char* key, auto& field) {
        if (row.is_record() ? row.has(key) : place < row.size())
            kept::read(row.is_record() ? row[key] : row[place], field);
        place++;
    });
    return one;
}

void enemies::pack(const enemy& one, std::string& bytes) {
    packed::write(one, each_field, bytes);
}

enemy enemies::unpack(std::string_view& bytes) {
    enemy one;
    packed::read(bytes, each_field, one);
    return one;
}

bool enemies::complete(enemy& one) {
    const std::vector<Value> all = members(one.group);
    if (one.member < 0 || one.member >= std::ssize(all) || all[static_cast<size_t>(one.member)].is_null())
        return false;
    one.spec = all[static_cast<size_t>(one.member)];
    one.its = &habits::of(one.spec);
    one.hit_radius = habits::hit_radius(one.spec);
    one.spec.set("id", one.id);
    if (one.fighters > 1)
        one.spec.set("health", rounded(one.spec["health"].real() * (1 + EACH_FURTHER * (one.fighters - 1))));
    return true;
}

void enemies::match(enemy& one, int64_t fighters) {
    const int64_t before = one.spec["health"].whole();
    one.fighters = fighters;
    complete(one);
    one.health += one.spec["health"].whole() - before;
}
