// retro_trees.h
// Trees and grass: thousands of copies, gathered while the place is built.
#pragma once
#include "Systems/Retro/retro_place.h"

class RetroTrees {
public:
    explicit RetroTrees(RetroPlace& place) : _place(place) {}

    // Stands at once in the way of later trees; seen after `flush`.
    void add(std::string_view picture, Point at, double height);
    // Whether no other tree stands too near.
    bool room(Point at) const;
    struct Grove {
        // By the size of the ground, or drawn, where they are below 0.
        int count = -1;
        double height = -1;
        bool apple = false;
        // Scene pixels: x, y, x, y...
        Value trees = {};
    };
    void grove(const Rect& ground, const Grove& grove);
    void flush();

private:
    RetroPlace& _place;
};
