// retro_weapon_view.h
// What one holds in the first-person view: a weapon with its hands and sleeves, its sights, or the wheel of a vehicle.
// Stands on the view's coarse pixels and fills them.
//
// The owner writes `player` and calls `set_weapon` in every frame, and tells what happens.
#pragma once
#include <map>
#include <optional>
#include <string>

#include "Platform/Interface/control.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Hands/retro_weapon_art.h"

class Sparks;

class RetroWeaponView : public Control {
public:
    struct Player {
        bool visible = true;
        // The seat of his vehicle, empty on foot; steering from -1 to 1.
        std::string riding_sheet = {};
        double steering_ratio = 0;
        // The share of a full walk.
        double speed_ratio = 0;
        // A reticle covers the view.
        bool scoped = false;
        // From the hip 0, over the sights 1.
        double aim_blend = 0;
        // Of walking, radians; without it the view has a beat of its own.
        std::optional<double> bob = {};
        // From 2 down to 0, and from 1 down to 0.
        double reloading = 0;
        double drawing = 0;
    };
    Player player;

    // Cheap for what is held already. The interval lies between two attacks, in seconds.
    void set_weapon(std::string_view item, std::string_view family, double interval = 0.6);
    void on_fired();
    // A blow struck something.
    void on_impact();
    void on_thrown();
    // By the item that is worn on the chest; empty for none.
    void set_jacket(std::string_view item);

    // Where the muzzle is seen, in coarse pixels; (0, 0) before a weapon was drawn.
    Point muzzle_screen() const { return _muzzle_screen; }

protected:
    void assemble() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    using Kind = retro_weapon_art::Kind;
    // What lies on the screen, from back to front.
    struct Shown {
        Picture picture = {};
        Rect to = {};
        Transform moved = {};
        Colour tint = {};
        // Has hands and sleeves.
        bool held = false;
    };

    void _glow();
    void _age(double seconds);
    void _place();
    bool _place_ride();
    void _place_sights(Point sway);
    void _place_weapon(Point sway, double dip, double tilt);
    void _place_blow(Rect& to, Transform& moved) const;
    void _add_flash(Point tip, Size size, bool bursts);
    double _drawn_height() const;
    Picture _in_sleeves(const Picture& picture);
    void _draw_held(Canvas& canvas, const Shown& shown);

    std::string _item;
    Kind _kind = Kind::firearm;
    std::string _style;
    double _interval = 0.6;
    Picture _gun, _ads, _flash;
    retro_weapon_art::Shape _shape;

    // Each falls from 1 to 0; the flash counts seconds.
    double _kick = 0, _impact = 0, _flash_time = 0;
    // Shares of a blow and a throw under way; -1 for none.
    double _swing = -1, _throw = -1;
    double _swing_time = 0.42, _swing_side = -1;
    double _time = 0;

    // Of the gear set that the weapon belongs to: what its accents are drawn in, and what they are.
    bool _in_set = false;
    Colour _drawn_accent, _accent;
    bool _bursts = false;
    Sparks* _sparks = nullptr;

    std::string _jacket = "-";
    Image _cloth;
    // Weapons as this jacket and their sets make them look, by path and accent.
    std::map<std::string, Picture, std::less<>> _dressed;

    std::string _handles;
    RetroSheet _handle_sheet;
    retro_weapon_art::Span _handle_span;

    std::vector<Shown> _shown;
    Point _muzzle_screen;
};
