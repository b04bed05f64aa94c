#include "Systems/UI/soft_label.h"

#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

void soft_label::set_shadow_strength(double strength) {
    strength = std::clamp(strength, 0.0, 1.0);
    if (strength == _shadow_strength)
        return;
    _shadow_strength = strength;
    override("shadow_color",
             FieldTheme::TEXT_SHADOW.with_alpha(FieldTheme::TEXT_SHADOW.a * static_cast<float>(strength)));
}

void soft_label::set_fitting(const Fitting& fitting) {
    _fitting = fitting;
    // What doesn't fit with the smallest letters ends in "…"; between words it may take several lines.
    set_wrapped(fitting.words);
    set_most_lines(fitting.words ? 0 : 1);
    restyle_all();
}

void soft_label::restyle() {
    Label::restyle();
    if (!_fitting)
        return;
    const auto letters = [&](int size) {
        const Font& own = look().asked.font;
        return Letters{FieldTheme::is_family_font(own) ? FieldTheme::tier_font(size) : own, static_cast<double>(size)};
    };
    const int least = FieldTheme::font_size(_fitting->minimum);
    look().asked = letters(least);
    look().larger.clear();
    for (int size = text_scale::tier(_fitting->maximum, text_scale::factor(this)); size > least;
         size = FieldTheme::shifted_size(size, -1))
        look().larger.push_back(letters(size));
}

void soft_label::fit(double width) {
    if (!_fitting)
        return Label::fit(width);
    const double room = width - 2 * _fitting->inset;
    const auto wide_enough = [&] {
        return _fitting->words ? look().words_fit(text(), room) : look().width(text()) <= room;
    };
    look().choose([&] {
        const size_t lines = _fitting->words ? look().lines(text(), room).size() : 1;
        return wide_enough() && (slot_height() <= 0 || look().height(lines) <= slot_height());
    });
    _too_wide = _fitting->words && !wide_enough();
}

void soft_label::draw(Canvas& canvas) {
    if (!_too_wide)
        Label::draw(canvas);
}
