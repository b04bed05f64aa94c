#include "Systems/Menu/server_browser.h"

#include "Data/Models/game_data.h"
#include "Data/Models/server_directory.h"
#include "Platform/Interface/art.h"
#include "Systems/Menu/admission_canvas.h"
#include "Systems/Menu/game_rules.h"
#include "Systems/Menu/server_queue.h"
#include "Systems/Menu/server_terminal.h"
#include "Systems/Networking/auth_service.h"

namespace {

constexpr double REFRESH_AFTER = 15;
// While the player reads the rules.
constexpr double REFRESH_AT_GATE = 60;
constexpr double POLL_AFTER_FAILURE = 5;
constexpr double TRY_AGAIN = 1;

constexpr const char* STANDARD = "Каждый мир — отдельная история. Персонажи и прогресс не переносятся между серверами.";

template <class View>
void close(View*& view) {
    if (View* open = std::exchange(view, nullptr))
        open->free_later();
}

}

server_browser::server_browser() : Layer(0) {
    set_name("ServerBrowser");
    set_updating(true);
}

void server_browser::assemble() {
    add<Shade>(rgb(0x080a09))->fill_parent();
    _terminal = add<admission_canvas>()->add<server_terminal>();
    // Until the first answer only the dark is seen.
    _terminal->set_visible(false);
    _connect_buttons();
    if (service)
        _listen();
    _refresh();
}

void server_browser::_listen() {
    service->servers_updated.connect(this, &server_browser::update_servers);
    service->servers_failed.connect(this, [this](const request_failure& failure) { show_error(failure.message); });
    service->server_queued.connect(this, &server_browser::_queued);
    service->server_queue_left.connect(this, &server_browser::_queue_left);
    service->resumed.connect(this, [this] {
        _until_poll = _queue ? 0 : -1;
        _refresh();
    });
}

void server_browser::_connect_buttons() {
    _terminal->chosen.connect(this, &server_browser::_select);
    _terminal->servers->pressed.connect(this, [this] { close(_document); });
    _terminal->news->pressed.connect(this, &server_browser::_show_news);
    _terminal->regions->pressed.connect(this, &server_browser::_show_regions);
    _terminal->documents->pressed.connect(this, [this] {
        if (_rules.size() > 0)
            _show_document(_rules);
    });
    _terminal->refresh->pressed.connect(this, &server_browser::_refresh);
    _terminal->enter->pressed.connect(this, &server_browser::_enter_world);
    _terminal->logout->pressed.connect(this, [this] { logout_requested.emit(); });
}

bool server_browser::_ask(std::string_view world, const Value& command) {
    return service && service->request_servers(world, command);
}

// When the session is busy, the timer asks again.
void server_browser::_refresh() {
    if (!_entering)
        _ask();
}

void server_browser::update(double seconds) {
    if (_until_leave >= 0 && (_until_leave -= seconds) <= 0)
        _until_leave = _ask({}, Value::record({{"action", "leave_queue"}})) ? -1 : TRY_AGAIN;
    if (_until_poll >= 0 && (_until_poll -= seconds) <= 0)
        _until_poll = _ask(_selected) ? -1 : TRY_AGAIN;
    _since_answer += seconds;
    if (_entering || _since_answer < (_gate ? REFRESH_AT_GATE : REFRESH_AFTER))
        return;
    _since_answer = 0;
    _refresh();
}

// The worlds ---------------------------------------------------------------------------------------------------------

void server_browser::update_servers(const Value& directory, int latency) {
    if (!server_directory::valid(directory))
        return show_error("Некорректный список серверов.");
    _worlds = directory["servers"];
    _rules = directory["rules"];
    _latency = latency;
    _since_answer = 0;
    _stale = false;
    if (_rules["required"].boolean())
        return _hold_at_gate();

    close(_gate);
    _terminal->set_visible(true);
    const bool lost = service && std::exchange(service->seat_lost, false);
    constexpr const char* FILLED =
        "Связь прервалась, и за это время мир заполнился. Персонаж на месте: встаньте в очередь, чтобы вернуться.";
    _terminal->say(!lost ? STANDARD : service->seat_lost_reason.empty() ? FILLED : service->seat_lost_reason, lost);
    if (_world(_selected).is_null())
        _selected = _worlds[0]["id"].text();
    _show_worlds();
}

