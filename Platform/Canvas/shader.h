// shader.h
// Shaders as `Data/Shaders` holds them: one function over a common prelude, and parameters with their defaults:
//
//     uniform vec4 accent;     // 1 0.84 0.35 1
//     uniform float strength;  // 0.75
//     uniform vec3 rings[64];
//     uniform sampler2D night;
//
// OpenGL ES refuses defaults written in the shader, so they stand behind it; what has none is 0.
#pragma once
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Picture/picture.h"

struct ShaderParameter {
    std::string name;
    // Reals in one item (1 to 4), items in the array; 0 reals for a picture.
    int reals = 1;
    int items = 1;
    bool whole = false;
    std::vector<float> otherwise;
};

std::vector<ShaderParameter> shader_parameters(std::string_view source);

// Values for a shader's parameters by name; what isn't set keeps its default.
class ShaderValues {
public:
    // False when nothing changed.
    bool set(std::string_view name, std::span<const float> reals);
    bool set(std::string_view name, const Picture& picture);

    const std::vector<float>* reals(std::string_view name) const;
    const Picture* picture(std::string_view name) const;

private:
    std::map<std::string, std::vector<float>, std::less<>> _reals;
    std::map<std::string, Picture, std::less<>> _pictures;
};
