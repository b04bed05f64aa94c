// retro_aim.h
// What lies between the eye and the field: crosshair, scopes, and what shots, hits and blasts do to one's sight. Stands
// on the view's coarse pixels.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Interface/control.h"
#include "Systems/Retro/Hands/crosshair_style.h"

class Layer;

class retro_aim : public Control {
public:
    // `scopes.json`
    static const Value& scopes();
    // Of a weapon; empty for one without a scope.
    static std::string reticle_for(std::string_view item);
    // How wide one sees while aiming, in degrees.
    static double aimed_fov(double base, std::string_view reticle);

    // How many pixels of so large a picture make one of a mark: in a fine one nobody would see a single one.
    static double mark_pixel(Size picture);

    // --- Written by the view in every frame.
    double aim_blend = 0;
    std::string reticle;
    bool crosshair_visible = true;
    // Seconds left of the mark that a hit leaves.
    double hit_flash = 0;
    // A blow that will strike him if he stays: 1 as it falls.
    double threat = 0;
    // The share of a full walk.
    double moving = 0;

    // The player's setting.
    double look_sensitivity = 1;

    void on_shot(bool firearm);
    // Seconds of dull sight; a shorter one doesn't shorten a longer one.
    void concuss(double seconds);
    bool concussed() const { return _concussion > 0; }
    // Draws the first blur, which takes longer than all others, while nobody sees it.
    void rehearse() { _rehearses = true; }
    // The scope covers the view.
    bool scoped() const { return !reticle.empty() && aim_blend > 0.6; }

    void refresh_preferences();

protected:
    void assemble() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    double _dullness() const;
    // Its own size, in pixels of marks.
    Size _room() const { return size() / mark_pixel(size()); }
    void _draw_crosshair(Canvas& canvas) const;
    void _draw_scope(Canvas& canvas) const;
    void _draw_vignette(Canvas& canvas, double strength) const;
    void _draw_hit(Canvas& canvas) const;
    void _draw_threat(Canvas& canvas) const;

    crosshair_style _style;
    Layer* _blur = nullptr;
    bool _rehearses = false;
    double _time = 0;
    // From 1 to 0 after a shot.
    double _squint = 0, _flash = 0;
    // Seconds left, and of all.
    double _concussion = 0, _concussed_for = 0.1;
};
