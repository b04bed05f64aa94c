// shelter_hud.h
// The seconds before the character enters his shelter, and those that a piece of furniture takes to be set up. When
// they are over, it asks for the next step itself.
#pragma once
#include <string>

#include "Platform/Interface/control.h"

class Panel;
class Progress;
class soft_label;

class shelter_hud : public Control {
public:
    shelter_hud();

    Signal<std::string> travel;
    Signal<std::string, Value> work;

    void update_profile(const Value& profile);
    // He thinks better of it; false when nothing is under way.
    bool call_off();
    // The server wouldn't have what was asked.
    void refused();

protected:
    void update(double seconds) override;
    void arrange() override;

private:
    enum class Mode { none, depart, place };

    void _begin(Mode mode, std::string key, double seconds);
    void _end();
    void _ask();

    Value _profile;
    Mode _mode = Mode::none;
    // Which countdown it is: one that was cancelled doesn't come back.
    std::string _key;
    double _left = 0;
    double _total = 1;
    // Until it may ask again.
    double _wait = 0;

    Panel* _plate;
    soft_label* _title;
    Progress* _bar;
};
