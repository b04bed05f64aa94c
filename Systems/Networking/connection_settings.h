// connection_settings.h
// Where the game server is: what the package says, what a player may type instead, and what is remembered of it.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace connection_settings {

// The section `connection` of the packaged `network.cfg`; null when it can't be read.
Value packaged();

// Where signed patches lie.
std::string patch_origin();

// Where a blocked player can write to.
std::string support_contact();
// The game's own site, without a path.
std::string web_site();

struct Connection {
    std::string base_url;
    // Why nobody can log in; empty when all is well.
    std::string error;
    // Players can't choose another server.
    bool locked = false;
    // Seconds for one request.
    double timeout = 12;
};
Connection load(const Value& configuration = packaged());
// Keeps the address that a player chose.
void remember(std::string_view address);

// "192.168.0.7" as "http://192.168.0.7:8080".
std::string normalize_server(std::string_view address, const Value& configuration = packaged());
bool valid_server(std::string_view address, const Value& configuration = packaged());
// The server that a debug build was started with (`--server=`), or an empty text.
std::string local_test_server();

}
