// auction_sale.h
// The tab of the market where one puts up things of one's own: a form for the chosen one, and the tiles to choose from,
// which stand in another column of the page.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/number_field.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/ui_theme.h"

class ShownList;

class auction_sale : public Column {
public:
    auction_sale();
    void add_tiles(Control& parent);

    // The server's latest word on what the player has.
    void take(const Value& market);
    void set_category(std::string_view category);
    // Only what is seen is kept up to date.
    void set_open(bool open);

    // The player wants to sell: the item as it would lie in the lot, and what the server is to be told.
    Signal<Value, Value> offered;

private:
    // Side by side where there is so much room.
    static Control* _add_fields(Control& parent, double room);
    NumberField* _add_field(Control& parent, const char* caption, double share);
    void _choose(const std::string& instance);
    Value _chosen() const;
    bool _is_shown(const Value& item) const;
    // The chosen one, or the first of the category.
    void _settle_choice();
    void _show();
    void _show_tiles();
    void _show_details();
    void _show_form();
    void _offer();

    Value _market;
    std::string _category;
    std::string _instance;
    // What the details were made for.
    Value _detailed;
    bool _open = false;

    ShownList* _tiles = nullptr;
    Column* _details = nullptr;
    NumberField *_price = nullptr, *_count = nullptr, *_days = nullptr;
    soft_label* _summary = nullptr;
    soft_button* _sell = nullptr;
};
