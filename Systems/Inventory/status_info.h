// status_info.h
// All that ails or helps the character now, with what it means and how long it lasts.
#pragma once
#include "Systems/UI/page_window.h"

class ShownList;

class status_info : public page_window {
public:
    // `selected` is the one that the player asked about.
    status_info(const Value& statuses, double now, std::string selected);

    void update_statuses(const Value& statuses, double now);

    // "1:05" for what ends; empty for what lasts as long as its cause.
    static std::string time_left(const Value& status, double now);

private:
    const std::string _selected;
    ShownList* _cards;
    soft_label* _nothing;
};
