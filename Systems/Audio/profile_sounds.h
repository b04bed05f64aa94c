// profile_sounds.h
// The server tells what happened only by a new profile. What differs from the last one is heard here: blows and pain, a
// new level, loot, another jacket.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "Platform/Core/random.h"
#include "Platform/Core/value.h"

class game_audio;

class profile_sounds {
public:
    struct Cue {
        std::string_view key;
        double level = 0;
        double pitch = 1;
    };
    // How an enemy of that definition falls.
    static Cue death_of(const Value& enemy);

    explicit profile_sounds(game_audio* audio) : _audio(audio) {}

    void hear(const Value& before, const Value& after);
    void reset() { _last.clear(); }

private:
    void _hear_blows(const Value& before, const Value& after);
    void _hear_blow(const Value& profile, const Value& event);
    void _hear_defeat(const Value& profile);
    void _hear_rest(const Value& before, const Value& after);
    std::string _weapon(std::string_view item);
    void _enemy_strikes(const Value& enemy);
    void _enemy_suffers(const Value& enemy);
    // One of so many, unless the group was heard just now.
    void _react(std::string_view group, std::string_view prefix, int64_t count, double level);
    std::string _one_of(std::string_view prefix, int64_t count);

    game_audio* _audio;
    // When each group was heard last.
    std::map<std::string, double, std::less<>> _last;
    Random _random = Random::free();
};
