// thing.h
// Whatever has a place in a 3D world. Things stand relative to the nearest thing above them; other nodes in between
// don't matter. All fields may change at any time: a world that is shown is drawn anew in every frame.
#pragma once
#include "Platform/Core/space.h"
#include "Platform/Scene/node.h"

class SpaceView;
namespace space_parts {
class Scene;
}

class Thing : public Node {
public:
    Point3 place;
    // Rolled about z, then tilted about x, then turned about y.
    Point3 turn;
    Point3 scale{1, 1, 1};
    // Not drawn farther away from the camera, measured from its own place; 0 for any distance.
    double reach = 0;

    Thing() = default;
    explicit Thing(Point3 at) : place(at) {}

    Transform3 transform() const;
    // From its own space into the world's.
    Transform3 to_world() const;
    Point3 world_place() const { return to_world().origin; }
    // The view that shows its world, or null.
    SpaceView* view() const;

protected:
    friend class space_parts::Scene;
    // Adds what is seen of it to the present frame.
    virtual void show(space_parts::Scene&, const Transform3& /*to_world*/) {}
};
