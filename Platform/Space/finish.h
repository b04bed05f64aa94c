// finish.h
// What a surface of the 3D world is made of. Copies of a `Finish` are one and the same: whoever changes it changes it
// for all that is drawn with it, at once and for little. `copy()` gives one of its own.
#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "Platform/Canvas/shader.h"
#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

// How it covers what lies behind it: wholly; where its picture is at least half opaque; by its alpha; adding its light.
enum class Cover { whole, cut, blended, added };

// Whether it turns to the camera: never, about the vertical only, or fully. Whatever does turns about its own origin
// and keeps its scale.
enum class Facing { fixed, upright, fully };

struct FinishLook {
    // Hard pixels, repeated; white without one.
    Picture picture = {};
    // Factor of the picture. May exceed 1.
    Colour tint = {};
    // How often the picture comes in what is one picture for the mesh.
    Point repeat{1, 1};
    Cover cover = Cover::whole;
    Facing facing = Facing::fixed;
    // By sun, lamps and the light all around; else it shows the picture as it is.
    bool lit = true;
    bool fogged = true;
    bool both_sides = true;
    // Shines by itself: colour x energy, where there is a second picture multiplied by that.
    Colour glow = {};
    double glow_energy = 0;
    Picture glow_picture = {};
    // Drawn over everything, whatever stands before it.
    bool over_all = false;
    // Its faces are cut so finely, to a metre or two, that fog and lamps that reach far count at their corners alone.
    bool fine = false;
    // Among blended and added ones: higher ones later. The rest goes from far to near.
    int priority = 0;
    // `Data/Shaders/Space/<name>.glsl`; see "shading.h".
    std::string shader = {};

    bool operator==(const FinishLook&) const = default;
};

class Finish {
public:
    // None: what has it isn't drawn.
    Finish() = default;
    // `Finish({.picture = wall, .tint = grey})`
    explicit Finish(FinishLook look);

    explicit operator bool() const { return _state != nullptr; }
    // Whether they are the same one, not whether they look alike.
    bool operator==(const Finish&) const = default;
    Finish copy() const;

    const FinishLook& look() const;
    void set_look(FinishLook look);
    // What changes all the time.
    void set_tint(const Colour& tint);
    void set_picture(const Picture& picture);
    void set_glow_energy(double energy);

    // Parameters of its shader.
    void set(std::string_view name, double value);
    void set(std::string_view name, Point value);
    void set(std::string_view name, const Colour& value);
    void set(std::string_view name, const Picture& picture);
    void set(std::string_view name, std::span<const float> reals);
    const ShaderValues& values() const;

    // Notes for whoever made it; copies take them along.
    const Value& mark(std::string_view name) const;
    void set_mark(std::string_view name, Value value);

    struct State;
    State* state() const { return _state.get(); }

private:
    std::shared_ptr<State> _state;
};
