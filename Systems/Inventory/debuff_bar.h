// debuff_bar.h
// What ails or helps the character now, as a row of badges, the newest first. A press tells more.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class status_info;

class debuff_bar : public Control {
public:
    debuff_bar();

    void update_profile(const Value& profile);
    // How far down its rows reach.
    double depth() const;

    // What a badge stands for, when it is pressed.
    Signal<std::string> status_selected;

protected:
    void arrange() override;

private:
    struct Badge {
        std::string id;
        soft_button* button;
        soft_label* time;
    };

    Badge _make(const Value& status);
    int _columns() const;
    void _tell_about(const std::string& id);

    Value _statuses = Value::list();
    double _now = 0;
    std::vector<Badge> _badges;
    Weak<status_info> _window;
};
