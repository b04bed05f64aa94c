// crowd.cpp
// So many clients at once on one game server, each walking, looking around and doing things as the real one does:
//
//     build/bench/crowd --clients=200 --seconds=60 --kills=2
//
// Starts a server of its own on this machine and ends with it. Prints how long answers took, and every answer that was
// wrong or lost; `--kills` kills the server so many times on the way and starts it again.
#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <thread>
#include <utility>

#include "Data/Models/profile_patch.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/user_files.h"
#include "Platform/Network/http_connection.h"
#include "Platform/Network/web_socket.h"
#include "Tests/game_process.h"

namespace {

constexpr int64_t CARTRIDGES = 500;
constexpr double STEP = 0.2;
// What the real client allows an answer.
constexpr double PATIENCE = 8;

struct Score {
    std::map<std::string, std::vector<double>> times;
    std::map<std::string, int> faults;
    // While a killed server starts again, nobody answers.
    double troubled_until = 0;

    void fault(const std::string& what) {
        if (Clock::now() > troubled_until)
            faults[what]++;
    }
};

struct Reply {
    int status = 0;
    Value body;
};

// Questions over one kept connection, one at a time.
class Line {
public:
    Line(const std::string& address, std::string name, Score& score)
        : _address(*Address::read(address)), _name(std::move(name)), _score(score) {}

    bool is_free() const { return !_then; }
    void ask(std::string_view path, const Value& body, std::vector<std::string> headers,
             std::function<void(const Reply&)> then) {
        _path = path;
        _body = body.is_null() ? "" : json::write(body);
        _headers = std::move(headers);
        _then = std::move(then);
        _asked = Clock::now();
        _is_sent = false;
    }

    void poll() {
        using enum HttpConnection::State;
        if (is_free())
            return;
        const auto state = _connection.poll();
        if (!_is_sent && (state == closed || state == failed)) {
            _connection.open(_address);
            if (Clock::now() - _asked > PATIENCE)
                finish({});
            return;
        }
        if (!_is_sent && state == ready) {
            _text.clear();
            _is_sent = _connection.ask(_body.empty() ? "GET" : "POST", _path, _headers, _body);
            return;
        }
        if (!_is_sent)
            return;
        _text += _connection.read();
        if (state == ready || state == closed)
            finish({_connection.status(), json::read(_text).value_or(Value())});
        else if (state == failed || Clock::now() - _asked > PATIENCE)
            finish({});
    }

private:
    void finish(const Reply& reply) {
        if (reply.status == 0)
            _connection.close();
        if (reply.status != 200)
            _score.fault(_name + ": " + std::to_string(reply.status) + " " + reply.body["error"].text());
        else
            _score.times[_name].push_back(Clock::now() - _asked);
        std::exchange(_then, nullptr)(reply);
    }

    const Address _address;
    const std::string _name;
    Score& _score;
    HttpConnection _connection;
    std::string _path, _body, _text;
    std::vector<std::string> _headers;
    std::function<void(const Reply&)> _then;
    double _asked = 0;
    bool _is_sent = false;
};

class Player {
public:
    Player(std::string address, int number, Score& score)
        : _address(std::move(address)),
          _name("Прохожий-" + std::to_string(number)),
          _score(score),
          _random(static_cast<uint64_t>(number)) {}

    // People don't do things in the same moment.
    void set_out() {
        const double now = Clock::now();
        _step_due = now + _random.real(0, STEP);
        _news_due = now + _random.real(0, 1.2);
        _life_due = now + _random.real(0, 2);
        _action_due = now + _random.real(0, 5);
    }

    bool is_ready() const { return !_revision.empty(); }
    void register_and_enter() {
        const Value account = Value::record({{"email", _name + "@example.org"},
                                             {"username", _name},
                                             {"password", "12345678"},
                                             {"consent", "1"},
                                             {"adult", true}});
        _actions.ask("/v1/auth/register", account, {}, [this, account](const Reply&) {
            _actions.ask("/v1/auth/login", account, {}, [this](const Reply& login) {
                _token = login.body["access_token"].text();
                _actions.ask("/test",
                             Value::record({{"player", _name}, {"give", Value::record({{"ammo_pistol", CARTRIDGES}})}}),
                             {}, [this](const Reply&) { enter(); });
            });
        });
    }

