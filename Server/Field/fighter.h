// fighter.h
// The character as the room sees it: where he was at each moment since his client last spoke.
#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

// The way that somebody has come lately, a point for each moment that is known.
class trail {
public:
    struct Mark {
        double at = 0;
        Point point;

        bool operator==(const Mark&) const = default;
    };

    trail() = default;
    explicit trail(std::vector<Mark> marks) : _marks(std::move(marks)) {}
    explicit trail(const Value& marks);
    Value to_value() const;
    const std::vector<Mark>& marks() const { return _marks; }
    bool operator==(const trail&) const = default;

    void add(double at, Point point);
    // Whoever was put elsewhere has no way there.
    void restart(double at, Point point) { _marks = {{at, point}}; }
    // What nobody asks about any more.
    void forget(double before);

    double last() const { return _marks.empty() ? 0 : _marks.back().at; }
    Point at(double time) const;
    // How he moved lately, in units a second.
    Point velocity(double time) const;
    // Whether he stays put. Whoever turns back on his way doesn't.
    bool stands(double time) const;
    // How fast his way bends, in radians a second; 0 for whoever stands or has just turned a corner.
    double bend(double time) const;

private:
    std::vector<Mark> _marks;
};

// What he has suffered in this fight. Its first seconds take his health bit by bit, however many are at him: he sees
// what comes of staying, and has time to go.
struct wounds {
    double first_at = 0;
    double last_at = 0;
    // In those seconds.
    int64_t taken = 0;
    // Who hit him last.
    std::string by;

    // What is left of a hit by somebody of that level.
    int64_t soften(int64_t damage, const Value& profile, double now, int64_t level);
};
