/*
 * Builds a thing's transform from its fields and chains it through the things above, anew at each
 * call.
 */
#include "Platform/Space/thing.h"

#include "Platform/Space/space_view.h"

Transform3 Thing::transform() const {
    Transform3 own = turn == Point3{} ? Transform3() : Transform3::turn(turn);
    // Scaling the turned axes stretches the thing along its own directions, not its parent's.
    own.x = own.x * scale.x;
    own.y = own.y * scale.y;
    own.z = own.z * scale.z;
    own.origin = place;
    return own;
}

Transform3 Thing::to_world() const {
    const Thing* outer = above<Thing>();
    return outer ? outer->to_world() * transform() : transform();
}

SpaceView* Thing::view() const {
    return above<SpaceView>();
}