    // One round of everything that is due.
    void go_on(bool acts) {
        for (Line* line : {&_actions, &_news, &_life})
            line->poll();
        if (!is_ready() || !acts)
            return;
        const double now = Clock::now();
        if (_news.is_free() && now > _news_due) {
            _news_due = now + 1.2;
            _news.ask("/v1/social?after=0", {}, headers("X-Tverdyn-Social-Revision: " + _social_revision),
                      [this](const Reply& reply) { take_news(reply); });
        }
        if (_life.is_free() && now > _life_due) {
            _life_due = now + 2;
            _life.ask("/v1/presence", Value::record({{"mode", "heartbeat"}}), headers(), [](const Reply&) {});
        }
        // One question about the character at a time, as the client has it.
        if (_actions.is_free() && _pending == 0 && now > _action_due) {
            _action_due = now + 5;
            throw_away();
        }
        walk(now);
    }

private:
    std::vector<std::string> headers(std::string more = "X-Nothing: 1") const {
        return {"Authorization: Bearer " + _token, "Content-Type: application/json", std::move(more)};
    }

    void enter() {
        _actions.ask("/v1/servers", Value::record({{"server_id", "oparino"}, {"queue", true}}), headers(),
                     [this](const Reply& reply) {
                         if (reply.status == 200)
                             take(reply.body);
                     });
    }

    // One cartridge less each time: the number tells what the server remembers.
    void throw_away() {
        const Value stack = rows::find(_profile["inventory"], "definition_id", "ammo_pistol");
        const Value command =
            Value::record({{"action", "discard"}, {"instance_id", stack["instance_id"]}, {"slot_id", "1"}});
        _least--;
        _actions.ask("/v1/inventory/action", command, headers(), [this](const Reply& reply) {
            // Without an answer nobody knows yet whether it is gone.
            if (reply.status == 200) {
                _most = _least;
                take(reply.body);
            }
        });
    }

    void walk(double now) {
        const auto state = _stream.poll();
        if (state == WebSocket::State::closed) {
            _pending = 0;
            if (now > _retry) {
                _retry = now + 0.5;
                _stream.open("ws" + _address.substr(4) + "/v1/stream", {"Authorization: Bearer " + _token});
            }
            return;
        }
        if (state != WebSocket::State::open)
            return;
        if (const auto message = _stream.receive())
            take_step(json::read(message->content).value_or(Value()), now);
        if (_pending > 0 && now - _step_at > PATIENCE) {
            _score.fault("stream: no answer");
            _stream.close();
        }
        if (_pending > 0 || now < _step_due || !_actions.is_free())
            return;
        _step_due = now + STEP;
        _step_at = now;
        _pending = ++_id;
        const bool looks = _id % 6 == 0;
        const int64_t seq = _profile["travel"]["cordon"]["seq"].whole() + 1;
        const Value steps = Value::list({Value::list({_random.whole(0, 7), STEP, false})});
        const Value payload = Value::record({{"seq", seq},
                                             {"steps", steps},
                                             {"fire", false},
                                             {"facing", 0},
                                             {"aim", 0.0},
                                             {"running", false},
                                             {"view", "3d"}});
        _stream.send({json::write(Value::record({{"id", _id},
                                                 {"action", looks ? "snapshot" : "cordon_move"},
                                                 {"payload", looks ? Value::record() : payload},
                                                 {"revision", _revision}}))});
    }

    void take_step(const Value& reply, double now) {
        if (reply["id"].whole() != _pending)
            _score.fault("stream: another answer");
        _pending = 0;
        if (reply["status"].whole() != 200)
            return _score.fault("stream: " + reply["body"]["error"].text());
        _score.times["stream"].push_back(now - _step_at);
        take(reply["body"]);
    }

    void take(const Value& body) {
        const Value fresh = body.has("profile_patch") ? profile_patch::apply(_profile, _revision, body["profile_patch"])
                                                      : body["profile"];
        if (fresh.empty()) {
            // Another command's answer came in between, as it may.
            _revision = "full";
            return;
        }
        const Value before = std::exchange(_profile, fresh);
        _revision = body["profile_revision"].text();
        if (before.empty())
            return;
        const Value &was = before["travel"], &is = _profile["travel"];
        if (is["cordon"]["seq"].whole() < was["cordon"]["seq"].whole() ||
            is["updated_at"].real() < was["updated_at"].real())
            forgotten("where they were");
        const int64_t left = rows::find(_profile["inventory"], "definition_id", "ammo_pistol")["quantity"].whole();
        if (left < _least || left > _most)
            forgotten("what they had");
        _least = _most = left;
    }

