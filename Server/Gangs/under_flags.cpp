#include "Server/Gangs/under_flags.h"

#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Server/Gangs/flags.h"
#include "Server/Gangs/gang_hours.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Gangs/gangs.h"
#include "Server/Social/social.h"

namespace {

// Whoever says nothing for so long has left. It is written down anew when so much of it is over.
constexpr double SILENCE = 45, RENEWED = 20;

bool is_in_lands(const Value& profile) {
    return profile["travel"]["map_id"] == gang_model::rules()["hq"]["lands"];
}

// The territory in whose circle he stands alive; empty for none.
std::string territory_of(const Value& profile) {
    if (!is_in_lands(profile) || profile["travel"]["cordon"]["room"].view() != "yard" || profile["health"].whole() <= 0)
        return {};
    return gang_model::territory_at(geometry::position(profile))["id"].text();
}

// The holders' men there must fall first.
bool is_guarded(std::string_view territory, const field_run& run) {
    return std::ranges::any_of(run.enemies, [&](const enemy& one) {
        return one.is_there() && one.group.starts_with("gang_") &&
               gang_model::territory_at(one.home)["id"] == Value(territory);
    });
}

// Why he stands there in vain; empty when he counts.
std::string hindrance(game& all, const Value& gang, const Value& flag) {
    if (gang.is_null())
        return "Знамя поднимают только банды. Одного вас оно не слушается.";
    if (flag["owner"] == gang["id"])
        return {};
    const int64_t most = gang_record::level_row(gang)["territories"].whole();
    const Value lands = all.gangs.lands(gang["world"].view());
    const auto held = std::ranges::count_if(lands["flags"].entries(),
                                            [&](const Entry& one) { return one.value["owner"] == gang["id"]; });
    return held < most ? std::string()
                       : "Ваша банда держит столько территорий, сколько может. Следующую даст новый уровень.";
}

void alarm(game& all, std::string_view territory, Value& flag, double now) {
    const std::string by = flags::attacker(flag, now);
    if (by.empty() && flag["hold"].real() >= 100)
        flag.set("alarmed", false);
    if (by.empty() || flag["owner"].view().empty() || flag["alarmed"].boolean())
        return;
    flag.set("alarmed", true);
    gangs::tell(all, all.gangs.find(flag["owner"].view()), "gang_alert",
                gang_model::territory(territory)["name"].text() + ": под вашим знаменем чужие, банда «" +
                    all.gangs.find(by)["name"].text() + "».");
}

}

void under_flags::note(game& all, const character& who, const Value& profile, const field_run& run) {
    // Whoever was there a moment ago has just left.
    if (!is_in_lands(profile) && !is_in_lands(who.profile))
        return;
    const double now = all.now();
    // Something else is to change first: then he is noted with his next word.
    if (now >= all.gangs.rests_until(who.world))
        return;
    const std::string here = territory_of(profile);
    const Value& gang = all.gangs.find(all.gangs.of(who.id));
    Value lands = all.gangs.lands(who.world);
    for (const Value& territory : gang_model::rules()["territories"].items()) {
        const std::string id = territory["id"].text();
        Value flag = lands["flags"].has(id) ? lands["flags"][id] : flags::held_by("", now);
        const Value before = flag["there"][who.id];
        const bool is_here = id == here;
        if (!is_here && before.is_null())
            continue;
        Value noted;
        if (is_here) {
            const bool is_kept_off = flag["owner"] != gang["id"] && is_guarded(id, run);
            std::string why = hindrance(all, gang, flag);
            noted = Value::record(
                {{"gang", why.empty() ? gang["id"].text() : ""}, {"kept_off", is_kept_off}, {"until", now + SILENCE}});
            if (why.empty() && is_kept_off)
                why = "Знамя охраняют. Пока стража на ногах, оно вас не замечает.";
            if (before.is_null() && !why.empty())
                social::notify(all, who.id, "gang", why, id);
        }
        if (is_here && before["gang"] == noted["gang"] && before["kept_off"] == noted["kept_off"] &&
            before["until"].real() - now > SILENCE - RENEWED)
            continue;
        flag = flags::at(flag, now);
        if (is_here)
            flag.set({"there", who.id}, noted);
        else
            flag.remove({"there", who.id});
        alarm(all, id, flag, now);
        lands.set({"flags", id}, flag);
    }
    if (lands != all.gangs.lands(who.world))
        all.gangs.put_lands(who.world, lands);
}

void under_flags::leave(game& all, const character& who) {
    gang_hours::go_on(all, who.world);
    note(all, who, {}, who.run);
}
