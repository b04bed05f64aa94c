// shelter_repair_view.h
// Mending at home: free, but only so often an hour.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"

class ShownList;
class soft_label;

class shelter_repair_view : public Column {
public:
    explicit shelter_repair_view(Value its_profile);

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer);
    void set_busy(bool busy);

protected:
    void update(double seconds) override;

private:
    void _show_left();
    void _show_worn();

    Value _profile;
    bool _busy = false;
    // Since the line with the allowance was written.
    double _since = 0;
    soft_label* _left;
    soft_label* _nothing;
    ShownList* _worn;
};
