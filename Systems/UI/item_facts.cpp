/*
 * Turns a list of fact records into rows of caption and value, with a faint line after each. When
 * the facts differ from those shown, display builds all rows anew; each row then decides in fit,
 * from the width it gets, whether its value stands beside the caption or under it.
 */
#include "Systems/UI/item_facts.h"

#include "Platform/Interface/art.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Below that width the value stands under its caption, as does one that would take more than two lines beside it.
constexpr double WIDE = 380;
constexpr double GAP = 18, SHARE = 0.8;
constexpr float LINE_OPACITY = 0.35f;

Colour colour_of(std::string_view tone) {
    if (tone == "gold")
        return FieldTheme::GOLD;
    if (tone == "positive")
        return FieldTheme::GREEN;
    // An unknown or empty tone gets the plain text colour.
    return tone == "negative" ? rgb(0xf18b78) : FieldTheme::TEXT;
}

class fact_row : public Row {
public:
    explicit fact_row(const Value& fact) {
        set_name("Fact_" + fact["key"].text());
        const Colour colour = colour_of(fact["tone"].view());
        const std::string value = fact["value"].text();
        auto* caption = add(FieldTheme::label(fact["label"].text(), 20, value.empty() ? colour : FieldTheme::MUTED));
        caption->set_wrapped(true);
        caption->set_stretch(1);
        // The caption then stands alone in the colour of the tone, and _value stays null, which
        // fit has to check.
        if (value.empty())
            return;
        _value = add(FieldTheme::label(value, 22, colour));
        _value->set_name("Value");
        _value->set_wrapped(true);
        _value->set_stretch(SHARE);
    }

protected:
    void fit(double width) override {
        // The value's part of the width at stretches of 1 and 0.8. At width 400 it is 382 * 0.8 /
        // 1.8, about 170, so a value up to about 340 wide still stands beside its caption.
        const double beside = (width - GAP) * SHARE / (1 + SHARE);
        const bool wide = width >= WIDE && (!_value || _value->width_wanted() <= 2 * beside);
        set_down(!wide);
        set_gap(wide ? GAP : 2);
        if (_value)
            _value->set_align(wide ? Align::right : Align::left);
    }

private:
    soft_label* _value = nullptr;
};

}

item_facts::item_facts() {
    set_gap(5);
}

void item_facts::display(const Value& facts) {
    if (facts == _shown)
        return;
    _shown = facts;
    clear();
    for (const Value& fact : facts.items()) {
        add<fact_row>(fact);
        add<Separator>()->set_opacity(LINE_OPACITY);
    }
}
