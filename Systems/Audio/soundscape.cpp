#include "Systems/Audio/soundscape.h"

#include <algorithm>
#include <array>
#include <limits>
#include <map>

#include "Data/Models/adventure_model.h"
#include "Data/Models/creature_rig.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/terrain_model.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Audio/game_audio.h"

namespace {

// Seconds after which a profile says nothing certain about who moves.
constexpr double STALE = 6;
constexpr double NEVER = -std::numeric_limits<double>::infinity();
constexpr double REFRESH = 0.15;

constexpr std::array<std::string_view, 7> COMBAT = {"warning", "initiative", "player_roll", "enemy_roll",
                                                    "player",  "enemy",      "field"};

using Table = std::map<std::string_view, std::string_view>;

std::string_view look_up(const Table& table, std::string_view key, std::string_view otherwise) {
    const auto found = table.find(key);
    return found == table.end() ? otherwise : found->second;
}

const Table BACKGROUND = {{"village", "amb_village"},
                          {"forest", "amb_forest"},
                          {"swamp", "amb_swamp"},
                          {"industrial", "amb_industrial"},
                          {"ruins", "amb_ruins"}};

const Table SURFACES = {{"swamp", "wet"},   {"water", "wet"},   {"forest", "forest"}, {"field", "dirt"},
                        {"ground", "dirt"}, {"road", "gravel"}, {"village", "grass"}};

Point position(const Value& record) {
    return {record["position"][0].real(), record["position"][1].real()};
}

double now(const Value& profile) {
    return profile["travel"]["updated_at"].real();
}

bool burns_near(const Value& profile) {
    const double radius = workshop_model::data()["camp"]["radius"].real();
    return std::ranges::any_of(profile["workshop"]["camps"].items(), [&](const Value& camp) {
        return camp["phase"].view() == "burning" && camp["burn_end"].real() > now(profile) &&
               position(camp).distance(position(profile["travel"])) <= radius;
    });
}

std::string_view work(const Value& profile) {
    const double time = now(profile);
    const Value &well = profile["workshop"]["well_job"], &radio = profile["radio"]["job"],
                &craft = profile["workshop"]["job"];
    if (well.is_record() && time < well["end"].real() && time < well["hold_until"].real())
        return "water_fill";
    if (radio.is_record() && time < radio["hold_until"].real())
        return "craft_work";
    if (craft.is_record() && craft["phase"].view() == "working" && time < craft["hold_until"].real())
        return "craft_work";
    return "";
}

}

const Value& soundscape::encounter(const Value& profile) {
    static const Value none;
    const Value& running = profile["adventure"]["encounter"];
    return running.is_record() ? running : none;
}

bool soundscape::in_combat(const Value& profile) {
    return std::ranges::find(COMBAT, encounter(profile)["phase"].view()) != COMBAT.end();
}

std::string soundscape::place(const Value& profile) {
    const Value& travel = profile["travel"];
    const std::string map = travel["map_id"].text(), room = travel["cordon"]["room"].text();
    const auto has = [&map](std::string_view part) { return map.find(part) != std::string::npos; };
    if (map.empty())
        return "";
    if (room.starts_with("underground_") || room.find("_floor_") != std::string::npos)
        return "underground";
    const Value& definition = travel_model::map_definition(map);
    if (definition["biome"].view() == "swamp")
        return "swamp";
    if (has("military") || has("factory"))
        return "industrial";
    if (definition["peaceful"].boolean())
        return definition["ambience"].text("village");
    if (map != "world")
        return definition["biome"].text("ruins");
    return terrain_model::at(position(travel))["terrain_type"].text("ground");
}

std::string soundscape::music_key(const Value& profile) {
    if (profile["health"].real() <= 0)
        return "";
    if (in_combat(profile))
        return "combat_music";
    return profile["travel"]["map_id"].view() == "world" ? "world_travel_music" : "";
}

std::string soundscape::surface(const Value& profile) {
    const std::string where = place(profile);
    if (where == "village" && encounter(profile)["phase"].view() == "search")
        return "wood";
    return std::string(look_up(SURFACES, where, "concrete"));
}

bool soundscape::moving(const Value& profile) {
    const Value& journey = profile["travel"]["journey"];
    const std::string_view mode = journey["mode"].view();
    return profile["health"].real() > 0 && (mode == "walk" || mode == "run") && journey["rest_goal"].real() <= 0 &&
           encounter(profile).is_null();
}

bool soundscape::driving(const Value& profile) {
    const Value& travel = profile["travel"];
    // A journey stops for whoever comes; in the field he drives on.
    const bool travels = travel["journey"]["mode"].view() == "drive" && encounter(profile).is_null();
    return profile["health"].real() > 0 && (travels || travel["cordon"]["riding"].boolean()) &&
           transport_model::fuel(profile) > 0;
}

