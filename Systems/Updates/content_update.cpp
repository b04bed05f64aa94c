#include "Systems/Updates/content_update.h"

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Scene/timer.h"
#include "Systems/Updates/start_again.h"

namespace {

constexpr int NUMBER = 45;
constexpr const char* TITLE = "ОБНОВЛЕНИЕ ИГРЫ";
constexpr const char* FOLDER = "/content/";
constexpr const char* CHANNEL = "channel.json";
constexpr int64_t CHANNEL_LIMIT = 262144;
constexpr double CHECK_TIMEOUT = 5;
constexpr double IDLE_TIMEOUT = 20;
constexpr double SHOWN_EVERY = 0.1;
constexpr double RESTART_DELAY = 1;

bool arrived(const std::optional<HttpAnswer>& answer) {
    return answer && answer->result == TransportResult::ok && answer->status == 200;
}

}

content_update::content_update(std::string origin, bool required)
    : update_window(NUMBER, 760), _origin(std::move(origin)), _required(required) {
    set_name("ContentUpdate");
}

Task<bool> content_update::run() {
    while (true) {
        const Value channel = co_await _fetch_channel();
        // The player may have typed another server's address meanwhile.
        if (!game_data::is_origin(_origin))
            co_return false;
        if (game_data::offered(channel)) {
            if (co_await _download(channel))
                co_return true;
        } else if (!_required || channel.is_record()) {
            co_return false;
        }
        if (!co_await _ask())
            co_return false;
    }
}

HttpRequest* content_update::_new_request(int64_t body_limit) {
    auto* request = add<HttpRequest>();
    request->body_limit = body_limit;
    request->takes_gzip = false;
    request->done.connect(request, [request] { request->free_later(); });
    return request;
}

// Null when there is none to be had.
Task<Value> content_update::_fetch_channel() {
    HttpRequest* request = _new_request(CHANNEL_LIMIT);
    request->time_limit = CHECK_TIMEOUT;
    auto answer = next(request->done);
    if (request->start(_origin + FOLDER + CHANNEL, {"Cache-Control: no-cache"}) != HttpRequest::Started::yes)
        co_return Value();
    const auto reply = co_await answer;
    co_return arrived(reply) ? json::read(reply->body).value_or(Value()) : Value();
}

Task<bool> content_update::_download(Value channel) {
    const int64_t size = channel["size"].whole();
    const std::string archive = std::string(game_data::STORE) + "/pack.zip";
    say(TITLE, channel["title"].text(), "Загрузка · " + size_text(size));
    set_share(0);

    HttpRequest* request = _new_request(game_data::MAX_PACK);
    request->time_limit = 0;
    request->idle_limit = IDLE_TIMEOUT;
    request->file = archive;
    request->every(SHOWN_EVERY, [this, request, size] {
        if (request->received() == 0)
            return;
        set_share(static_cast<double>(request->received()) / static_cast<double>(size));
        set_state("Загрузка · " + size_text(request->received()) + " из " + size_text(size));
    });
    auto answer = next(request->done);
    const std::string address = _origin + FOLDER + channel["sha256"].text() + ".zip";
    const bool started = request->start(address, {"Cache-Control: no-cache"}) == HttpRequest::Started::yes;
    const bool installed =
        started && arrived(co_await answer) && game_data::install(archive, channel) == game_data::Installed::success;
    user_files::remove(archive);
    if (!installed)
        co_return false;
    set_share(1);
    set_state("Готово. Игра перезапустится.");
    co_await seconds(RESTART_DELAY);
    start_again();
    co_return true;
}

Task<bool> content_update::_ask() {
    say(TITLE, "Не удалось загрузить обновление. Проверьте подключение.");
    set_share(-1);
    set_answers("ПОВТОРИТЬ", _required ? "" : "ПОЗЖЕ");
    const auto again = co_await next(answered);
    set_answers("");
    co_return again.value_or(false);
}

std::string content_update::size_text(int64_t bytes) {
    std::string text = worded("%.1f МБ", static_cast<double>(bytes) / (1 << 20));
    std::ranges::replace(text, '.', ',');
    return text;
}
