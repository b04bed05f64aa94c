// local_game.h
// For tests: a game server of the test's own, served in the test's own loop, and plain questions to it.
//
// A test of a client runs its frames and calls `server->poll()` between them. Time stands still, however busy the
// machine is, until the test moves it with `Clock`: that holds for both sides.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"
#include "Server/game_server.h"

class LocalGame {
public:
    // Without a folder it gets an empty one of its own.
    explicit LocalGame(const game_settings& settings);
    // Where accounts need no mailed codes.
    LocalGame();
    ~LocalGame();
    LocalGame(const LocalGame&) = delete;
    LocalGame& operator=(const LocalGame&) = delete;

    struct Reply {
        // 0 when the connection was cut.
        int status = 0;
        Value body;
        std::vector<std::string> headers;
    };
    // Asks and waits. A body makes it a POST.
    Reply ask(std::string_view path, const Value& body = {}, std::string_view token = {},
              std::vector<std::string> headers = {});

    // The same to any server; `meanwhile` is called while the answer is awaited.
    static Reply ask_at(const std::string& address, const std::function<void()>& meanwhile, std::string_view path,
                        const Value& body = {}, std::string_view token = {}, std::vector<std::string> headers = {});
    // A command of one of the stages "travel", "adventure", "workshop", "trade" and "inventory".
    Reply command(std::string_view token, std::string_view stage, std::string_view action, const Value& payload = {});

    static constexpr const char* PASSWORD = "тёмный лес";
    // A new account; its e-mail is the name with "@example.org".
    Reply enlist(std::string_view name);
    // Logs in and gives the token.
    std::string log_in(std::string_view name);
    // All of it, into the first world.
    std::string play(std::string_view name);
    // The latest letter to an address, and the digits in it; empty when none came.
    std::string latest_letter(std::string_view email) const;
    std::string code_for(std::string_view email) const;

    // As if the program were killed and started again: at once, or some time after a test let go of `server`.
    void start_again();

    const std::string folder;
    std::unique_ptr<game_server> server;

private:
    game_settings _settings;
    bool _owns_folder;
};
