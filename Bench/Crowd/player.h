// player.h
// One of a crowd: a session like every player's, which walks about, stands, throws things away and looks around.
#pragma once
#include <cstdint>
#include <string>

#include "Bench/Crowd/score.h"
#include "Platform/Core/random.h"
#include "Platform/Scene/node.h"

class auth_service;

class Player : public Node {
public:
    // A hunter stands among enemies and shoots about, with those whom the same one leads. A duellist fights his leader.
    enum class Pastime { strolls, hunts, duels };
    Player(std::string address, int number, Pastime pastime, Score& score, Player* leader = nullptr);

    // In a world.
    bool ready() const { return _ready; }
    // Does nothing before.
    void begin();

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _get_cartridges();
    void _join();
    void _walk();
    void _throw_away();
    void _begin(const std::string& what);
    void _end(bool answered);
    void _compare(const Value& profile);

    const Pastime _pastime;
    const bool _fights;
    const std::string _address;
    const std::string _name;
    Player* const _leader;
    Score& _score;
    Random _random;
    auth_service* _auth = nullptr;

    bool _ready = false;
    bool _acts = false;
    double _walk_due = 0;
    double _stand_until = 0;
    double _throw_due = 0;

    int _request = 0;
    std::string _asked;
    double _asked_at = 0;

    Value _profile;
    // How many cartridges the server may know of.
    int64_t _least = 0;
    int64_t _most = 0;
};
