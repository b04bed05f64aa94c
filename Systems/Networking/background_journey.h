// background_journey.h
// Hands a long journey over to the phone, which watches it while the game is in the background and tells the player.
#pragma once
#include <string>

#include "Platform/Scene/node.h"

class auth_service;

class background_journey : public Node {
public:
    static constexpr const char* GROUP = "background_journey";

    auth_service* auth = nullptr;

    void observe(const Value& profile);
    void clear();
    bool watching() const;
    // The player has switched notifications on or off.
    void preferences_changed();

protected:
    void assemble() override;
    void leave() override;

private:
    bool _enabled = false;
    std::string _route_key;
    double _next_retry = 0;
};
