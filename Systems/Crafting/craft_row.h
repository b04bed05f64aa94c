// craft_row.h
// One recipe of the workshop: the thing, what it takes, and the button that begins or cancels the work.
#pragma once
#include "Platform/Interface/panel.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class cost_line;
class craft_process;
class filled_icon;
class running_job;

class craft_row : public Panel {
public:
    explicit craft_row(const Value& recipe);

    // The button was pressed; the player wants to read about the thing.
    Signal<> pressed;
    Signal<> asked;

    void show_materials(const Value& profile);
    // In each frame, with the share of the job that is done.
    void show_job(const running_job& job, double progress, bool busy);

private:
    Held<Column> _make_facts();
    Held<craft_process> _make_veil();

    const Value _recipe;
    filled_icon* _icon;
    Column* _facts;
    craft_process* _veil;
    soft_label* _phase;
    soft_label* _timer;
    cost_line* _cost;
    soft_button* _button;
    bool _enough = false;
};
