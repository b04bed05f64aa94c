// What the audio service does for the field: shots, blasts and reloads as the place makes them sound.
#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Systems/Audio/field_acoustics.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Audio/ringing_ears.h"

namespace {

// Never in one ear alone; right beside the head it is heard by both.
constexpr double WIDEST = 0.8, HEAD = 16;
// So near, who warns of his blow is heard over the fight.
constexpr double NEAR = 400;
constexpr double SIDE = 900;
constexpr double FARTHEST_SIDE = 0.9;

double side(Point seen) {
    return std::clamp(seen.x / SIDE, -FARTHEST_SIDE, FARTHEST_SIDE);
}

}

void game_audio::face(Point ahead) {
    if (ahead.square() > 0)
        _ahead = ahead.direction();
}

Point game_audio::_seen(Point offset) const {
    return {_ahead.cross(offset), -_ahead.dot(offset)};
}

void game_audio::play_spatial(std::string_view key, Point offset, double level, double pitch, std::string_view bus,
                              double range, double steepness) {
    const double distance = offset.length(), near = std::min(NEAR, range / 2);
    const double share = 1 - std::max(0.0, distance - near) / (range - near);
    if (share > 0)
        _play_at(key, WIDEST * _seen(offset).x / std::max(distance, HEAD), level + 20 * steepness * std::log10(share),
                 pitch, bus);
}

int game_audio::_shot_variants(const std::string& family) const {
    int count = 0;
    while (_paths.has(worded("weapon67_%s_%d", family, count)))
        count++;
    return std::max(1, count);
}

void game_audio::field_shot(const Value& weapon, const Value& environment, Point offset) {
    const std::string family = field_acoustics::family(weapon);
    const auto& place = field_acoustics::profile(environment.boolean() ? "room" : environment.view());
    const double distance = offset.length();
    if (family == "melee" || family == "grenade" || distance > place.range)
        return;
    const int count = _shot_variants(family);
    const auto variant =
        family == "energy" ? static_cast<int>(_random.whole(0, count - 1)) : field_acoustics::voice(weapon, count);
    std::string key = worded("weapon67_%s_%d", family, variant);
    const std::string far = worded("weapon67_%s_far_%d", family, variant), other = key + "_alt";
    if (distance >= field_acoustics::FAR_FROM && _paths.has(far))
        key = far;
    else if (_paths.has(other) && _random.chance(0.5))
        key = other;

    const std::string id = weapon["item_id"].text();
    // Every model has its own pitch, and some a sound of their own.
    double pitch = 0.975 + text_hash(id.empty() ? family : id) % 51 / 1000.0;
    std::string_view base = id;
    if (base.ends_with("_custom"))
        base.remove_suffix(std::string_view("_custom").size());
    if (const std::string own = "weapon_own_" + std::string(base); !id.empty() && _paths.has(own)) {
        key = own;
        pitch = 1;
    }
    _play_at(key, side(_seen(offset)), field_acoustics::gain(place.name, distance, family == "suppressed"),
             pitch * _random.real(0.99, 1.01), place.bus);
}

void game_audio::field_explosion(std::string_view key, std::string_view environment, Point offset) {
    const double distance = offset.length(), pitch = _random.real(0.96, 1.04);
    if (distance > field_acoustics::EXPLOSION_RANGE)
        return;
    if (key != "explosion")
        return _play_at(key, side(_seen(offset)), field_acoustics::blast_gain(distance), pitch, "SFX");
    constexpr double FAR_BLAST = 1.8 * field_acoustics::FAR_FROM;
    const std::string blast =
        distance >= FAR_BLAST ? "explosion102_far_0" : worded("explosion102_%d", _random.whole(0, 2));
    _play_at(_paths.has(blast) ? blast : key, side(_seen(offset)),
             field_acoustics::explosion_gain(environment, distance), pitch, field_acoustics::profile(environment).bus);
}

void game_audio::play_reload(const Value& weapon) {
    std::string family = field_acoustics::family(weapon);
    if (family == "melee" || family == "grenade")
        return;
    if (family == "suppressed" && item_catalog::peek(weapon["item_id"].text())["slots"].contains("secondary_weapon"))
        family = "pistol";
    play("reload69_" + (family == "pistol" || family == "shotgun" ? family : "rifle"), -12);
}

void game_audio::concussion(double seconds) {
    _ears->begin(seconds);
}
