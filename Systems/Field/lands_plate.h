// lands_plate.h
// In the lands of the gangs: whose ground one stands on, and how the fight for it goes. Or that one is safe.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"

class canvas;
class Progress;
class soft_label;

class lands_plate : public Panel {
public:
    explicit lands_plate(const ::canvas& state);

protected:
    void update(double seconds) override;

private:
    void _tell(const Value& territory);

    const ::canvas& _state;
    soft_label *_title, *_owner;
    Progress* _bar;
};
