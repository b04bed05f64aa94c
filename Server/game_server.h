// game_server.h
// The local game server: accounts, worlds and characters behind one port of this machine.
//
// `game_server` in the build folder runs it as a program. A test may instead keep one beside its client and call `poll`
// between frames: then both share the test's clock, and no thread.
#pragma once
#include <memory>
#include <string>

#include "Server/Frame/game.h"

class game_server {
public:
    explicit game_server(game_settings settings);
    ~game_server();

    // False when the folder can't be written or the port is taken.
    bool open();
    // After a failed `open`: the address of the server that already serves this folder; empty when there is none.
    std::string running_there() const;
    int port() const;
    std::string address() const;

    // For tests: what `Frame/testing.h` describes. Answers with the changed profile or an `error`.
    Value arrange(const Value& wishes);

    // Serves until `stop`, which any thread may call.
    void run();
    void stop();
    // Serves what is there and returns.
    void poll();

private:
    class Desk;
    std::unique_ptr<Desk> _desk;
};
