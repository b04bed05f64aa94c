// guide_dialog.h
// A driver who takes one for money to any place where one has been: where he goes, and what he asks for it.
#pragma once
#include "Systems/UI/detail_dialog.h"

class guide_dialog : public detail_dialog {
public:
    guide_dialog();

    // The driver, by his id in the room, and the map to go to.
    Signal<std::string, std::string> ride;
    // He leads elsewhere, too, and tells more of it.
    Signal<std::string> talk;
    void open(const Value& profile, std::string_view map, const Value& guide);

private:
    void _add_offer(const Value& offer, const std::string& guide);
    void _add_lands(const std::string& npc);
};
