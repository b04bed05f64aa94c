// soft_controls.h
// The game's own names for what its pages are made of. All text has a soft shadow, which the theme sets: 2 units, for
// larger letters a fifteenth of their size, paler on a button that is off. A click never takes the keyboard's focus.
#pragma once
#include <optional>

#include "Platform/Interface/button.h"
#include "Platform/Interface/check_box.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/text_field.h"

using soft_button = Button;
using soft_line_edit = TextField;

// A caption with its box at the far end.
class soft_check_button : public CheckBox {
public:
    explicit soft_check_button(std::string text = {}) : CheckBox(std::move(text)) { set_box_at_end(true); }
};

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
