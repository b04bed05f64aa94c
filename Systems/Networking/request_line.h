// request_line.h
// One request at a time between session and game server: what it is about, its time limit, the way that it takes (the
// field's stream, or HTTP), and the one command that may wait behind it. What an answer means is the session's affair.
//
// After a lost answer nobody knows whether the server has carried the request out. Who does what then:
//
//   request_line      gives a request up after its time limit, in the field after FIELD_HARD_DEADLINE
//   auth_service      never sends a command twice by itself; tells the page that asked, by `request_failure`, what kind
//                     of failure it was (auth_replies.cpp), and asks for the world again a second later
//   live_profile      takes no answer that is older than what it has: a late one is harmless
//   page_requests     fails what the session never answers, 20 s after it was last at work, so that no page stays busy
//   field_commands    asks for the field's state before it sends steps again, slower after each loss
//   field_activities  lets a timed press be repeated; one that has arrived after all is not counted twice
//   guarded_request   purchases and bets have a number and a revision: sent again, they are charged once
//   gang_service, social_service   number what they send, and send it again until it is answered
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Platform/Network/http_request.h"
#include "Platform/Scene/node.h"
#include "Platform/Scene/signal.h"
#include "Systems/Networking/field_timing.h"
#include "Systems/Networking/server_reply.h"

class realtime_channel;
// A kind of request: a row of the session's table.
struct request_stage;

class request_line : public Node {
public:
    // Seconds after which a wait in the field is slow, and after which it is given up.
    static constexpr double FIELD_DEADLINE = 3;
    static constexpr double FIELD_HARD_DEADLINE = 8;
    // A command that waits longer behind a refresh is dropped.
    static constexpr int LONGEST_WAIT_MS = 8000;

    struct Command {
        const request_stage* stage = nullptr;
        Value body;
        int number = 0;
    };
    struct Request : Command {
        // Of the profile, as it was when the request left.
        int edition = 0;
        // On the program's clock.
        double sent = 0;
        bool only_reads = false;
        bool in_field = false;
        bool waits_for_stream = false;
        // The item whose sound follows if the answer shows that it was used.
        std::string item;
    };
    Request now;
    double time_limit = 12;
    field_timing timing;
    // Every answer, whichever way it came.
    Signal<server_reply> answered;

    bool busy() const { return now.stage; }
    void begin(const request_stage& stage, int number, int edition);
    // Over; the line is free again.
    Request end() { return std::exchange(now, {}); }
    // By HTTP, with a body as a POST.
    bool send(const std::string& url, std::vector<std::string> headers, const Value& body = {});
    // The stream opens, if the server offers one.
    void open_stream(std::string_view address, std::string_view token);
    // By the stream, if it takes the action. True also while one that is just opening is waited for.
    bool stream(std::string_view action, std::string_view revision);
    // Whatever is on its way gets no answer any more. Gives the command that waited behind it.
    std::optional<Command> cut(bool keep_stream = false);

    // A refresh is on the stream: a command may wait for its end.
    bool is_streaming() const;
    bool holds() const { return _held.has_value(); }
    // Gives the command that it replaces.
    std::optional<Command> hold(Command command);
    std::optional<Command> take_held() { return std::exchange(_held, {}); }
    // The one that has waited for so long that it is dropped.
    std::optional<Command> take_overdue();

    void stop_stream();

protected:
    void assemble() override;

private:
    void _take(const server_reply& reply);
    void _note_offer(const server_reply& reply);

    std::optional<Command> _held;
    double _held_since = 0;
    bool _stream_offered = false;
    HttpRequest* _request = nullptr;
    realtime_channel* _stream = nullptr;
};
