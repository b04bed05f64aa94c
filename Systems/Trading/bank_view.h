// bank_view.h
// The lockers at the bank beside the backpack: a thing that is pressed moves to the other side, all or some of it.
//
// Another store, such as the dresser at home, overrides what it is called and who keeps it.
#pragma once
#include <functional>
#include <string>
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
    virtual int64_t purse() const { return profile["rubles"].whole(); }
    // Over what the store tells of itself.
    virtual void add_more() {}
    virtual std::string store_hint() const;
    virtual std::string pane_title() const { return "СХРОН"; }
    // What a thing takes there, of several; and what the store is called on a narrow tab.
    virtual const char* places() const { return "ячеек"; }
    virtual const char* tab_caption() const { return "СХРОН"; }
    // Why nothing can be put there yet.
    virtual const char* closed() const { return "Сначала откройте первый уровень схрона — 10 ячеек."; }
    // What more room costs; none where it can't be bought.
    virtual Value tiers() const;
    // `items`, `revision` and `level`.
    virtual Value state() const;
    virtual int64_t cells() const;
    virtual bool open_here() const;
    virtual bool storable(const Value& item) const;
    virtual const char* put_action() const { return "bank_deposit"; }
    virtual const char* take_action() const { return "bank_withdraw"; }

    // After each change of what it shows.
    virtual void show();
    // Prepares its dialog, whose empty body it gives: with `yes` that action leaves, once. `complete` adds what was
    // chosen there; false: nothing was.
    Column& offer(std::string yes, const std::string& action, Value payload,
                  std::function<bool(Value& payload)> complete = {});
    detail_dialog* question = nullptr;

private:
    void _add_tiers();
    void _add_sides();
    Control* _add_pane(Control& parent, bool store);
    // Both, or in a narrow window the one that he turned to.
    void _show_sides();
    void _ask_to_move(const Value& item, bool from_store);
    void _ask_to_buy(const Value& tier);
    const std::string _npc;
    soft_label *_money = nullptr, *_hint = nullptr;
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
};
