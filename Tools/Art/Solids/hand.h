// hand.h
// Hands in half-finger gloves that hold something, and the sleeves behind them. Centimetres.
#pragma once
#include <array>
#include <string>

#include "Tools/Art/Solids/look.h"

struct Hand {
    // What it holds: a bar along y. Knuckles lie beside it at x, fingers go round by way of z.
    Stand bar;
    float radius = 1.6f;
    // All from the middle of the bar, along its axes.
    Spot3 wrist = {3, -1, -9};
    std::array<Spot3, 3> thumb = {{{0.5f, 3, -4}, {-3, 4.2f, -1.5f}, {-3.4f, 4.4f, 2.5f}}};
    // Where the arm comes from, as the eye sees it.
    Spot3 elbow;
    // The first of four fingers lies along the trigger.
    bool points = false;
    // Bare, and of this skin; else in a glove.
    std::string bare = {};
    // From the wrist up.
    Stuff sleeve = {.colour = rgb(0x7c7b66)};
};

// A picture beside another one that tells where the jacket's cloth is to be put: how light each pixel of a sleeve is
// (red) and where on the cloth it lies (green, blue).
Image sleeve_marks(const Look& look, const Finish& finish, const std::vector<uint16_t>& sleeves);

// Sleeves are of the stuff that this returns: their cloth is the jacket's.
uint16_t hold(Solids& solids, const Hand& hand, Materials& materials);
