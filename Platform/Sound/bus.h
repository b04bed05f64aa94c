// bus.h
// Players speak to a bus; a bus adds them up, runs its effects in order, applies its level and sends it on, in the end
// to the bus "Master".
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "Platform/Sound/effects.h"

class Bus {
public:
    // Null when there is none of that name.
    static Bus* find(std::string_view name);
    // The one that there is, or a new one.
    static Bus& get(std::string_view name);

    const std::string& name() const { return _name; }
    // "Master", or one that was made before this one; else nothing changes.
    void set_send(std::string_view name);
    // In decibels.
    double level() const { return _level; }
    void set_level(double level);
    bool muted() const { return _muted; }
    void set_muted(bool muted);

    // Effects have names; one of a new name comes after all others. It keeps its kind.
    bool has(std::string_view effect) const { return _effects.contains(effect); }
    void set(std::string_view effect, const effects::Settings& settings);
    void switch_on(std::string_view effect, bool on);

    size_t index() const { return _index; }

private:
    Bus(std::string name, size_t index) : _name(std::move(name)), _index(index) {}
    void _tell_gain();

    std::string _name;
    size_t _index;
    double _level = 0;
    bool _muted = false;
    std::map<std::string, size_t, std::less<>> _effects;
};
