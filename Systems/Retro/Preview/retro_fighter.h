// retro_fighter.h
// An enemy of the preview that lives and fights by itself. The game has none of it: there the server decides what
// enemies do (`Server/Field/hunt.cpp`), and the field moves a plain `RetroActor`.
#pragma once
#include "Platform/Core/random.h"
#include "Systems/Retro/Figures/retro_actor.h"

class RetroPlayer;

class retro_voice;

class RetroFighter : public RetroActor {
public:
    int64_t hp = 60;

    void hurt(int64_t damage, Point3 from);
    void alert();

protected:
    void assemble() override;
    void live(double seconds) override;

private:
    double _choose_pace(RetroPlayer* player, Point way, double seconds);
    double _wander(const RetroPlayer* player, Point way, double seconds);
    void _move(Point way, double speed, double seconds);
    void _strike(RetroPlayer* player);
    void _alarm_others(double radius);
    bool _sees(const RetroPlayer& player) const;

    bool _ranged = false;
    retro_voice* _voice = nullptr;
    double _until_look = 0, _until_turn = 0, _until_strike = 0;
    Random _random = Random::free();
};
