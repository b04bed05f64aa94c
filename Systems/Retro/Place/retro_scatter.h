// retro_scatter.h
// Whatever lies and grows about: grass and trees at large, bushes, rubble, things to gather.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"

class RetroScatter : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Trees and grass over the room and around it.
    Task<> scatter();
    // Along the walls of houses.
    void add_bushes();
    // Tall grass along fences and walls.
    Task<> add_verges();
    // With what blocks the way there. Rooms drawn smaller than life shrink it, and take it into their own mesh.
    void rubble(const Rect& ground, double shrink = 1, RetroMeshBatch* room = nullptr);
    void add_forage();

    // A cut-out picture without light of its own, as bags, camps and cars wear it; sky and weather tint it. One for
    // each picture and paint.
    Finish prop_material(std::string_view path, const Colour& paint = {});
    // What lies in the open and darkens with the day: one for each name.
    Finish heap_material(std::string_view name, const Finish& like, const Colour& by_day);
    // Both are called by the field four times a second: what was gathered is gone; heaps take the sky's light.
    void update_forage(const Value& profile);
    void dim_heaps(const Colour& light);

private:
    struct Heap {
        Finish finish = {};
        Colour day = {};
    };
    std::map<std::string, Finish> _prop_materials;
    std::map<std::string, Heap, std::less<>> _heaps;
    // What vanishes once its area was searched, by the area's key.
    std::vector<std::pair<std::string, Thing*>> _forage;
    Value _forage_profile;
};
