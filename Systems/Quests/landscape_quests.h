// landscape_quests.h
// The journal of quests, and what one person has to offer.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_quests : public device_page {
public:
    landscape_quests() { set_name("LandscapeQuests"); }

    // Somebody's own quests instead of the journal.
    bool merchant_context = false;
    std::string merchant_id;
    // The open quest; empty shows the list.
    std::string selected;

    Signal<std::string, Value> action_requested;
    Signal<> back_requested;

    // Shows what the fields above say now.
    void build();

protected:
    void assemble() override;
};
