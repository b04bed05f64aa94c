// field_steps.h
// What the character has walked or driven and the server hasn't counted yet: steps that wait, and the ones that are
// under way with a command.
#pragma once
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

struct FieldStep {
    double seconds = 0;
    // On foot: one of the eight directions.
    int direction = 0;
    bool running = false;
    // In a vehicle, from -1 to 1.
    bool drives = false;
    double throttle = 0;
    double steering = 0;

    // But for their length.
    bool alike(const FieldStep& other) const;
    // As commands carry it.
    Value to_value() const;
};

class field_steps {
public:
    // One command holds so many seconds and steps at most.
    static constexpr double WINDOW = 2.5;
    static constexpr size_t MOST = 24;

    const std::vector<FieldStep>& waiting() const { return _waiting; }
    const std::vector<FieldStep>& under_way() const { return _under_way; }
    bool empty() const { return _waiting.empty() && _under_way.empty(); }
    // Seconds that may still be walked before the server has to answer.
    double room() const;
    // Since the window that is being filled was begun.
    double age() const { return _age; }
    void grow_older(double seconds) { _age += seconds; }

    // Whether there is a place for it.
    bool takes(const FieldStep& step) const;
    void record(const FieldStep& step);

    // The next window leaves with a command.
    Value send();
    // They were counted.
    void confirm() { _under_way.clear(); }
    // They never arrived, and are sent first. Where the old command may still turn up, they leave as the same window
    // once more: whichever comes first counts, and the other one is ignored.
    void give_back(bool may_turn_up);
    void drop_waiting();
    void drop_all();

private:
    static double _seconds(const std::vector<FieldStep>& steps);

    std::vector<FieldStep> _waiting;
    std::vector<FieldStep> _under_way;
    // So many of the waiting ones leave together, alone.
    size_t _again = 0;
    double _age = 0;
};
