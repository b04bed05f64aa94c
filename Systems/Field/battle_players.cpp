#include "Systems/Field/battle_players.h"

#include <algorithm>

#include "Data/Models/rows.h"
#include "Platform/Core/number.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"

void battle_players::update_players(const Value& players, std::string_view self) {
    std::map<std::string, Partner, std::less<>> present;
    for (const Value& player : players.items()) {
        const std::string id = player["id"].text();
        const Value& field = player["field"];
        if (id == self || field.empty() || player["map_id"].view() != _host.map_id ||
            field["room"].view() != _host.room)
            continue;
        if (auto known = _partners.extract(id); !known.empty()) {
            present.insert(std::move(known));
        } else {
            // What he fired before he was seen isn't fired again.
            Partner& partner = present[id];
            partner.shown.model = RemotePlayer::new_model();
            partner.shown.id = id;
            partner.shown.shot_id = field["shot_id"].whole();
        }
        _take(present[id], player);
    }
    for (const auto& [id, gone] : _partners)
        _host.forget_person(gone.shown.model);
    _partners = std::move(present);
}

void battle_players::_take(Partner& partner, const Value& player) {
    const Value& field = player["field"];
    if (!partner.motion.receive(field))
        return;
    RemotePlayer& shown = partner.shown;
    const int64_t before = shown.shot_id;
    shown.take(field);
    shown.shot_id = std::max(before, shown.shot_id);
    shown.aim = field["aim"].real(PI / 2);
    shown.equipment = player["equipment"];
    shown.health = player["health"].real();
    shown.max_health = player["max_health"].real(shown.health);
    shown.name = player["name"].text();
    shown.level = player["level"].whole(1);
    shown.gang_name = player["gang_name"].text();
    shown.gang_color = player["gang_color"].whole();
    shown.pvp = player["pvp"].boolean();
    if (shown.shot_id > before && shown.shot_kind != "grenade")
        _host.damage_fx->remote_shot(partner.motion.target(), shown.aim, field["weapon"], shown.shot_id,
                                     trace_of(field, shown.shot_id));
}

bool battle_players::is_battle(const ::canvas& host) {
    return host.encounter.has("coop_id") || host.room == "duel";
}

bool battle_players::is_partner(const ::canvas& host, const Value& id) {
    return !rows::find(host.encounter["coop_members"], "id", id).is_null();
}

void battle_players::update(double seconds) {
    std::vector<RemotePlayer>& all = _host.remote_players;
    if (is_battle(_host))
        all.clear();
    for (auto& [id, partner] : _partners) {
        if (!partner.motion.known())
            continue;
        partner.shown.point = partner.motion.advance(seconds);
        // He stays who he was when the fight began.
        const auto known = std::ranges::find(all, id, &RemotePlayer::id);
        if (known == all.end()) {
            all.push_back(partner.shown);
            continue;
        }
        partner.shown.model = known->model;
        *known = partner.shown;
    }
}
