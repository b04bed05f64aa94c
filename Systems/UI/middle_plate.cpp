#include "Systems/UI/middle_plate.h"

#include "Systems/UI/notification_layout.h"

// It may be moved or hidden from outside at any time.
void middle_plate::update(double) {
    notification_layout::cover_middle(*this, visible_in_tree() ? window_area() : Rect());
}

void middle_plate::leave() {
    notification_layout::cover_middle(*this, {});
}
