// npc_introductions.h
// Tells the server whom the player has met for the first time, beside whatever else is going on.
#pragma once
#include <deque>
#include <map>
#include <string>
#include <string_view>

#include "Platform/Scene/node.h"
#include "Systems/Networking/server_reply.h"

class auth_service;
class HttpRequest;

class npc_introductions : public Node {
public:
    auth_service* auth = nullptr;

    void meet(std::string_view npc);
    // Sends the next report if none is on its way.
    void pump();
    // The report on its way is given up and will be the next.
    void suspend();
    void stop();

protected:
    void assemble() override;

private:
    void _take(const server_reply& reply);

    HttpRequest* _request = nullptr;
    std::deque<std::string> _pending;
    // Whose report is on its way.
    std::string _current;
    std::map<std::string, int, std::less<>> _repeats;
};
