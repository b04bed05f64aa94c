// landscape_well.h
// A well, where a bottle or a canteen is filled.
#pragma once
#include "Systems/Crafting/running_job.h"
#include "Systems/Landscape/device_page.h"

class Button;
class Progress;
class soft_label;

class landscape_well : public device_page {
public:
    landscape_well();

    std::string region_id = "well";

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    // Whoever goes away takes his bottle along.
    void cancel_before_exit() override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    // "empty_bottle" or "canteen".
    struct Vessel {
        const char* kind;
        Button* button;
        int look = -1;
    };

    void _add_picture(Control& parent);
    void _add_work(Control& parent);
    void _choose(const char* kind);
    void _press();
    void _cancel();
    void _send(const std::string& action, Value payload);
    void _show();
    void _show_vessel(Vessel& vessel, const std::string& caption, bool possible);
    bool _fills() const;
    int64_t _count(std::string_view kind) const;

    running_job _job;
    // Nothing is chosen at first; the bottle comes first.
    std::string _kind;
    double _pressed_at = -1e9;
    std::vector<Vessel> _vessels;
    Control* _veil = nullptr;
    soft_label* _countdown = nullptr;
    soft_label* _hint = nullptr;
    soft_label* _line = nullptr;
    Progress* _progress = nullptr;
    Button* _fill = nullptr;
};
