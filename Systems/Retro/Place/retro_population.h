// retro_population.h
// Makes every figure of a place: enemies, pets, people. What has no pictures is left out and listed in the place's
// `missing_sprites`.
#pragma once
#include <map>

#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroPopulation : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // They stand in the place at once; whoever asked moves them. Null without pictures.
    RetroActor* make_enemy(std::string_view enemy, Held<RetroActor> body = make<RetroActor>());
    RetroActor* make_pet(std::string_view pet);
    // In what people are seen of whom nothing else is known.
    static std::string_view default_wear() { return "wear/wear_field_jacket"; }
    // By the key of its pictures. Not listed when these are missing.
    RetroActor* make_person(std::string_view sprite_key);

    // The height that a boss's pictures need; 0 without any.
    double boss_height(std::string_view enemy) const;
    // Of all bosses that the room will see; 0 without any.
    double tallest_boss() const;
    // Living things are smaller in rooms drawn smaller than life.
    double body_scale() const;

    // Where someone stands, and which way he looks, by the id of his object: behind his counter.
    struct Stand {
        Point3 place = {};
        Point facing = {};
    };
    void stand_at(std::string_view object, const Stand& stand);
    // Without such a note, where his object has him.
    Stand stand_of(const Value& object) const;

    // Otherwise the place lists them as missing.
    bool has_pictures(const std::string& key);

    // The keys of all pictures that the room's own enemies may need, members and later shapes too.
    std::vector<std::string> expected() const;
    // The room's enemies, if they are wanted, and its people.
    Task<> populate();

private:
    void _stand_person(const Value& object);

    std::map<std::string, Stand, std::less<>> _stands;
};
