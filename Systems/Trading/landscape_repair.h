// landscape_repair.h
// Having a thing mended: which one, what it costs, and done.
#pragma once
#include "Systems/UI/page_window.h"

class ShownList;

class landscape_repair : public page_window {
public:
    explicit landscape_repair(const Value& its_profile);

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, const request_failure* refusal) override;

private:
    void _show();
    // The chosen thing, as long as somebody here mends it; else nothing.
    Value _chosen() const;
    void _choose(const std::string& instance);

    std::string _selected;
    bool _choosing = false;
    // The chosen thing costs more than he has.
    bool _is_poor = false;
    soft_button* _slot;
    Control* _offers;
    Control* _picture;
    ShownList* _list;
    Control* _nothing;
    soft_label* _price;
    soft_button* _confirm;
};
