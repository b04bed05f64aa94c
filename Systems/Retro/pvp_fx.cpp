// pvp_fx.cpp
#include "Systems/Retro/pvp_fx.h"

Held<Particles> pvp_fx::aura(const Colour& colour, double height) {
    ParticleLook look;
    look.count = 14;
    look.life = look.ahead = 1.8;
    look.room = {0.64, 0.84 * height, 0.64};
    look.spread = 12 * M_PI / 180;
    look.slowest = 0.12;
    look.fastest = 0.4;
    look.pull = {0, 0.35, 0};
    look.size = {0.045, 0.045};
    look.colours = {{0, colour.with_alpha(0)}, {0.25, colour.lightened(0.3f).with_alpha(1)}, {1, colour.with_alpha(0)}};
    look.cover = Cover::added;
    look.moves_along = true;
    auto motes = make<Particles>(look, Point3{0, height / 2, 0});
    motes->set_name("PvpAura");
    return motes;
}
