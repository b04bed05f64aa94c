// retro_shadows.h
// What lies on the ground is painted once, onto its mask: the shadows of all that was built, since the sun never moves,
// the dirt at the feet of walls, trodden paths, scorches and lawns.
#pragma once
#include <vector>

#include "Platform/Picture/image.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroShadows : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // For `build`, of every mesh that stands; what has gaps throws less.
    void add(const Mesh& mesh) { _meshes.push_back(mesh); }
    // A tree's.
    void add_blot(Point at, double height) { _blots.push_back(raised(at, height)); }
    // From a door to the road.
    void add_path(Point from, Point to) { _paths.emplace_back(from, to); }
    // Burned ground, darkest in its middle.
    void add_scorch(const Rect& ground) { _scorches.push_back(ground); }
    void add_lawn(const Rect& ground) { _lawns.push_back(ground); }
    Task<> paint();

private:
    void _darken(int x, int y, uint8_t Pixel::*channel, uint8_t least);
    void _fill(Point3 a, Point3 b, Point3 c, uint8_t dark);
    void _burn(const Rect& scorch);
    // Grass is what the mask lacks in alpha, half of it at most: nothing may be transparent there.
    void _sow(const Rect& lawn);
    // Less with the distance from that line, in one channel.
    void _spread(Point from, Point to, double reach, uint8_t Pixel::*channel, double most);

    std::vector<Mesh> _meshes;
    std::vector<Point3> _blots;
    std::vector<std::pair<Point, Point>> _paths;
    std::vector<Rect> _lawns, _scorches;
    Image _picture;
    // In a metre.
    double _pixels = 8;
};
