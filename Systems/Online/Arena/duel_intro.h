// duel_intro.h
// The title of a fight: who meets whom, and with what.
#pragma once
#include <array>
#include <string>

#include "Platform/Interface/layer.h"
#include "Systems/Online/online_window.h"

class Art;

class duel_intro : public Layer, public online_window {
public:
    duel_intro();

    static Value section(const Value& snapshot);
    // It stays as it was made: the fight begins right after it.
    void show(const Value& duel) override;
    // The picture of a fighter's weapon, from its side: what he holds, or the first that he wears.
    static std::string weapon_icon(const Value& actor);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _write(const std::string& text, int points, double down, const Colour& colour);

    double _age = 0;
    std::array<Art*, 2> _weapons = {};
};
