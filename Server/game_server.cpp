#include "Server/game_server.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <deque>
#include <map>
#include <optional>
#include <set>
#include <thread>
#include <utility>
#include <vector>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Files/user_files.h"
#include "Platform/Network/http_connection.h"
#include "Platform/Network/http_server.h"
#include "Server/Accounts/account_page.h"
#include "Server/Accounts/accounts.h"
#include "Server/Accounts/codes.h"
#include "Server/Arena/arena.h"
#include "Server/Frame/commands.h"
#include "Server/Frame/faults.h"
#include "Server/Frame/once.h"
#include "Server/Frame/password.h"
#include "Server/Frame/routes.h"
#include "Server/Frame/scribe.h"
#include "Server/Frame/side_work.h"
#include "Server/Frame/testing.h"
#include "Server/Inventory/paper_bags.h"
#include "Server/Social/bots.h"
#include "Server/Social/invitations.h"
#include "Server/Social/market.h"
#include "Server/Social/talk.h"
#include "Server/Social/trades.h"
#include "Server/Worlds/content.h"
#include "Server/Worlds/presence.h"

namespace {

// After that a client has given a login up.
constexpr auto PATIENCE = std::chrono::seconds(20);
// One core is left for the loop.
size_t password_threads() {
    return std::max(2u, std::thread::hardware_concurrency()) - 1;
}
// Passwords that may wait to be worked on. Then whoever has sent more than his share of them is turned away.
constexpr size_t MOST_WAITING = 500;
// Bytes of one question. The longest, a letter to the support, is a quarter of that.
constexpr size_t LARGEST_QUESTION = 64 << 10;
// Questions of one account that may wait for their turn, and streams that each login may have: a client asks one thing
// at a time.
constexpr size_t LONGEST_LINE = 100;
constexpr size_t MOST_STREAMS = 4;
// So many answers at once are worth another thread's trouble.
constexpr size_t CROWD = 3;
constexpr double TIDY_EVERY = 5;
// Each time the disk is waited for, a moment later, when the journal begins anew.
constexpr double SETTLE_EVERY = 5;
// So long the first answer waits at most for others that are written down with it.
constexpr auto LONGEST_ROUND = std::chrono::milliseconds(3);
// Seconds for which a mailed code and a notice are kept, and between two looks through the letters.
constexpr double REMEMBERED = 24 * 3600, LETTERS_EVERY = 3600;
// After that a client that was told nothing has surely given up.
constexpr double SILENCE = 60;
// Seconds until a character that nobody asks for is read anew.
constexpr double IDLE = 300;
// Tells who starts a second server here where the first one serves.
constexpr const char* ADDRESS_FILE = "/address";
constexpr const char* STORE_FILE = "/world.sqlite";
// All players read what stands there.
constexpr const char* NOTICE_FILE = "/notice.txt";

int64_t number_header(const HttpCall& call, std::string_view name, size_t part = 0) {
    const std::string value = header_value(call.headers, name);
    const std::vector<std::string_view> parts = text::split(value, ";");
    const Value read = part < parts.size() ? json::read(parts[part]).value_or(Value()) : Value();
    return read.whole(-1);
}

// "after=5&chat=1" as a record of texts.
Value read_query(std::string_view query) {
    Value read = Value::record();
    for (const std::string_view pair : text::split(query, "&")) {
        const size_t equals = std::min(pair.find('='), pair.size());
        if (equals > 0)
            read.set(pair.substr(0, equals), pair.substr(std::min(equals + 1, pair.size())));
    }
    return read;
}

Value whole_body(const answer& given) {
    Value body = given.body;
    if (given.news)
        given.news->lay_into(body);
    return body;
}

// All but the body.
call read_head(const HttpCall& from) {
    call request;
    request.method = from.method;
    request.path = from.path;
    request.from = from.from;
    request.query = read_query(from.query);
    constexpr std::string_view BEARER = "Bearer ";
    const std::string authorization = header_value(from.headers, "Authorization");
    if (authorization.starts_with(BEARER))
        request.token = accounts::token_digest(authorization.substr(BEARER.size()));
    request.revision = header_value(from.headers, "X-Tverdyn-Profile-Revision");
    request.social_revision = header_value(from.headers, "X-Tverdyn-Social-Revision");
    request.client = number_header(from, "X-Tverdyn-Client");
    request.content = number_header(from, "X-Tverdyn-Content");
    return request;
}

}

