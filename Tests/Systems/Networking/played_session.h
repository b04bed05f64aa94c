// played_session.h
// A session without a window, beside a game server of its own. What it says is written down.
#pragma once
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "Platform/Scene/tree.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/local_game.h"
#include "Tests/user_folder.h"

class PlayedSession : public testing::Test {
protected:
    // With so many seats in each world; 0 for the usual number. Codes are mailed to newcomers only where asked for.
    explicit PlayedSession(int64_t capacity = 0, bool codes = false, Held<Node> root = {});
    ~PlayedSession() override;

    // A frame of both sides. Time goes by as it does, but no faster than both can work.
    void frame();
    // Frames until it holds; false when it doesn't for too long.
    bool until(const std::function<bool()>& holds);
    // Until the one request is answered.
    void answered();
    // Lets time jump, for what only waits.
    void pass(double seconds);

    // Registers if need be, logs in and enters the first world.
    void play(const std::string& name);
    void log_in(const std::string& name);
    // Rules of "Server/Frame/faults.h".
    void troubles(const Value& rules);

    // "signal number code" for every failure, "signal number" for every profile, "signal" for the rest; forgotten when
    // asked for.
    std::vector<std::string> told();

    UserFolder folder;
    LocalGame game;
    Tree tree;
    auth_service* auth;

private:
    void _write_down(const char* name, Signal<request_failure>& signal);
    std::vector<std::string> _told;
    double _last_frame;
};
