// retro_population.h
// Makes every figure of a place: enemies, pets, vehicles, people. What has no pictures is left out and listed in the
// place's `missing_sprites`.
#pragma once
#include "Systems/Retro/retro_actor.h"
#include "Systems/Retro/retro_place.h"

class RetroPopulation {
public:
    explicit RetroPopulation(RetroPlace& place);

    // They stand in the place at once; whoever asked moves them. Null without pictures.
    RetroActor* make_enemy(std::string_view enemy);
    RetroActor* make_pet(std::string_view pet);
    // By the key of its pictures. Not listed when it is missing.
    RetroActor* make_person(std::string_view sprite_key);

    // The height that a boss's pictures need; 0 without any.
    double boss_height(std::string_view enemy) const;
    double tallest_boss() const;
    // How much smaller living things are in rooms drawn smaller than life.
    double body_scale() const;

    // Where a counter makes someone stand, and which way he looks, by the id of his object.
    struct Stand {
        Point3 place = {};
        Point facing = {};
    };
    void stand_at(std::string_view object, const Stand& stand);
    // The room's enemies, if they are wanted, and its people.
    void populate();

private:
    RetroActor* _add(Held<RetroActor> actor);

    RetroPlace& _place;
    std::unordered_map<std::string, Stand> _stands;
};
