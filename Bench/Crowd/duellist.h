// duellist.h
// One of a pair who fight each other in the pit, again and again: they look for each other, shoot, reload and throw
// their grenades.
#pragma once
#include <string>
#include <string_view>

#include "Bench/Crowd/score.h"
#include "Platform/Core/random.h"
#include "Platform/Scene/node.h"

class social_service;

class Duellist : public Node {
public:
    // Challenges the rival; without one he accepts whoever challenges him.
    Duellist(social_service& social, std::string rival, Score& score, const Random& random);

    // Whether it is an answer to what he did in a fight: those are counted here.
    static bool counts(const Value& response);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _look_for_fight(const Value& seen);
    void _fight(const Value& duel);
    void _ask(std::string_view action, std::string_view target, std::string_view text = {});

    social_service& _social;
    const std::string _rival;
    Score& _score;
    Random _random;

    // What he waits for, and since when.
    std::string _asked;
    double _asked_at = 0;
    double _due = 0;
    double _challenge_due = 0;
    // By the server's clock.
    double _throw_due = 0;
    // The last fight whose end he has seen.
    std::string _ended;
};
