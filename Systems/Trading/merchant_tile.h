// merchant_tile.h
// One thing that a merchant has, or wants: its picture, its name, how many, and the price.
#pragma once
#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class item_icon;

class merchant_tile : public soft_button {
public:
    explicit merchant_tile(const Value& item);

    struct Goods {
        Value item;
        // Pieces for that price.
        int64_t count = 1;
        int64_t price = 0;
        bool worn = false;
        // It can't be had now.
        bool refused = false;
    };
    void show(const Goods& goods, bool chosen);

protected:
    double least_height(double width) override;

private:
    item_icon* _art;
    soft_label* _count;
    soft_label* _price;
    soft_label* _worn;
};
