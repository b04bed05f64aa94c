#include "Platform/Sound/mixer.h"

#include <algorithm>
#include <cmath>

namespace sound_parts {

namespace {

// After the last sample that it got, an echo of a second may still be on its way.
constexpr int LONGEST_PAUSE = RATE * 5 / 4 / BLOCK;
constexpr float INAUDIBLE = 1e-5f;

// Above the threshold it bends, and never reaches 1.
float rounded(float sample) {
    constexpr float STRAIGHT = 0.85f, REST = 1 - STRAIGHT;
    const float size = std::abs(sample);
    return size <= STRAIGHT ? sample : std::copysign(STRAIGHT + REST * std::tanh((size - STRAIGHT) / REST), sample);
}

float loudest(const Block& block) {
    float most = 0;
    for (size_t i = 0; i < BLOCK; i++)
        most = std::max({most, std::abs(block.left[i]), std::abs(block.right[i])});
    return most;
}

void blend(Block& into, const Block& before, float from, float to) {
    for (size_t i = 0; i < BLOCK; i++) {
        const float share = from + (to - from) * static_cast<float>(i) / BLOCK;
        into.left[i] = before.left[i] + (into.left[i] - before.left[i]) * share;
        into.right[i] = before.right[i] + (into.right[i] - before.right[i]) * share;
    }
}

}

Mixer& Mixer::the() {
    // Never destroyed: a device may ask to the very end.
    static Mixer* const mixer = new Mixer;
    return *mixer;
}

Mixer::Mixer() {
    strips.push_back(std::make_unique<Strip>());
}

void Mixer::order(std::function<void()> order) {
    const std::lock_guard lock(_ordering);
    _orders.push_back(std::move(order));
}

void Mixer::add(std::shared_ptr<Voice> voice) {
    order([this, voice] { _voices.push_back(voice); });
}

void Mixer::tidy() {
    std::vector<std::function<void()>> orders;
    std::vector<std::shared_ptr<Voice>> voices;
    const std::lock_guard lock(_ordering);
    orders.swap(_carried_out);
    voices.swap(_ended);
}

void Mixer::_take_orders() {
    const std::lock_guard lock(_ordering);
    for (std::function<void()>& order : _orders) {
        order();
        _carried_out.push_back(std::move(order));
    }
    _orders.clear();
    const auto ended =
        std::stable_partition(_voices.begin(), _voices.end(), [](const auto& voice) { return !voice->over; });
    std::move(ended, _voices.end(), std::back_inserter(_ended));
    _voices.erase(ended, _voices.end());
}

void Mixer::mix(float* into, size_t frames) {
    const std::lock_guard lock(_mixing);
    for (size_t i = 0; i < frames; i++) {
        if (_taken == BLOCK) {
            _mix_block();
            _taken = 0;
        }
        *into++ = rounded(_out.left[_taken]);
        *into++ = rounded(_out.right[_taken]);
        _taken++;
    }
}

void Mixer::skip(double seconds) {
    const std::lock_guard lock(_mixing);
    _take_orders();
    for (const auto& voice : _voices)
        voice->skip(seconds);
}

void Mixer::_mix_block() {
    _take_orders();
    for (const auto& voice : _voices) {
        Strip& strip = *strips[voice->bus < strips.size() ? voice->bus : 0];
        if (voice->mix(strip.sum))
            strip.idle = 0;
    }
    for (size_t i = strips.size(); i-- > 0;) {
        Strip& strip = *strips[i];
        if (strip.idle == 0)
            strip.asleep = false;
        if (strip.asleep)
            continue;
        _run(strip);
        if (i > 0) {
            Strip& next = *strips[strip.send];
            for (size_t sample = 0; sample < BLOCK; sample++) {
                next.sum.left[sample] += strip.sum.left[sample];
                next.sum.right[sample] += strip.sum.right[sample];
            }
            next.idle = 0;
        }
        if (i == 0)
            _out = strip.sum;
        strip.sum = {};
    }
    if (strips.front()->asleep)
        _out = {};
}

void Mixer::_run(Strip& strip) {
    for (Strip::Slot& slot : strip.effects) {
        const float goal = slot.on ? 1 : 0;
        if (slot.share == 0 && goal == 0)
            continue;
        if (slot.share == goal) {
            slot.effect->run(strip.sum);
            continue;
        }
        const Block before = strip.sum;
        slot.effect->run(strip.sum);
        blend(strip.sum, before, slot.share, goal);
        slot.share = goal;
        if (goal == 0)
            slot.effect->fall_silent();
    }
    if (++strip.idle > LONGEST_PAUSE && loudest(strip.sum) < INAUDIBLE) {
        strip.asleep = true;
        for (Strip::Slot& slot : strip.effects)
            slot.effect->fall_silent();
    }
    const float step = (strip.goal - strip.gain) / BLOCK;
    for (size_t i = 0; i < BLOCK; i++) {
        strip.gain += step;
        strip.sum.left[i] *= strip.gain;
        strip.sum.right[i] *= strip.gain;
    }
    strip.gain = strip.goal;
}

}
