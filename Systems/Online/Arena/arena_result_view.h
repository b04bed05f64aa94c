// arena_result_view.h
// How a fight in the arena ended, and what it brought.
#pragma once
#include "Platform/Interface/popup.h"
#include "Systems/Online/online_window.h"
#include "Systems/UI/soft_controls.h"

class Art;
class Progress;

class arena_result_view : public Popup, public online_window {
public:
    arena_result_view();

    // While a fight is still on the screen, the last one's result waits.
    static Value section(const Value& snapshot);
    // The first counts: what comes while the player reads it isn't shown.
    void show(const Value& result) override;

protected:
    void assemble() override;
    void update(double seconds) override;
    // Only its button takes it away.
    void close() override {}

private:
    void _add_tokens(Control& parent);
    void _add_rank(Control& parent);
    void _show_notes();
    void _count_tokens();
    void _move_rating();
    void _change_rank();

    Value _result;
    double _age = 0;
    bool _rank_changed = false;

    soft_label *_word = nullptr, *_opponent = nullptr, *_notes = nullptr;
    Control *_purse = nullptr, *_rank_row = nullptr;
    Art *_coin = nullptr, *_emblem = nullptr;
    soft_label *_amount = nullptr, *_change = nullptr, *_rank = nullptr, *_rating = nullptr;
    Progress* _bar = nullptr;
};
