// retro_grenade.h
// A hand grenade of the preview: flies, bounces off the place, and explodes after two seconds.
#pragma once
#include "Platform/Space/solids.h"
#include "Platform/Space/thing.h"

class RetroGrenade : public Thing {
public:
    static constexpr double FUSE = 2, RADIUS = 5.5;

    // For a place, whose walls it bounces off.
    RetroGrenade(Point3 at, Point3 speed);

    Signal<Point3> exploded;

protected:
    void assemble() override;
    void step() override;

private:
    void _explode();
    void _flash();

    const Solids& _solids() const;

    Solids::Ball _ball;
    double _age = 0;
};
