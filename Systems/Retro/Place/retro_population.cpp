#include "Systems/Retro/Place/retro_population.h"

#include "Data/Models/adventure_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/pet_model.h"

namespace {

// Metres for a unit of the creatures' rigs, and how much larger a boss is drawn.
constexpr double RIG_UNIT = 0.0122, BOSS_RIG = 1.7;
// How much of its picture's height a boss fills.
constexpr double BOSS_BODY = 0.8;

const Value& rigs() {
    static const Value& all = game_data::parsed("creature_rigs.json")["entities"];
    return all;
}

Held<RetroActor> figure(std::string_view id, std::string key, double height,
                        Held<RetroActor> actor = make<RetroActor>()) {
    actor->actor_id = id;
    actor->sprite_key = std::move(key);
    actor->height = height;
    actor->hostile = false;
    return actor;
}

// By its kind; a few share one.
std::string sheet_of(const std::string& id, const Value& rig) {
    const std::string family = rig["boss"].boolean() || RetroActor::has_sprite("boss/" + id) ? "boss/" : "enemy/";
    return !RetroActor::has_sprite(family + id) && rig["sheet"].is_text() ? family + rig["sheet"].text() : family + id;
}

// All that it is drawn from.
std::vector<std::string> pictures_of(const std::string& key) {
    std::vector<std::string> all;
    for (const char* form : {"_walk", "", "_action"})
        for (const char* picture : {"texture", "lights"})
            if (const Value& path = RetroActor::sheets()[key + form][picture]; path.is_text())
                all.push_back(path.text());
    return all;
}

double pet_height(std::string_view pet) {
    return pet_model::definition(pet)["height"].real(pet == "white_robot" ? 1.1 : pet == "chap" ? 0.7 : 0.85);
}

}

bool RetroPopulation::has_pictures(const std::string& key) {
    if (RetroActor::has_sprite(key))
        return true;
    if (std::ranges::find(_place.missing_sprites, key) == _place.missing_sprites.end())
        _place.missing_sprites.push_back(key);
    return false;
}

RetroActor* RetroPopulation::make_enemy(std::string_view enemy, Held<RetroActor> body) {
    const std::string id(ecology_model::kind(enemy));
    Value rig = rigs()[id];
    if (rig.is_null() && RetroActor::has_sprite("boss/" + id))
        rig = Value::record(
            {{"boss", true}, {"height", _place.scenes["enemy_sprites"][id]["display_size"].real(300) / BOSS_RIG}});
    const bool boss = rig["boss"].boolean();
    const std::string key = sheet_of(id, rig);
    if (!has_pictures(key))
        return nullptr;
    double height = std::clamp(rig["height"].real(148) * RIG_UNIT * (boss ? BOSS_RIG : 1), 0.5, 7.0) * body_scale();
    if (boss)
        height = std::max(height, boss_height(id));
    // Where the laboratory's core stands, the place draws it.
    const bool bodiless = id == "uley_core" && _place.child("VizoDove");
    auto actor = figure(id, key, bodiless ? 3.2 : height, std::move(body));
    actor->hostile = true;
    actor->bodiless = bodiless;
    actor->crown = rig["kind"].view() == "quadruped" ? 0.87 : 1;
    actor->visual_lift = rig["kind"].view() == "flying" ? 1.5 : 0;
    return _place.add(std::move(actor));
}

double RetroPopulation::boss_height(std::string_view enemy) const {
    const Value pictures = _place.scenes["enemy_sprites"][enemy];
    double tallest = 0;
    for (int i = 0; i < 8; i++)
        tallest = std::max(tallest, pictures["frames"][i][3].real());
    const double scale = _place.room["actor_scale"].real(_place.outdoor ? 1.63125 : 1.65);
    return tallest * pictures["pixel_scale"].real(1) * scale * _place.mpp * BOSS_BODY;
}

