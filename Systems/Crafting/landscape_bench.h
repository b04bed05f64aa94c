// landscape_bench.h
// The work bench of a profession: what the player has for it, the bench at work, and what the next job takes and
// promises.
#pragma once
#include <string>
#include <vector>

#include "Systems/Crafting/bench_stock.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class bench_stage;
class cost_line;
class item_grid;
class Scroll;
class tool_slot;

class landscape_bench : public device_page {
public:
    explicit landscape_bench(std::string profession);

    Signal<std::string, Value> action_requested;

    const std::string& profession() const { return _profession; }
    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;

protected:
    void assemble() override;

private:
    void _add_heading(Control& parent);
    void _add_stock(Control& parent);
    void _add_stage(Control& parent);
    void _add_plan(Control& parent);

    void _open(const bench_stock::Tab& tab);
    // An entry of the stock, or nothing.
    void _choose(const Value& entry);
    void _show_stock();
    void _refresh();
    void _tell_plan();
    std::string _piece_line() const;
    std::string _terms() const;
    std::string _upgrade_name() const;
    void _pick_next(const std::string& kind);
    void _press();
    void _work();
    void _hear_result();
    void _play(const Value& result);
    void _tell_result();
    void _end_play();

    const std::string _profession;
    const bench_stock::Tab* _tab = nullptr;
    // What lies on the bench: a thing's id, or a recipe's.
    std::string _chosen;
    Value _plan;
    Value _tools;
    // Tools that the player wants, by kind.
    Value _picked = Value::record();
    // From the button until the result was seen.
    bool _playing = false;
    std::string _request;
    // Its answer got lost: maybe it was carried out.
    std::string _lost_request;
    int64_t _seen_result = -1;
    Value _result;

    std::vector<soft_button*> _tabs;
    item_grid* _stock = nullptr;
    soft_label* _nothing = nullptr;
    bench_stage* _stage = nullptr;
    std::vector<tool_slot*> _slots;
    Control* _dust_icon = nullptr;
    soft_label* _dust = nullptr;
    soft_button* _back = nullptr;
    Scroll* _facts = nullptr;
    soft_label* _piece = nullptr;
    soft_label* _chance = nullptr;
    soft_label* _offer = nullptr;
    cost_line* _cost = nullptr;
    soft_label* _risk = nullptr;
    soft_label* _outcome = nullptr;
    soft_button* _button = nullptr;
    soft_label* _status = nullptr;
};
