// duel_bar.h
// Over a fight in the pit: both fighters, the clock between them, and the last seconds before it begins. Whoever was
// only challenged reads a plain line instead of the plates.
#pragma once
#include "Platform/Interface/control.h"

class Panel;
class Progress;
class soft_label;

class duel_bar : public Control {
public:
    duel_bar();
    // The duel as the snapshot tells it.
    void show(const Value& duel);
    void tick(double seconds);

protected:
    void assemble() override;
    void arrange() override;

private:
    class plate;

    void _show_line(const Value& duel);
    void _count_down(double left, double seconds);
    void _ring(double now, double seconds);
    void _say(const std::string& text, const Colour& colour, double scale);
    void _settle(double share);

    Value _duel;
    // When it was told.
    double _at = 0;
    int _second = -1;
    // On the server's clock; below 0 before.
    double _bell_at = -1;

    soft_label* _line = nullptr;
    plate *_own = nullptr, *_foe = nullptr;
    Panel* _clock_plate = nullptr;
    soft_label *_clock = nullptr, *_countdown = nullptr, *_waiting = nullptr;
};
