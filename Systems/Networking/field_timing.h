// field_timing.h
// How quickly the server answers the field's requests, as the ping counter and the connection guard see it.
#pragma once
#include <cstdint>
#include <deque>

class field_timing {
public:
    // Once a frame: a wait during which the program itself stood still tells nothing about the server.
    void note_frame();

    void note_sent(bool is_command);
    // `heard`: an answer came, and the server was in order.
    void note_answer(bool heard);
    // The request was given up: neither an answer nor a loss.
    void forget_request() { _sent = 0; }

    // Of the request on its way; 0 for none.
    int wait_ms() const;
    bool commanded_lately() const;

    // The mean of the last answers, or the present wait if that is longer; -1 when nothing was asked for some time.
    int ping_ms() const;
    // Requests lost in the last minute.
    int losses() const;
    // Since the last good answer.
    int heard_ms() const;

private:
    // All in milliseconds of the program's clock, 0 for never.
    int64_t _sent = 0;
    int64_t _last_sent = 0;
    int64_t _last_command = 0;
    int64_t _last_heard = 0;
    int64_t _last_frame = 0;
    int64_t _stalled = 0;
    std::deque<int64_t> _round_trips;
    std::deque<int64_t> _losses;
};
