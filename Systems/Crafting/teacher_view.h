// teacher_view.h
// What somebody who teaches professions sells: a beginning, the next rank, and recipes.
#pragma once
#include <string>
#include <vector>

#include "Systems/UI/page_window.h"

class teacher_view : public page_window {
public:
    // Who teaches, and the professions.
    teacher_view(std::string npc, const std::string& name, Value teaches, const Value& its_profile);

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, const request_failure* refusal) override;

private:
    void _show();
    void _add_card(const std::string& profession);
    void _add_recipe(Control& parent, const Value& row, const Value& recipe);
    // A button that asks for something, which the player can or can't afford or do.
    soft_button* _add_offer(Control& parent, std::string caption, bool possible, const char* action, Value payload);

    const std::string _npc;
    const Value _teaches;
    Column* _list;
    std::vector<std::pair<soft_button*, bool>> _offers;
};
