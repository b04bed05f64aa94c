// connection_guard.h
// Covers the whole screen while the connection is lost, says why, and offers to try again or to leave.
#pragma once
#include "Platform/Interface/popup.h"
#include "Systems/UI/soft_controls.h"

class landscape_screen;
class social_service;

class connection_guard : public Popup {
public:
    connection_guard(landscape_screen& screen, social_service& service);

protected:
    void update(double seconds) override;
    // Nothing but the connection takes it away.
    void close() override {}

private:
    void _refresh();

    landscape_screen& _screen;
    social_service& _service;
    soft_label* _title;
    soft_label* _detail;
    soft_button* _retry;
};