class game_server::Desk {
public:
    explicit Desk(game_settings settings) : all(std::move(settings)) {}
    ~Desk() { ::close(_folder); }

    bool open();
    void take(const HttpCall& from, const HttpReply& reply);

    game all;
    HttpServer server{[this](HttpCall from, HttpReply reply) { take(from, reply); }, {.body = LARGEST_QUESTION}};

    // Resets, deletions and whoever has left. Called again and again.
    void tidy();

    faults troubles;
    std::string running_there;
    // Not in another program's loop, which waits for no thread.
    bool runs_alone = false;

private:
    using Then = std::function<void(const answer&)>;
    // How one request is answered, or not.
    struct Way {
        Then send;
        std::function<void()> cut;
    };

    // Whether the caller takes packed answers, and they are worth the trouble.
    bool _packs_for(const HttpCall& from, std::string_view header) const;
    void _take_turns(const call& request, const std::function<void()>& cut, std::function<void()> turn);
    void _call_next(const std::string& whose);
    void _receive(const call& request, Way way);
    void _serve(call request, Then then);
    bool _has_sent_too_many(const std::string& from) const;
    void _check_passwords(const Route& route, call request, Then then);
    answer _recognise(call& request);
    void _run(const Route& route, call request, Then then);
    void _write_down();
    void _open_stream(const HttpCall& from, const HttpReply& reply);
    void _keep_tidy();
    void _keep_settled();

    // Held locked while this server serves what lies there; the system lets go of it however the program ends.
    int _folder = -1;
    // What has been answered and isn't written down yet.
    struct Unsaid {
        Then then;
        answer given;
    };
    std::vector<Unsaid> _unsaid;
    // Since when the first of them waits.
    std::chrono::steady_clock::time_point _unsaid_since;
    // Calls whose passwords are being worked on.
    struct Waiting {
        std::string from;
        std::function<void()> go_on;
    };
    std::map<int64_t, Waiting> _waiting;
    int64_t _last_waiting = 0;
    side_work _beside{password_threads()};
    double _burns_letters_at = 0;
    scribe _scribe{server};
    // By account, or by address before there is one: what else was asked for.
    std::map<std::string, std::deque<std::function<void()>>> _lines;
    // By login.
    std::map<std::string, std::deque<std::weak_ptr<ServerSocket>>> _streams;
};

bool game_server::Desk::open() {
    const std::string& folder = all.settings.data;
    user_files::make_folder(folder);
    _folder = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const std::string address = folder + ADDRESS_FILE;
    if (flock(_folder, LOCK_EX | LOCK_NB) != 0) {
        running_there = user_files::read(address).value_or("");
        if (running_there.empty())
            tell("The folder can't be used, or another server does: " + folder);
        return false;
    }
    if (!all.kept.open(folder + STORE_FILE))
        return false;
    if (!server.listen(all.settings.address, all.settings.port)) {
        tell(worded("Nobody can be served at %s:%d: another program has the port, or the address isn't this machine's.",
                    all.settings.address, all.settings.port));
        return false;
    }
    user_files::write(address, "http://" + all.settings.address + ":" + std::to_string(server.port()));
    all.go_on_from(all.people.latest());
    all.published = content::publish(folder);
    bots::settle(all);
    presence::settle(all);
    duels::settle(all);
    _keep_tidy();
    _keep_settled();
    return true;
}

void game_server::Desk::_keep_tidy() {
    tidy();
    server.after(TIDY_EVERY, [this] { _keep_tidy(); });
}

void game_server::Desk::_keep_settled() {
    server.after(SETTLE_EVERY, [this] {
        _beside.give("", [this, file = all.settings.data + STORE_FILE] {
            const bool is_long = store::settle(file);
            store::keep_copy(file);
            server.after(0, [this, is_long] {
                if (is_long) {
                    _write_down();
                    all.kept.begin_journal();
                }
                _keep_settled();
            });
        });
    });
}

