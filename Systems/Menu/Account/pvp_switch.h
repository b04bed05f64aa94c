// pvp_switch.h
// Whether other players may attack this one. Only he decides it, and the server keeps him to it for a while.
#pragma once
#include "Systems/Menu/Account/account_panel.h"

class Switch;
class detail_dialog;

class pvp_switch : public account_panel {
public:
    explicit pvp_switch(profile_view& page);

private:
    bool _is_on() const;
    void _turn(bool on);
    void _warn();
    void _refresh();

    Switch* _switch;
    soft_label* _state;
    detail_dialog* _risks = nullptr;
};
