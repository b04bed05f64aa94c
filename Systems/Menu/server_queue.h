// server_queue.h
// The player's place in the queue for a full world, over the server browser.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/popup.h"
#include "Systems/UI/soft_controls.h"

class server_queue : public Popup {
public:
    server_queue();

    // Its owner frees it.
    Signal<> leave_requested;

    // As the session checked it: see `server_queued`.
    void show_state(std::string world, const Value& state);
    // The place is still held, and the server doesn't answer.
    void show_offline();

    // What the player reads of a wait in seconds; anything but a number means that nobody knows.
    static std::string caption(const Value& wait);

protected:
    // Nobody gives up a place by Escape.
    void close() override {}

private:
    soft_label* _world;
    soft_label* _place;
    soft_label* _total;
    soft_label* _seats;
    soft_label* _wait;
    soft_label* _note;
};