void game_server::Desk::tidy() {
    const std::string notice = content::words(all.settings.data + NOTICE_FILE);
    all.people.notice = notice.empty() ? Value() : Value::record({{"text", notice}});
    account_page::carry_out_due(all);
    carry_on_for_the_absent(all);
    all.places.clear_out(all.now());
    paper_bags::clear_out(all);
    invitations::clear_out(all);
    trades::go_on(all);
    arena::go_on(all);
    market::go_on(all);
    talk::part(all);
    talk::go_on(all);
    all.people.forget_idle(all.now() - IDLE);
    forget_old_commands(all);
    all.kept.change("DELETE FROM codes WHERE sent_at < ?", {all.now() - REMEMBERED});
    all.kept.change("DELETE FROM events WHERE at < ?", {all.now() - REMEMBERED});
    // Strangers can have thousands written in a day, and all others wait while they are looked through.
    if (all.now() >= _burns_letters_at) {
        codes::burn_old_letters(all);
        _burns_letters_at = all.now() + LETTERS_EVERY;
    }
    std::erase_if(_streams, [](const auto& one) {
        return std::ranges::all_of(one.second, [](const auto& stream) { return stream.expired(); });
    });
    all.logins.end_older(all.now() - accounts::LOGIN_LASTS);
    all.kept.change("DELETE FROM chat WHERE id <= (SELECT max(id) FROM chat) - 5000");
    _write_down();
}

void game_server::Desk::take(const HttpCall& from, const HttpReply& reply) {
    // Pages in a browser have no business here, whatever machine they run on.
    if (!header_value(from.headers, "Origin").empty())
        return reply.send(403);
    if (from.socket && from.path == "/v1/stream")
        return _open_stream(from, reply);
    if (const std::string file = content::file(all, from.path); !file.empty())
        return reply.send_file(file);
    const scribe::Reader reader{from.path, _packs_for(from, "Accept-Encoding")};
    const auto send = [this, reply, reader](const answer& given) {
        const auto post = [reply, status = given.status, offers_stream = given.offers_stream](scribe::Letter letter) {
            std::vector<std::string> headers = {"Content-Type: application/json"};
            if (status < 300 && offers_stream)
                headers.push_back("X-Tverdyn-Stream: 1");
            if (letter.is_packed)
                headers.push_back("Content-Encoding: gzip");
            reply.send(status, std::move(letter.text), std::move(headers));
        };
        _scribe.write(
            reader, [given] { return whole_body(given); }, post);
    };
    const auto cut = [reply] { reply.cut(); };
    call head = read_head(from);
    accounts::recognise(all, head);
    // While it waits it is a text, which takes the least room.
    _take_turns(head, cut, [this, head, text = from.body, send, cut] {
        call request = head;
        if (!text.empty())
            request.body = json::read(text).value_or(Value());
        if (!request.body.is_record())
            return send(refusal("invalid_payload"));
        _receive(request, {send, cut});
    });
}

// Whoever asks for much at once gets it one by one, and all others come between.
void game_server::Desk::_take_turns(const call& request, const std::function<void()>& cut, std::function<void()> turn) {
    // Neither made-up tokens nor many logins bring more turns.
    const bool is_stranger = request.account == 0;
    const std::string whose = is_stranger ? request.from : std::to_string(request.account);
    const auto [line, is_alone] = _lines.try_emplace(whose);
    // At one address there may be many, each with a connection of his own.
    if (!is_stranger && line->second.size() >= LONGEST_LINE)
        return cut();
    if (!is_alone)
        return line->second.push_back(std::move(turn));
    turn();
    _call_next(whose);
}

void game_server::Desk::_call_next(const std::string& whose) {
    server.after(0, [this, whose] {
        const auto line = _lines.find(whose);
        if (line->second.empty())
            return void(_lines.erase(line));
        const std::function<void()> next = std::move(line->second.front());
        line->second.pop_front();
        next();
        _call_next(whose);
    });
}

bool game_server::Desk::_packs_for(const HttpCall& from, std::string_view header) const {
    const bool is_here = from.from.starts_with("127.") || from.from == "::1";
    return (all.settings.packs || !is_here) && text::holds(header_value(from.headers, header), "gzip");
}

