// landscape_overview.h
// The character's page: how he feels, what he wears, what he carries.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Art;
class Column;
class Progress;
class landscape_equipment;
class landscape_inventory;
class social_service;

class landscape_overview : public device_page {
public:
    landscape_overview();

    // Action, the very item, slot.
    Signal<std::string, std::string, std::string> action_requested;
    Signal<std::string, Value> pet_action_requested;
    Signal<std::string, Value> workshop_action_requested;

    // Where his group is told of; may be null.
    social_service* service = nullptr;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;
    bool handle_back() override;

protected:
    void assemble() override;

private:
    struct Meter {
        soft_label* number;
        Progress* bar;
    };
    struct Card {
        const char* slot;
        Art* icon;
        soft_label* title;
        Progress* condition;
    };

    void _add_state(Control& parent);
    void _add_meter(Control& parent, size_t index);
    void _add_card(Control& parent, const char* slot, const char* caption);
    void _show_meters();
    void _show_card(const Card& card);

    std::vector<Meter> _meters;
    // Why health doesn't come back.
    soft_label* _ails = nullptr;
    std::vector<Card> _cards;
    Control* _left = nullptr;
    Control* _beside_bag = nullptr;
    landscape_equipment* _gear = nullptr;
    landscape_inventory* _bag = nullptr;
};
