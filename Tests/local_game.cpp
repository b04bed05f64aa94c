#include "Tests/local_game.h"

#include <filesystem>

#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/user_files.h"
#include "Platform/Network/http_connection.h"
#include "Tests/patience.h"

namespace {

// Seconds, whatever the clock of the test says.
constexpr double PATIENCE = 20;

std::string some_folder() {
    return std::filesystem::temp_directory_path() / ("game-" + random_hex(8));
}

game_settings without_codes() {
    game_settings settings;
    settings.codes = false;
    settings.testing = true;
    return settings;
}

}

LocalGame::LocalGame() : LocalGame(without_codes()) {}

LocalGame::LocalGame(const game_settings& settings)
    : folder(settings.data.empty() ? some_folder() : settings.data),
      _settings(settings),
      _owns_folder(settings.data.empty()) {
    Clock::hold();
    _settings.data = folder;
    start_again();
}

LocalGame::~LocalGame() {
    server.reset();
    if (_owns_folder)
        user_files::remove_tree(folder);
}

void LocalGame::start_again() {
    server.reset();
    server = std::make_unique<game_server>(_settings);
    if (!server->open())
        return server.reset();
    _settings.port = server->port();
}

LocalGame::Reply LocalGame::ask(std::string_view path, const Value& body, std::string_view token,
                                std::vector<std::string> headers) {
    return ask_at(
        server->address(), [this] { server->poll(); }, path, body, token, std::move(headers));
}

LocalGame::Reply LocalGame::ask_at(const std::string& address, const std::function<void()>& meanwhile,
                                   std::string_view path, const Value& body, std::string_view token,
                                   std::vector<std::string> headers) {
    using enum HttpConnection::State;
    HttpConnection connection;
    connection.open(*Address::read(address));
    const Patience patience(PATIENCE);
    const auto wait_until = [&](auto done) {
        while (!done()) {
            if (connection.state() == failed || patience.over())
                return false;
            meanwhile();
            Patience::rest(0.0002);
        }
        return true;
    };
    if (!token.empty())
        headers.push_back("Authorization: Bearer " + std::string(token));
    if (!wait_until([&] { return connection.poll() == ready; }))
        return {};
    connection.ask(body.is_null() ? "GET" : "POST", path, headers, body.is_null() ? "" : json::write(body));
    std::string text;
    const bool is_whole = wait_until([&] {
        const auto state = connection.poll();
        text += connection.read();
        return state == ready || state == closed;
    });
    if (!is_whole || !connection.answered())
        return {};
    return {connection.status(), json::read(text).value_or(Value()), connection.headers()};
}

LocalGame::Reply LocalGame::command(std::string_view token, std::string_view stage, std::string_view action,
                                    const Value& payload) {
    const bool is_flat = stage == "trade" || stage == "inventory";
    Value body = Value::record({{"action", action}});
    if (is_flat)
        body.merge(payload);
    else
        body.set("payload", payload.is_null() ? Value::record() : payload);
    return ask("/v1/" + std::string(stage) + "/action", body, token);
}

LocalGame::Reply LocalGame::enlist(std::string_view name) {
    return ask("/v1/auth/register", Value::record({{"email", std::string(name) + "@example.org"},
                                                   {"username", name},
                                                   {"password", PASSWORD},
                                                   {"consent", "1"},
                                                   {"adult", true}}));
}

std::string LocalGame::log_in(std::string_view name) {
    const Value login = Value::record({{"username", name}, {"password", PASSWORD}});
    return ask("/v1/auth/login", login).body["access_token"].text();
}

std::string LocalGame::play(std::string_view name) {
    enlist(name);
    const std::string token = log_in(name);
    ask("/v1/servers", Value::record({{"server_id", "oparino"}, {"queue", true}}), token);
    return token;
}

std::string LocalGame::latest_letter(std::string_view email) const {
    const std::vector<std::string> letters = user_files::list(folder + "/mail");
    for (auto letter = letters.rbegin(); letter != letters.rend(); ++letter) {
        const std::string text = user_files::read(folder + "/mail/" + *letter).value_or("");
        if (text.find("Кому: " + std::string(email) + "\n") != text.npos)
            return text;
    }
    return {};
}

std::string LocalGame::code_for(std::string_view email) const {
    constexpr std::string_view BEFORE = "код: ";
    const std::string letter = latest_letter(email);
    const size_t place = letter.find(BEFORE);
    return place == letter.npos ? "" : letter.substr(place + BEFORE.size(), 6);
}
