// retro_lands.h
// What one sees of the gangs in their lands: a flag over each territory in the colour of whoever holds it, the circle
// within which it is fought for, and the beacons of the green camps. `lands_plate` tells the same in words.
#pragma once
#include <map>
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Space/finish.h"
#include "Platform/Space/thing.h"
#include "Systems/Networking/gang_service.h"

class Sign;
class Sprite;

class retro_lands : public Thing {
public:
    static bool applies(std::string_view map, std::string_view room);

    // That of the place; to be set before it enters one.
    double mpp = 0.03125;

protected:
    void assemble() override;
    void enter() override;
    void leave() override;
    void update(double seconds) override;

private:
    struct Territory {
        Sprite* flag = nullptr;
        Finish ring = {};
        Sign* name = nullptr;
    };

    void _mark_territory(const Value& row, double radius);
    void _mark_camp(const Value& zone);
    Sign* _label(std::string text, Point3 at, const Colour& colour, double pixel);
    void _show(const Value& snapshot);

    std::map<std::string, Territory, std::less<>> _territories;
    std::vector<Picture> _frames;
    double _time = 0;
    Weak<gang_service> _service;
};
