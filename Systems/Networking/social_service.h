// social_service.h
// The channel for everything between players: friends, messages, groups, duels, trade, market, mail, who is near.
// It asks for the social snapshot every 1.2 s, while players fight every 0.3 s, and sends the player's social actions
// one at a time.
//
// Pages find it as the first member of its group. An action whose answer was lost is sent again with the same
// `request_id`, so the server carries it out once.
#pragma once
#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "Platform/Core/clock.h"
#include "Platform/Scene/node.h"
#include "Platform/Scene/timer.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/Networking/server_reply.h"

class HttpRequest;

class social_service : public Node {
public:
    static constexpr const char* GROUP = "social_service";

    void start(std::string_view address, std::string_view token);
    void stop();

    // Sends an action, or lets it wait for its turn. Structured content goes into `text` as JSON.
    void act(std::string_view action, std::string_view target = {}, std::string_view text = {});
    // Sends the next thing that waits, or asks for the snapshot, unless something is on its way.
    void refresh();
    // Sends the action whose answer was lost again, now.
    void retry();
    void reconnect();
    // For so many seconds it matters where exactly others are.
    void hurry(double seconds) { _hurries_until = Clock::now() + seconds; }
    void suspend_connection();
    void resume_connection();
    // For pictures without a server: as if it had answered so, and then nothing more.
    void pretend(const Value& answer);

    // Status, snapshot or one of the flags below may have changed.
    Signal<> changed;
    // The server's whole answer, with `action` ("refresh" for a look-up) and `sent_text`; `social` is the snapshot.
    Signal<Value> response;
    Signal<request_failure> failed;
    // Each new entry of the snapshot's `events`, once.
    Signal<Value> event_received;

    // Its `players` are a list in the server's order, each with its looks.
    Value snapshot() const { return _snapshot; }
    bool connected() const { return _connected; }
    bool busy() const { return _busy; }
    // Never started yet.
    bool offline() const { return _offline; }
    // The connection guard covers the screen while this holds.
    bool lost() const;
    // The action on its way; empty during a look-up.
    Value command() const { return _command; }
    // The one of which `failed` tells just now; null for a look-up.
    Value failing() const { return _failing; }
    // The action whose answer was lost.
    Value retry_command() const { return _retry_command; }
    std::string token() const { return _token; }
    // One line for the player.
    std::string status() const { return _status; }
    // What the server says while it is stopped.
    std::string maintenance_reason() const { return _maintenance_reason; }
    // The mean of the last answers; -1 while not connected.
    int ping_ms() const;
    int last_ping_ms() const;

    // Whether look-ups bring the global chat; set by the chat's pages.
    bool chat_open = false;
    // What the session measures in the field.
    std::function<int()> game_ping;
    std::function<int()> game_losses;
    std::function<int()> field_heard;

protected:
    void assemble() override;

private:
    void _poll_from_now();
    void _look_up();
    void _send(const Value& command);
    void _take(const server_reply& reply);
    void _take_maintenance(const std::string& reason);
    void _take_refusal(const server_reply& reply);
    void _take_state(Value body);
    bool _lay_in(Value& body);
    void _deliver_events();
    void _keep_for_retry();
    void _break_off();
    void _lose_connection();
    void _fail(const Value& command, const request_failure& failure);

    HttpRequest* _request = nullptr;
    Timer _poll;
    // When somebody was last asked for it, or has told it anyway.
    double _looked_up = 0;
    double _hurries_until = 0;
    std::string _address;
    std::string _token;
    std::string _status = "Нет связи с сервером";
    std::string _maintenance_reason;
    bool _connected = false;
    bool _busy = false;
    bool _offline = true;
    bool _suspended = false;

    // Null for a look-up and for none.
    Value _command;
    Value _retry_command;
    Value _failing;
    // The `request_id` whose loss the player knows of: it is told once, however often that action goes out again.
    Value _told_loss;
    std::deque<Value> _queued;

    Value _snapshot = Value::record();
    // The snapshot as the server sent it: its patches fit this.
    Value _received;
    std::string _revision;
    int64_t _last_event = 0;

    int _failures = 0;
    // Seconds of the program's clock.
    double _heard = 0;
    double _sent = 0;
    std::deque<int> _round_trips;
};
