// recipe_line.h
// One recipe of a profession: what comes of it, whether it is known, what it takes, and the button that begins the
// work.
#pragma once
#include "Platform/Interface/panel.h"
#include "Systems/UI/soft_controls.h"

class cost_line;
class Progress;
class running_job;

class recipe_line : public Panel {
public:
    // The recipe's row and the one with product and materials: itself, or one of its variants.
    recipe_line(const Value& recipe, const Value& variant);

    Signal<> pressed;

    // With each profile. `row`: the character's row of the profession.
    void show(const Value& profile, const Value& row);
    // In each frame.
    void show_job(const running_job& job, double progress, bool busy);

private:
    const Value _recipe;
    const Value _variant;
    soft_label* _title;
    soft_label* _info;
    cost_line* _cost;
    Progress* _progress;
    soft_button* _button = nullptr;
    bool _known = false;
    bool _enough = false;
};
