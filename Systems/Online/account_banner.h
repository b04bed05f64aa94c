// account_banner.h
// Over every page: how long it is until the character begins anew, with a way back, and that an administrator is
// changing him. The player goes on beneath it.
#pragma once
#include "Platform/Interface/layer.h"
#include "Systems/Online/online_window.h"
#include "Systems/UI/soft_controls.h"

class Panel;

class account_banner : public Layer, public online_window {
public:
    account_banner();

    // What of the snapshot calls for it.
    static Value section(const Value& snapshot);
    void show(const Value& section) override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _cancel_reset();

    Panel* _reset = nullptr;
    Panel* _edit = nullptr;
    soft_label* _countdown = nullptr;
    soft_button* _cancel = nullptr;
    // By the program's clock; only while he will begin anew.
    double _due = 0;
    bool _resets = false;
    // The way back was asked for.
    bool _asked = false;
};
