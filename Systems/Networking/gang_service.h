// gang_service.h
// The channel for the player's gang: members, vault, territories. It asks for the gang's state every 2.5 s while one of
// the gang's views is open, and sends gang actions one at a time. Pages find it as the first member of its group.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Scene/node.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/Networking/server_reply.h"

class auth_service;
class HttpRequest;

class gang_service : public Node {
public:
    static constexpr const char* GROUP = "gang_service";
    // Views that tell the player themselves what his actions come to; while there is none, notices do.
    static constexpr const char* WINDOWS = "gang_windows";

    // The session, which knows the live profile.
    auth_service* auth = nullptr;

    // Set by each view while it is open; then it calls `refresh`.
    bool window_open = false;
    bool vault_open = false;
    bool hud_open = false;
    void refresh();

    void act(std::string_view action, const Value& payload = {});
    // Sends the action whose answer was lost again, now rather than with the next look-up.
    void retry();
    // Forgets everything of the session that has ended.
    void stop();
    // As if the server had said that, and nothing any more: for pictures of pages, and for tests.
    void pretend(const Value& state);

    Value snapshot() const { return _snapshot; }
    // The action that waits for its answer.
    Value command() const { return _command; }
    Signal<Value> updated;
    // An action was carried out; what it changed is in the snapshot.
    Signal<std::string> done;
    Signal<request_failure> failed;

protected:
    void assemble() override;

private:
    bool _may_talk() const;
    void _tick();
    void _take_state(const server_reply& reply);
    void _take_answer(const server_reply& reply);
    void _publish(const Value& state);

    HttpRequest* _reading = nullptr;
    HttpRequest* _sending = nullptr;
    Value _snapshot = Value::record();
    Value _command;
};
