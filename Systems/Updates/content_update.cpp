#include "Systems/Updates/content_update.h"

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Interface/range.h"
#include "Platform/Scene/timer.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/ui_theme.h"
#include "Systems/Updates/start_again.h"

namespace {

constexpr int NUMBER = 45;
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
    : Layer(NUMBER), _origin(std::move(origin)), _required(required) {
    set_name("ContentUpdate");
    set_pointer(Pointer::takes);
    set_visible(false);
}

void content_update::assemble() {
    add<Shade>(rgb(0, 0.8f))->fill_parent();
    auto* panel = add<safe_frame>(Size{760, 0}, 16)->add<Panel>();
    panel->set_style(FieldTheme::plaque(18));
    auto* column = panel->add<Column>();
    column->set_gap(14);
    const auto add_text = [column](int points, const Colour& colour) {
        auto* label = column->add(FieldTheme::label("", points, colour));
        label->set_wrapped(true);
        label->set_align(Align::center);
        return label;
    };
    _title = add_text(30, FieldTheme::GOLD);
    _title->set_text("ОБНОВЛЕНИЕ ИГРЫ");
    _details = add_text(23, FieldTheme::TEXT);
    _bar = column->add<Progress>();
    _bar->set_least(0, 24);
    _state = add_text(20, FieldTheme::MUTED);

    auto* answers = column->add<Row>();
    answers->set_visible(false);
    _answers = answers;
    const auto add_answer = [this, answers](const char* caption, bool again) {
        auto* button = answers->add<soft_button>(caption);
        button->set_name(caption);
        button->set_least(0, 64);
        button->set_stretch(1);
        button->pressed.connect(this, [this, again] { _answered.emit(again); });
        return button;
    };
    FieldTheme::primary(*add_answer("ПОВТОРИТЬ", true));
    if (!_required)
        add_answer("ПОЗЖЕ", false);
}

Task<bool> content_update::run() {
    while (true) {
        const Value channel = co_await _fetch_channel();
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
    set_visible(true);
    _details->set_text(channel["title"].text());
    _state->set_text("Загрузка · " + size_text(size));
    _bar->set_range(0, static_cast<double>(size));
    _bar->set_value(0);

    HttpRequest* request = _new_request(game_data::MAX_PACK);
    request->time_limit = 0;
    request->idle_limit = IDLE_TIMEOUT;
    request->file = archive;
    request->every(SHOWN_EVERY, [this, request, size] {
        if (request->received() == 0)
            return;
        _bar->set_value(static_cast<double>(request->received()));
        _state->set_text("Загрузка · " + size_text(request->received()) + " из " + size_text(size));
    });
    auto answer = next(request->done);
    const std::string address = _origin + FOLDER + channel["sha256"].text() + ".zip";
    const bool started = request->start(address, {"Cache-Control: no-cache"}) == HttpRequest::Started::yes;
    const bool installed =
        started && arrived(co_await answer) && game_data::install(archive, channel) == game_data::Installed::success;
    user_files::remove(archive);
    if (!installed)
        co_return false;
    _bar->set_value(static_cast<double>(size));
    _state->set_text("Готово. Игра перезапустится.");
    co_await seconds(RESTART_DELAY);
    start_again();
    co_return true;
}

Task<bool> content_update::_ask() {
    set_visible(true);
    _details->set_text("Не удалось загрузить обновление. Проверьте подключение.");
    _state->set_text("");
    _bar->set_visible(false);
    _answers->set_visible(true);
    const auto again = co_await next(_answered);
    _answers->set_visible(false);
    _bar->set_visible(true);
    co_return again.value_or(false);
}

std::string content_update::size_text(int64_t bytes) {
    std::string text = format("%.1f МБ", static_cast<double>(bytes) / (1 << 20));
    std::ranges::replace(text, '.', ',');
    return text;
}
