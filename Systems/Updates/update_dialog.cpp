#include "Systems/Updates/update_dialog.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Network/http_request.h"
#include "Platform/Scene/timer.h"
#include "Platform/Scene/work.h"
#include "Systems/Menu/release.h"
#include "Systems/Updates/client_patches.h"
#include "Systems/Updates/start_again.h"

namespace {

constexpr int NUMBER = 110;
constexpr double CHECK_TIMEOUT = 12;
constexpr double SHOWN_EVERY = 0.1;
constexpr double RESTART_DELAY = 1.5;
// Attempts for one pack that came to nothing.
constexpr int MOST_FAILURES = 3;
// Kept free beside what is fetched.
constexpr int64_t RESERVE = 16 << 20;

constexpr const char* LOADING = "ЗАГРУЗКА ОБНОВЛЕНИЯ";
constexpr const char* UNREACHABLE =
    "Сервер обновлений временно недоступен. Повторите проверку или войдите в установленную версию.";
constexpr const char* UNPROVEN = "Не удалось подтвердить подлинность обновления. Текущая версия сохранена.";
constexpr const char* NO_ROOM = "Недостаточно свободной памяти. Освободите место и повторите.";
constexpr const char* NOT_WRITTEN = "Не удалось записать обновление. Освободите память и повторите.";
constexpr const char* NOT_FETCHED =
    "Связь прервалась или файл не прошёл проверку. Готовые части сохранены. Проверьте интернет и нажмите «Повторить» — "
    "перезапуск игры не нужен.";
constexpr const char* NOT_KEPT = "Не удалось сохранить обновление. Проверьте свободную память.";
constexpr const char* NOT_INSTALLED = "Не удалось установить обновление. Текущая версия сохранена.";
constexpr const char* PAUSED =
    "Загрузка приостановлена. Проверенные части сохранены. Нажмите «Повторить», чтобы продолжить обновление.";

std::vector<Value> missing_packs(const Value& level) {
    std::vector<Value> missing;
    for (const Value& pack : level["patches"].items())
        if (!client_patches::valid_pack(pack, client_patches::pack_path(pack)))
            missing.push_back(pack);
    return missing;
}

int64_t size_of(const std::vector<Value>& packs) {
    int64_t size = 0;
    for (const Value& pack : packs)
        size += pack["bytes"].whole();
    return size;
}

int64_t percent_of(int64_t received, int64_t total) {
    return std::clamp<int64_t>(100 * received / std::max<int64_t>(total, 1), 0, 100);
}

std::string part_path(const Value& pack) {
    return client_patches::pack_path(pack) + ".part";
}

}

update_dialog::update_dialog(std::string origin) : update_window(NUMBER, 880, true), _origin(std::move(origin)) {}

void update_dialog::assemble() {
    update_window::assemble();
    answered.connect(this, [this](bool) { _interrupted = true; });
    every(SHOWN_EVERY, [this] { _show_progress(); });
}

// The way from the channel to a new start -----------------------------------------------------------------------------

Task<bool> update_dialog::run() {
    bool insists = false;
    if (std::string notice = client_patches::take_notice(); !notice.empty()) {
        insists = co_await _ask(std::move(notice), true);
        if (!insists)
            co_return false;
    }
    while (true) {
        std::string envelope = co_await _fetch_channel();
        Value level = client_patches::decode(envelope);
        const int64_t number = level["sequence"].whole();
        if (!level.empty() &&
            (number <= client_patches::sequence() || (number == client_patches::refused() && !insists)))
            co_return false;
        if (!level.empty())
            co_return co_await _bring(std::move(envelope), std::move(level));
        if (!co_await _ask(envelope.empty() ? UNREACHABLE : UNPROVEN, true))
            co_return false;
    }
}

Task<std::string> update_dialog::_fetch_channel() {
    set_answers("");
    auto* request = add<HttpRequest>();
    request->body_limit = client_patches::MAX_ENVELOPE;
    request->time_limit = CHECK_TIMEOUT;
    request->takes_gzip = false;
    request->done.connect(request, [request] { request->free_later(); });
    auto answer = next(request->done);
    if (request->start(_origin + "/channel.json", {"Cache-Control: no-cache"}) != HttpRequest::Started::yes)
        co_return "";
    const auto reply = co_await answer;
    co_return reply && reply->result == TransportResult::ok && reply->status == 200 ? reply->body : "";
}

Task<bool> update_dialog::_bring(std::string envelope, Value level) {
    co_await _offer(level);
    while (const char* trouble = co_await _download(envelope, level)) {
        _downloading = false;
        // Whoever stopped it himself can go on; whom it fails must get into the game all the same.
        if (!co_await _ask(trouble, trouble != PAUSED))
            co_return false;
    }
    _downloading = false;
    set_share(1);
    say("ОБНОВЛЕНИЕ ГОТОВО", level["version"].text() + "\nИгра перезапустится сама и применит обновление.",
        "Скачано " + bytes_text(_total) + " · файлы проверены");
    set_answers("ПЕРЕЗАПУСТИТЬ");
    co_await _rest(RESTART_DELAY);
    start_again();
    // A phone may have failed to begin the program anew.
    while (!system_services::quitting()) {
        co_await next(answered);
        start_again();
    }
    co_return true;
}

void update_dialog::_describe(const Value& level, int64_t size) {
    set_share(0);
    say("ДОСТУПНО ОБНОВЛЕНИЕ",
        worded("%s → %s\nДля скачивания: %s\nЗагружаются только изменённые файлы игры.", release::version(),
               level["version"].view(), bytes_text(size)),
        "Для входа необходимо обновление. Прогресс персонажа хранится на сервере.");
}

