// Points into talents.
#include "Data/Models/rows.h"
#include "Data/Models/talent_model.h"
#include "Server/areas.h"

namespace {

Refusal learn(turn& now) {
    const Value node = rows::find(talent_model::data()["nodes"], "id", now.payload["talent_id"]);
    if (node.is_null() || !talent_model::can_learn(now.profile, node))
        return "talent_unavailable";
    const std::string id = node["id"].text();
    now.profile.set({"talents", id}, talent_model::rank(now.profile, id) + 1);
    return nullptr;
}

}

Commands talent_commands() {
    static const Command TABLE[] = {{"talent_learn", learn, {"talent_unavailable"}}};
    return TABLE;
}
