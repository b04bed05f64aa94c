// profession_actions.h
// What the character's professions can do with the thing that he looks at: stones in and out, taking apart, mending.
#pragma once
#include <string>
#include <vector>

#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class Progress;
class detail_dialog;

class profession_actions : public Column {
public:
    profession_actions();

    // Nothing is offered for an id that he doesn't carry.
    void show(const Value& profile, const std::string& instance);
    void set_busy(bool busy);

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _add(std::string caption, bool possible, std::function<void()> press);
    void _offer_stones(const Value& item, const Value& definition);
    void _offer_dismantling(const Value& item, const Value& definition);
    void _offer_repair(const Value& item, const Value& definition);
    void _ask(const char* action, Value payload);
    void _confirm_dismantling();
    void _hold(bool begins);
    void _show_result();

    struct Offer {
        soft_button* button;
        bool possible;
    };

    Value _profile;
    std::string _instance;
    // What the buttons were made of.
    Value _shown;
    std::vector<Offer> _offers;
    bool _busy = false;

    detail_dialog* _question = nullptr;
    Progress* _bar = nullptr;
    // For how long the button has been held; below 0 it isn't.
    double _held = -1;
    // The request whose outcome the player waits for.
    bool _waits = false;
    int64_t _seen = -1;
};
