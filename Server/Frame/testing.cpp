#include "Server/Frame/testing.h"

#include <vector>

#include "Data/Models/item_catalog.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/text.h"
#include "Server/Arena/arena.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Gangs/gangs.h"
#include "Server/Inventory/backpack.h"

namespace {

bool write(Value& profile, const Value& path, const Value& value) {
    std::vector<Step> steps;
    for (const Value& step : path.items())
        steps.push_back(step.is_text() ? Step(step.view()) : Step(step.whole()));
    return !steps.empty() && (value.is_null() ? profile.remove(Path(steps)) : profile.set(Path(steps), value));
}

bool join(game& all, const character& who, const Value& wishes) {
    if (wishes["gang"].view().empty()) {
        gangs::part(all, who.id);
        return true;
    }
    return gangs::enlist(all, who, wishes["gang"].view(), wishes["rank"].text(gang_record::lowest_rank()));
}

answer change_player(game& all, const Value& wishes) {
    const Value row =
        all.kept.row("SELECT id FROM characters WHERE name_key = ?", {text::lower(wishes["player"].view())});
    character* who = all.people.by_id(row["id"].view());
    if (!who)
        return refusal("player_not_found");
    if (wishes.has("admin_edit"))
        all.people.put_state(*who, "admin_edit", wishes["admin_edit"].boolean());
    if (wishes.has("gang") && !join(all, *who, wishes))
        return refusal("invalid_payload");
    Value profile = wishes["anew"].boolean()
                        ? starter_profile::make(who->id, who->profile["display_name"].view(), all.now())
                        : characters::present(*who, all.now());
    for (const Value& change : wishes["set"].items())
        if (!write(profile, change[0], change[1]))
            return refusal("invalid_payload");
    // Whoever was after him stays behind, as on any other way.
    const Value &there = profile["travel"], &before = who->profile["travel"];
    if ((there["map_id"] != before["map_id"] || there["cordon"]["room"] != before["cordon"]["room"]) &&
        profile["adventure"]["encounter"]["phase"].view() == "field")
        profile.set({"adventure", "encounter"}, {});
    for (const Entry& item : wishes["give"].entries()) {
        if (item_catalog::peek(item.name()).is_null())
            return refusal("invalid_payload");
        backpack::add(profile, item.name(), item.value.whole(1));
    }
    gangs::mark(all, who->id, profile);
    if (!all.people.put(*who, profile))
        return refusal("invalid_profile");
    if (wishes.has("duel") && !arena::begin(all, *who, wishes["duel"]))
        return refusal("duel_active");
    return {200, Value::record({{"profile", who->profile}})};
}

}

answer arrange(game& all, faults& troubles, const Value& wishes) {
    if (wishes.has("faults") && !troubles.set(wishes["faults"]))
        return refusal("invalid_payload");
    all.skip(wishes["skip"].real());
    return wishes.has("player") ? change_player(all, wishes) : answer();
}
