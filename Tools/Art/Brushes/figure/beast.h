// beast.h
// Whatever walks the field on four legs or more: dogs and boars, rats, crawlers, and what was built to look like them.
#pragma once
#include "Platform/Core/value.h"
#include "Tools/Art/Solids/solids.h"

struct Gait {
    // Legs on opposite corners swing together, -1 to 1.
    float stride = 0;
    // The head: up, or down below 0; forward; how wide its mouth is.
    float head = 0, reach = 0, bite = 0;
    // Knees give way, or legs are drawn in when it lies on its back: 0 to 1.
    float crouch = 0, curled = 0;
};

// By the "body" of a row, in centimetres, all for one of middle size where missing:
//   long    from shoulders to hips;  tall, hips: their heights;  chest, waist, wide: half sizes
//   neck, rise   how long it is and how far it goes up;  skull, snout: of the head
//   leg     thickness;  paw;  tail: [length, up, thickness]
//   of, belly, mane   materials;  eyes: their colour
//   fur     [count, length, crest];  ears, tusks, antlers, claws: lengths
void build_beast(Solids& solids, const Value& body, const Gait& gait);
// Many-legged: "legs" on each side, "span" of them, "of", "shell", "eyes", "jaws".
void build_crawler(Solids& solids, const Value& body, const Gait& gait);