soundscape::soundscape(game_audio* audio) : _audio(audio), _received_at(NEVER) {
    for (loop_layer** layer : {&_ambience, &_camp, &_threat, &_work, &_engine})
        *layer = add<loop_layer>("Ambience");
    set_updating(true);
}

void soundscape::_select(loop_layer& layer, std::string_view key, double level, double seconds) {
    layer.select(key, _audio->stream(key), level, seconds);
}

void soundscape::observe(const Value& profile) {
    const bool goes_on = moving(profile) && moving(_profile) &&
                         profile["travel"]["journey"]["mode"] == _profile["travel"]["journey"]["mode"];
    if (!goes_on)
        _step_in = 0;
    if (encounter(profile)["phase"].view() != "search")
        _search_in = 0;
    _profile = _present = profile;
    _refresh_in = 0;
    _received_at = Clock::now();
    _choose(profile);
}

void soundscape::_choose(const Value& profile) {
    const bool active = profile["health"].real() > 0 && profile.has("travel");
    const bool peaceful = active && !in_combat(profile);
    const bool engine = driving(profile) && transport_model::needs_fuel(transport_model::rules(profile));
    _select(*_engine, engine ? "kometa_drive" : "", -16, 0.22);
    _choose_ambience(profile, active);
    const bool fire = peaceful && profile["travel"]["map_id"].view() == "world" && burns_near(profile);
    _select(*_camp, fire ? "camp_fire" : "", -11);
    _choose_threat(profile);
    _select(*_work, peaceful ? work(profile) : "", -13, 0.15);
}

void soundscape::_choose_ambience(const Value& profile, bool active) {
    const std::string where = active ? place(profile) : "";
    const std::string visited = _audio->npc_ambience();
    const bool fights = in_combat(profile), visits = active && !fights && !visited.empty();
    _night = world_clock::night(now(profile));
    std::string_view key = look_up(BACKGROUND, where, "amb_wind");
    if (profile["travel"]["map_id"].view() == "world")
        key = "amb_sector";
    if (_night)
        key = "amb_night";
    if (where == "underground")
        key = "amb_underground";
    if (visits)
        key = visited;
    if (!active)
        key = "";
    _select(*_ambience, key, fights ? -24 : visits ? -23 : -16);
}

void soundscape::_choose_threat(const Value& profile) {
    const bool drone = in_combat(profile) && creature_rig::flies(adventure_model::enemy(profile)["id"].text());
    _select(*_threat, drone ? "drone_rotor" : "", -19, 0.65);
    const bool winds_up = encounter(profile)["field"]["windup_end"].real() > 0;
    for (Player* player : _threat->players())
        player->set_pitch(winds_up ? 1.28 : 1);
}

void soundscape::update(double seconds) {
    if (_paused || _profile.is_null())
        return;
    const double since = Clock::now() - _received_at;
    if (since > STALE) {
        _engine->clear();
        return;
    }
    _carry_on(seconds, since);
    _step(seconds);
    _rummage(seconds);
}

// Night falls, and a walk ends, without a word from the server.
void soundscape::_carry_on(double seconds, double since) {
    _refresh_in -= seconds;
    if (_refresh_in > 0)
        return;
    _refresh_in = REFRESH;
    const double moment = now(_profile) + since;
    _present = _profile["travel"]["journey"].is_record() ? travel_model::motion_preview(_profile, moment) : _profile;
    if (world_clock::night(moment) != _night) {
        Value then = _profile;
        then.set({"travel", "updated_at"}, moment);
        _choose(then);
    }
}

void soundscape::_step(double seconds) {
    if (!moving(_present))
        return;
    _step_in -= seconds;
    if (_step_in > 0)
        return;
    // Five sounds, never the same twice running.
    const int64_t other = _random.whole(0, 3);
    _last_step = other >= _last_step ? other + 1 : other;
    const bool runs = _present["travel"]["journey"]["mode"].view() == "run";
    _audio->play(worded("step_%s_%d", surface(_present), _last_step), runs ? -13 : -17, _random.real(0.97, 1.03));
    _step_in = (runs ? 0.32 : 0.57) * _random.real(0.94, 1.06);
}

void soundscape::_rummage(double seconds) {
    const Value& search = encounter(_profile);
    if (search["phase"].view() != "search" || search["search_end"].real(search["deadline"].real()) <= now(_profile))
        return;
    _search_in -= seconds;
    if (_search_in > 0)
        return;
    _audio->play(worded("search_%d", _random.whole(0, 2)), -20, _random.real(0.95, 1.05));
    _search_in = _random.real(1.1, 2.1);
}

void soundscape::suspend(bool suspended) {
    _paused = suspended;
    for (loop_layer* layer : {_ambience, _camp, _threat, _work, _engine})
        layer->suspend(suspended);
    if (!suspended)
        _received_at = NEVER;
}

void soundscape::clear() {
    _profile = _present = {};
    _step_in = _search_in = 0;
    for (loop_layer* layer : {_ambience, _camp, _threat, _work, _engine})
        layer->clear();
}
