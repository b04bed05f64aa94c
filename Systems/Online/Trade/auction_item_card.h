// auction_item_card.h
// One lot in words, for whoever is about to agree: what it is, how many, how heavy, and in which state.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"
#include "Systems/UI/ui_theme.h"

class auction_item_card : public Panel {
public:
    explicit auction_item_card(Value item = {});

    // Another thing takes away whatever was added below it.
    void set_item(const Value& item);
    soft_label* caption(Control& parent, std::string text, int points = 13, const Colour& color = FieldTheme::MUTED);

    // All that is shown; lines of one's own go to its end.
    Column* column;

protected:
    void assemble() override { _show(); }

private:
    void _show();
    std::string _state() const;

    Value _item;
};
