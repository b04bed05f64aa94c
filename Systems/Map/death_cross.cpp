/*
 * Paints the death marker's picture as a square, shifted so that its foot meets the point.
 */
#include "Systems/Map/death_cross.h"

#include "Data/Models/death_marker.h"

void death_cross::paint(Canvas& canvas, Point point, double side) {
    canvas.picture(Picture::load(death_marker::PICTURE), {point - death_marker::FOOT * side, {side, side}});
}
