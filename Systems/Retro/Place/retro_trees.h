// retro_trees.h
// Trees and grass: thousands of copies, gathered while the place is built.
#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"

class RetroTrees : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // A copy of a picture, standing on the ground. Stands at once in the way of later trees; seen after `flush`.
    void add(std::string_view path, Point at, double height);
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
    // One that nobody gets through: bushes close its edge.
    void thicket(const Rect& ground, const Grove& trees);
    Task<> flush();
    struct Tree {
        std::string_view path = {};
        Point at = {};
        double height = 0;
    };
    // All so far.
    std::vector<Tree> all() const;
    // A flat picture that turns to the camera, that high; empty without one. Unlike figures, plants take the light that
    // falls on the ground where they stand: lamps and torches pick them out at night.
    static Mesh standing(std::string_view path, const Colour& tint, double height = 1);

private:
    struct Kind {
        std::string path = {};
        // Since the last flush.
        std::vector<Transform3> waiting = {};
        // All of them as flat pictures, and near the camera as bodies where the kind has a model.
        Copies* flat = nullptr;
        Copies* body = nullptr;
    };

    std::vector<Point> _free_spots(const Rect& ground, int count, Random& random) const;
    void _begin(Kind& kind, const Picture& picture);
    void _plant(Kind& kind);

    // In the order in which they first came.
    std::vector<Kind> _kinds;
    std::unordered_map<uint64_t, std::vector<Point>> _cells;
};
