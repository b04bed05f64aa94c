// person.h
// The people of the field, whole, dressed like their portraits, in whatever posture is asked for.
#pragma once
#include <vector>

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
    // Elbows that stay where they are, whatever the hands do, so that any forearms fit any jacket; or arms that end
    // there.
    enum class Elbows : uint8_t { free, still, last };
    Elbows elbows = Elbows::free;
};
// Where elbows stay when they do, from the hips.
constexpr Spot3 LEFT_ELBOW = {23, 22, 4}, RIGHT_ELBOW = {-23, 22, -6};
// Of a fall: from 0, the knees give way, to 3, all is over.
Posture falling(int moment);
// How far the whole body has tipped over by then, in degrees.
constexpr float FALLEN[] = {0, 22, 58, 88};

// What of him something shows: so clothes are told from the one who wears them. `thing`: what `wears` put on him.
enum class Layer : uint8_t { legs, feet, coat, sleeves, hands, weapon, head, hat, thing };

// Who is seen from two metres away or less has a coat with all that is sewn to it.
struct Near {
    // How many centimetres a pixel shows.
    float pixel = 1;
    // His own, standing on its chin.
    const Solids* head = nullptr;
};

// By a row of the portraits; further keys: trousers, boots (materials), holds ("rifle", "shotgun", "pistol", "axe",
// "basket", "cane"), pack (a material), band (the colour of one arm), skirt (a material), build and stoop (1 is more).
// Clothes that are drawn for themselves say more: hem (how far it hangs below the hips), knees, stripe, shorts, cuffs,
// sleeves (materials), and parts of Solids/parts.h where they are worn: on_trunk from the hips, on_head from the chin,
// in_hand from the grip along the barrel, wears {"on": "trunk" or "head", "parts"}; their `stuffs`. `layers` gets one
// for each stuff of the solids.
void build(Solids& solids, const Value& looks, const Posture& posture, std::vector<Layer>* layers = nullptr,
           const Near* near = nullptr);

}
