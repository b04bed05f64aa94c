// look.h
// Solids as pixel art: seen from somewhere, lit with shadows, in few tones and hard pixels. solids.h has an example.
#pragma once
#include <cstdint>

#include "Platform/Picture/image.h"
#include "Tools/Art/Solids/rays.h"
#include "Tools/Art/Solids/solids.h"

struct Sight {
    // Its axes point to the right, up, and back to the viewer.
    Stand eye;
    int width = 0;
    int height = 0;
    // Where the eye's own way goes through the picture.
    float middle_x = 0;
    float middle_y = 0;
    // Pixels from the eye to the picture; without perspective 0, and `scale` counts: pixels a centimetre.
    float lens = 0;
    float scale = 1;
};

// `degrees`: how much one sees from side to side.
Sight seen_from(Spot3 eye, Spot3 at, int width, int height, float degrees);
// Without perspective: turned to the viewer's right, seen from so far above, its origin at a pixel.
Sight seen_flat(float turn, float above, float scale, int width, int height, float x, float y);

// The same, its picture just as large as it must be to hold everything.
Sight fitted(const Solids& solids, Sight sight);

struct Light {
    struct Lamp {
        Spot3 place;
        Colour colour;
        // At one metre.
        float strength = 1;
        // Its own radius: large ones cast soft shadows.
        float size = 4;
    };

    // Daylight: where it comes from, straight, from above and from everywhere; how much of it shadows take.
    Spot3 from = {-0.52f, 0.66f, 0.50f};
    float direct = 0.69f, above = 0.25f, around = 0.09f;
    float shadow = 0.75f;
    Colour colour = {1.02f, 1, 0.95f}, sky = {0.94f, 0.99f, 1.08f};
    // Centimetres within which things darken each other's corners.
    float corners = 40;
    // How much darker all is at the ground, y = 0; up to a knee's height.
    float feet = 0;

    // With lamps all strengths are as the eye takes them: what is 20 times as strong looks some 4 times as bright.
    std::vector<Lamp> lamps = {};
    // How much light surfaces give back; 0 saves time.
    float returned = 0;
};

struct Finish {
    // Tones of each material from black to full light, and how far dots mix two of them.
    float tones = 7;
    float dither = 0.3f;
    // A dark line where something lies so many centimetres behind its neighbour; 0: none.
    float lines = 0;
    // How bright the last pixels on the right and below remain.
    float rim = 1;
    // A dark contour around all.
    bool outline = false;
};

// What a look found at each pixel.
struct Dot {
    static constexpr uint16_t NOTHING = 0xFFFF;

    uint16_t stuff = NOTHING;
    // Away from the eye.
    float away = 1e9f;
    Colour colour = {};
    // 1 shows the colour as it is.
    float light = 0;
    // What the light's own colour makes of each channel.
    Colour hue = {};
    Spot3 own = {};

    bool empty() const { return stuff == NOTHING; }
};

class Look {
public:
    // `fine`: points looked at along each side of a pixel.
    Look(const Solids& solids, const Sight& sight, const Light& light, int fine = 3);

    Image picture(const Finish& finish) const;

    int width, height;
    std::vector<Dot> dots;

    const Dot& at(int x, int y) const;

private:
    void _join_lone();

    const Solids& _solids;
};

Image picture(const Solids& solids, const Sight& sight, const Light& light, const Finish& finish, int fine = 3);

// How a colour looks in so much light.
Colour lit(const Colour& colour, float light);