    void forgotten(const std::string& what) { _score.faults["the server forgot " + what]++; }

    void take_news(const Reply& reply) {
        const Value& body = reply.body;
        _social = body.has("social_patch") ? profile_patch::apply(_social, _social_revision, body["social_patch"])
                                           : body["social"];
        if (reply.status == 200 && _social.empty())
            _score.fault("social: the patch doesn't fit");
        _social_revision = _social.empty() ? "full" : body["social_revision"].text();
    }

    const std::string _address;
    const std::string _name;
    Score& _score;
    Random _random;
    std::string _token;
    Line _actions{_address, "actions", _score}, _news{_address, "social", _score}, _life{_address, "presence", _score};
    WebSocket _stream;
    double _action_due = 0, _news_due = 0, _life_due = 0, _step_due = 0, _step_at = 0, _retry = 0;
    int64_t _id = 0, _pending = 0;
    Value _profile, _social;
    std::string _revision, _social_revision = "full";
    // How many cartridges the server may know of.
    int64_t _least = CARTRIDGES, _most = CARTRIDGES;
};

int number(int count, char** arguments, std::string_view name, int otherwise) {
    for (int i = 1; i < count; i++)
        if (const std::string_view argument = arguments[i]; argument.starts_with(name))
            return std::atoi(arguments[i] + name.size());
    return otherwise;
}

void print(Score& score) {
    size_t answers = 0;
    for (auto& [name, times] : score.times) {
        std::ranges::sort(times);
        const auto at = [&](double share) {
            return 1000 * times[static_cast<size_t>(share * static_cast<double>(times.size() - 1))];
        };
        std::printf("%-10s %7zu answers   median %6.2f ms   99%% %7.2f ms   worst %7.2f ms\n", name.c_str(),
                    times.size(), at(0.5), at(0.99), at(1));
        answers += times.size();
    }
    for (const auto& [what, times] : score.faults)
        std::printf("%d times: %s\n", times, what.c_str());
    std::printf("%zu answers, %s\n", answers, score.faults.empty() ? "no error" : "with errors");
}

}

int main(int count, char** arguments) {
    const int clients = number(count, arguments, "--clients=", 200),
              seconds = std::min(600, number(count, arguments, "--seconds=", 60)),
              kills = number(count, arguments, "--kills=", 0);
    // Each connection takes a few.
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);

    const std::string folder = user_files::place("crowd-" + random_hex(4));
    auto server =
        std::make_unique<GameProcess>(std::vector<std::string>{"--data=" + folder, "--without-codes", "--testing"});
    const std::string address = server->address;
    const std::vector<std::string> again = {"--data=" + folder, "--without-codes", "--testing",
                                            "--port=" + address.substr(address.rfind(':') + 1)};
    Score score;
    std::deque<Player> players;
    const auto round = [&](bool acts) {
        for (Player& player : players)
            player.go_on(acts);
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    };
    // A few at a time: passwords are slow on purpose.
    const double patience = Clock::now() + 60 + clients;
    int in = 0;
    while (in < clients && Clock::now() < patience) {
        in = static_cast<int>(std::ranges::count_if(players, &Player::is_ready));
        if (const int present = static_cast<int>(players.size()); present < clients && present < in + 4)
            players.emplace_back(address, present, score).register_and_enter();
        round(false);
    }
    std::printf("%d clients are in.\n", in);
    std::fflush(stdout);
    score.times.clear();
    for (Player& player : players)
        player.set_out();

    const double start = Clock::now();
    for (int killed = 0; Clock::now() < start + seconds;) {
        round(true);
        if (killed < kills && Clock::now() > start + seconds * (killed + 1.0) / (kills + 1)) {
            server->kill();
            score.troubled_until = Clock::now() + 10;
            server = std::make_unique<GameProcess>(again);
            killed++;
        }
    }
    print(score);
    server.reset();
    user_files::remove_tree(folder);
    return score.faults.empty() ? 0 : 1;
}
