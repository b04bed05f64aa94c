// battle_pass_view.h
// The season's pass: how far the player has come, what he may have for it, and today's tasks.
#pragma once
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Progress;
class ShownList;
class detail_dialog;
class pass_rewards;

class battle_pass_view : public device_page {
public:
    // The season's face.
    static constexpr const char* OPERATOR = "Data/Art/BattlePass/linza_operator.png";

    battle_pass_view() { set_name("BattlePassView"); }

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;

protected:
    void assemble() override;

private:
    void _show_page(bool tasks);
    void _refresh();
    void _show_tasks();
    void _tick();
    bool _may_buy() const;
    void _open_purchase();
    void _open_reward(const Value& reward);
    // An empty window for what the player is about to have; what it asks for when he agrees.
    detail_dialog& _window(bool precious, const char* action, Value payload);
    void _show_answer();
    void _say(std::string text);
    void _say_hint();

    bool _on_tasks = false;
    // Whose window is open: a reward, or nothing for the pass itself.
    Value _reward;

    soft_label* _rank = nullptr;
    Progress* _bar = nullptr;
    soft_label* _clock = nullptr;
    soft_button* _pages[2] = {};
    soft_button* _buy = nullptr;
    pass_rewards* _rewards = nullptr;
    Control* _daily = nullptr;
    ShownList* _tasks = nullptr;
    soft_label* _no_tasks = nullptr;
    soft_label* _hint = nullptr;
    Weak<detail_dialog> _dialog;
    // Until what was done has been read.
    Timer _done;
};
