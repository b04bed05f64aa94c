// field_timing.h
// How quickly the server answers the field's requests, as the ping counter and the connection guard see it.
#pragma once
#include <cstdint>
#include <deque>
#include <optional>

class field_timing {
public:
    // Once a frame: a wait during which the program itself stood still tells nothing about the server.
    void note_frame();

    void note_sent(bool is_command);
    // A server in trouble answers, but is not `in_order`.
    void note_answer(bool arrived, bool in_order);
    // The request was given up: neither an answer nor a loss.
    void forget_request() { _sent.reset(); }

    // Of the request on its way; 0 for none.
    int wait_ms() const;
    bool commanded_lately() const;

    // The mean of the last answers, or the present wait if that is longer; -1 when nothing was asked for some time.
    int ping_ms() const;
    // Requests lost in the last minute.
    int losses() const;
    // Since the last good answer; 2^30 before the first.
    int heard_ms() const;

private:
    static constexpr int64_t NEVER = -(1 << 30);

    // Milliseconds of the program's clock.
    std::optional<int64_t> _sent;
    int64_t _last_sent = NEVER;
    int64_t _last_command = NEVER;
    int64_t _last_heard = NEVER;
    int64_t _last_frame = 0;
    int64_t _stalled = NEVER;
    std::deque<int64_t> _round_trips;
    std::deque<int64_t> _losses;
};
