#include "Systems/Audio/loop_layer.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/clock.h"

namespace {

constexpr Property LEVEL{&Playing::level, &Playing::set_level};
constexpr double LEVEL_FADE = 0.4;
constexpr double RETURN_FADE = 4;
constexpr double SHORTEST_REST = 60;
constexpr double LONGEST_REST = 120;

}

loop_layer::loop_layer(std::string bus) {
    for (size_t i = 0; i < _players.size(); i++) {
        _players[i] = add<Player>(Sound(), bus);
        _players[i]->set_level(SILENT);
        _players[i]->finished.connect(this, [this, i] { _finished(i); });
    }
    set_updating(true);
}

void loop_layer::select(std::string_view next, const Sound& sound, double level, double seconds) {
    const bool changed = next != _key;
    if (!changed && std::abs(level - _level) < 1e-6)
        return;
    _fade.stop();
    if (changed && !_key.empty() && active().playing())
        _places[_key] = {active().position(), Clock::epoch()};
    _key = next;
    _level = level;

    if (next.empty() || !sound) {
        _fade = tween();
        _fade.to(_players[0], LEVEL, SILENT, seconds).with().to(_players[1], LEVEL, SILENT, seconds).call([this] {
            for (Player* player : _players)
                player->stop();
        });
        return;
    }
    if (changed) {
        _active = 1 - _active;
        active().stop();
        active().set_sound(sound);
        active().set_loops(!intermittent_keys.contains(next));
        active().set_level(SILENT);
        active().set_paused(_suspended);
        if (!_rests.contains(next))
            active().play(_start_of(_key));
    }
    const double time = changed ? seconds : LEVEL_FADE;
    _fade = tween();
    _fade.to(&_other(), LEVEL, SILENT, time).with().to(&active(), LEVEL, level, time).call([this] { _other().stop(); });
}

double loop_layer::_start_of(const std::string& key) const {
    const auto left = _places.find(key);
    if (left == _places.end())
        return 0;
    const double since = wall_clock_keys.contains(key) ? Clock::epoch() - left->second.at : 0;
    return left->second.position + std::max(0.0, since);
}

void loop_layer::_finished(size_t player) {
    if (player != _active || !intermittent_keys.contains(_key))
        return;
    _places.erase(_key);
    _rests[_key] = _random.real(SHORTEST_REST, LONGEST_REST);
}

void loop_layer::update(double seconds) {
    const auto rest = _rests.find(_key);
    if (_suspended || rest == _rests.end())
        return;
    rest->second -= seconds;
    if (rest->second > 0)
        return;
    _rests.erase(rest);
    _fade.stop();
    _other().stop();
    active().set_level(SILENT);
    active().play();
    _fade = tween();
    _fade.to(&active(), LEVEL, _level, RETURN_FADE);
}

void loop_layer::clear() {
    _fade.stop();
    for (Player* player : _players)
        player->stop();
    _key.clear();
    _level = SILENT;
    _rests.clear();
}

void loop_layer::suspend(bool suspended) {
    _suspended = suspended;
    for (Player* player : _players)
        player->set_paused(suspended);
}
