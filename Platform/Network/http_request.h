// http_request.h
// A node that asks a server one thing at a time and keeps the connection for the next:
//
//     auto* request = add<HttpRequest>();
//     request->done.connect(this, &news_view::show);
//     request->start("https://game.example/news");
//
// For a single question, free the node when it is done. Nothing is ever sent twice.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Files/user_files.h"
#include "Platform/Network/http_connection.h"
#include "Platform/Network/transport_result.h"
#include "Platform/Scene/node.h"

struct HttpAnswer {
    TransportResult result = TransportResult::connection_failed;
    // 0 and no headers when no answer began.
    int status = 0;
    std::vector<std::string> headers;
    // Unpacked; empty unless the result is `ok`, and for downloads.
    std::string body;
};

class HttpRequest : public Node {
public:
    // In seconds, 0 for none: for all of it, and without a byte. Both may be changed while it runs.
    double time_limit = 12;
    double idle_limit = 0;
    // Of the body as it arrives, and unpacked.
    int64_t body_limit = 512 << 10;
    // Whether the server may pack the body. Not for downloads.
    bool takes_gzip = true;
    // Where the body goes instead: a file of the player's, begun anew. It is removed when the request fails.
    std::string file;

    enum class Started { yes, busy, bad_address };
    Started start(std::string_view address, std::vector<std::string> headers = {}, std::string_view method = "GET",
                  std::string body = {});
    // Once for each request that was started, at the end of a frame, unless it is cancelled.
    // A redirect is an end, not followed.
    Signal<HttpAnswer> done;

    void cancel();
    bool active() const { return _active; }
    // Bytes of the body so far.
    int64_t received() const { return _received; }
    // Closes the connection that is kept from the last request.
    void drop_idle();

protected:
    void enter() override;
    void leave() override;

private:
    void _go_on();
    // How it ended, once it has.
    std::optional<TransportResult> _step();
    std::optional<TransportResult> _take_head();
    std::optional<TransportResult> _take_body();
    TransportResult _unpack();
    void _finish(TransportResult result);

    HttpConnection _connection;
    std::string _origin;
    double _idle_since = 0;

    bool _active = false;
    bool _sent = false;
    double _started = 0;
    double _heard = 0;
    int64_t _received = 0;
    std::string _method;
    std::string _path;
    std::vector<std::string> _headers;
    std::string _body;
    HttpAnswer _result;
    OpenFile _file;
};
