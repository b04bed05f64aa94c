// soundscape.h
// What sounds on and on while one plays: the place, a fire near by, a drone, work, an engine; and the steps of a
// journey. All of it follows the profile, which is carried on between two answers of the server.
#pragma once
#include <string>
#include <string_view>

#include "Systems/Audio/loop_layer.h"

class game_audio;

class soundscape : public Node {
public:
    explicit soundscape(game_audio* audio);

    // Chooses everything anew.
    void observe(const Value& profile);
    void suspend(bool suspended);
    void clear();

    // --- What a profile sounds like.
    // The running encounter, or nothing.
    static const Value& encounter(const Value& profile);
    static bool in_combat(const Value& profile);
    // "village", "forest", "underground", …; empty when the character is nowhere.
    static std::string place(const Value& profile);
    static std::string music_key(const Value& profile);
    // What one steps on.
    static std::string surface(const Value& profile);
    static bool moving(const Value& profile);
    static bool driving(const Value& profile);

protected:
    void update(double seconds) override;

private:
    void _choose(const Value& profile);
    void _choose_ambience(const Value& profile, bool active);
    void _choose_threat(const Value& profile);
    void _select(loop_layer& layer, std::string_view key, double level, double seconds = loop_layer::FADE);
    void _carry_on(double seconds, double since);
    void _step(double seconds);
    void _rummage(double seconds);

    game_audio* _audio;
    loop_layer* _ambience;
    loop_layer* _camp;
    loop_layer* _threat;
    loop_layer* _work;
    loop_layer* _engine;

    Value _profile;
    double _received_at;
    // The profile as it is by now.
    Value _present;
    double _refresh_in = 0;
    bool _night = false;
    bool _paused = false;
    double _step_in = 0;
    double _search_in = 0;
    int64_t _last_step = -1;
    Random _random = Random::free();
};
