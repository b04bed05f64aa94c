// retro_vehicle.h
// A vehicle in a 3D place: the player's own one, parked at the gate, and those that others ride. With a model it is a
// body that turns and rocks; else a flat picture like everybody.
#pragma once
#include <string>
#include <string_view>

#include "Systems/Retro/Figures/retro_actor.h"

class RetroPlace;

class RetroVehicle : public RetroActor {
public:
    // Where its rider sits: metres ahead of its middle and to its left, and how far he is lifted.
    struct Seat {
        double along = 0;
        double left = 0;
        double lift = 0;
    };
    static Seat seat(std::string_view sheet);
    // The part of a rider's picture, from below, that his seat hides.
    static constexpr double SEATED = 0.48;

    // By the vehicle's id and that of its paint; stands in the place at once. Null where nobody has drawn it.
    static RetroVehicle* make_vehicle(RetroPlace& place, std::string_view sheet, std::string_view paint);
    void repaint(std::string_view paint);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _paint_body();
    void _show_coat();

    std::string _sheet;
    std::string _paint;
    // What of its picture is painted, in its paint.
    Sprite* _coat = nullptr;
    Picture _coats;
    Colour _hue;
    Model* _body = nullptr;
    double _angle = 0;
    bool _has_turned = false;
    double _rocking = 0;
};
