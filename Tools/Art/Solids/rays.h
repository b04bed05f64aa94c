// rays.h
// What a ray meets first among many triangles: for shadows, corners and light that surfaces return.
#pragma once
#include <cstdint>
#include <vector>

#include "Tools/Art/model.h"

class Rays {
public:
    struct Triangle {
        Spot3 corner;
        Spot3 side;
        Spot3 other_side;
        uint32_t number = 0;
    };
    struct Hit {
        float away;
        uint32_t number;
    };

    explicit Rays(std::vector<Triangle> triangles);

    // Whether anything lies on the way; `way` has the length 1.
    bool blocked(Spot3 from, Spot3 way, float far) const;
    // False when nothing does.
    bool meets(Spot3 from, Spot3 way, float far, Hit& hit) const;

private:
    // A box with others in it, or with triangles.
    struct Box {
        Spot3 low;
        uint32_t first;
        Spot3 high;
        uint32_t count;
    };
    void _part(size_t box, int depth);
    // Gives a box of triangles its size.
    void _hold(Box& box) const;
    template <class Found>
    void _walk(Spot3 from, Spot3 way, float& far, Found found) const;

    std::vector<Triangle> _triangles;
    std::vector<Box> _boxes;
};