const Value& server_browser::_world(std::string_view id) const {
    static const Value none;
    for (const Value& world : _worlds.items())
        if (world["id"].view() == id)
            return world;
    return none;
}

void server_browser::_select(const std::string& id) {
    _selected = id;
    _show_worlds();
}

void server_browser::_show_worlds() {
    _terminal->show_worlds(_worlds, _selected, [this](const Value& world) { return _ping_of(world); });
    _terminal->open_way(!_entering && !_stale && _world(_selected)["available"].boolean());
    if (_stale)
        _terminal->show_stale();
}

// In milliseconds, -1 where nobody knows.
int server_browser::_ping_of(const Value& world) const {
    if (world.has("ping_ms"))
        return static_cast<int>(world["ping_ms"].whole(-1));
    return world["local"].boolean() ? _latency : -1;
}

void server_browser::show_error(const std::string& message) {
    if (_queue) {
        _queue->show_offline();
        _until_poll = POLL_AFTER_FAILURE;
        return;
    }
    _entering = false;
    _stale = true;
    _since_answer = 0;
    _terminal->say(message, true);
    _terminal->open_way(false);
    _terminal->show_stale();
    if (_gate)
        _gate->retry(message);
    else
        _terminal->set_visible(true);
}

// The rules before them ----------------------------------------------------------------------------------------------

void server_browser::_hold_at_gate() {
    _terminal->set_visible(false);
    close(_document);
    if (_gate && _gate->document()["digest"] != _rules["digest"])
        close(_gate);
    if (_gate)
        return;
    _gate = add<game_rules>(_rules);
    _gate->accepted.connect(this, &server_browser::_accept_rules);
    _gate->declined.connect(this, [this] { logout_requested.emit(); });
}

void server_browser::_accept_rules() {
    const Value answer = Value::record(
        {{"action", "accept_rules"}, {"version", _rules["version"]}, {"digest", _rules["digest"]}, {"accepted", true}});
    if (!_ask({}, answer) && _gate)
        _gate->retry();
}

// The way in ---------------------------------------------------------------------------------------------------------

void server_browser::_enter_world() {
    if (_selected.empty() || _entering)
        return;
    _entering = true;
    // Whoever comes back doesn't leave any more.
    _until_leave = -1;
    _terminal->open_way(false);
    _terminal->say("Проверяем доступность и персонажа…");
    if (!_ask(_selected))
        show_error("Дождитесь ответа сервера и повторите вход.");
}

void server_browser::_queued(const Value& state) {
    // An answer that was on its way while the player left.
    if (!_entering)
        return;
    if (!_queue) {
        _queue = add<server_queue>();
        _queue->leave_requested.connect(this, &server_browser::_leave_queue);
    }
    _queue->show_state(_world(_selected)["name"].text(), state);
    _until_poll = state["poll_after"].real();
}

void server_browser::_leave_queue() {
    close(_queue);
    _entering = false;
    _until_poll = -1;
    _until_leave = 0;
}

void server_browser::_queue_left() {
    _until_leave = -1;
    _refresh();
}

// To read ------------------------------------------------------------------------------------------------------------

void server_browser::_show_document(Value document) {
    close(_document);
    _document = add<game_rules>(std::move(document), true);
    _document->declined.connect(this, [this] { close(_document); });
}

void server_browser::_show_news() {
    constexpr size_t MOST = 4;
    const Value& releases = game_data::parsed("changelog.json")["releases"];
    std::string text;
    for (size_t i = 0; i < std::min(MOST, releases.size()); i++) {
        text += releases[i]["version"].text() + " — " + releases[i]["title"].text() + "\n\n";
        for (const Value& change : releases[i]["changes"].items())
            text += "• " + change.text() + "\n\n";
    }
    _show_document(Value::record({{"title", "НОВОСТИ ТВЕРДЫНА"}, {"text", text}, {"version", ""}}));
}

void server_browser::_show_regions() {
    std::string text = "Доступные регионы игровых миров из серверного каталога:\n\n";
    for (const Value& world : _worlds.items())
        text += world["region"].text("Регион не указан") + " — " + world["name"].text() + "\n\n";
    text +=
        "Выбор мира выполняется в разделе «Серверы». Географию и доступность определяет оператор каждого независимого "
        "сервера.";
    _show_document(Value::record({{"title", "РЕГИОНЫ СЕТИ"}, {"text", text}, {"version", ""}}));
}
