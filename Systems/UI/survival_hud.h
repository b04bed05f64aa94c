// survival_hud.h
// Health, stamina, hunger and thirst over the field. Values glide to where they belong, and gains rise from them.
#pragma once
#include <array>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class survival_hud : public Control {
public:
    // It is drawn for this size, and fits itself to any other.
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
    struct Reading {
        // In percent.
        double shown = 0;
        double target = 0;
        double most = 100;
        double amount = 0;
    };
    struct Gain {
        size_t reading;
        int64_t amount;
        double age = 0;
    };

    std::array<Reading, 4> _readings;
    bool _knows_player = false;
    std::vector<Gain> _gains;
};
