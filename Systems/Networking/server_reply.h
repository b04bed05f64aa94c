// server_reply.h
// What the game server says to one request, the same whichever way it came.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Network/http_request.h"
#include "Platform/Network/transport_result.h"

struct server_reply {
    TransportResult result = TransportResult::connection_failed;
    // 0 when nothing came.
    int status = 0;
    // Empty for what came over the field stream.
    std::vector<std::string> headers;
    // A record, or null when the server sent none.
    Value body;

    static server_reply read(const HttpAnswer& answer);

    bool arrived() const { return result == TransportResult::ok; }
    bool good() const { return arrived() && status == 200 && body.is_record(); }
    // Nothing came, or the server is in trouble: the same request may be carried out another time.
    bool unanswered() const { return !arrived() || status >= 500; }
    // The code of a refusal, or an empty text.
    std::string error() const { return body["error"].text(); }
    bool refused(int with, std::string_view code) const {
        return arrived() && status == with && body["error"].view() == code;
    }
};

// "Authorization: Bearer …"
std::string bearer_header(std::string_view token);
