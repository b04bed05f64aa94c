// black_market_view.h
// The black market: what only a smuggler has.
#pragma once
#include "Systems/Landscape/device_page.h"

class black_market_view : public device_page {
public:
    black_market_view() { set_name("BlackMarketView"); }

    // The shelf that opens next time, once.
    static inline std::string first_shelf;

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
