#include "Tests/Systems/Networking/played_session.h"

#include <algorithm>
#include <chrono>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Tests/patience.h"

namespace {

game_settings with(int64_t capacity, bool codes) {
    game_settings settings;
    settings.capacity = capacity;
    settings.codes = codes;
    return settings;
}

// More than the slowest build needs for anything.
constexpr double PATIENCE = 30;

double real_seconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}

PlayedSession::PlayedSession(int64_t capacity, bool codes, Held<Node> root_of_tree)
    : game(with(capacity, codes)),
      tree(std::move(root_of_tree)),
      auth(tree.root().add<auth_service>()),
      _last_frame(real_seconds()) {
    EXPECT_TRUE(auth->configure_server(game.server->address()));
    Node* const root = &tree.root();
    _write_down("login_failed", auth->login_failed);
    _write_down("registration_failed", auth->registration_failed);
    _write_down("servers_failed", auth->servers_failed);
    _write_down("account_failed", auth->account_failed);
    _write_down("support_failed", auth->support_failed);
    _write_down("world_action_failed", auth->world_action_failed);
    _write_down("inventory_action_failed", auth->inventory_action_failed);
    _write_down("rename_failed", auth->rename_failed);
    auth->profile_updated.connect(
        root, [this](const Value&, int number) { _told.push_back(worded("profile_updated %d", number)); });
    auth->login_succeeded.connect(root, [this] { _told.push_back("login_succeeded"); });
    auth->server_entered.connect(root, [this] { _told.push_back("server_entered"); });
    auth->server_queued.connect(root, [this] { _told.push_back("server_queued"); });
    auth->session_ended.connect(root, [this] { _told.push_back("session_ended"); });
    auth->client_outdated.connect(root, [this] { _told.push_back("client_outdated"); });
    auth->resumed.connect(root, [this] { _told.push_back("resumed"); });
    auth->item_used.connect(root, [this](const std::string& sound) { _told.push_back(sound); });
}

PlayedSession::~PlayedSession() {
    Clock::let_go();
}

void PlayedSession::_write_down(const char* name, Signal<request_failure>& signal) {
    signal.connect(&tree.root(), [this, name](const request_failure& failure) {
        _told.push_back(worded("%s %d %s", name, failure.request, failure.reason()));
    });
}

std::vector<std::string> PlayedSession::told() {
    return std::exchange(_told, {});
}

void PlayedSession::frame() {
    // Of a frame that the machine kept waiting no more counts: the answer has waited, too.
    constexpr double LONGEST = 0.002;
    const double now = real_seconds();
    Clock::move(std::min(now - std::exchange(_last_frame, now), LONGEST));
    tree.frame();
    if (game.server)
        game.server->poll();
    Patience::rest(0.0002);
}

bool PlayedSession::until(const std::function<bool()>& holds) {
    const Patience patience(PATIENCE);
    while (!holds()) {
        if (patience.over())
            return false;
        frame();
    }
    return true;
}

void PlayedSession::answered() {
    EXPECT_TRUE(until([this] { return !auth->busy(); }));
}

void PlayedSession::pass(double seconds) {
    Clock::move(seconds);
    frame();
}

void PlayedSession::log_in(const std::string& name) {
    auth->login(name, LocalGame::PASSWORD);
    answered();
}

void PlayedSession::play(const std::string& name) {
    game.enlist(name);
    log_in(name);
    auth->request_servers("oparino");
    answered();
    ASSERT_EQ(auth->profile()["display_name"].text(), name);
    told();
}

void PlayedSession::troubles(const Value& rules) {
    ASSERT_FALSE(game.server->arrange(Value::record({{"faults", rules}})).is_null());
}
