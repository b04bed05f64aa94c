// game_process.h
// The game server as a program of its own, for tests that kill it.
#pragma once
#include <sys/types.h>

#include <string>
#include <vector>

class GameProcess {
public:
    // Starts it on a free port unless the arguments name one. `address` stays empty when it can't start.
    explicit GameProcess(std::vector<std::string> arguments);
    ~GameProcess();
    GameProcess(const GameProcess&) = delete;
    GameProcess& operator=(const GameProcess&) = delete;

    // "http://127.0.0.1:40123"
    std::string address;

    // At once, in the middle of whatever it does.
    void kill();
    // Asks it to end. The code with which it did, or -1 when a signal ended it.
    int finish();
    // Seconds of work that it has done so far.
    double worked() const;

private:
    int _end(int signal);

    pid_t _process = 0;
};
