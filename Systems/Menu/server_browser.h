// server_browser.h
// The worlds to choose from after a login, with the rules before and the queue behind them. It covers the whole window,
// wherever it stands.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/layer.h"

class auth_service;

class server_browser : public Layer {
public:
    server_browser();

    // Before it enters the tree. Without a session it asks for nothing.
    auth_service* service = nullptr;

    Signal<> logout_requested;

    // The directory, and the milliseconds that it took.
    void update_servers(const Value& directory, int latency);
    void show_error(const std::string& message);
};
