#include "Systems/Networking/server_reply.h"

#include "Platform/Core/json.h"

server_reply server_reply::read(const HttpAnswer& answer) {
    server_reply reply{answer.result, answer.status, answer.headers, {}};
    const auto body = reply.arrived() ? json::read(answer.body) : std::nullopt;
    if (body && body->is_record())
        reply.body = *body;
    return reply;
}

std::string bearer_header(std::string_view token) {
    return "Authorization: Bearer " + std::string(token);
}
