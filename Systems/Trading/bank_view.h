// bank_view.h
// The lockers at the bank beside the backpack: a thing that is pressed moves to the other side, all or some of it.
//
// Another store, such as the dresser at home, overrides what it is called and who keeps it.
#pragma once
#include <vector>

#include "Systems/UI/page_window.h"

class Grid;
class detail_dialog;
class item_grid;

class bank_view : public page_window {
public:
    // The banker.
    explicit bank_view(std::string npc);

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, const request_failure* refusal) override;

protected:
    void assemble() override;

    virtual std::string store_title() const { return "БАНК"; }
    virtual std::string store_hint() const;
    virtual std::string pane_title() const { return "СХРОН"; }
    // What more room costs; none where it can't be bought.
    virtual Value tiers() const;
    // `items`, `revision` and `level`.
    virtual Value state() const;
    virtual int64_t cells() const;
    virtual bool open_here() const;
    virtual bool storable(const Value& item) const;
    virtual const char* put_action() const { return "bank_deposit"; }
    virtual const char* take_action() const { return "bank_withdraw"; }

private:
    void _add_tiers();
    void _add_sides();
    Control* _add_pane(Control& parent, bool store);
    // Both, or in a narrow window the one that he turned to.
    void _show_sides();
    void _show();
    void _ask_to_move(const Value& item, bool from_store);
    void _ask_to_buy(const Value& tier);
    // Once; the payload gets what every request carries.
    void _offer(const std::string& action, Value payload, std::function<void(Value& payload)> complete = {});

    const std::string _npc;
    soft_label* _money = nullptr;
    Grid* _tier_grid = nullptr;
    std::vector<soft_button*> _tiers;
    struct Side {
        bool store;
        soft_button* tab;
        Control* pane;
    };
    std::vector<Side> _sides;
    Row* _tabs = nullptr;
    bool _at_store = true;
    soft_label* _store_title = nullptr;
    soft_label* _bag_title = nullptr;
    item_grid* _store = nullptr;
    item_grid* _bag = nullptr;
    detail_dialog* _question = nullptr;
};
