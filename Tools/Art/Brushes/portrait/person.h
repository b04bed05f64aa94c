// person.h
// Heads, hair, hats and clothes of the people of the Sector, each a few solids. Written in the space of a head whose
// eyes lie at y = 0, 40 wide; clothes in that of a body which stands below it.
#pragma once
#include "Platform/Core/value.h"
#include "Tools/Art/model.h"

namespace person {

// What all of them may ask of a recipe's row.
struct Looks {
    const Value& row;

    std::string text(std::string_view key, std::string_view otherwise = {}) const { return row[key].text(otherwise); }
    float number(std::string_view key, float otherwise = 0) const {
        return static_cast<float>(row[key].real(otherwise));
    }
    bool is(std::string_view key) const { return row[key].boolean(); }
};

// skin, hair (colour), woman, age 0..1, fat -1..1, nose, jaw, brows (angle), smile, look (where the eyes turn), scar
void add_face(Model& model, const Looks& looks);
// cut: how the hair is worn; beard; hat; glasses; extras
void add_hair(Model& model, const Looks& looks);
void add_hat(Model& model, const Looks& looks);
void add_extras(Model& model, const Looks& looks);
// coat [kind, material, second material]
void add_coat(Model& model, const Looks& looks);

}
