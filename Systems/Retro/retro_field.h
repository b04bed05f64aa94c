// retro_field.h
// The field seen through one's own eyes: a 3D place in hard pixels, with everybody in it, the weapon in hand, and what
// is written over it. It only shows what the field's scene state holds, and tells the field screen where one looks.
//
//     view->canvas = scene_state;
//     screen->add(std::move(view));
//
// While it isn't `active` (no place, or one that is being built) the field is played without it.
#pragma once
#include <optional>
#include <string>

#include "Platform/Core/space.h"
#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"
#include "Platform/Picture/picture.h"

class canvas;

class RetroField : public Control {
public:
    // Metres above the ground, on foot.
    static constexpr double EYE = 1.6;
    // The left part of the view, whose touches steer the steps.
    static constexpr double MOVE_SHARE = 0.42;

    // --- To be set before it enters the tree.
    ::canvas* canvas = nullptr;

    // --- Where one looks. Radians; ahead is (-sin yaw, -cos yaw) in the field. Up is positive.
    double yaw = 0;
    double pitch = 0;
    Point forward2d() const;
    // The way in the field that a stick means: right is x, back is y.
    Point world_move(Point stick) const;
    // Turns the view by a movement of the mouse or of a finger, in units.
    void look(Point way, bool by_touch = true);
    // Turns smoothly: for a vehicle's heading that the server corrected.
    void ease_yaw(double difference);

    // --- What the field screen tells in every frame.
    // The aim is held, and a firearm in hand.
    bool aiming = false;
    // How much of taking out a weapon is left, 1 to 0.
    double drawing = 0;
    // Off while a window covers the field: no look, no steps, no crosshair.
    bool hears_input() const { return _hears_input; }
    void set_hears_input(bool hears);

    // --- What it tells.
    // The picture shows a place.
    bool active() const;
    // A place is being built, or its card still covers the view.
    bool loading() const;
    // The last picture, at which it stops until it is shown again; empty while it isn't active.
    Picture snapshot();
    bool crosshair_shown() const;

    // --- Fingers that steer the steps: the field screen's stick takes them over.
    Signal<int, Point> move_touch;
    struct Finger {
        int finger = 0;
        // In the window.
        Point place = {};
    };
    std::optional<Finger> waiting_move_finger() const;
    void forget_move_finger(int finger);

    // --- What happened to the player.
    void confirm_hit();
    void concuss(double seconds);
    // A grenade leaves the hand; the scene state's preview of its flight.
    void throw_released(const Value& preview);
    // Where his shots and grenades begin, and where one that was aimed at a point of the ground ends. Metres.
    Point3 muzzle_point() const;
    Point3 aim_point(Point ground) const;

    // --- What can be used, as the field's interactions list it; null for nothing.
    bool shelter_active() const;
    Value shelter_object(const Value& profile);
    Value rift_object() const;
    // A soft light on what is within reach; none for null.
    void highlight(const Value& object);

private:
    bool _hears_input = true;
};
