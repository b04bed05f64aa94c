/*
 * Steers voices from the frame's side. `play` builds a `Voice` from the settings of the player,
 * hands it to the mixer and enters the player on `SoundStage`; from then on changes reach the
 * voice as orders to the mixer, which hold it by shared pointer. Once a frame the stage tends the
 * speakers, then its players, and lets the mixer tidy last. That step finds ended voices and sends
 * on what changed in pause or gains, so `set_level` and `set_paused` need only store their value.
 */
#include "Platform/Sound/player.h"

#include <algorithm>
#include <cmath>

#include "Platform/Scene/tree.h"
#include "Platform/Sound/bus.h"
#include "Platform/Sound/mixer.h"
#include "Platform/Sound/speakers.h"

using sound_parts::Mixer;
using sound_parts::Voice;

// All that play, and their place in the frame.
class SoundStage {
public:
    static void add(Playing* player) {
        _players.push_back(player);
        if (Node* root = &tree().root(); _stage != root) {
            _stage = root;
            tree().answers.connect(root, _tend);
        }
    }
    // Leaves a gap instead of erasing, since it may be called while `_tend` walks the list; the
    // gaps are erased after the walk.
    static void remove(Playing* player) { std::ranges::replace(_players, player, nullptr); }

private:
    // Who hears of an end may start and free others.
    static void _tend() {
        speakers::tend();
        // By index, and with the size read anew: a listener of `finished` may start a player,
        // which can move the vector's storage.
        for (size_t i = 0; i < _players.size(); i++)
            if (_players[i])
                _players[i]->_tend();
        std::erase(_players, nullptr);
        Mixer::the().tidy();
    }

    static inline std::vector<Playing*> _players;
    static inline Weak<Node> _stage;
};

Playing::~Playing() {
    stop();
}

void Playing::set_bus(std::string bus) {
    if (bus == _bus)
        return;
    _bus = std::move(bus);
    if (_voice)
        _tell_bus();
}

void Playing::_tell_bus() {
    const Bus* bus = Bus::find(_bus);
    Mixer::the().order([voice = _voice, index = bus ? bus->index() : 0] { voice->bus = index; });
}

void Playing::set_level(double level) {
    _level = level;
}

void Playing::set_pitch(double pitch) {
    if (pitch == _pitch)
        return;
    _pitch = pitch;
    if (_voice)
        Mixer::the().order([voice = _voice, pitch] { voice->pitch = pitch; });
}

void Playing::set_loops(bool loops) {
    if (loops == _loops)
        return;
    _loops = loops;
    if (_voice)
        Mixer::the().order([voice = _voice, loops] { voice->loops = loops; });
}

void Playing::set_paused(bool paused) {
    _paused = paused;
}

void Playing::play(double from) {
    stop();
    if (!_sound)
        return;
    _voice = std::make_shared<Voice>(_sound.content(), from, _loops);
    _voice->pitch = _pitch;
    // Remembered before the mixer has the voice, so the first `_tend` sends gains only if they
    // have changed since.
    _told = _gains();
    _voice->left = _told.left;
    _voice->right = _told.right;
    _stands = _voice->paused = _paused || !_node->running();
    if (const Bus* bus = Bus::find(_bus))
        _voice->bus = bus->index();
    if (_sound.content()->ready() || speakers::recording())
        _voice->perform_now();
    else
        Labour::begin(_voice);
    Mixer::the().add(_voice);
    SoundStage::add(this);
}

void Playing::stop() {
    if (!_voice)
        return;
    // The player lets go at once, so `playing` is false right away, while the order keeps the
    // voice alive until it has run.
    Mixer::the().order([voice = std::exchange(_voice, nullptr)] { voice->stopped = true; });
    SoundStage::remove(this);
}

double Playing::position() const {
    return _voice ? _voice->position.load() : 0;
}

Playing::Gains Playing::_gains() const {
    const Heard heard = this->heard();
    // Decibels become a factor: -20 gives 0.1. The squares of both gains add up to the same sum at
    // any side: 0 gives 1 and 1, 1 gives 0 and 1.41.
    const double loud = heard.level * std::pow(10, _level / 20), side = std::clamp(heard.side, -1.0, 1.0);
    return {static_cast<float>(loud * std::sqrt(1 - side)), static_cast<float>(loud * std::sqrt(1 + side))};
}

void Playing::_tend() {
    if (_voice->over) {
        // Let go before the signal, so that a listener may call `play` again. It may also free the
        // player, so nothing of it is touched afterwards.
        _voice.reset();
        SoundStage::remove(this);
        finished.emit();
        return;
    }
    if (const bool stands = _paused || !_node->running(); stands != _stands) {
        _stands = stands;
        Mixer::the().order([voice = _voice, stands] { voice->paused = stands; });
    }
    if (const Gains gains = _gains(); gains != _told) {
        _told = gains;
        Mixer::the().order([voice = _voice, gains] {
            voice->left = gains.left;
            voice->right = gains.right;
        });
    }
}

Player::Player(Sound sound, std::string bus) : Playing(this) {
    set_sound(std::move(sound));
    set_bus(std::move(bus));
}
