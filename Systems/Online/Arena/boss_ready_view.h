// boss_ready_view.h
// The leader has called the group to a great boss: everybody sees who is ready, and says whether he is. It stays until
// the server's request is over.
#pragma once
#include <vector>

#include "Platform/Interface/popup.h"
#include "Systems/Online/online_window.h"
#include "Systems/UI/soft_controls.h"

class Grid;

class boss_ready_view : public Popup, public online_window {
public:
    boss_ready_view();
    static Value section(const Value& snapshot) { return snapshot["boss_ready"]; }
    void show(const Value& section) override;

protected:
    void assemble() override;
    void update(double) override { _refresh(); }
    // Only an answer takes it away.
    void close() override {}

private:
    class member_row;

    soft_button* _add_button(Control& parent, const char* name, void (boss_ready_view::*press)());
    void _confirm();
    void _decline();
    void _send(const char* action);
    bool _waits() const;
    double _left() const;
    void _refresh();

    Value _state;
    // On the program's clock.
    double _expires = 0;
    bool _own_ready = false;
    bool _all_ready = false;
    bool _can_enter = false;

    Grid* _members = nullptr;
    std::vector<member_row*> _rows;
    soft_label *_heading = nullptr, *_entrance = nullptr, *_info = nullptr, *_countdown = nullptr;
    soft_button *_accept = nullptr, *_cancel = nullptr;
};
