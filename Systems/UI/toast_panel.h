// toast_panel.h
// One toast: a sign, a heading, a text that scrolls when it is long, and buttons. `event_toasts` shows them in turn.
#pragma once
#include <functional>

#include "Platform/Interface/panel.h"
#include "Platform/Interface/scroll.h"
#include "Systems/UI/profile_news.h"

class Row;
class soft_label;

struct toast_action {
    std::string label;
    std::function<void()> callback;
    // Which key presses it, too.
    std::string key = {};
};

class toast_panel : public Panel {
public:
    // A plate of the interface kit, or paper where the kit lacks it.
    toast_panel();
    explicit toast_panel(bool on_paper);

    void show(const profile_news::Item& item, const std::vector<toast_action>& actions = {});
    // Presses that button; false when there is none that can be pressed.
    bool answer(size_t action);
    void end_actions();
    // So long it stays.
    double seconds() const;
    // Whether that place shows a text that scrolls.
    bool scrolls_at(Point place) const;

protected:
    void fit(double width) override;

private:
    void _show_actions(const std::vector<toast_action>& actions);

    const bool _on_paper;
    Row* _row;
    soft_label* _symbol;
    soft_label* _title;
    Scroll* _scroll;
    RichText* _text;
    Row* _actions;
};
