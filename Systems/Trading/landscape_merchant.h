// landscape_merchant.h
// Buying from somebody and selling to him: his goods, or what he takes, beside all about the chosen thing and what the
// deal would change.
#pragma once
#include <map>

#include "Platform/Scene/timer.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/Trading/merchant_tile.h"
#include "Systems/UI/ui_theme.h"

class ShownList;
class Scroll;
class Series;

class landscape_merchant : public device_page {
public:
    landscape_merchant() { set_name("LandscapeMerchant"); }

    std::string merchant_id;
    // He says hello: the visit has just begun.
    bool show_greeting = false;

    // Action, merchant, kind of item (or, to sell, the very item), how many.
    Signal<std::string, std::string, std::string, int64_t> action_requested;
    Signal<> quests_requested;

    // "buy" or "sell".
    void set_mode(const std::string& mode);

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;
    void show_error(const std::string& message) override;

protected:
    void assemble() override;

private:
    struct Offered : merchant_tile::Goods {
        std::string id;
        std::string refusal;
        bool shown = false;
    };

    void _add_stock(Control& parent);
    void _add_details(Control& parent);
    void _add_identity(Control& parent);
    void _open_categories();

    bool _buying() const { return _mode == "buy"; }
    Value _list() const;
    Offered _offer(const Value& item) const;
    std::string _reason(const char* refusal, const std::string& definition) const;
    // Everything that follows from profile, mode, category and choice.
    void _show();
    void _choose(const std::string& id);
    void _show_details(const Offered* chosen);
    void _show_deal(const Offered* chosen);
    void _press();
    void _ask_to_sell(const std::string& id, int64_t quantity);
    void _submit(const std::string& id, int64_t quantity);
    void _say(const std::string& text, const Colour& colour = FieldTheme::MUTED);
    // Stays over all else that the line would say, until the player acts or has had time to read it.
    void _tell(const std::string& text, const Colour& colour);
    void _forget_news();
    int64_t _pieces(const std::string& instance) const;
    void _settle();
    void _fit_details();

    std::string _mode = "buy";
    size_t _category = 0;
    std::string _chosen;
    std::map<std::string, Offered> _goods;
    // The latest deal, as it was asked for: what the player had then.
    struct Deal {
        std::string mode;
        std::string id;
        int64_t rubles = 0;
        int64_t pieces = 0;
        // Nobody knows whether it was carried out.
        bool open = false;
    };
    Deal _last;
    std::string _news;
    Colour _news_colour;
    Timer _reading;
    // What the details were made for.
    Value _detailed;
    // The choice has just moved by itself: a second press of a double one isn't meant for it.
    bool _just_moved = false;
    Timer _rest;
    bool _short = false;

    ShownList* _tiles = nullptr;
    Scroll* _stock = nullptr;
    soft_label* _caption = nullptr;
    soft_label* _count = nullptr;
    soft_button* _categories = nullptr;
    soft_button* _buy = nullptr;
    soft_button* _sell = nullptr;
    Series* _column = nullptr;
    Control* _details = nullptr;
    Control* _scrolled = nullptr;
    Control* _totals = nullptr;
    soft_label* _price_caption = nullptr;
    soft_label* _price = nullptr;
    soft_label* _after = nullptr;
    soft_label* _mass = nullptr;
    soft_label* _status = nullptr;
    soft_button* _deal = nullptr;
    Control* _footer = nullptr;
};
