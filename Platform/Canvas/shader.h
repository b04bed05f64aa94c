// shader.h
// Shaders as `Data/Shaders` holds them: one function over a common prelude, and first its parameters with defaults:
//
//     uniform vec4 accent;      // 1 0.84 0.35 1
//     uniform float strength;   // 0.75
//     uniform vec3 rings[64];
//     uniform sampler2D night;  // hard repeated
//
// OpenGL ES refuses defaults written in the shader, so they stand behind it; what has none is 0. A parameter picture
// is always the whole one; `uniform vec4 night_part;` tells where the part lies in it, in shares of its size.
#pragma once
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Picture/picture.h"

struct ShaderParameter {
    std::string name = {};
    // Reals in one item (1 to 4; 0 for a picture), items in the array.
    int reals = 1;
    int items = 1;
    bool is_whole = false;
    // Of a picture.
    bool hard = false;
    bool repeated = false;
    std::vector<float> otherwise = {};
};

std::vector<ShaderParameter> shader_parameters(std::string_view source);

// Values for a shader's parameters by name; what isn't set keeps its default. Copies share them until one is written.
class ShaderValues {
public:
    // False when nothing changed.
    bool set(std::string_view name, std::span<const float> reals);
    bool set(std::string_view name, const Picture& picture);

    // Null for what isn't set.
    const std::vector<float>* reals(std::string_view name) const;
    const Picture* picture(std::string_view name) const;
    std::vector<Picture> pictures() const;
    bool operator==(const ShaderValues& other) const;

private:
    struct Values {
        std::map<std::string, std::vector<float>, std::less<>> reals;
        std::map<std::string, Picture, std::less<>> pictures;

        bool operator==(const Values&) const = default;
    };
    Values& _own();

    std::shared_ptr<Values> _values;
};
