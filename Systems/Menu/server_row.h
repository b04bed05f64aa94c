// server_row.h
// One world in the list of the server browser, to be chosen.
#pragma once
#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class server_row : public soft_button {
public:
    server_row();

    // `ping` in milliseconds, below 0 for none.
    void show_world(const Value& world, int ping, bool chosen);
    // What it shows may no longer hold.
    void show_stale();
};
