// landscape_auction.h
// What players sell to each other: kinds at the left, a page of lots or one's own things in the middle, and at the
// right what the chosen one costs, or a form for what one sells.
#pragma once
#include <string>
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Scroll;
class ShownList;
class auction_sale;
class social_service;

class landscape_auction : public device_page {
public:
    landscape_auction() { set_name("AuctionView"); }

    social_service* service = nullptr;

    // Whether one sells or looks at lots.
    void show_sale(bool sells);

protected:
    void assemble() override;

private:
    void _add_categories(Control& parent);
    void _add_lots(Control& parent);
    void _add_details(Control& parent);

    void _request();
    void _turn(int64_t lots);
    void _choose_category(size_t category);
    void _open_lots(bool mine);
    void _hear(const Value& answer);
    void _take(const Value& market);

    void _press();
    void _buy(const Value& lot);
    void _send_purchase(const Value& lot, int64_t count);
    // Over the page, with all about the thing.
    void _confirm(const Value& item, std::string question, std::function<void()> act);

    Value _selected() const;
    bool _is_own(const Value& lot) const;
    void _show_tabs();
    void _show_lots();
    void _show_detail();
    void _show_facts(const Value& lot);

    // As the server told it last.
    Value _market;
    // What the list and the details were made for.
    Value _listings, _detailed;
    std::string _selected_id;
    size_t _category = 0;
    bool _mine = false;
    bool _sells = false;
    int64_t _offset = 0;

    std::vector<soft_button*> _categories;
    soft_button *_buying = nullptr, *_selling = nullptr, *_own = nullptr;
    soft_label *_balance = nullptr, *_caption = nullptr, *_hint = nullptr, *_by_mail = nullptr;
    soft_button *_previous = nullptr, *_next = nullptr;
    // The middle and the right, for each of the two.
    Control *_lots_side = nullptr, *_stock_side = nullptr, *_lot = nullptr;
    ShownList* _list = nullptr;
    // What the list stands in, or why there is none.
    Control *_some = nullptr, *_nothing = nullptr;
    Column *_details = nullptr, *_facts = nullptr;
    soft_button* _main = nullptr;
    auction_sale* _sale = nullptr;
    Weak<Control> _question;
};
