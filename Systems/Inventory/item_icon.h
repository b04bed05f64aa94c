// item_icon.h
// The one picture of an item that every page shows, with the glow of its rarity and marks for damage, wear, water and
// count. It fills whatever room it gets and lets presses through.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/art.h"

class Label;
class Progress;

class item_icon : public Control {
public:
    // A kind of item, and the very one, where there is one.
    explicit item_icon(Value definition, Value item = {}, bool show_damage_marker = true);

    // The item's picture, or none.
    static Picture texture_for(const Value& definition);

    // The same item later: other wear, water or count.
    void update_condition(const Value& item);
    // Worn out for good.
    bool destroyed() const;

    // Its layers, from back to front, for pages that hide or replace some: "ItemArt", "DamageMarker", "ConditionBar",
    // "DestroyedMark", "WaterServings", "StackCount".

protected:
    // The square in which the item lies; what is drawn around it has pixels as large as the item's.
    Rect middle() const;
    // The glow and the edge in the colour of its rarity.
    void draw(Canvas& canvas) override;

private:
    void _add_damage_marker();
    void _add_condition_bar();

    Value _definition;
    Value _item;
    bool _durable;
    Colour _rarity;
    Style _edge;
    Art* _art;
    Progress* _condition = nullptr;
    Control* _destroyed_mark = nullptr;
    Label* _servings = nullptr;
    Label* _count;
};
