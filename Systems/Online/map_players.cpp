#include "Systems/Online/map_players.h"

#include <algorithm>

#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/number.h"
#include "Systems/Field/battle_players.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Networking/social_service.h"

map_players::map_players(::canvas& host, ::social_service* service) : _host(host), _service(service) {
    set_name("OnlinePlayers");
}

void map_players::assemble() {
    set_updating(true);
    if (_service)
        _service->changed.connect(this, &map_players::refresh);
    refresh();
}

map_players::Track& map_players::_track(const Value& player) {
    const std::string id = player["id"].text();
    const auto known = std::ranges::find(_tracks, id, &Track::id);
    if (known != _tracks.end())
        return *known;
    Track track;
    track.id = id;
    track.shown.model = RemotePlayer::new_model();
    track.shown.id = id;
    // What he fired before isn't fired again.
    track.shot_id = player["field"]["shot_id"].whole();
    _tracks.push_back(std::move(track));
    return _tracks.back();
}

void map_players::refresh() {
    if (!in_tree() || !_service)
        return;
    const Value snapshot = _service->snapshot();
    const Value key = Value::list({snapshot["server_time"], _service->connected(), _host.place()});
    if (key == _seen)
        return;
    _seen = key;
    for (Track& track : _tracks)
        track.present = false;
    const Value players = _service->connected() && _host.map_id != "world" ? snapshot["players"] : Value();
    for (const Value& player : players.items()) {
        if (player["map_id"].view() != _host.map_id || player["field"]["room"].view() != _host.room)
            continue;
        Track& track = _track(player);
        track.present = true;
        _take(track, player);
    }
    for (const Track& track : _tracks)
        if (!track.present)
            _host.forget_person(track.shown.model);
    std::erase_if(_tracks, [](const Track& track) { return !track.present; });
}

void map_players::_take(Track& track, const Value& player) {
    const Value& field = player["field"];
    if (track.motion.receive(field)) {
        track.person = player;
        RemotePlayer& shown = track.shown;
        shown.take(field);
        shown.equipment = player["equipment"];
        shown.name = player["name"].text();
        shown.gang_name = player["gang_name"].text();
        shown.gang_color = player["gang_color"].whole();
        shown.health = player["health"].real(1);
        shown.max_health.reset();
        if (!rows::find(_service->snapshot()["group"]["members"], "id", player["id"]).is_null())
            shown.max_health = player["max_health"].real(shown.health);
        shown.pvp = player["pvp"].boolean();
    }
    _replay_shot(track, field);
}

void map_players::_replay_shot(Track& track, const Value& field) {
    const int64_t shot = field["shot_id"].whole();
    if (shot <= track.shot_id)
        return;
    track.shot_id = shot;
    if (field["shot_kind"].view() == "grenade" || battle_players::is_battle(_host) ||
        battle_players::is_partner(_host, track.id) || !_host.damage_fx)
        return;
    const Point from = track.motion.known() ? track.motion.target() : to_point(field["point"]);
    _host.damage_fx->remote_shot(from, field["aim"].real(), field["weapon"], shot, trace_of(field, shot));
}

void map_players::update(double seconds) {
    // He went through a door: the last snapshot has others for the new room.
    if (_seen[2] != Value(_host.place()))
        refresh();
    if (battle_players::is_battle(_host))
        return;
    _host.remote_players.clear();
    for (Track& track : _tracks) {
        if (track.person["map_id"].view() != _host.map_id || track.person["field"]["room"].view() != _host.room)
            continue;
        track.shown.point = track.motion.advance(seconds);
        _host.remote_players.push_back(track.shown);
    }
}

Value map_players::looked_at(Point point, Point facing, double reach, double cone) const {
    const Track* found = nullptr;
    for (const Track& track : _tracks) {
        const Point offset = track.motion.point() - point;
        if (track.person.is_null() || offset.length() > reach || offset.length() < 1)
            continue;
        const double angle = std::abs(wrapped(offset.angle() - facing.angle()));
        if (angle > cone)
            continue;
        cone = angle;
        found = &track;
    }
    if (!found)
        return {};
    return Value::record({{"person", found->person}, {"point", to_value(found->motion.point())}});
}
