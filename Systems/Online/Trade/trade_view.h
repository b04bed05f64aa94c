// trade_view.h
// Two players exchange things and rubles: what each gives stands side by side until both agree to it, then a countdown
// runs. There is no way out but to call the trade off: "back" and Escape do so, too.
#pragma once
#include "Platform/Interface/popup.h"
#include "Systems/Online/online_window.h"
#include "Systems/UI/soft_controls.h"

class detail_dialog;
class trade_picker;
class trade_side;

class trade_view : public Popup, public online_window {
public:
    trade_view();

    // What of the snapshot calls for it.
    static Value section(const Value& snapshot);
    void show(const Value& section) override;
    bool hear(const Value& event) override;

protected:
    void assemble() override;
    void update(double seconds) override;
    void close() override { _cancel(); }

private:
    void _add_cover();
    void _cancel();
    void _remove(const std::string& instance);
    void _send(const Value& stacks, int64_t rubles);
    void _open_picker();
    void _open_purse();
    void _inspect(const Value& thing);
    void _open(Held<Popup> dialog);
    void _close_dialog();
    void _allow();

    // The trade as it was shown last, and the ids of the two.
    Value _trade;
    std::string _mine, _other;
    // Whether the client knows all that is offered.
    bool _readable = true;
    soft_label* _advice = nullptr;
    trade_side* _own = nullptr;
    trade_side* _others = nullptr;
    Control* _cover = nullptr;
    soft_label* _countdown = nullptr;
    // Only one at a time.
    Weak<Node> _dialog;
    // By the program's clock: when all changes hands, and from when a press counts again after the other has changed
    // something.
    double _due = 0;
    double _seen_at = 0;
};
