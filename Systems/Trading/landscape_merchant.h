// landscape_merchant.h
// Buying from somebody and selling to him.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_merchant : public device_page {
public:
    landscape_merchant() { set_name("LandscapeMerchant"); }

    std::string merchant_id;
    // He says hello: the visit has just begun.
    bool show_greeting = false;

    // Action, merchant, kind of item, how many.
    Signal<std::string, std::string, std::string, int64_t> action_requested;
    Signal<> quests_requested;

    // "buy" or "sell".
    void set_mode(const std::string& mode) { _mode = mode; }

protected:
    void assemble() override;

private:
    std::string _mode = "buy";
};
