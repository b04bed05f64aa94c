#include "Systems/Networking/social_snapshot.h"

Value social_snapshot::shown(const Value& received, int64_t format) {
    Value snapshot = received;
    snapshot.remove("appearances");
    if (format != 2)
        return snapshot;
    Value players = Value::list();
    for (const Value& id : received["player_order"].items()) {
        Value player = received["players"][id.view()];
        if (!player.is_record())
            continue;
        if (player.has("appearance")) {
            player.merge(received["appearances"][player["appearance"].view()]);
            player.remove("appearance");
        }
        players.add(player);
    }
    snapshot.set("players", players);
    snapshot.remove("player_order");
    return snapshot;
}

std::string social_snapshot::id_text(const Value& id) {
    return id.is_text() ? id.text() : std::to_string(id.whole());
}
