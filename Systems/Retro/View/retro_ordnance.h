// retro_ordnance.h
// All that flies and warns in a fight: grenades with their arcs, shots, blasts, and the ground that an attack will
// cover. Drawn anew in every frame from the field's scene state.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Space/lights.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Retro/Place/retro_effect_batch.h"

class RetroActor;
class RetroField;
struct EnemyRow;
class canvas;
class ordnance_view;

class retro_ordnance : public retro_effect_batch {
public:
    retro_ordnance(::canvas& state, RetroField& field) : _state(state), _field(field) {}

    // The player's own grenade, from the hand on: the server hears of it only later. The preview has `path` and
    // `duration`.
    void start_local_throw(const Value& preview, Point3 hand, std::string_view weapon_id);
    // How near the next blow is that strikes where he stands now: 1 as it falls, 0 without one.
    double threat() const { return _threat; }

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    static constexpr size_t MOST_LIGHTS = 4, MOST_GHOSTS = 32;

    struct Throw {
        Value path = {};
        double duration = 0;
        double started = 0;
        Point3 hand = {};
        std::string weapon_id = {};
    };

    ordnance_view& _ordnance() const;
    double _height(double progress) const;
    void _light(Point3 at, const Colour& colour, double energy, double reach);
    void _zone(std::string_view key, Point middle, double radius, const Colour& colour);

    void _show_own_throw();
    void _show_projectiles();
    void _show_projectile(std::string_view weapon, Point at, double progress, bool from_hand);
    void _show_blasts();
    void _show_preview();
    void _show_shots();
    void _show_own_shot(damage_effects::Shot& shot);
    void _trace(Point3 from, Point3 to, double age, const Colour& colour);
    void _show_hazards();
    void _show_hazard(const Value& hazard);
    void _show_charge(const Value& hazard, const Colour& colour);
    void _show_windups();
    void _show_windup(const EnemyRow& row);
    void _show_glint(const EnemyRow& row, double share);
    void _show_events();
    void _show_ghost(const Value& hazard);

    ::canvas& _state;
    RetroField& _field;
    std::optional<Throw> _throw;
    double _threat = 0;
    std::vector<PointLight*> _lights;
    size_t _lit = 0;
    struct Ghost {
        RetroActor* actor = nullptr;
        bool seen = false;
    };
    std::map<std::string, Ghost, std::less<>> _ghosts;
};
