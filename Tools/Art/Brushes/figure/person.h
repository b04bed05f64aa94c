// person.h
// The people of the field, whole, dressed like their portraits, in whatever posture is asked for.
#pragma once
#include "Platform/Core/value.h"
#include "Tools/Art/Solids/solids.h"

namespace person {

// Feet and hands are given; knees and elbows follow. All from where they stand, which is the ground between the feet.
struct Posture {
    Spot3 hips = {0, 91, 0};
    // Of the back: forward, to the side, and how far the shoulders turn away from the hips.
    float lean = 5, tilt = 0, turn = 0;
    Spot3 left_foot = {11, 8, 3}, right_foot = {-11, 8, -3};
    // How far each heel is up.
    float left_heel = 0, right_heel = 0;
    // From the middle of the shoulders.
    Spot3 left_hand = {27, -52, 8}, right_hand = {-27, -52, 8};
    float nod = 0, look = 0;
    // What it holds: nothing, across the chest, at the shoulder, hanging from a hand.
    enum class Arm : uint8_t { none, ready, aims, hangs };
    Arm arm = Arm::none;
};

// By a row of the portraits; further keys: trousers, boots (materials), holds ("rifle", "shotgun", "pistol", "axe",
// "basket", "cane"), pack (a material), band (the colour of one arm), skirt (a material), build and stoop (1 is more).
void build(Solids& solids, const Value& looks, const Posture& posture);

}
