// material.h
// A 2D shader with values for its parameters: `Material("rarity_soft")` takes `Data/Shaders/rarity_soft.glsl`.
//
// A copy has values of its own. Setting one that differs is a change that `picture_changes` tells of.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "Platform/Canvas/shader.h"
#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"

class Material {
public:
    // Draws as if there were none.
    Material() = default;
    explicit Material(std::string_view shader);

    explicit operator bool() const { return !_shader.empty(); }
    const std::string& shader() const { return _shader; }
    const ShaderValues& values() const { return _values; }

    // Alike ones are drawn together.
    bool operator==(const Material&) const = default;

    void set(std::string_view name, double value);
    void set(std::string_view name, Point value);
    void set(std::string_view name, const Rect& value);
    void set(std::string_view name, const Colour& value);
    void set(std::string_view name, const Picture& picture);
    void set(std::string_view name, std::span<const float> reals);

private:
    std::string _shader;
    ShaderValues _values;
};
