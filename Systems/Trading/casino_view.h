// casino_view.h
// The casino «Фортовый»: pollen is staked on the cascade machine. The server decides every spin; here its receipt is
// played, board by board.
#pragma once
#include <vector>

#include "Platform/Scene/task.h"
#include "Systems/Trading/guarded_request.h"
#include "Systems/UI/page_window.h"

class casino_board;
class detail_dialog;

class casino_view : public page_window {
public:
    casino_view(std::string npc, const Value& its_profile);

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, const request_failure* refusal) override;

protected:
    void assemble() override;

private:
    void _add_controls(Control& parent);
    void _show();
    void _choose(int64_t bet);
    void _spin();
    Task<> _replay(Value receipt);
    Task<> _close_circuit();
    void _show_result(const Value& receipt, bool earlier);
    void _show_rules();
    void _say(const std::string& words);
    void _announce(const std::string& words);

    const std::string _npc;
    int64_t _bet = 10;
    guarded_request _request;
    bool _replaying = false;
    // Of the latest receipt that was shown.
    int64_t _revision = 0;
    // Of the reserve: the bonus, and how many of its circuits are closed.
    int64_t _bonus = 0;
    int _circuits = 0;

    casino_board* _board = nullptr;
    soft_label* _balance = nullptr;
    std::vector<soft_button*> _bets;
    soft_label* _result = nullptr;
    soft_label* _words = nullptr;
    soft_button* _reserve = nullptr;
    soft_button* _play = nullptr;
    detail_dialog* _rules = nullptr;
};
