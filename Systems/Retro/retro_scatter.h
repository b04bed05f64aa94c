// retro_scatter.h
// Whatever lies and grows about: grass and trees at large, bushes, rubble, things to gather.
#pragma once
#include <map>

#include "Systems/Retro/retro_kit.h"

class RetroScatter : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Trees and grass over the room and around it.
    Task<> scatter();
    void add_bushes();
    void rubble(const Rect& ground, double shrink = 1);
    void add_forage();
    void add_anomaly_exit();

    // A cut-out picture without light of its own, as bags, camps and cars wear it; sky and weather tint it. One for each
    // picture and paint.
    Finish prop_material(std::string_view path, const Colour& paint = {});
    // Called by the field four times a second.
    void update_forage(const Value& profile);
    void dim_heaps(const Colour& light);

private:
    std::map<std::string, Finish> _prop_materials;
};
