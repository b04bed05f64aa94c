#include "Server/Field/news.h"

#include <algorithm>
#include <utility>

#include "Data/Models/adventure_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Server/Field/company.h"
#include "Server/Field/crosses.h"
#include "Server/Field/rivals.h"
#include "Server/Field/weapons.h"
#include "Server/Social/social.h"

namespace {

void take_blow(field_moment& moment, const Value& row) {
    // Steps that his client told of since may have led him out of its way.
    constexpr double DODGED = 40;
    const double at = row["at"].real();
    const enemy* one = moment.run.find(row["by"].view());
    if (!one || moment.run.way.at(at).distance(to_point(row["point"])) > DODGED)
        return;
    Random chance = moment.chance(one->id, static_cast<int64_t>(at * 10));
    field::strike(moment, *one, row["hits"].real(), chance);
}

void take_hit(field_moment& moment, const Value& row) {
    const double share =
        row.has("thrown") ? field::reached(moment, row["thrown"], moment.run.way.at(row["at"].real())) : 1;
    const int64_t damage = rounded(row["damage"].real() * share);
    if (damage > 0)
        rivals::suffer(moment, row, damage);
}

void take_cross(field_moment& moment, const Value& row) {
    crosses::find(moment, row["cross"]);
}

// Whoever wakes up in a hospital learns that it was worth it.
void tell_of_his_share(field_moment& moment, const enemy& one) {
    const Value& name = adventure_model::rules()["enemies"][one.group]["name"];
    const std::string told = worded("Товарищи довели бой до конца: %s.%s", name.text(one.spec["name"].text()),
                                    one.corpse.empty() ? "" : " Ваша доля лежит там ещё две минуты.");
    moment.with->afterwards(
        [told, id = moment.profile["id"].text()](game& all) { social::notify(all, id, "group", told, id); });
}

void take_kill(field_moment& moment, const Value& row) {
    field_run there;
    there.map = row["map"].text();
    there.room = row["room"].text();
    there.paid = moment.run.paid_in(there.map, there.room);
    enemy one = enemies::from_value(row["body"]);
    if (!enemies::complete(one))
        return;
    enemy* here = there.map == moment.run.map && there.room == moment.run.room ? moment.run.find(one.id) : nullptr;
    // He is back already.
    if (here)
        return field::gain(moment, *here);
    there.back.set(one.id, row["back"]);
    there.enemies.push_back(std::move(one));
    field_moment then{moment.profile, there, moment.now, {}, moment.with};
    field::gain(then, there.enemies.front());
    moment.run.leave_body(there, there.enemies.front());
    tell_of_his_share(moment, there.enemies.front());
}

struct Kind {
    std::string_view name;
    void (*take)(field_moment& moment, const Value& row);
    // The others wait until he is in the field again.
    bool anywhere = false;
};
constexpr Kind KINDS[] = {
    {"blow", take_blow}, {"hit", take_hit}, {"cross", take_cross, true}, {"kill", take_kill, true}};

}

Value news::blow(const enemy& one, double hits, Point there, double at) {
    return Value::record({{"kind", "blow"}, {"by", one.id}, {"hits", hits}, {"point", to_value(there)}, {"at", at}});
}

Value news::hit(const Value& attacker, int64_t damage, double at) {
    return Value::record(
        {{"kind", "hit"}, {"by", attacker["id"]}, {"name", attacker["display_name"]}, {"damage", damage}, {"at", at}});
}

Value news::blast(const Value& attacker, int64_t damage, const Value& thrown) {
    Value row = hit(attacker, damage, thrown["detonate_at"].real());
    row.set("thrown", thrown);
    return row;
}

Value news::cross(const Value& cross) {
    return Value::record({{"kind", "cross"}, {"cross", cross}});
}

Value news::kill(const field_run& there, const enemy& one) {
    return Value::record({{"kind", "kill"},
                          {"map", there.map},
                          {"room", there.room},
                          {"back", there.back[one.id]},
                          {"body", enemies::to_value(one)}});
}

void news::take(field_moment& moment) {
    if (moment.run.news.empty())
        return;
    const bool is_there = field::lives(moment.profile);
    const Value waiting = std::exchange(moment.run.news, Value::list());
    for (const Value& row : waiting.items()) {
        const auto kind = std::ranges::find(KINDS, row["kind"].view(), &Kind::name);
        if (kind != std::end(KINDS) && (is_there || kind->anywhere))
            kind->take(moment, row);
        else if (!is_there)
            moment.run.news.add(row);
    }
}
