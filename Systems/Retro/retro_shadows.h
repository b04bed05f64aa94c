// retro_shadows.h
// The sun never moves: the shadows of all that was built are painted once, onto the ground's mask.
#pragma once
#include <vector>

#include "Platform/Picture/image.h"
#include "Systems/Retro/retro_kit.h"

class RetroShadows : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // For `build`, of every mesh that stands; what has gaps throws less.
    void add(const Mesh& mesh) { _meshes.push_back(mesh); }
    // A tree's.
    void add_blot(Point at, double height) { _blots.push_back(raised(at, height)); }
    Task<> paint();

private:
    void _fill(Point3 a, Point3 b, Point3 c, uint8_t dark);
    void _darken_beside(Point from, Point to, double reach);

    std::vector<Mesh> _meshes;
    std::vector<Point3> _blots;
    Image _picture;
    // In a metre.
    double _pixels = 8;
};
