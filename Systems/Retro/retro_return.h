// retro_return.h
// The map while the character stands nowhere in the field: asks by itself to be put back on the road.
//
// Small and whole: whoever writes a page of the device may begin by reading this one.
#pragma once
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class retro_return : public device_page {
public:
    retro_return();

    Signal<std::string, Value> travel_requested;

    void show_error(const std::string& message) override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _try_again();

    soft_label* _title = nullptr;
    soft_label* _facts = nullptr;
    soft_button* _retry = nullptr;
    bool _sent = false;
};
