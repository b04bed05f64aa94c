// realtime_channel.h
// The field's own way to the server: one WebSocket for what would otherwise be several HTTP requests a second. One
// request at a time; the session repeats none and goes by HTTP whenever this way isn't open.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Network/web_socket.h"
#include "Platform/Scene/node.h"
#include "Systems/Networking/server_reply.h"

class realtime_channel : public Node {
public:
    // Seconds until a request is given up; and until a second socket is opened, to go on there. 0 for never.
    double timeout = 12;
    double soft_timeout = 0;

    // Does nothing while a socket is there, or too soon after a failure.
    void connect_to_server(std::string_view base_url, std::string_view token);
    // Whether it will soon be open: a second after it began nobody waits any more.
    bool connecting() const;
    // False, and nothing sent, unless it is open and idle. Else one `completed` follows.
    bool request(std::string_view action, const Value& payload, std::string_view revision);
    bool pending() const { return _pending; }
    // A request on its way gets no answer.
    void stop();
    // After failures the next attempt waits longer and longer. Now it may come at once.
    void reset_backoff();

    Signal<server_reply> completed;

protected:
    void enter() override;
    void leave() override;

private:
    std::unique_ptr<WebSocket> _open_socket() const;
    void _go_on();
    // Whether the spare socket has taken over.
    bool _watch_spare();
    void _read_frames();
    void _take(const SocketMessage& message);
    void _disconnect(TransportResult result = TransportResult::connection_failed);

    std::unique_ptr<WebSocket> _socket;
    std::unique_ptr<WebSocket> _spare;
    bool _spare_tried = false;
    std::string _base_url;
    std::string _token;

    bool _pending = false;
    int64_t _sequence = 0;
    // Seconds of the program's clock.
    double _started = 0;
    std::optional<double> _opened;
    double _retry_at = 0;
    double _delay = 1;
};
