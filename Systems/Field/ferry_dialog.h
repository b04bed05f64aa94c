// ferry_dialog.h
// A boat with one way to go: what the boatman says, and what he asks for it.
#pragma once
#include "Systems/UI/detail_dialog.h"

class ferry_dialog : public detail_dialog {
public:
    ferry_dialog();

    // The boat, by its id in the room.
    Signal<std::string> sailed;
    void open(const Value& profile, const Value& boat);

private:
    std::string _boat;
};
