/*
 * Keeps the named buses and passes their changes to the mixer as orders, which find their strip by
 * index. A bus and its strip must therefore have the same place: strips are appended in the order
 * the buses are made, with `Master` at 0 and no strip ordered for it here.
 */
#include "Platform/Sound/bus.h"

#include <algorithm>
#include <cmath>

#include "Platform/Sound/mixer.h"

using sound_parts::Mixer;
using sound_parts::Strip;

namespace {

// Held by pointers, so a `Bus&` from `get` stays valid when the list grows.
std::vector<std::unique_ptr<Bus>>& all() {
    static std::vector<std::unique_ptr<Bus>> buses;
    return buses;
}

}

Bus* Bus::find(std::string_view name) {
    const auto found = std::ranges::find_if(all(), [name](const auto& bus) { return bus->_name == name; });
    if (found != all().end())
        return found->get();
    // `Master` is made when first asked for; other unknown names give null.
    return name == "Master" ? &get(name) : nullptr;
}

Bus& Bus::get(std::string_view name) {
    constexpr std::string_view MASTER = "Master";
    if (all().empty())
        all().emplace_back(new Bus(std::string(MASTER), 0));
    for (const auto& bus : all())
        if (bus->_name == name)
            return *bus;
    all().emplace_back(new Bus(std::string(name), all().size()));
    Mixer::the().order([] { Mixer::the().strips.push_back(std::make_unique<Strip>()); });
    return *all().back();
}

void Bus::set_send(std::string_view name) {
    const Bus* to = find(name);
    // A bus sends only to an earlier one, so sends can't form a ring. An unknown name or a later
    // bus leaves the send as it was.
    if (to && to->_index < _index)
        Mixer::the().order([from = _index, to = to->_index] { Mixer::the().strips[from]->send = to; });
}

void Bus::set_level(double level) {
    if (level == _level)
        return;
    _level = level;
    _tell_gain();
}

void Bus::set_muted(bool muted) {
    if (muted == _muted)
        return;
    _muted = muted;
    _tell_gain();
}

void Bus::_tell_gain() {
    // The level is in decibels: 0 gives 1, -20 gives 0.1. While muted, `_level` is kept for later.
    const float gain = _muted ? 0 : static_cast<float>(std::pow(10, _level / 20));
    Mixer::the().order([index = _index, gain] { Mixer::the().strips[index]->goal = gain; });
}

void Bus::set(std::string_view effect, const effects::Settings& settings) {
    const auto known = _effects.find(effect);
    if (known != _effects.end()) {
        Mixer::the().order([bus = _index, place = known->second, settings] {
            Mixer::the().strips[bus]->effects[place].effect->set(settings);
        });
        return;
    }
    _effects.emplace(effect, _effects.size());
    // Made here, since that takes time and room.
    auto made = std::make_shared<std::unique_ptr<sound_parts::Effect>>(sound_parts::Effect::make(settings));
    // The shared pointer keeps the lambda copyable, though the effect itself can only be moved.
    Mixer::the().order(
        [bus = _index, made] { Mixer::the().strips[bus]->effects.push_back({.effect = std::move(*made)}); });
}

void Bus::switch_on(std::string_view effect, bool on) {
    if (const auto known = _effects.find(effect); known != _effects.end())
        Mixer::the().order(
            [bus = _index, place = known->second, on] { Mixer::the().strips[bus]->effects[place].on = on; });
}
