// retro_return.h
// Stands in the map's place while the character is nowhere in the field, and asks the server once to put him back on
// the road.
#pragma once
#include <optional>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class RetroLoadingScreen;

class retro_return : public device_page {
public:
    retro_return();

    // "place_return", with nothing.
    Signal<std::string, Value> travel_requested;

    void update_profile(const Value& newer) override;
    void show_error(const std::string& message) override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _show_card();
    void _retry();

    RetroLoadingScreen* _card = nullptr;
    soft_button* _retry_button = nullptr;
    std::optional<Point> _point;
    bool _sent = false;
};
