#include "Server/Field/news.h"

#include <algorithm>
#include <utility>

#include "Data/Models/character_stats.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"
#include "Server/Field/crosses.h"
#include "Server/Field/rivals.h"
#include "Server/Field/weapons.h"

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

struct Kind {
    std::string_view name;
    void (*take)(field_moment& moment, const Value& row);
};
constexpr Kind KINDS[] = {{"blow", take_blow}, {"hit", take_hit}, {"cross", take_cross}};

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

void news::take(field_moment& moment) {
    if (moment.run.news.empty())
        return;
    const Value waiting = std::exchange(moment.run.news, Value::list());
    for (const Value& row : waiting.items())
        for (const Kind& kind : KINDS)
            if (kind.name == row["kind"].view())
                kind.take(moment, row);
}
