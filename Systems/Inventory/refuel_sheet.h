// refuel_sheet.h
// How many litres of the carried cans go into a vehicle's tank.
#pragma once
#include "Platform/Interface/popup.h"
#include "Systems/UI/soft_controls.h"

class Slider;

class refuel_sheet : public Popup {
public:
    refuel_sheet(const Value& profile, const Value& vehicle);

    // Litres.
    Signal<double> confirmed;

protected:
    void assemble() override;

private:
    void _show_amount();
    // Why nothing can be poured now; empty when it can.
    std::string _reason() const;

    Value _profile;
    Value _vehicle;
    double _room;
    double _supply;
    Slider* _slider = nullptr;
    soft_label* _amount = nullptr;
    soft_button* _ok = nullptr;
};