// Where the connection is bad on purpose.
void game_server::Desk::_receive(const call& request, Way way) {
    // What can lift a rule is never hit by one.
    const Value trouble = all.settings.testing && request.path == "/test" ? Value() : troubles.next(request);
    const std::string_view kind = trouble["do"].view();
    if (kind == "refuse")
        return way.send(refusal(trouble["error"].view(), static_cast<int>(trouble["status"].whole(400)),
                                trouble["message"].view()));
    if (kind == "drop")
        return way.cut();
    if (kind == "repeat")
        _serve(request, way.send);
    _serve(request, [this, trouble, way](answer given) {
        const std::string_view kind = trouble["do"].view();
        if (kind == "lose")
            return way.cut();
        if (kind == "silence")
            return server.after(SILENCE, [way] { way.cut(); });
        if (kind == "delay")
            return server.after(trouble["seconds"].real(1), [way, given] { way.send(given); });
        given.offers_stream = kind != "hide";
        way.send(given);
    });
}

void game_server::Desk::_serve(call request, Then then) {
    const Route* route = find_route(request.method, request.path);
    if (all.settings.testing && request.path == "/test") {
        const answer given = ::arrange(all, troubles, request.body);
        tidy();
        return then(given);
    }
    if (!route)
        return then(refusal("not_found", 404));
    if (route->password_of || !route->new_password.empty())
        return _check_passwords(*route, std::move(request), std::move(then));
    _run(*route, std::move(request), std::move(then));
}

// Fills in who calls; another status than 200 turns him away.
answer game_server::Desk::_recognise(call& request) {
    // Another program may have blocked him.
    if (all.kept.has_changed_outside())
        all.logins.forget();
    return accounts::recognise(all, request);
}

bool game_server::Desk::_has_sent_too_many(const std::string& from) const {
    if (_waiting.size() < MOST_WAITING)
        return false;
    std::set<std::string_view> callers = {from};
    size_t own = 0;
    for (const auto& [number, one] : _waiting) {
        callers.insert(one.from);
        own += one.from == from;
    }
    return own >= MOST_WAITING / callers.size();
}

// Slow sums are made beside the loop; everything else waits for them here.
void game_server::Desk::_check_passwords(const Route& route, call request, Then then) {
    if (route.caller == Route::Caller::logged_in)
        if (const answer stranger = _recognise(request); stranger.status != 200)
            return then(stranger);
    if (_has_sent_too_many(request.from))
        return then(refusal("too_many_attempts", 429));
    struct Sums {
        std::string given, kept, chosen;
        bool is_right = false;
        std::string hash;
    };
    const auto sums = std::make_shared<Sums>();
    sums->given = request.body[route.password].text();
    sums->kept = route.password_of ? route.password_of(all, request) : "";
    // An unknown login takes as long as a wrong password; a new one is compared only with one that is there.
    const bool compares = route.password_of && request.body[route.password].is_text() &&
                          (route.password != route.new_password || !sums->kept.empty());
    const Value chosen = request.body[route.new_password];
    // One that will be refused anyway isn't worth the time.
    if (accounts::is_password(chosen.view()))
        sums->chosen = chosen.text();
    const std::string from = request.from;
    auto go_on = [this, &route, request = std::move(request), then = std::move(then), sums, compares]() mutable {
        // Meanwhile the password may have been changed.
        request.password_is_right = sums->is_right && compares && route.password_of(all, request) == sums->kept;
        request.new_password = sums->hash;
        _run(route, std::move(request), std::move(then));
    };
    if (!compares && sums->chosen.empty())
        return go_on();
    const int64_t number = ++_last_waiting;
    _waiting[number] = {from, go_on};
    const auto arrived = std::chrono::steady_clock::now();
    _beside.give(from, [this, sums, compares, number, arrived] {
        // Whoever waited so long has gone, and the next in the queue shall not wait for him.
        if (std::chrono::steady_clock::now() - arrived > PATIENCE)
            return server.after(0, [this, number] { _waiting.erase(number); });
        if (compares)
            sums->is_right = password::matches(sums->given, sums->kept);
        if (!sums->chosen.empty())
            sums->hash = password::hash(sums->chosen);
        server.after(0, [this, number] { _waiting.extract(number).mapped().go_on(); });
    });
}

