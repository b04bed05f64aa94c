// retro_creatures.h
// Whoever isn't a player, as the field's scene state has them: enemies, the pet at one's heel, the crosses of the dead,
// bags on the ground. They stand in the built place and go with it.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "Platform/Space/model.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Figures/retro_actor.h"

class PlacedPlayer;
class RetroField;
class canvas;
struct EnemyRow;

class retro_creatures {
public:
    explicit retro_creatures(RetroField& field) : _field(field) {}

    // The place is gone, and all that stood in it.
    void forget_place();
    // Every frame, while there is a place.
    void update(double seconds);
    // The bags near the player, as the social snapshot lists them.
    void show_bags(const Value& bags);

    // By the id of its body, or the first one of a kind; null for one that isn't seen.
    const RetroActor* enemy(std::string_view id) const;
    template <class Function>
    void for_enemies(Function function) const {
        for (const auto& [id, enemy] : _enemies)
            function(*enemy.actor);
    }

private:
    struct Enemy {
        RetroActor* actor = nullptr;
        double health = 0;
        int64_t attack_seq = 0;
        // When the attack began that he has been warned of.
        double windup_started = 0;
        // Of a flying one: how high it is at present.
        double height = 0;
        PlacedPlayer* buzz = nullptr;
    };

    Enemy* _known(const std::string& id, const EnemyRow& row);
    void _drive(Enemy& enemy, const EnemyRow& row);
    double _crouch(const Value& body) const;
    void _fly(Enemy& enemy, const EnemyRow& row, std::string_view id, double seconds);
    void _note_threat(Enemy& enemy, const EnemyRow& row);
    void _update_core();
    void _update_pet();
    void _update_crosses();

    RetroField& _field;
    std::map<std::string, Enemy, std::less<>> _enemies;
    RetroActor* _pet = nullptr;
    std::string _pet_id;
    double _pet_attack = 0;
    bool _core_seen_alive = false;
    std::map<std::string, Sprite*, std::less<>> _crosses;
    std::map<std::string, Model*, std::less<>> _bags;
};
