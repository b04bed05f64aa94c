// survival_hud.h
// Health, stamina, hunger and thirst over the field. Values glide to where they belong, and gains rise from them.
#pragma once
#include <array>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class survival_hud : public Control {
public:
    // It is drawn for this size, and fits its letters to any other.
    static constexpr Size DESIGN{440, 32};

    survival_hud();

    void update_profile(const Value& profile);
    // As the field foresees it, in percent.
    void set_stamina(double percent);
    // From red to green.
    static Colour value_color(double percent);

protected:
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    enum { HEALTH, STAMINA, HUNGER, THIRST, READINGS };
    using Readings = std::array<double, READINGS>;
    struct Gain {
        int reading;
        int amount;
        double age = 0;
    };

    void _draw_reading(Canvas& canvas, int reading, const Rect& column, double scale) const;
    void _draw_gain(Canvas& canvas, const Gain& gain, const Rect& column, double scale) const;

    // In percent.
    Readings _shown = {};
    Readings _targets = {};
    Readings _most = {};
    Readings _amounts = {};
    bool _knows_player = false;
    std::vector<Gain> _gains;
};
