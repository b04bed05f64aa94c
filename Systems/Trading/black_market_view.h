// black_market_view.h
// The black market: what only a smuggler has, for gold plates of the sector.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/Trading/guarded_request.h"

class Button;
class currency_display;
class detail_dialog;
class Drawing;
class Scroll;
class soft_label;

class black_market_view : public device_page {
public:
    black_market_view() { set_name("BlackMarketView"); }

    // The shelf that opens next time, once.
    static inline std::string first_shelf;

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void show_error(const std::string& message) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;

protected:
    void assemble() override;

private:
    struct Card {
        Value offer;
        Button* button;
    };

    void _add_smuggler(Control& parent);
    void _add_shelves(Control& parent);
    void _add_card(Control& parent, const Value& offer);
    void _open_shelf(const std::string& shelf);
    void _ask(const Value& offer);
    void _fill_question(const Value& offer);
    void _buy();
    void _show();
    void _show_answer();
    void _hear_receipt();
    void _celebrate(const Value& offer);
    void _say(const std::string& text);
    // The purchase under way outlives the page.
    void _keep();

    guarded_request _purchase;
    Value _selected;
    double _rests_until = -1e9;
    std::vector<Card> _cards;
    std::vector<std::pair<std::string, Button*>> _tabs;
    currency_display* _purse = nullptr;
    soft_label* _premium = nullptr;
    soft_label* _line = nullptr;
    Scroll* _catalogue = nullptr;
    detail_dialog* _question = nullptr;
    // Around it, in the colour of the offer.
    Drawing* _frame = nullptr;
};
