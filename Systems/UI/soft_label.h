// soft_label.h
// A text with the game's soft shadow. `FieldTheme::label` makes most of them.
#pragma once
#include <optional>

#include "Platform/Interface/label.h"

class soft_label : public Label {
public:
    using Label::Label;

    // 0 for none, 1 for the usual shadow.
    void set_shadow_strength(double strength);
    // See `FieldTheme::fit_caption`.
    struct Fitting {
        int maximum = 12;
        int minimum = 9;
        bool words = false;
        double inset = 2;
    };
    void set_fitting(const Fitting& fitting);

protected:
    void restyle() override;
    double least_width() override { return _fitting ? 0 : Label::least_width(); }
    void fit(double width) override;
    void draw(Canvas& canvas) override;

private:
    double _shadow_strength = 1;
    std::optional<Fitting> _fitting;
    // A word is too wide even for the smallest letters.
    bool _too_wide = false;
};