Task<> update_dialog::_offer(Value level) {
    _describe(level, size_of(co_await work(missing_packs, level)));
    set_answers("СКАЧАТЬ ОБНОВЛЕНИЕ");
    client_patches::doubt(false);
    co_await next(answered);
}

Task<bool> update_dialog::_ask(std::string trouble, bool may_enter) {
    say("ОБНОВЛЕНИЕ", std::move(trouble));
    set_answers("ПОВТОРИТЬ", may_enter ? "ВОЙТИ" : "");
    client_patches::doubt(false);
    const auto again = co_await next(answered);
    co_return again.value_or(false);
}

Task<> update_dialog::_rest(double seconds) {
    _interrupted = false;
    for (const double end = Clock::now() + seconds; Clock::now() < end && !_interrupted;)
        co_await frames(1);
}

// Fetching ------------------------------------------------------------------------------------------------------------

Task<const char*> update_dialog::_download(std::string envelope, Value level) {
    _interrupted = false;
    set_answers("СКАЧАТЬ ОБНОВЛЕНИЕ", "ПРИОСТАНОВИТЬ", true);
    // What an earlier run has fetched is here already.
    const std::vector<Value> missing = co_await work(missing_packs, level);
    _total = size_of(missing);
    // In place of what went wrong before.
    _describe(level, _total);
    _completed = _received = _arrived = 0;
    const bool has_folder = user_files::make_folder(client_patches::STORE);
    const int64_t room = user_files::free_space(client_patches::STORE);
    if (!has_folder || (room > 0 && room < _total + RESERVE))
        co_return NO_ROOM;

    _began = Clock::now();
    _downloading = true;
    set_title(LOADING);
    for (const Value& pack : missing) {
        if (const char* trouble = co_await _fetch(pack))
            co_return trouble;
        _completed += pack["bytes"].whole();
        _received = 0;
    }
    if (_interrupted)
        co_return PAUSED;
    set_answers("");
    const bool installed = co_await work(client_patches::install, envelope);
    co_return installed ? nullptr : NOT_INSTALLED;
}

Task<const char*> update_dialog::_fetch(Value pack) {
    const std::string part = part_path(pack);
    const int64_t bytes = pack["bytes"].whole();
    // Attempts in a row that brought nothing, and whole files that were wrong: these count for good, or a bad file on
    // a bad line would be fetched for ever.
    int failures = 0, spoiled = 0;
    while (failures + spoiled < MOST_FAILURES) {
        const int64_t before = user_files::size(part);
        if (before >= bytes) {
            if (before == bytes && co_await work(client_patches::valid_pack, pack, part))
                co_return user_files::rename(part, client_patches::pack_path(pack)) ? nullptr : NOT_KEPT;
            user_files::remove(part);
            spoiled++;
            continue;
        }
        const pack_fetch::End end = co_await _transfer(pack);
        if (_interrupted)
            co_return PAUSED;
        if (end == pack_fetch::End::complete)
            continue;
        if (end == pack_fetch::End::cannot_write)
            co_return NOT_WRITTEN;
        if (end == pack_fetch::End::refused)
            break;
        if (end == pack_fetch::End::invalid)
            user_files::remove(part);
        failures = user_files::size(part) > std::max<int64_t>(before, 0) ? 0 : failures + 1;
        if (failures + spoiled >= MOST_FAILURES)
            break;
        set_title("ВОССТАНОВЛЕНИЕ СОЕДИНЕНИЯ");
        co_await _rest(1 + failures);
        if (_interrupted)
            co_return PAUSED;
        set_title(LOADING);
    }
    co_return NOT_FETCHED;
}

Task<pack_fetch::End> update_dialog::_transfer(Value pack) {
    pack_fetch fetch(_origin + "/" + pack["sha256"].text() + ".zip", part_path(pack), pack["bytes"].whole());
    const int64_t before = _arrived;
    std::optional<pack_fetch::End> end;
    while (!(end = fetch.go_on()) && !_interrupted) {
        _received = fetch.received();
        _arrived = before + fetch.arrived();
        co_await frames(1);
    }
    _received = fetch.received();
    _arrived = before + fetch.arrived();
    co_return end.value_or(pack_fetch::End::no_connection);
}

void update_dialog::_show_progress() {
    if (!_downloading)
        return;
    const int64_t received = std::min(_total, _completed + _received);
    const double rate = static_cast<double>(_arrived) / std::max(Clock::now() - _began, 0.1);
    set_share(static_cast<double>(received) / static_cast<double>(std::max<int64_t>(_total, 1)));
    set_state(progress_text(received, _total, rate));
}

std::string update_dialog::progress_text(int64_t received, int64_t total, double rate) {
    std::string left = "расчёт…";
    if (rate > 1) {
        const auto seconds = static_cast<int64_t>(std::ceil(static_cast<double>(total - received) / rate));
        left = worded("%d мин %02d сек", seconds / 60, seconds % 60);
    }
    return worded("%d%% · %s / %s\n%s/с · осталось %s", percent_of(received, total), bytes_text(received),
                  bytes_text(total), bytes_text(static_cast<int64_t>(rate)), left);
}

std::string update_dialog::bytes_text(int64_t bytes) {
    constexpr int64_t MEGABYTE = 1 << 20;
    const auto size = static_cast<double>(bytes);
    return bytes >= MEGABYTE ? worded("%.1f МБ", size / MEGABYTE) : worded("%.1f КБ", size / 1024);
}
