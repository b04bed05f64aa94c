// retro_room_light.h
// The light of a room, worked out once: what windows, lamps and fires give, with the shadows of all that stands there
// and what walls throw back. It lies in the corners of the room's mesh; flashes, torches and what flickers are lamps of
// the scene as ever, and come on top.
//
//     RetroRoomLight light;
//     light.add_window(left, right, 1.1, 2.2);
//     light.add_lamp({4, 2.4, 3});
//     _kit.mesh(co_await light.shine(batch.commit("room"), *_place.lighting));
//
// `RetroLighting::set` then gives the three kinds of light the colours of the hour.
#pragma once
#include "Platform/Scene/task.h"
#include "Systems/Retro/Rooms/retro_room_rays.h"

class RetroLighting;

class RetroRoomLight {
public:
    // Its ends as seen from within, in the wall's plane. A strength of 0.4 is that of dirty glass.
    void add_window(Point left, Point right, double low, double high, double strength = 1);
    // A hole in the roof.
    void add_skylight(const Rect& ground, double height, double strength = 1);
    // A shade keeps most of a lamp's light from the ceiling.
    void add_lamp(Point3 at, double strength = 1, bool shaded = true);
    void add_fire(Point3 at, double strength = 1);
    // By day it shines in through one wall: that with the most windows, the back wall last.
    void add_sun();

    // The mesh with its large faces cut and the light in their corners. Parts that shine by themselves or let light
    // through stay as they are.
    Task<Mesh> shine(Mesh bare, RetroLighting& lighting);

private:
    Finish _lit(const Finish& plain) const;

    retro_room_rays::Sources _sources;
    // The windows of the sunny wall.
    std::vector<retro_room_rays::Window> _sunny;
};
