#include "Platform/Canvas/material.h"

#include <array>

#include "Platform/Canvas/known_parameters.h"

Material::Material(std::string_view shader) : _shader(shader) {}

void Material::set(std::string_view name, std::span<const float> reals) {
    if (*this && !_values.reals(name))
        expect_parameter(_shader, name);
    if (_values.set(name, reals))
        note_picture_change();
}

void Material::set(std::string_view name, double value) {
    set(name, std::array{static_cast<float>(value)});
}

void Material::set(std::string_view name, Point value) {
    set(name, std::array{static_cast<float>(value.x), static_cast<float>(value.y)});
}

void Material::set(std::string_view name, const Rect& value) {
    set(name, std::array{static_cast<float>(value.x), static_cast<float>(value.y), static_cast<float>(value.width),
                         static_cast<float>(value.height)});
}

void Material::set(std::string_view name, const Colour& value) {
    set(name, std::array{value.r, value.g, value.b, value.a});
}

void Material::set(std::string_view name, const Picture& picture) {
    if (*this && !_values.picture(name))
        expect_parameter(_shader, name);
    if (_values.set(name, picture))
        note_picture_change();
}
