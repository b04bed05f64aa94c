// address.h
// Addresses of the kind "https://host:port/path?query".
#pragma once
#include <optional>
#include <string>
#include <string_view>

struct Address {
    bool secure = false;
    std::string host;
    int port = 0;
    // With the query; "/" when there is none.
    std::string path;

    // Scheme, host and port, the port always written out.
    std::string origin() const;
    bool has_usual_port() const { return port == (secure ? 443 : 80); }

    // Schemes http and https; hosts of Latin letters, digits, dots and hyphens; no fragment.
    static std::optional<Address> read(std::string_view text);
};
