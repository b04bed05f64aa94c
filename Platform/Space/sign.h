// sign.h
// Text in the world: boards, plates, house numbers, marks over heads. Lines are centred around its place.
#pragma once
#include <string>

#include "Platform/Picture/font.h"
#include "Platform/Space/mesh.h"
#include "Platform/Space/thing.h"

struct SignLook {
    Font font = {};
    // In pixels of the letters, of which one is that many metres wide.
    double size = 32;
    double pixel = 0.005;
    Colour colour = {};
    double outline = 12;
    Colour outline_colour{0, 0, 0, 1};
    double line_spacing = 0;
    // Strokes are that many pixels wider.
    double bold = 0;
    Facing facing = Facing::fixed;
    bool lit = false;
    bool both_sides = true;
    bool over_all = false;
    // As that of a finish.
    std::string shader = {};

    bool operator==(const SignLook&) const = default;
};

class Sign : public Thing {
public:
    std::string text;
    SignLook look;

    Sign() = default;
    Sign(std::string written, SignLook looks, Point3 at = {})
        : Thing(at), text(std::move(written)), look(std::move(looks)) {}

    // In metres, as it is drawn.
    Size size() const;

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;

private:
    // What was written last, as a mesh.
    std::string _written;
    SignLook _looked;
    Mesh _mesh;
};
