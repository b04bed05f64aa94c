// First talks: from then on an NPC remembers the character.
#include "Data/Models/campaign_model.h"
#include "Data/Models/reputation_model.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

// Reported beside other commands and maybe more than once.
Refusal npc_meet(turn& now) {
    const std::string npc = now.payload["npc_id"].text();
    if (!campaign_model::data()["npcs"].has(npc))
        return "not_available";
    if (reputation_model::met(now.profile, npc))
        return nullptr;
    if (!now.profile.has("reputation"))
        now.profile.set("reputation", Value::record({{"schema", 1}, {"npcs", Value::record()}}));
    now.profile.set({"reputation", "npcs", npc},
                    Value::record({{"met", true}, {"trade_points", 0}, {"met_at", now.now}}));
    deeds::report(now.profile, {deed::Kind::talked, npc}, now.now);
    return nullptr;
}

}

Commands meeting_commands() {
    static const Command TABLE[] = {
        {"npc_meet", npc_meet, {"not_available"}, Command::During::anything},
    };
    return TABLE;
}