double RetroPopulation::tallest_boss() const {
    double tallest = 0;
    for (const Value& patrol : _place.room["patrols"].items())
        if (patrol["boss"].boolean())
            // Some turn into another when they fall.
            for (const std::string& stage : adventure_model::shapes(patrol["enemy"].view()))
                tallest = std::max(tallest, boss_height(stage));
    return tallest;
}

RetroActor* RetroPopulation::make_pet(std::string_view pet) {
    const std::string key = "pet/" + std::string(pet);
    return has_pictures(key) ? _place.add(figure(pet, key, pet_height(pet) * body_scale())) : nullptr;
}

RetroActor* RetroPopulation::make_person(std::string_view sprite_key) {
    return RetroActor::has_sprite(sprite_key) ? _place.add(figure({}, std::string(sprite_key), 1.8)) : nullptr;
}

double RetroPopulation::body_scale() const {
    return _place.outdoor || _place.mpp >= _place.scenes["meters_per_pixel"].real(_place.mpp) ? 1 : 0.85;
}

void RetroPopulation::stand_at(std::string_view object, const Stand& stand) {
    _stands[std::string(object)] = stand;
}

RetroPopulation::Stand RetroPopulation::stand_of(const Value& object) const {
    if (const auto known = _stands.find(object["id"].view()); known != _stands.end())
        return known->second;
    const Point3 before = _place.m(object["point"]);
    Stand stand{.place = object["actor_point"].size() >= 2 ? _place.m(object["actor_point"]) : before};
    const Point way = (before - stand.place).ground();
    stand.facing = way.length() > 0.1 ? way.direction() : Point{0, 1};
    return stand;
}

std::vector<std::string> RetroPopulation::expected() const {
    std::vector<std::string> keys;
    const auto add = [&](std::string_view enemy) {
        const std::string id(ecology_model::kind(enemy));
        const std::string key = sheet_of(id, rigs()[id]);
        if (RetroActor::has_sprite(key) && std::ranges::find(keys, key) == keys.end())
            keys.push_back(key);
    };
    for (const Value& patrol : _place.room["patrols"].items())
        for (const std::string& shape : adventure_model::shapes(patrol["enemy"].view())) {
            add(shape);
            for (const Value& member : adventure_model::rules()["enemies"][shape]["targets"].items())
                add(member["id"].view());
        }
    return keys;
}

Task<> RetroPopulation::populate() {
    // Nobody walks yet while they are read.
    for (const std::string& key : expected())
        for (const std::string& picture : pictures_of(key))
            co_await _kit.read(picture);
    if (_place.make_inhabitant)
        for (const Value& patrol : _place.room["patrols"].items()) {
            co_await _kit.slice();
            if (RetroActor* enemy = make_enemy(patrol["enemy"].text(), _place.make_inhabitant())) {
                enemy->place = _place.m(patrol["home"]);
                // They begin together, however long the place takes.
                enemy->set_switched_off(true);
                _place.actors.emplace_back(enemy);
            }
        }
    for (const Value& object : _place.room["objects"].items())
        if (object["kind"].view() == "npc" || object["kind"].view() == "guide") {
            co_await _kit.slice();
            _stand_person(object);
        }
    for (const Weak<RetroActor>& actor : _place.actors)
        if (actor)
            actor->set_switched_off(false);
}

void RetroPopulation::_stand_person(const Value& object) {
    const std::string sprite = object["kind"].view() == "guide" ? object["sprite"].text() : "";
    const std::string who = sprite.empty() ? object["actor"].text() : sprite;
    if (who.empty() || !has_pictures("npc/" + who))
        return;
    // In a gang's hall some wait until it is large enough for them.
    if (_place.map_id == gang_model::rules()["hq"]["map"].view() &&
        !gang_model::npc_open(Value::record({{"gang", _place.gang}}), object["npc"].view()))
        return;
    const Stand stand = stand_of(object);
    auto person = figure(who, "npc/" + who, 1.78);
    person->place = stand.place;
    person->facing = stand.facing;
    _place.add(std::move(person));
}
