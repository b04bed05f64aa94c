// profession_page.h
// One profession of the character: how far he has come, its recipes and its talents.
#pragma once
#include <string>
#include <vector>

#include "Systems/Crafting/running_job.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class detail_dialog;
class Progress;
class recipe_line;

class profession_page : public device_page {
public:
    explicit profession_page(std::string profession) : _profession(std::move(profession)) {}

    Signal<std::string, Value> action_requested;
    // He goes to the bench.
    Signal<> bench_requested;

    const std::string& profession() const { return _profession; }
    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    struct Talent {
        Value definition;
        soft_label* caption;
        soft_button* more;
    };

    void _add_head(Control& parent);
    void _add_recipes(Control& parent);
    void _add_talents(Control& parent);
    void _show();
    void _refresh();
    void _press(const std::string& recipe);
    void _ask_to_abandon();

    const std::string _profession;
    running_job _job;
    std::vector<recipe_line*> _recipes;
    // Above the variants of a recipe, with what it is called.
    std::vector<std::pair<Value, soft_label*>> _headings;
    std::vector<Talent> _talents;
    soft_label* _level = nullptr;
    Progress* _experience = nullptr;
    soft_label* _points = nullptr;
    soft_label* _status = nullptr;
    detail_dialog* _question = nullptr;
};
