// gang_lands_map.h
// The gangs' lands from above: who holds which territory, how far each capture has come, and where nobody is shot at.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class gang_lands_map : public Control {
public:
    gang_lands_map();

    // `mine` is the id of the player's gang.
    void show(const Value& territories, const Value& mine);
    // How much of a territory is taken at this moment, 0 to 1.
    static double captured(const Value& territory);

    // A territory as it is drawn.
    struct Mark {
        Point place;
        double radius;
        Colour tint;
        bool own;
        double captured;
        std::string sign, name;
    };

protected:
    void draw(Canvas& canvas) override;

private:
    Mark _mark(const Value& territory, const Value& rules, const Rect& lands) const;

    Value _territories;
    Value _mine;
    Picture _lands;
};
