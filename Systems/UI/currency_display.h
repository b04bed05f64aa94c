// currency_display.h
// Money as lit digits on a worn counter: rubles, the premium currency or the arena's tokens.
#pragma once
#include <cstdint>

#include "Platform/Interface/control.h"

enum class Currency { rubles, zps, tokens };

class currency_display : public Control {
public:
    // `cells` digits at least have a place.
    explicit currency_display(Currency currency = Currency::rubles, int cells = 8);

    int64_t value() const { return _value; }
    // Nobody has less than nothing.
    void set_value(int64_t value);
    void set_cells(int cells);
    // Below this width the digits of so many cells are too small to be read where it stands.
    double legible_width(int cells) const;

protected:
    void draw(Canvas& canvas) override;

private:
    Currency _currency;
    int _cells;
    int64_t _value = -1;
};