// An answer leaves only once all that it tells is written down: what has come in at the same time is written together.
void game_server::Desk::_run(const Route& route, call request, Then then) {
    all.kept.begin_part();
    answer given = route.caller == Route::Caller::logged_in ? _recognise(request) : answer();
    if (given.status == 200)
        given = route.run(all, request);
    if (!all.kept.end_part(!given.undone)) {
        all.forget();
        if (!given.undone)
            given = refusal("not_saved", 500);
    }
    _unsaid.push_back({std::move(then), std::move(given)});
    const auto now = std::chrono::steady_clock::now();
    if (_unsaid.size() == 1) {
        _unsaid_since = now;
        server.after(0, [this] { _write_down(); });
    } else if (now - _unsaid_since > LONGEST_ROUND) {
        _write_down();
    }
}

void game_server::Desk::_write_down() {
    const bool stands = all.kept.commit();
    if (!stands)
        all.forget();
    const std::vector<Unsaid> unsaid = std::exchange(_unsaid, {});
    const auto tell_all = [&] {
        for (const Unsaid& one : unsaid)
            one.then(stands ? one.given : refusal("not_saved", 500));
    };
    if (runs_alone && unsaid.size() >= CROWD)
        _scribe.write_many(tell_all);
    else
        tell_all();
}

void game_server::Desk::_open_stream(const HttpCall& from, const HttpReply& reply) {
    call known = read_head(from);
    if (const answer stranger = _recognise(known); stranger.status != 200)
        return reply.send(stranger.status, json::write(stranger.body));
    const auto socket = reply.accept();
    if (!socket)
        return;
    // An answer may come when the socket has gone.
    const auto use = [socket = std::weak_ptr(socket)](auto function) {
        if (const auto present = socket.lock())
            function(*present);
    };
    const auto cut = [use] { use([](ServerSocket& open) { open.cut(); }); };
    // Whoever comes back over a bad line has left a dead one behind.
    auto& streams = _streams[known.token];
    streams.push_back(socket);
    if (streams.size() > MOST_STREAMS) {
        if (const auto oldest = streams.front().lock())
            oldest->cut();
        streams.pop_front();
    }
    const scribe::Reader reader{from.path, _packs_for(from, "X-Tverdyn-Stream-Encoding")};
    const auto answer_frame = [this, known, use, cut, reader](const std::string& text) {
        const Value frame = json::read(text).value_or(Value());
        if (!frame["id"].is_whole())
            return cut();
        call request = known;
        const bool is_snapshot = frame["action"].view() == "snapshot";
        request.method = is_snapshot ? "GET" : "POST";
        request.path = is_snapshot ? "/v1/me" : "/v1/travel/action";
        request.body = frame;
        request.revision = frame["revision"].text();
        const auto send = [this, use, reader, id = frame["id"]](const answer& given) {
            const auto told = [id, given] {
                return Value::record({{"id", id}, {"status", given.status}, {"body", whole_body(given)}});
            };
            _scribe.write(reader, told, [use](scribe::Letter letter) {
                use([&](ServerSocket& open) { open.send({std::move(letter.text), !letter.is_packed}); });
            });
        };
        _receive(request, {send, cut});
    };
    socket->on_message = [this, known, cut, answer_frame](const SocketMessage& message) {
        _take_turns(known, cut, [answer_frame, text = message.content] { answer_frame(text); });
    };
}

game_server::game_server(game_settings settings) : _desk(std::make_unique<Desk>(std::move(settings))) {}

game_server::~game_server() = default;

bool game_server::open() {
    return _desk->open();
}

std::string game_server::running_there() const {
    return _desk->running_there;
}

int game_server::port() const {
    return _desk->server.port();
}

std::string game_server::address() const {
    return "http://" + _desk->all.settings.address + ":" + std::to_string(port());
}

Value game_server::arrange(const Value& wishes) {
    const answer given = ::arrange(_desk->all, _desk->troubles, wishes);
    _desk->tidy();
    return given.body;
}

void game_server::run() {
    _desk->runs_alone = true;
    _desk->server.run();
}

void game_server::stop() {
    _desk->server.stop();
}

void game_server::poll() {
    _desk->server.poll();
}
