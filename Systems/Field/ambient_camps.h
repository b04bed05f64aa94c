// ambient_camps.h
// The people who sit around the fires of a room: their seats, what they say now, who has left, and the light of the
// fires.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Scene/node.h"

class canvas;

class ambient_camps : public Node {
public:
    struct Seat {
        // Which of the camps it belongs to.
        size_t camp = 0;
        // `at`, `base`, `hands`, `outfit`, `enemy`, `captive`.
        Value spec = {};
        Point point = {};
        // Where the figure looks, radians, 0 along +x.
        double angle = 0;
    };
    struct Fire {
        Point point = {};
        double radius = 0;
        double energy = 0;
        Colour color = {};
    };

    // As the room's data has them.
    Value camps;
    // Until when the player's own fire burns, in world time.
    double own_fire_until = 0;
    std::vector<Seat> seats;
    // By camp: the places of its seats in `seats`, in their order.
    std::vector<std::vector<size_t>> members;
    // By camp: what is being said, with `seat` (its place among the camp's members), `text`, `kind`, `age`, `left`.
    // Whose people are silent isn't there.
    std::map<size_t, Value> shown;

    // Prepares the room that the host shows now.
    void configure(const ::canvas& host);
    void clear();
    void advance(const ::canvas& host);
    // Whether the person of that seat has left: a guard whose lair was beaten, a captive who was freed.
    bool gone(const ::canvas& host, const Value& camp, const Value& spec) const;
    // The fire of the player's own camp goes out; all others are looked after.
    bool burns(const ::canvas& host, const Value& camp) const;
    std::vector<Fire> lights(const ::canvas& host) const;
    void refresh_preferences();

protected:
    void assemble() override;

private:
    std::string _place;
    std::vector<Value> _pools;
    Value _quality;
};
