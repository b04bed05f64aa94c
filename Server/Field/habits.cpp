#include "Server/Field/habits.h"

#include <array>
#include <map>

#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/strike_model.h"

namespace {

constexpr std::array<std::pair<std::string_view, habit::Way>, 7> WAYS = {{
    {"pack", habit::Way::pack},
    {"charge", habit::Way::charge},
    {"shoot", habit::Way::shoot},
    {"strike", habit::Way::strike},
    {"lurk", habit::Way::lurk},
    {"leap", habit::Way::leap},
    {"dive", habit::Way::dive},
}};

using Habits = std::map<std::string, habit, std::less<>>;

habit read(const Value& row) {
    habit its;
    for (const auto& [name, way] : WAYS)
        if (row["way"].view() == name)
            its.way = way;
    its.kind = row["kind"].text("bite");
    its.motion = row["motion"].text();
    const auto take = [&](const char* key, double& number) { number = row[key].real(number); };
    take("speed", its.speed);
    its.rush = its.speed;
    take("rush", its.rush);
    its.sees_by_day = row["sees"][0].real(its.sees_by_day);
    its.sees_at_night = row["sees"][1].real(its.sees_at_night);
    its.hears_steps = row["hears"][0].real(its.hears_steps);
    its.hears_running = row["hears"][1].real(its.hears_running);
    its.near = row["keeps"][0].real(its.near);
    its.far = row["keeps"][1].real(its.near);
    if (!row["windups"].empty())
        its.windups.clear();
    for (const Value& windup : row["windups"].items())
        its.windups.push_back(windup.real());
    take("reach", its.reach);
    take("arc", its.arc);
    take("contact", its.contact);
    take("hits", its.hits);
    its.weak_hits = its.hits;
    take("weak_hits", its.weak_hits);
    take("weak_from", its.weak_from);
    take("again", its.again);
    its.pause = row["pause"][0].real(its.pause);
    its.longest_pause = row["pause"][1].real(its.pause);
    its.row = row["row"].whole(1);
    its.rest = its.longest_pause;
    take("rest", its.rest);
    take("calls", its.calls);
    take("leads", its.leads);
    take("flees", its.flees);
    take("guarded", its.guarded);
    take("open", its.open);
    return its;
}

Habits read_all() {
    Habits all;
    for (const Entry& row : game_data::parsed("enemy_behaviors.json")["archetypes"].entries())
        all[std::string(row.name())] = read(row.value);
    return all;
}

}

const habit& habits::of(const Value& enemy) {
    static game_data::Prepared<Habits> prepared(read_all);
    static const habit usual;
    const Value& kinds = game_data::parsed("enemy_behaviors.json")["enemies"];
    const std::string_view own = enemy["habit"].view();
    const std::string_view name = own.empty() ? kinds[ecology_model::kind(enemy["id"].view())].view() : own;
    const auto found = prepared.get().find(name);
    return found == prepared.get().end() ? usual : found->second;
}

double habits::hit_radius(const Value& enemy) {
    const Value& all = game_data::parsed("enemy_behaviors.json")["hit_radius"];
    return all[ecology_model::kind(enemy["id"].view())].real(strike_model::Target().radius);
}
